#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

/// The moments page ("MyAlbum"): the user's cover, avatar and name above a list that nothing fills.
class MomentCirl : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString cover READ Coveing NOTIFY coverChanged)
    Q_PROPERTY(QString head READ Heads CONSTANT)
    Q_PROPERTY(QString nickname READ Nickname CONSTANT)
    Q_PROPERTY(bool asking READ isAsking NOTIFY askingChanged)
public:
    static constexpr const char *PageName = "MyAlbum";
    static inline UserStatic<QString> CovingPath; ///< server path of the cover that was uploaded last

    void Start() override;

    /// Show and hide the choice between the next two.
    Q_INVOKABLE void Recording() { setAsking(true); }
    Q_INVOKABLE void Refuse() { setAsking(false); }
    Q_INVOKABLE void RecordPage();
    Q_INVOKABLE void SelectOpus();
    Q_INVOKABLE void OnLiveMessCoveringClick();

    QString Coveing() const { return m_cover; }
    static QString Heads();
    static QString Nickname();
    bool isAsking() const { return m_asking; }

signals:
    void coverChanged();
    void askingChanged();

private:
    void setAsking(bool on);
    void takeCover(const QString &picked);
    void showCover(const QString &file);

    QString m_cover;
    bool m_asking = false;
};

/// One item of the moments list, whose details fold open and shut.
class MontentChilds : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool detailed READ isDetailed NOTIFY detailedChanged)
public:
    Q_INVOKABLE void Init(int position) { ItemCount = position; }
    Q_INVOKABLE void OnDetailClick()
    {
        ++Index;
        emit detailedChanged();
    }
    bool isDetailed() const { return Index % 2 == 1; }

    int Index = 0, ItemCount = -1; ///< taps on the details button; its position

signals:
    void detailedChanged();
};
