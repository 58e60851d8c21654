#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

/// The first-use guide: frames one control after the other, over the tabs, to the first song and over the song page. It
/// waits while another page is on top, and passes over steps whose control doesn't come.
class Guide : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool shown READ isOnScreen NOTIFY shownChanged)
    Q_PROPERTY(QString target READ target NOTIFY stepChanged) // the objectName of the control
    Q_PROPERTY(QString title READ title NOTIFY stepChanged)
    Q_PROPERTY(QString text READ text NOTIFY stepChanged)
    Q_PROPERTY(QString count READ count NOTIFY stepChanged) // "3/16"; empty after the tour
    Q_PROPERTY(QString nextText READ nextText NOTIFY stepChanged)
    Q_PROPERTY(bool last READ isLast NOTIFY stepChanged) // no step follows at once
    Q_PROPERTY(bool passesTouch READ passesTouch NOTIFY stepChanged)
    Q_PROPERTY(bool targetFound MEMBER m_targetFound NOTIFY targetFoundChanged)
public:
    static inline Flag isGuidStart; ///< asks the guide to begin
    static inline Flag isStart;     ///< the guide goes on with OnTenClicks() when the song page is there

    /// This step; after the last one the guide is finished.
    void Show(int indexs);
    /// The guide's own button.
    Q_INVOKABLE void next();
    /// The framed control was tapped.
    Q_INVOKABLE void used();
    Q_INVOKABLE void FinishClick() { Show(-1); }
    void OnTenClick() { isStart = true; }
    void OnTenClicks();
    /// The step after the tour. It lets the pupil play first, and waits until the Me page is opened.
    void PersonCentre();

    /// -1 while the guide is off.
    int step() const { return m_step; }
    bool isOnScreen() const;
    QString target() const;
    QString title() const;
    QString text() const;
    QString count() const;
    QString nextText() const;
    bool isLast() const;
    bool passesTouch() const;

    void Awake() override;
    void Start() override;
    void Update(double dt) override;

signals:
    void stepChanged();
    void shownChanged();
    void targetFoundChanged();
    /// The step can only be left through its control: tap it for the user.
    void pressTarget();

private:
    int m_step = -1;
    bool m_targetFound = false;
    double m_waitedSeconds = 0;
};
