#pragma once
#include <QAbstractAnimation>
#include <QPointer>
#include <QQuickItem>
#include <QVariantMap>
#include <QtQml/qqmlregistration.h>

#include <functional>
#include <vector>

class PageBase;
class QQmlComponent;

/// The pages of the app, by name. A page is made when it is opened and ends when it is closed, unless it keeps its
/// state; pages that others cover are hidden. Its QML file has `Page` as its root, and a PageEntry names it. Main thread.
class Pages : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QStringList shown READ shown NOTIFY changed)
    Q_PROPERTY(QString tab READ tab NOTIFY changed)
    Q_PROPERTY(PageBase *top READ top NOTIFY changed)
public:
    enum Placement {
        Screen, ///< slides in over the whole of the topmost scene
        Tab,    ///< a big page of the home screen, in place of the last one; it keeps its state
        InTab,  ///< slides in over the present big page, above the tab bar, and waits there while another tab is shown
        Panel,  ///< has no ground and covers nothing: a bar, a box
    };
    Q_ENUM(Placement)
    enum State { EndsWhenClosed, KeepsState };

    static Pages &get();
    static Pages *create(QQmlEngine *, QJSEngine *);

    /// `file` is "Module/Type" of one of our QML modules, or a URL.
    static void define(const QString &name, const QString &file, Placement placement = Screen, State state = EndsWhenClosed);
    static QStringList defined();

    /// Puts the page on top, with these values for properties of its root. Its scripts are awake when this returns. A
    /// page that is open already is made anew, unless it keeps its state. Null, and an error, when it can't be made.
    /// What a page opens or closes while it is being made (in Component.onCompleted) follows once it is open.
    Q_INVOKABLE QQuickItem *open(const QString &name, const QVariantMap &properties = {});
    /// Its scripts end at once, while it slides out. Does nothing for a page that isn't open.
    Q_INVOKABLE void close(const QString &name);
    /// Closes the pages that lie on the present big page.
    Q_INVOKABLE void closeInTab();
    /// Ends the pages that wait out of sight with their state: the other big pages and what lies on them.
    void endWaiting();
    Q_INVOKABLE bool isOpen(const QString &name) const { return find(name); }
    /// The root of an open page, else null.
    QQuickItem *find(const QString &name) const;

    /// The open pages, from the lowest to the topmost.
    QStringList shown() const;
    /// The name of the present big page.
    QString tab() const;
    /// The topmost page that covers something; null when there is none.
    PageBase *top() const;

    /// Reads the files of all pages in the background, so that none is slow to open the first time.
    void prepare();

signals:
    void changed();
    // They tell the last state: a page that a script closes while it is being opened is not reported as opened.
    void opened(const QString &name);
    void closed(const QString &name);

private:
    Pages();
    QQmlComponent *component(const QString &name, bool wait);
    void prepareNext(QStringList names);
    PageBase *make(const QString &name, const QString &scene, const QVariantMap &properties);
    PageBase *made(const QString &name) const;
    std::vector<PageBase *> openPages() const;
    void raise(PageBase *page);
    void shut(PageBase *page);
    void forget(const QString &scene);
    void arrange();
    void stack();

    std::vector<QPointer<PageBase>> m_pages; // lowest first; also those that slide out or keep their state
    bool m_making = false, m_arranging = false, m_stacked = true;
    QList<std::function<void()>> m_postponed; // asked for while a page was being made
};

/// Registers a page, in the .cpp file of its script:
///     static const PageEntry lessonPage{PlayCourse::PageName, "Library/LessonPage"};
struct PageEntry {
    PageEntry(const char *name, const char *file, Pages::Placement placement = Pages::Screen,
              Pages::State state = Pages::EndsWhenClosed)
    {
        Pages::define(QString::fromUtf8(name), QString::fromUtf8(file), placement, state);
    }
};

/// What Page.qml stands on.
class PageBase : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString pageName MEMBER m_name CONSTANT)
    Q_PROPERTY(Pages::Placement placement MEMBER m_placement CONSTANT)
    Q_PROPERTY(bool isOpen MEMBER m_open NOTIFY isOpenChanged)
    Q_PROPERTY(qreal presence MEMBER m_presence NOTIFY presenceChanged) // 0 beyond the edge, 1 in its place
public:
    explicit PageBase(QQuickItem *parent = nullptr);
    Q_INVOKABLE void close();
    /// Whether it lies over a sheet or box that was declared in `item` and opened at that Stacking::nextTurn().
    Q_INVOKABLE bool buries(QQuickItem *item, qreal turn) const;

signals:
    void isOpenChanged();
    void presenceChanged();

private:
    friend class Pages;
    void slideTo(qreal presence, std::function<void()> there);
    bool covers() const { return m_open && m_presence == 1 && m_placement != Pages::Panel; }

    QString m_name, m_scene;
    QString m_tab; // the big page that it is or lies on
    Pages::Placement m_placement = Pages::Screen;
    bool m_open = false, m_keepsState = false;
    qreal m_presence = 1, m_turn = 0;
    QPointer<QAbstractAnimation> m_slide;
};
