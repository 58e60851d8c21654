/*
 * Drives the older comment pages through School, which taps and waits for texts as a user would,
 * and compares the lists with the sheets behind them. The first test follows a work's comments
 * from the like to a deletion, the second feeds avatar paths to a row without opening a page, and
 * the third runs the same steps on both reply pages. What a page takes when it opens has to be set
 * before Pages::open().
 */
#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/comments/CeatComment.h"
#include "older/comments/CentenChils.h"
#include "older/comments/CommentRows.h"
#include "older/comments/ReplyComs.h"
#include "testing/School.h"
#include "works/detail/CollectData.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

static ReviewData comment(int id, int work, const QString &content, qint64 user)
{
    return {.rev_id = QString::number(id),
            .rev_TypeID = work,
            .rev_userid = QString::number(user),
            .rev_userNickName = "小明",
            .rev_content = content,
            .rev_liked = 5,
            .rev_CreateTime = "2021/3/4 10:00:00",
            .rev_GiveUser = "0"};
}

static QStringList contents(const QList<ReviewData> &comments)
{
    QStringList all;
    for (const ReviewData &one : comments)
        all += one.rev_content;
    return all;
}

TEST(OlderCommentsTest, CommentsOfOneWork)
{
    School school;
    const qint64 me = SeverLoad::PianoUser.Id;
    // All have the same name and time, and two the same id: only the user's id tells whose they are.
    ExcelHelper::ChangeExcel(ExcelAccess::path(), [&](Excels &book) {
        // In the sheet these are rows 2 to 5: ids 4, 2, 3 and 4, the second of them on work 9 and
        // the first by another user.
        for (const ReviewData &row : {comment(4, 7, "别人的", me + 1), comment(2, 9, "别的作品", me), comment(3, 7, "第一条", me),
                                      comment(4, 7, "第二条", me)})
            ExcelAccess::AddRow(book, CeatComment::Sheet, row);
    });
    CreatRank::SquaresData->CreativeCenter.Id = 7;
    CreatRank::SquaresData->CreativeCenter.HeadLine = "雨";
    CreatRank::SquaresData->CreativeCenter.Like = 5;
    Pages::get().open("CentenChils");
    ASSERT_TRUE(school.tap("like") && school.waitFor("6"));
    school.shot("older-work");
    ASSERT_TRUE(school.tap("like") && school.waitFor("5"));
    ASSERT_TRUE(school.tap("comments") && school.waitFor("还没有评论")); // as long as there is a network
    school.back();

    Device::get().setReach(Device::None);
    ASSERT_TRUE(school.tap("comments") && school.waitFor("第二条"));
    auto shown = [&] { return contents(static_cast<DataCreateCom *>(school.script<CeatComment>()->comments())->backing()); };
    EXPECT_THAT(shown(), ElementsAre("别人的", "第一条", "第二条"));
    ASSERT_TRUE(school.tap("点赞", true) && school.waitFor("取消点赞") && school.tap("回复", true)
                && school.waitFor("回复 小明"));
    school.shot("older-comments");

    // The first delete button belongs to "别人的", so WarnPageShow() only shows its notice and the
    // question doesn't open.
    ASSERT_TRUE(school.tap("删除", true) && school.waitFor("该条评论不是您的评论"));
    EXPECT_FALSE(school.sees("确定要删除该评论？"));
    ASSERT_TRUE(school.tap("删除") && school.waitFor("确定要删除该评论？") && school.tap("删除"));
    // WarnPageHide() comes after `removed`, so once the panel is closed the write is over and the
    // lists have been told.
    ASSERT_TRUE(school.waitFor([&] { return !Pages::get().isOpen("EditoIntance"); }));
    EXPECT_THAT(shown(), ElementsAre("别人的", "第一条"));
    // Row 2 has the id 4 too but another user, so the search went on to row 5.
    EXPECT_THAT(contents(ExcelAccess::SelectMenuTableCreate(CeatComment::Sheet)), ElementsAre("别人的", "别的作品", "第一条"));

    ASSERT_TRUE(school.tap("查看回复") && school.waitFor("还没有回复"));
    EXPECT_TRUE(school.sees("第一条"));
}

TEST(OlderCommentsTest, AvatarsComeFromTheUsersFolderOnly)
{
    School school;
    const QString user = SeverLoad::LocalAllPaths, other = school.path("app/13800000001/head.jpg");
    const struct {
        // `headPath` chooses the source: "0" gives the picture in AllCreate named after the
        // nickname, "1" the path in `userHead`, an empty one nothing. Another user's folder, a way
        // there through ".." and a web address give no avatar.
        QString headPath, userHead, nickname, avatar;
    } cases[]{
        {"", user + "/head.jpg", "小明", ""},
        {"0", user + "/head.jpg", "小明", user + "/AllCreate/小明.jpg"},
        {"1", user + "/head.jpg", "小明", user + "/head.jpg"},
        {"1", other, "小明", ""},
        {"1", user + "/../13800000001/head.jpg", "小明", ""},
        {"1", "https://example.com/head.jpg", "小明", ""},
    };
    CreatPrefab row;
    for (const auto &one : cases) {
        row.SetItemData(
            {.rev_userhead = one.userHead, .rev_userNickName = one.nickname, .rev_HeadPath = one.headPath, .rev_GiveUser = "2"});
        EXPECT_EQ(row.shown()["avatar"].toString(), one.avatar) << one.headPath.toStdString() << one.userHead.toStdString();
    }
    row.SetItemData({.rev_userNickName = "../../13800000001/head", .rev_HeadPath = "0"});
    EXPECT_TRUE(row.shown()["avatar"].toString().startsWith(user + "/AllCreate/"));
    row.OnComLiveClick(); // it isn't known whether the user likes it
    EXPECT_EQ(row.shown()["likes"].toInt(), 0);
}

TEST(OlderCommentsTest, RepliesOfBothPages)
{
    School school;
    const QString me = QString::number(SeverLoad::PianoUser.Id);
    const QList<ReplyComData> replies{
        {.ID = 11, .userid = me, .userNickName = "甲", .content = "一", .liked = 1},
        {.ID = 12, .userid = "1", .userNickName = "乙", .content = "二", .liked = 3, .ReplyGive = 1},
        {.ID = 13, .userid = me, .userNickName = "甲", .content = "三", .liked = 3}};
    // Comment 3 counts as liked from here on, so on the work's page the tap takes 5 likes to 4,
    // while the song's record says "0" and goes to 6.
    CollectData::toggle(CollectData::Like, 3);
    int passedOn = 0;
    const auto behind = ReplyComs::GiveSet.subscribe([&](const ReviewData &comment) { passedOn = comment.rev_liked; });
    for (const bool ofSong : {false, true}) {
        (ofSong ? ReplyComs::CommentChildData : CreatPrefab::CreatePerson) = comment(3, 7, "好听", 1);
        const QString page = ofSong ? "ReplyToComment" : "ReplyComs", sheet = ofSong ? "Sheet12" : "Sheet13";
        // Awake() takes the comment while the page opens, so the static is filled first.
        Pages::get().open(page);
        ASSERT_TRUE(school.waitFor("好听"));
        auto &script = *school.script<ReplyComs>();
        EXPECT_EQ(script.shown()["liked"].toBool(), !ofSong); // a work's page looks at the user's likes, a song's at the record
        script.OnGiveAlikeClick();
        EXPECT_EQ(script.shown()["likes"].toInt(), ofSong ? 6 : 4);
        EXPECT_EQ(passedOn, ofSong ? 6 : 0);

        auto stored = [&] {
            std::vector<QString> all;
            for (const CommentReviewData &row : ExcelAccess::SelectCommentTable(sheet))
                all.push_back(row.com_id + row.com_content + row.com_GiveUser);
            return all;
        };
        script.addReplies(replies);
        script.addReplies(replies.mid(0, 1)); // again
        ASSERT_TRUE(school.waitFor("回复 3"));
        EXPECT_EQ(static_cast<DataComToCom *>(script.replies())->GetItemDataByIndex(0)->ID, 12);
        // The list is changed before the store task runs, so the sheet may lag behind what the
        // page shows.
        school.settle();
        // The second call deleted the row of reply 11 and added it again behind 13. The last digit
        // is `ReplyGive`.
        EXPECT_THAT(stored(), ElementsAre("12二1", "13三0", "11一0"));
        school.shot("older-" + page);

        ASSERT_TRUE(school.tap("删除") && school.waitFor("确定要删除该评论？") && school.tap("删除") && school.waitFor("回复 2"));
        // The button tapped was that of reply 13, the last in the list 12, 11, 13; `removed` took
        // it off the page.
        EXPECT_THAT(stored(), ElementsAre("12二1", "11一0"));
    }
}
