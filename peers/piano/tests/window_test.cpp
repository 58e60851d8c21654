/*
 * Sends mouse, key and focus events straight to a Window and checks which keys its piano reports
 * as moved, and how hard. The fixture gathers the moves under a lock and next() waits for them, so
 * the tests compare one list in order.
 */
#include "peers/piano/Window.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QResizeEvent>
#include <gtest/gtest.h>

#include <condition_variable>

using namespace peers;

namespace {
struct WindowTest : testing::Test {
    PianoPeer piano{PianoPeer::Options{}};
    Window window{piano, "here"};
    std::mutex lock;
    std::condition_variable changed;
    std::vector<std::pair<int, int>> struck; // key, force
    base::Subscription moves = piano.Moves.subscribe([this](uint8_t key, uint16_t force) {
        std::lock_guard guard(lock);
        struck.push_back({key, force});
        changed.notify_all();
    });

    WindowTest()
    {
        // 52 white keys of 20 pixels make the 1040. The event is sent by hand because a window
        // that is not shown gets none from resize() yet.
        QResizeEvent resized({1040 + 2 * 19, 400}, {}); // white keys of 20 pixels behind a cheek of 19
        window.resize(resized.size());
        QCoreApplication::sendEvent(&window, &resized);
    }
    void mouse(QEvent::Type type, double x, double y)
    {
        QMouseEvent event(type, QPointF(x, y), QPointF(x, y), Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&window, &event);
    }
    std::vector<std::pair<int, int>> next(size_t count)
    {
        // Waits up to ten seconds and empties the list, so after a timeout the size must be
        // checked before indexing.
        std::unique_lock guard(lock);
        changed.wait_for(guard, std::chrono::seconds(10), [&] { return struck.size() >= count; });
        return std::exchange(struck, {});
    }
};
}

TEST_F(WindowTest, DraggingIsAGlissandoAndTheFrontEdgeIsLoudest)
{
    mouse(QEvent::MouseButtonPress, 19 + 10, 320); // A0, the first key
    mouse(QEvent::MouseMove, 19 + 12, 300);        // still on it
    mouse(QEvent::MouseMove, 19 + 50, 320);        // C1, the third white key
    mouse(QEvent::MouseMove, 19 + 60, 100);        // the black key beside it, struck far from its edge
    mouse(QEvent::MouseButtonRelease, 19 + 60, 100);
    auto moves = next(6);
    ASSERT_EQ(moves.size(), 6u);
    std::vector<int> keys;
    for (auto &[key, force] : moves)
        keys.push_back(force ? key : -key);
    EXPECT_EQ(keys, (std::vector{1, -1, 4, -4, 5, -5}));
    // Presses are at the even places: moves[2] is key 4 struck at y 320, moves[4] is key 5 at y
    // 100.
    EXPECT_GT(moves[2].second, 450);
    EXPECT_LT(moves[4].second, 200);
}

TEST_F(WindowTest, LettersPlayAndAreLetGoWithTheFocus)
{
    // The unshifted code goes in as the scan code, which stays the same when Shift turns 2 into @,
    // so the release still finds its key.
    auto type = [&](QEvent::Type type, int key, bool repeated = false, int unshifted = 0) {
        QKeyEvent event(type, key, {}, quint32(unshifted ? unshifted : key), 0, 0, {}, repeated);
        QCoreApplication::sendEvent(&window, &event);
    };
    type(QEvent::KeyPress, Qt::Key_2);
    type(QEvent::KeyRelease, Qt::Key_At, false, Qt::Key_2); // Shift went down meanwhile
    type(QEvent::KeyPress, Qt::Key_Z);
    type(QEvent::KeyPress, Qt::Key_Z, true);
    type(QEvent::KeyPress, Qt::Key_Right); // an octave up while the key is held
    type(QEvent::KeyRelease, Qt::Key_Z);
    type(QEvent::KeyPress, Qt::Key_Z);
    type(QEvent::KeyPress, Qt::Key_Space);
    QFocusEvent away(QEvent::FocusOut);
    QCoreApplication::sendEvent(&window, &away);
    type(QEvent::KeyRelease, Qt::Key_Z);
    std::vector<int> keys;
    for (auto &[key, force] : next(8))
        keys.push_back(force ? key : -key);
    ASSERT_EQ(keys.size(), 8u);
    // Z was struck as 40 and is released as 40 although the octave has moved; the next Z is 52.
    // The repeated press adds nothing. Losing the focus releases 52 and 89, in either order, so
    // just their number is checked.
    EXPECT_EQ(std::vector(keys.begin(), keys.begin() + 6), (std::vector{53, -53, 40, -40, 52, 89}));
}
