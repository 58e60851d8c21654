#pragma once
#include "engine/SceneScript.h"
#include "library/course/Lesson.h"

/// The lesson, page by page. All that is shown follows from the page's number.
class PlayCourse : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int page MEMBER m_page WRITE Actives NOTIFY pageChanged)
    Q_PROPERTY(int pageCount READ pageCount CONSTANT)
    Q_PROPERTY(QString chapter READ chapter NOTIFY pageChanged)
    Q_PROPERTY(QString heading READ heading NOTIFY pageChanged)
    Q_PROPERTY(QString text READ text NOTIFY pageChanged)
    Q_PROPERTY(QString exercise READ exercise NOTIFY pageChanged)
    Q_PROPERTY(QString clip READ clip NOTIFY pageChanged) // a page has either this or a drawing
    Q_PROPERTY(QString drawing READ drawing NOTIFY pageChanged)
    Q_PROPERTY(bool finished MEMBER m_finished NOTIFY finishedChanged) // the end panel covers the last page
public:
    static constexpr const char *PageName = "playCourse";

    /// The next page; after the last one, the end panel.
    Q_INVOKABLE void LastPlayClick();
    /// The page before; from the end panel, the last page.
    Q_INVOKABLE void backClick();
    Q_INVOKABLE void ReturnClick();
    /// Turns to that page.
    Q_INVOKABLE void Actives(int page);

    int pageCount() const { return int(lesson::pages().size()); }
    QString chapter() const { return lesson::chapterTitle(shown().chapter); }
    QString heading() const { return shown().heading; }
    QString text() const { return shown().text; }
    QString exercise() const { return shown().exercise; }
    QString clip() const { return hasClip() ? figure() : QString(); }
    QString drawing() const { return hasClip() ? QString() : figure(); }

signals:
    void pageChanged();
    void finishedChanged();

private:
    const lesson::Page &shown() const { return lesson::pages()[m_page]; }
    bool hasClip() const { return shown().figure.endsWith(".mp4"); }
    QString figure() const { return "qrc:/lesson/" + shown().figure; }
    void setFinished(bool finished);

    int m_page = 0;
    bool m_finished = false;
};
