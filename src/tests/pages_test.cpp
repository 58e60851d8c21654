#include "engine/Pages.h"
#include "testing/School.h"

#include <gtest/gtest.h>

// A page that warns, throws or can't be made fails here, though no other test may lead to it.
TEST(EveryPage, OpensAndCloses)
{
    School school;
    auto &pages = Pages::get();
    for (const QString &name : Pages::defined()) {
        SCOPED_TRACE(name.toStdString());
        const QString tab = pages.tab();
        ASSERT_TRUE(pages.open(name));
        school.settle();
        school.shot("page-" + name);
        if (pages.tab() == name)
            pages.open(tab);
        else
            pages.close(name);
        school.run(0.3);
        if (school.sees("知道了")) // its prompt would cover the next page
            school.tap("知道了");
    }
}
