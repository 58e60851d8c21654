#include "library/course/ScrollMenu.h"

#include "engine/Pages.h"
#include "library/course/PlayCourse.h"

static const PageEntry courseMenuPage{ScrollMenu::PageName, "Library/CourseMenuPage", Pages::InTab};

ScrollMenu::ScrollMenu()
{
    QList<Group> groups;
    for (const QString &title : lesson::groupTitles())
        groups += Group{title, {}};
    int number = 0;
    for (const lesson::Page &page : lesson::pages())
        groups[page.group].lessons.append(QVariantMap{{"page", number++}, {"heading", page.heading}, {"summary", page.summary}});
    m_groups.set(groups);
}

void ScrollMenu::ImageClick(int group)
{
    if (group < 0 || group >= m_groups.all().size())
        return;
    Group changed = m_groups.all()[group];
    changed.unfolded = !changed.unfolded;
    m_groups.change(group, changed);
}

void ScrollMenu::openLesson(int page) { Pages::get().open(PlayCourse::PageName, {{"firstPage", page}}); }
