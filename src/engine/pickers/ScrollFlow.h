#pragma once
#include "engine/SceneScript.h"

#include <QList>

/// The script of the number wheel UI_Control_ScrollFlow. Each item has a value that says where on the wheel it is:
/// 0 at the lower end, `middleV` in the middle, 100 at the upper end. What leaves at one end comes back at the other.
class ScrollFlow : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int itemCount MEMBER ItemCount NOTIFY settingsChanged)
    Q_PROPERTY(int startValue MEMBER StartValue NOTIFY settingsChanged)
    Q_PROPERTY(int addValue MEMBER AddValue NOTIFY settingsChanged)
    Q_PROPERTY(int animSpeed MEMBER _anim_speed NOTIFY settingsChanged)
    Q_PROPERTY(qreal span MEMBER Width NOTIFY settingsChanged)
    Q_PROPERTY(bool selectMinute MEMBER selectMinute NOTIFY settingsChanged)
    Q_PROPERTY(QList<int> numbers MEMBER numbers NOTIFY settingsChanged)
    Q_PROPERTY(int count READ count NOTIFY moved)
    Q_PROPERTY(QList<qreal> values READ values NOTIFY moved)
    Q_PROPERTY(QList<int> labels READ labels NOTIFY moved)
    Q_PROPERTY(int currentIndex READ CurrentIndex NOTIFY moved)
public:
    static constexpr qreal middleV = 45;
    static constexpr int LastMinuteLabel = 88;

    // Settings, read by Init().
    int ItemCount = 5, StartValue = 1, AddValue = 20, _anim_speed = 1;
    qreal Width = 500;         ///< a drag over so many pixels moves the values by 100
    bool selectMinute = false; ///< numbers its items itself, 1 to 88 and round again
    QList<int> numbers;        ///< else these; an item beyond them has its place in the order, from 1

    int count() const { return int(m_items.size()); }
    QList<qreal> values() const;
    QList<int> labels() const;
    /// The item nearest the middle; -1 without items.
    int CurrentIndex() const;
    bool isGliding() const { return m_glideLeft != 0; }

    Q_INVOKABLE void Init();
    /// The finger has moved up by so many pixels. Not heeded during a glide, and neither is release().
    Q_INVOKABLE void drag(qreal upPixels);
    /// Glides the nearest item into the middle.
    Q_INVOKABLE void release();
    /// At once by so many items, towards those below.
    Q_INVOKABLE void step(int items);
    void AnimToEnd(qreal k) { m_glideLeft = k; }

    /// Indices; the later of equal ones.
    int GetMaximumItem() const;
    int GetMinimumItem() const;
    void Destroy();
    /// Makes an item the last one, one step beyond the present last.
    void ToLaster(int index);
    /// The item nearest in order to the current one whose label is at least the minute at which the wheel was built.
    int getLatestItem() const;

    void Awake() override { Init(); }
    void Update(double dt) override;

signals:
    void settingsChanged();
    void moved();

private:
    struct Item {
        qreal v;
        int label;
    };
    void move(qreal by);
    void Check(qreal direction);
    void renumber();
    std::vector<int> fromTheTop() const;

    std::vector<Item> m_items;
    qreal m_glideLeft = 0;
    int m_startMinute = 0;
};
