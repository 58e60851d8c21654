// A monkey uses the app for a minute: it taps, swipes, types, goes back and opens pages at random, while server and piano
// misbehave. Nothing may crash, hang or log an error. By hand it goes on for longer, or again as it went before:
//     QF_MONKEY_SECONDS=3600 QF_MONKEY_SEED=7 build/bin/monkey_tests
#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "testing/School.h"

#include <gtest/gtest.h>

#include <ctime>
#include <fstream>
#include <numeric>
#include <random>

#include <unistd.h>

namespace {

double processorSeconds()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

int residentMb()
{
    long whole = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> whole >> resident;
    return int(resident * sysconf(_SC_PAGESIZE) >> 20);
}

class Monkey {
public:
    Monkey(School &school, unsigned seed) : m_school(school), m_dice(seed) {}

    /// One thing at random. Returns what it was.
    QString act()
    {
        const int what = below(100);
        if (what < 55)
            return tapSomething();
        if (what < 65)
            return at("tap", [this](QPointF point) { m_school.tap(point); });
        if (what < 78)
            return at("swipe", [this](QPointF point) { m_school.drag(point, anywhere(), 0.1 + below(5) * 0.1, below(2)); });
        if (what < 86)
            return m_school.back(), "back";
        if (what < 89)
            return type();
        if (what < 93)
            return open();
        if (what < 96)
            return playKeys();
        return trouble();
    }

    /// Server and piano behave again.
    void endTrouble()
    {
        m_school.server().misbehave(server::WebServer::Trouble::None);
        m_school.piano().silent(false);
    }

private:
    int below(int count) { return std::uniform_int_distribution(0, count - 1)(m_dice); }
    QPointF anywhere() { return {double(below(m_school.window().width())), double(below(m_school.window().height()))}; }
    template <class Do> QString at(const char *what, Do go)
    {
        const QPointF point = anywhere();
        go(point);
        return QStringLiteral("%1 at %2, %3").arg(QLatin1String(what)).arg(point.x()).arg(point.y());
    }

    QString tapSomething()
    {
        const auto things = m_school.things();
        if (things.isEmpty())
            return "nothing to tap";
        auto *thing = things[below(int(things.size()))];
        const QString name =
            QStringLiteral("tap %1 '%2'").arg(thing->metaObject()->className(), thing->property("text").toString());
        m_school.tap(Pupil::middleOf(thing));
        return name;
    }

    QString type()
    {
        static const QStringList texts{"春天", "13800000002", "<b>x</b>%1\n", QString(3000, u'长'), "-1", "a"};
        const QString &text = texts[below(int(texts.size()))];
        if (auto *field = m_school.window().focusObject()) {
            QInputMethodEvent event;
            event.setCommitString(text);
            QCoreApplication::sendEvent(field, &event);
        }
        m_school.key(below(2) ? Qt::Key_Return : Qt::Key_Backspace);
        return "type " + text.left(20);
    }

    QString open()
    {
        const QStringList pages = Pages::defined();
        const QString &name = pages[below(int(pages.size()))];
        if (Scenes::get().isLoaded("Z-SampleScene"))
            Pages::get().open(name);
        return "open " + name;
    }

    QString playKeys()
    {
        const int key = 1 + below(89);
        m_school.piano().press(uint8_t(key), uint16_t(below(500)));
        m_school.run(0.1);
        if (below(4))
            m_school.piano().press(uint8_t(key), 0);
        return QStringLiteral("key %1").arg(key);
    }

    QString trouble()
    {
        using Trouble = server::WebServer::Trouble;
        const int what = below(9);
        switch (what) {
        case 0: m_school.server().misbehave(Trouble::Late, below(3000)); break;
        case 1: m_school.server().misbehave(Trouble::Silent); break;
        case 2: m_school.server().misbehave(Trouble::CutOff); break;
        case 3: m_school.server().misbehave(Trouble::Garbage); break;
        case 4: m_school.piano().silent(true); break;
        case 5: m_school.piano().cutOff(size_t(below(100))); break;
        case 6: {
            peers::PianoPeer::Bytes bytes(size_t(below(400)));
            std::ranges::generate(bytes, [this] { return uint8_t(below(256)); });
            m_school.piano().sendRaw(bytes);
            break;
        }
        default: endTrouble();
        }
        return QStringLiteral("trouble %1").arg(what);
    }

    School &m_school;
    std::mt19937 m_dice;
};

int number(const char *variable, int otherwise)
{
    bool isNumber = false;
    const int value = qEnvironmentVariableIntValue(variable, &isNumber);
    return isNumber ? value : otherwise;
}

}

TEST(Monkey, DoesNoHarm)
{
    const int seconds = number("QF_MONKEY_SECONDS", 60), seed = number("QF_MONKEY_SEED", 1);
    const bool tells = seconds > 60 || qEnvironmentVariableIsSet("QF_MONKEY_SEED");
    const QTemporaryDir home; // for what it saves to the gallery
    qputenv("HOME", home.path().toLocal8Bit());
    // There is no desktop to open files and addresses, nor one to record.
    expectLog("does not support QPlatformServices|打开文件出现异常|FFRecorder|没有录像文件");
    School school({.messaging = true});
    school.connectPiano();
    Monkey monkey(school, unsigned(seed));
    QElapsedTimer since;
    since.start();
    int acts = 0;
    std::vector<int> minutes; // MB after each; single readings swing by a third
    while (since.elapsed() < seconds * 1000) {
        const double before = processorSeconds();
        const QString did = monkey.act();
        if (tells)
            std::fprintf(stderr, "%d %s\n", acts, qPrintable(did));
        school.run(0.1);
        const double took = processorSeconds() - before;
        EXPECT_LT(took, 5) << did.toStdString() << " held the app up (act " << acts << " of seed " << seed << ")";
        if (++acts % 50 == 0)
            monkey.endTrouble();
        if (Scenes::get().isLoaded(SeverLoad::SceneName) && acts % 100 == 0) // it has signed out
            school.restartApp();
        if (since.elapsed() / 60000 > qint64(minutes.size())) {
            minutes.push_back(residentMb());
            std::printf("minute %zu: %d acts, %d MB\n", minutes.size(), acts, minutes.back());
            std::fflush(stdout);
        }
    }
    monkey.endTrouble();
    school.settle();
    if (seconds >= 1200) {
        const auto half = minutes.begin() + minutes.size() / 2;
        const double before = std::reduce(minutes.begin(), half) / double(half - minutes.begin());
        const double after = std::reduce(half, minutes.end()) / double(minutes.end() - half);
        EXPECT_LT(after, before * 1.2) << "it needs more and more memory";
    }
}
