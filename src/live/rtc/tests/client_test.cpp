// Classes and calls over the real Janus.
#include "Classroom.h"
#include "testing/Log.h"

#include <gmock/gmock.h>

using namespace classroom;
using rtc::Role;
using rtc::Scene;
using testing::ElementsAre;

namespace {

/// Sends numbered messages until the viewer has so many.
bool sendMessages(Person &from, Person &to, int count)
{
    static int number = 0;
    QTimer sender;
    QObject::connect(&sender, &QTimer::timeout, [&] { from.cloud.sendSEIMsg(QByteArray::number(++number)); });
    sender.start(40);
    const qsizetype wanted = to.messages[from.id].size() + count;
    return waitFor([&] { return to.messages[from.id].size() >= wanted; });
}

TEST(VideoClass, ViewerSeesAndHearsTheTeacherAndGetsEachMessageOnce)
{
    Server server;
    Person teacher(server, 1), pupil(server, 3);
    teacher.cloud.sendSEIMsg("too early");
    teacher.teach();
    ASSERT_TRUE(teacher.learns("entered"));
    EXPECT_TRUE(teacher.comesToSee("", Front));
    pupil.attend(teacher.id);
    ASSERT_TRUE(pupil.comesToSee(teacher.id, Front));
    EXPECT_THAT(pupil.events, ElementsAre("entered", "in " + teacher.id, "on " + teacher.id));
    EXPECT_EQ(pupil.relay, "127.0.0.1:" + QString::number(teacher.room().TcpPort));
    EXPECT_TRUE(waitFor([&] { return teacher.room().Online == 1; }));

    // In stereo, and at its own level.
    EXPECT_TRUE(waitFor([&] {
        return std::abs(pupil.hears(LeftHz, 0) - ToneLevel) < 400 && std::abs(pupil.hears(RightHz, 1) - ToneLevel) < 400
               && pupil.hears(LeftHz, 1) < 400;
    }));
    teacher.cloud.stopLocalAudio();
    EXPECT_TRUE(waitFor([&] { return pupil.hears(LeftHz, 0) < 10; }));

    ASSERT_TRUE(sendMessages(teacher, pupil, 10));
    teacher.cloud.switchCamera(false);
    EXPECT_TRUE(pupil.comesToSee(teacher.id, Back));
    teacher.cloud.stopLocalPreview();
    EXPECT_TRUE(pupil.comesToSee(teacher.id, Plain));
    ASSERT_TRUE(sendMessages(teacher, pupil, 10));
    int last = 0;
    for (const QByteArray &message : pupil.messages[teacher.id])
        EXPECT_GT(message.toInt(), std::exchange(last, message.toInt()));

    pupil.events.clear();
    teacher.cloud.exitRoom();
    ASSERT_TRUE(waitFor([&] { return pupil.events.contains("out " + teacher.id); }));
    EXPECT_THAT(pupil.events, ElementsAre("off " + teacher.id, "out " + teacher.id));
    EXPECT_TRUE(pupil.cloud.frame(teacher.id).isNull());
    EXPECT_TRUE(teacher.cloud.frame("").isNull());
}

}
