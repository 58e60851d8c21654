#pragma once
// One order decides what lies on top, what has the keyboard and what the back key closes: the order in which the items
// are drawn.
#include <QPointer>
#include <QQmlParserStatus>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

class Stacking : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    /// The z of what lies over a scene's own contents.
    enum Level {
        BuriedSheetLevel = 30, ///< for what was open when a page came over it
        BuriedBoxLevel = 35,
        PageLevel = 40,
        SheetLevel = 100,
        GuideLevel = 120,
        BoxLevel = 200,
        NoticeLevel = 300,
    };
    Q_ENUM(Level)

    /// A fraction that is greater with each call. Added to a level, it puts what was opened last on top.
    Q_INVOKABLE static qreal nextTurn();
    /// The scene that an item belongs to, or the layer of the app's prompts; the item itself when it is in neither.
    Q_INVOKABLE static QQuickItem *sceneOf(QQuickItem *item);
    /// Whether `item` is drawn after `other`. An item lies above what it is part of.
    static bool liesAbove(const QQuickItem *item, const QQuickItem *other);
};

/// Something that is declared in an item and takes part in the order with it.
class StackedObject : public QObject, public QQmlParserStatus {
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
public:
    using QObject::QObject;

protected:
    void classBegin() override {}
    void componentComplete() override;
    /// Of those that count and whose item is shown, the one that lies on top; of several in one item, the newest.
    template <class T, class Counts> static T *topmost(const std::vector<T *> &all, Counts counts)
    {
        T *top = nullptr;
        for (T *one : all)
            if (counts(one) && one->m_item && one->m_item->isVisible()
                && (!top || !Stacking::liesAbove(top->m_item, one->m_item)))
                top = one;
        return top;
    }
    QPointer<QQuickItem> m_item;
};

/// Gives its item the keyboard while that is the topmost of all active layers, and gives it back to the field that had
/// it when the item is on top again. Scenes, pages, sheets and boxes have one.
class KeyboardLayer : public StackedObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool active MEMBER m_active NOTIFY activeChanged)
public:
    explicit KeyboardLayer(QObject *parent = nullptr);
    ~KeyboardLayer() override;

    /// For the Tab key: when it would lead to something beneath the topmost layer, moves the focus past that and is true.
    static bool tabPastCovered(bool forward);

signals:
    void activeChanged();

private:
    void componentComplete() override;
    static void handOverSoon();
    static void handOver();
    static KeyboardLayer *around(QQuickItem *item);
    bool m_active = true;
    QPointer<QQuickItem> m_lastFocus;
};
