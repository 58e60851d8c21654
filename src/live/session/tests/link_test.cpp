#include "live/session/LinkProtocol.h"

#include <gtest/gtest.h>

namespace {

// Owner O; viewers V and W. A step is "SENDER text", a button, "+V" or "-V" for V's video, or "3s".
struct LinkCase {
    const char *what, *self;
    QStringList steps;
    QString state, sent = {};
};

struct Member {
    explicit Member(const QString &self) : link(self, "O") { link.listenFrom(1000); }

    void take(const QString &step)
    {
        if (step == "ask")
            link.request_Connect();
        else if (step == "agree")
            link.agree_Connect(0);
        else if (step == "stop")
            link.stop_Connect();
        else if (step == "again")
            link.TokenMessgeDeal(history.first());
        else if (step[0] == u'+' || step[0] == u'-')
            link.videoChanged(step.mid(1), step[0] == u'+');
        else if (step.startsWith("gone "))
            link.userLeft(step.mid(5));
        else if (step.endsWith(u's'))
            link.tick(step.chopped(1).toDouble());
        else
            link.TokenMessgeDeal(history.emplace_back(ControlMessage{step.mid(2), "O", true, step.left(1), ++nowMs, {}}));
    }
    QString state() const
    {
        return "piano " + link.holder() + (link.coHost().isEmpty() ? "" : ", beside " + link.coHost())
               + (link.isAsking() ? ", asking" : "") + (link.isCoHost() ? ", on air" : "")
               + (link.requests().isEmpty() ? "" : ", rows " + link.requests().join(""));
    }
    QString sent()
    {
        QStringList texts;
        for (const auto &message : link.takeOutgoing()) {
            EXPECT_TRUE(message.isGroup && message.conversationId == "O");
            texts += message.onlineOnly ? "(" + message.data + ")" : message.data;
        }
        return texts.join(' ');
    }

    LinkProtocol link;
    QList<ControlMessage> history;
    qint64 nowMs = 1000;
};

void check(std::initializer_list<LinkCase> cases)
{
    for (const auto &c : cases) {
        Member member(c.self);
        for (const auto &step : c.steps)
            member.take(step);
        EXPECT_EQ(member.state().toStdString(), c.state.toStdString()) << c.what;
        EXPECT_EQ(member.sent().toStdString(), c.sent.toStdString()) << c.what;
    }
}

}

TEST(LinkProtocol, AtTheOwner)
{
    check({
        {"each request makes a row", "O", {"V 连线请求V", "W 连线请求W", "V 连线请求V"}, "piano O, rows VWV"},
        {"rows wait for the newest", "O", {"V 连线请求V", "30s", "W 连线请求W", "59s"}, "piano O, rows VW"},
        {"and expire together", "O", {"V 连线请求V", "30s", "W 连线请求W", "61s"}, "piano O"},
        {"who has gone has no row", "O", {"V 连线请求V", "W 连线请求W", "gone V"}, "piano O, rows W"},
        {"the piano waits for the video", "O", {"V 连线请求V", "agree", "2s"}, "piano O, beside V", "连线同意V"},
        {"linked",
         "O",
         {"V 连线请求V", "agree", "+V", "2s", "2s"},
         "piano V, beside V",
         "连线同意V 连线权力V (连线权力V) (连线权力V)"},
        {"on air before the grant", "O", {"+V", "V 连线请求V", "agree"}, "piano V, beside V", "连线同意V 连线权力V"},
        {"one at a time", "O", {"V 连线请求V", "W 连线请求W", "agree", "agree", "+W"}, "piano O, beside V, rows W", "连线同意V"},
        {"no video comes", "O", {"V 连线请求V", "agree", "3s", "+V", "9s"}, "piano O", "连线同意V 连线终止V"},
        {"a check belongs to its own grant",
         "O",
         {"V 连线请求V", "W 连线请求W", "agree", "2s", "stop", "agree", "2s"},
         "piano O, beside W",
         "连线同意V 连线终止V 连线同意W"},
        {"the video goes",
         "O",
         {"V 连线请求V", "agree", "+V", "-V", "2s"},
         "piano O",
         "连线同意V 连线权力V 连线终止V (连线权力O) (连线权力O)"},
        {"the co-host ends it",
         "O",
         {"V 连线请求V", "agree", "+V", "V 连线终止V", "-V"},
         "piano O",
         "连线同意V 连线权力V (连线权力O)"},
        {"others can't end it",
         "O",
         {"V 连线请求V", "agree", "+V", "+W", "-W", "W 连线终止W", "W 连线终止V"},
         "piano V, beside V",
         "连线同意V 连线权力V"},
        {"forged", "O", {"W 连线请求V", "V 连线同意V", "V 连线权力V", "V 连线", "V 连线其他V"}, "piano O"},
        {"replayed", "O", {"V 连线请求V", "again"}, "piano O, rows V"},
    });
}

TEST(LinkProtocol, InTheAudience)
{
    check({
        {"asks once", "V", {"ask", "59s", "ask"}, "piano O, asking", "连线请求V"},
        {"granted", "V", {"ask", "O 连线同意V", "O 连线权力O"}, "piano O, beside V, on air", "连线请求V"},
        {"gets the piano", "V", {"ask", "O 连线同意V", "O 连线权力V", "61s"}, "piano V, beside V, on air", "连线请求V"},
        {"is sent off", "V", {"ask", "O 连线同意V", "O 连线权力V", "O 连线终止V"}, "piano O", "连线请求V"},
        {"missed the end", "V", {"ask", "O 连线同意V", "O 连线权力V", "O 连线权力O"}, "piano O", "连线请求V"},
        {"a repeat crosses the own end",
         "V",
         {"ask", "O 连线同意V", "O 连线权力V", "stop", "O 连线权力V"},
         "piano O",
         "连线请求V 连线终止V"},
        {"unasked", "V", {"O 连线同意V", "O 连线权力V"}, "piano O"},
        {"granted while the own row waits for a newer one",
         "V",
         {"ask", "59s", "W 连线请求W", "59s", "O 连线同意V"},
         "piano O, beside V, on air",
         "连线请求V"},
        {"granted too late", "V", {"ask", "60s", "O 连线同意V"}, "piano O", "连线请求V"},
        {"granted by a stranger", "V", {"ask", "W 连线同意V", "W 连线同意W", "W 连线权力W"}, "piano O, asking", "连线请求V"},
        {"an old grant is replayed",
         "V",
         {"ask", "O 连线同意V", "O 连线终止V", "ask", "again"},
         "piano O, asking",
         "连线请求V 连线请求V"},
        {"another's link ends", "V", {"ask", "O 连线同意W", "O 连线权力W", "W 连线终止W"}, "piano O, asking", "连线请求V"},
        {"comes during a link", "W", {"O 连线权力V", "V 连线请求V", "stop"}, "piano V, beside V"},
    });
}

TEST(LinkProtocol, CountsOnlyMessagesOfThisVisitAndGroup)
{
    for (const ControlMessage &message : {ControlMessage{"连线权力V", "O", true, "O", 999, {}},
                                          ControlMessage{"连线权力V", "O", false, "O", 2000, {}}, // the owner's private chat
                                          ControlMessage{"连线权力V", "Ochat1", true, "O", 2000, {}}}) {
        Member member("W");
        member.link.TokenMessgeDeal(message);
        EXPECT_EQ(member.state(), "piano O") << message.conversationId.toStdString();
    }
    Member member("W"); // a stored message that a repeat has overtaken
    member.link.TokenMessgeDeal({"连线权力O", "O", true, "O", 3000, {}});
    member.link.TokenMessgeDeal({"连线权力V", "O", true, "O", 2000, {}});
    EXPECT_EQ(member.state(), "piano O");
}

TEST(LinkProtocol, ShowsOnlyTheOwnerAndWhomTheOwnerHasNamed)
{
    Member member("W");
    for (const char *step : {"+V", "+X", "+O"})
        member.take(step);
    EXPECT_EQ(member.link.views(), QStringList{"O"});
    member.take("O 连线权力V");
    EXPECT_EQ(member.link.views(), (QStringList{"O", "V"}));
    for (const char *step : {"ask", "O 连线终止V", "O 连线同意W"})
        member.take(step);
    EXPECT_EQ(member.link.views(), (QStringList{"O", ""}));
}
