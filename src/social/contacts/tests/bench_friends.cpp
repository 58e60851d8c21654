// The address book with 1,000 friends, each with a face of an address of its own.
#include "engine/Pages.h"
#include "engine/widgets/Pictures.h"
#include "social/contacts/FiledFriends.h"
#include "social/contacts/FriendSearch.h"
#include "social/contacts/Friends.h"
#include "testing/FrameTimes.h"
#include "testing/School.h"
#include "testing/TestGallery.h"

struct ManyFriends : School {
    ManyFriends()
    {
        TestGallery::picture(1, {256, 256}).save(path("face.jpg"));
        Pictures::setFetch([face = path("face.jpg")](const QString &) { return face; });
        const QString families = "赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦许何吕施张孔曹严华金魏陶姜邓高马牛欧潘任安白";
        const QString given = "子涵欣怡梓轩浩然雨桐一诺思远若曦宇航可馨俊杰诗琪明";
        for (int number = 0; number < 1000; ++number) {
            const QString id = QString::number(200000000 + number);
            const QString name = families.mid(number % families.size(), 1) + given.mid(number / families.size(), 2);
            emit IMSDK::get().OnAddFriend({{id, name, "faces/" + id, {}}, {}, true});
        }
        settle();
    }
    void openList()
    {
        Pages::get().open("MailListUI");
        waitInRealTime([rows = script<FiledFriends>()->rows()] { return !rows->isEmpty(); });
    }
};

// The first run also reads the pinyin tables.
static void OpenUntilRows(benchmark::State &state)
{
    ManyFriends school;
    for (auto _ : state)
        school.openList();
}
BENCHMARK(OpenUntilRows)->Iterations(1)->Repetitions(3)->Unit(benchmark::kMillisecond);

// Through the whole list, at so many pixels a second.
static void Scroll(benchmark::State &state)
{
    ManyFriends school;
    school.openList();
    school.settle();
    QQuickItem *list = school.find("friendRows");
    FrameTimes times;
    for (auto _ : state)
        while (!list->property("atYEnd").toBool()) {
            list->setProperty("contentY", list->property("contentY").toDouble() + double(state.range()) / 60);
            times.frame(school);
        }
    times.report(state);
}
BENCHMARK(Scroll)->Arg(8000)->Iterations(1)->Unit(benchmark::kSecond);

// A finger along the index: each frame shows a whole screen of other rows.
static void SlideAlongTheIndex(benchmark::State &state)
{
    ManyFriends school;
    school.openList();
    school.settle();
    QQuickItem *index = school.find("letterIndex");
    FrameTimes times;
    school.mouse(QEvent::MouseButtonPress, index->mapToScene({10, 1}));
    for (auto _ : state)
        for (double y = 1; y < index->height(); y += index->height() / 22) {
            school.mouse(QEvent::MouseMove, index->mapToScene({10, y}));
            times.frame(school);
        }
    times.report(state);
}
BENCHMARK(SlideAlongTheIndex)->Iterations(1)->Unit(benchmark::kMillisecond);

// A digit that every id has, to the end of the next frame.
static void SearchForAll(benchmark::State &state)
{
    ManyFriends school;
    Pages::get().open("Sousuo");
    school.settle();
    auto *search = school.script<FriendSearch>();
    for (auto _ : state) {
        search->Changed_Value("");
        search->Changed_Value("2");
        school.frame();
    }
}
BENCHMARK(SearchForAll)->Iterations(20)->Unit(benchmark::kMillisecond);
