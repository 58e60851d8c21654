// A teacher and a pupil who don't know each other yet, each with an app of their own, at the real messaging service.
#include "account/SeverLoad.h"
#include "media/capture/StandIn.h"
#include "social/compose/Photo.h"
#include "social/voice/VoiceRecording.h"
#include "testing/ChatState.h"
#include "testing/Seat.h"
#include "testing/TestGallery.h"
#include "testing/TestWork.h"
#include "works/editor/Drafts.h"

#include <gtest/gtest.h>

class ChatRoad : public testing::Test {
protected:
    using Counts = QList<int>;

    void befriendByQrCard();
    void talk();
    void shareAWork();
    void makeAGroupWithAnAdmin();
    void goAwayAndComeBack();

    /// What `read` gives once it is the expected value, or when patience has run out.
    template <class T, class Read> T awaited(const T &expected, Read read)
    {
        teacher.waitInRealTime([&] { return read() == expected; });
        return read();
    }
    void expectBothSee(const QStringList &lines)
    {
        EXPECT_EQ(awaited(lines, [&] { return chatLines(teacher); }), lines);
        EXPECT_EQ(awaited(lines, [&] { return pupil->chatLines(); }), lines);
    }
    void expectPupilsBadges(const Counts &counts)
    {
        EXPECT_EQ(awaited(counts, [&] { return pupil->badges(); }), counts);
    }
    void expectTeachersBadges(const Counts &counts)
    {
        EXPECT_EQ(awaited(counts, [&] { return badges(teacher); }), counts);
    }

    template <class Person> static bool say(Person &person, const QString &text)
    {
        return person.type("输入消息", text) && person.tap("发送");
    }
    /// The teacher holds a button down until it records, and for a while more.
    bool hold(const QString &button, const std::function<bool()> &isRecording)
    {
        if (!teacher.waitFor(button))
            return false;
        teacher.settle();
        const QPointF point = Pupil::middleOf(teacher.find(button));
        teacher.mouse(QEvent::MouseButtonPress, point);
        const bool began = teacher.waitInRealTime(isRecording);
        teacher.waitInRealTime([enough = QDeadlineTimer(2300)] { return enough.hasExpired(); });
        teacher.mouse(QEvent::MouseButtonRelease, point);
        return began;
    }
    bool openCamera()
    {
        return teacher.tap("更多") && teacher.tap("拍摄")
               && teacher.waitInRealTime([&] { return teacher.script<Photo>()->camera()->state() == Camera::Running; });
    }
    /// Files go up side by side, so the order is only certain when each message has arrived before the next is sent.
    void expectNext(const QString &line) { expectBothSee(privateLines += line); }

    School teacher{{.telephone = "13800000002", .messaging = true}};
    std::optional<Seat> pupil{std::in_place, teacher, "13800000003"};
    const QString teachersName = SeverLoad::PianoUser.NickName;
    QStringList privateLines;
};

void ChatRoad::befriendByQrCard()
{
    ASSERT_TRUE(pupil->tap("消息") && pupil->tap("添加") && pupil->tap("我的二维码") && pupil->waitFor("保存图片"));
    ASSERT_TRUE(teacher.tap("消息") && teacher.tap("添加"));
    ASSERT_TRUE(pupil->saveScreen(teacher.path("card.png")));
    const auto usualCamera = capture::StandIn::get();
    capture::StandIn::set({teacher.path("card.png"), true});
    ASSERT_TRUE(teacher.tap("扫一扫") && teacher.tap("加为好友"));
    capture::StandIn::set(usualCamera);
    ASSERT_TRUE(teacher.type("告诉对方你是谁", "我是新来的老师") && teacher.type("给对方起个好记的名字", "三号琴童"));
    ASSERT_TRUE(teacher.tap("发送申请") && teacher.waitFor("好友申请已发送") && teacher.tap("知道了"));

    pupil->back();
    expectPupilsBadges({1, 1}); // the address book and the tab
    ASSERT_TRUE(pupil->tap("通讯录") && pupil->tap("新的朋友") && pupil->waitFor("我是新来的老师"));
    ASSERT_TRUE(pupil->tap("同意") && pupil->waitFor("已添加"));
    pupil->back();
    ASSERT_TRUE(pupil->waitFor(teachersName));
    pupil->back();
    expectPupilsBadges({});
    ASSERT_TRUE(teacher.waitFor("三号琴童"));
}

void ChatRoad::talk()
{
    ASSERT_TRUE(teacher.tap("发消息") && say(teacher, "你好") && say(teacher, "今天练琴了吗"));
    expectPupilsBadges({2, 2});
    ASSERT_TRUE(pupil->tap("今天练琴了吗"));
    expectBothSee(privateLines = {"2 你好", "2 今天练琴了吗"});
    ASSERT_TRUE(pupil->type("输入消息", "练了") && pupil->tap("表情") && pupil->tap("[#微笑]") && pupil->tap("发送"));
    expectNext("3 练了[#微笑]");
    pupil->back(); // puts the emoji away

    TestGallery gallery;
    gallery.addPicture("score.png");
    ASSERT_TRUE(teacher.tap("更多") && teacher.tap("相册") && teacher.tap("score.png"));
    expectNext("2 picture");
    ASSERT_TRUE(pupil->tap("pictureBubble") && pupil->waitFor("bigImage") && pupil->tap("关闭"));

    ASSERT_TRUE(openCamera() && teacher.tap("快门") && teacher.waitFor("重拍") && teacher.tap("发送"));
    expectNext("2 picture");

    ASSERT_TRUE(openCamera() && hold("快门", [&] { return teacher.script<Photo>()->step() == Photo::Recording; }));
    ASSERT_TRUE(teacher.waitFor("重拍") && teacher.tap("发送"));
    expectNext("2 video");
    ASSERT_TRUE(pupil->tap("videoBubble") && pupil->waitFor("rotate-ccw") && pupil->tap("返回")); // played to its end

    ASSERT_TRUE(teacher.tap("语音"));
    ASSERT_TRUE(hold("按住 说话", [&] { return teacher.script<VoiceRecording>()->state() == VoiceRecording::Recording; }));
    expectNext("2 voice");
    ASSERT_TRUE(pupil->tap("voiceBubble") && teacher.tap("打字"));
}

void ChatRoad::shareAWork()
{
    Drafts::Work draft;
    draft.Id = 42;
    draft.HeadLine = "示范";
    draft.SecretCode = 7;
    Drafts::setKeys(draft, TestWork::steadyKeys(4, 100));
    Drafts(SeverLoad::LocalAllPaths).write(draft);

    ASSERT_TRUE(teacher.tap("更多") && teacher.tap("作品") && teacher.tap("示范") && teacher.tap("发送(1/9)"));
    ASSERT_TRUE(teacher.waitFor("作品已加入聊天"));
    teacher.back();
    expectNext("2 file");
    pupil->connectPiano();
    ASSERT_TRUE(pupil->tap("workBubble"));
    const QList<int> keys{20, 21, 22, 23};
    EXPECT_EQ(awaited(keys, [&] { return pupil->played().mid(0, 4); }), keys);
    pupil->shot("road-work");
    ASSERT_TRUE(teacher.tap("返回") && pupil->tap("返回"));
    expectTeachersBadges({});
    expectPupilsBadges({});
}

void ChatRoad::makeAGroupWithAnAdmin()
{
    ASSERT_TRUE(teacher.tap("添加") && teacher.tap("创建群聊") && teacher.tap("三号琴童") && teacher.tap("立即创建"));
    ASSERT_TRUE(say(teacher, "这是我们的群"));
    ASSERT_TRUE(pupil->tap("这是我们的群") && pupil->tap("聊天设置") && pupil->waitFor("全部成员"));

    ASSERT_TRUE(teacher.tap("聊天设置") && teacher.tap("群管理") && teacher.tap("设置为管理员") && teacher.waitFor("取消管理员"));
    ASSERT_TRUE(pupil->waitFor("群管理") && pupil->tap("群公告") && pupil->type("groupNotification", "，周六上课"));
    ASSERT_TRUE(pupil->tap("保存") && pupil->waitFor("群聊信息") && pupil->tap("返回"));
    ASSERT_TRUE(teacher.tap("返回") && teacher.waitFor("无公告，周六上课") && teacher.tap("返回"));
    ASSERT_TRUE(say(*pupil, "公告写好了"));
    expectBothSee({"2 这是我们的群", "3 公告写好了"});
    ASSERT_TRUE(pupil->tap("返回"));
}

void ChatRoad::goAwayAndComeBack()
{
    pupil->kill();
    ASSERT_TRUE(say(teacher, "谢谢") && say(teacher, "周六见") && teacher.tap("返回"));
    ASSERT_TRUE(teacher.tap("三号琴童") && say(teacher, "记得带谱子"));

    pupil.emplace(teacher, "13800000003");
    expectPupilsBadges({3});
    ASSERT_TRUE(pupil->tap("消息"));
    expectPupilsBadges({1, 2, 3});
    pupil->shot("road-back");
    ASSERT_TRUE(pupil->tap("记得带谱子"));
    expectNext("2 记得带谱子");
    ASSERT_TRUE(pupil->tap("返回") && teacher.tap("返回"));
    expectPupilsBadges({2, 2});

    ASSERT_TRUE(pupil->tap("周六见") && say(*pupil, "我回来了"));
    expectTeachersBadges({1, 1});
    ASSERT_TRUE(teacher.tap("我回来了"));
    expectBothSee({"2 这是我们的群", "3 公告写好了", "2 谢谢", "2 周六见", "3 我回来了"});
    ASSERT_TRUE(pupil->tap("返回") && teacher.tap("返回"));
    expectTeachersBadges({});
    expectPupilsBadges({});
}

TEST_F(ChatRoad, FromAQrCardToAGroup)
{
    ASSERT_NO_FATAL_FAILURE(befriendByQrCard());
    ASSERT_NO_FATAL_FAILURE(talk());
    ASSERT_NO_FATAL_FAILURE(shareAWork());
    ASSERT_NO_FATAL_FAILURE(makeAGroupWithAnAdmin());
    ASSERT_NO_FATAL_FAILURE(goAwayAndComeBack());
}
