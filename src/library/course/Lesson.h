#pragma once
// What the beginners' lesson says. Its clips and drawings are in assets/lesson.
#include <QList>
#include <QString>

namespace lesson {

struct Page {
    int chapter; ///< 0 to 2
    int group;   ///< of the course menu, 0 to 7
    QString heading;
    QString summary; ///< one line, for the menu
    QString figure;  ///< a clip (.mp4) or a drawing
    QString text;    ///< a paragraph a line
    QString exercise;
};

const QList<Page> &pages();
QString chapterTitle(int chapter);
const QStringList &groupTitles();

}
