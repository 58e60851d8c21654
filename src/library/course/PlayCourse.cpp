#include "library/course/PlayCourse.h"

#include "engine/Pages.h"

static const PageEntry lessonPage{PlayCourse::PageName, "Library/LessonPage"};

void PlayCourse::LastPlayClick() { m_page == pageCount() - 1 ? setFinished(true) : Actives(m_page + 1); }

void PlayCourse::backClick() { m_finished ? setFinished(false) : Actives(m_page - 1); }

void PlayCourse::ReturnClick() { Pages::get().close(PageName); }

void PlayCourse::Actives(int page)
{
    setFinished(false);
    page = std::clamp(page, 0, pageCount() - 1);
    if (std::exchange(m_page, page) != page)
        emit pageChanged();
}

void PlayCourse::setFinished(bool finished)
{
    if (std::exchange(m_finished, finished) != finished)
        emit finishedChanged();
}
