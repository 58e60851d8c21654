#include "engine/Pages.h"
#include "webapi/HttpApi.h"
#include "works/creations/LoadContent.h"
#include "works/editor/tests/Studio.h"

#include <gtest/gtest.h>

using QK::WebAPI::Client::HttpApi;

TEST(RecordingRoad, FromTheCreateWorkPageThroughTheEditorToReview)
{
    Studio studio;
    studio.connectPiano();
    Pages::get().open("CreationCetren"); // it waits, covered, while the work is made
    Pages::get().open("RecordVideoWorks");
    ASSERT_TRUE(studio.tap("开始创作") && studio.isInEditor());
    ASSERT_TRUE(studio.tap("带视频录制") && studio.startTake());
    ASSERT_TRUE(studio.waitFor([] { return StartVideo::Clock.hasStarted(); }, 0));
    ASSERT_TRUE(studio.strike({{1000, 40, 200}, {1300, 40, 0}}));
    ASSERT_TRUE(studio.waitFor([] { return StartVideo::Clock.msAt(capture::now()) > 1000; }, 0));
    ASSERT_TRUE(studio.save());
    // A second visit that saves nothing must not hide the first one's draft.
    ASSERT_TRUE(studio.tap("开始创作") && studio.isInEditor());
    studio.editor().retrunClick(false);
    ASSERT_TRUE(studio.isHome());
    studio.back();
    const auto draft = studio.drafts().list().value(0);
    ASSERT_FALSE(draft.VideoUrl.isEmpty());

    ASSERT_TRUE(studio.tap("草稿") && studio.tap("未命名作品") && studio.isInEditor());
    EXPECT_EQ(studio.rollText(), Studio::textOf(draft));
    ASSERT_TRUE(studio.save());
    studio.settle();
    EXPECT_EQ(studio.script<LoadContent>()->drafts()->TotalItemCount(), 1);

    ASSERT_TRUE(studio.tap("发布或删除") && studio.tap("发布到广场") && studio.type("给作品起个名字", "第一首"));
    for (const char *words : {"话题", "# 钢琴考级", "完成", "提交审核"})
        ASSERT_TRUE(studio.tap(words)) << words;
    ASSERT_TRUE(studio.waitFor("已提交至审核") && studio.tap("知道了"));
    const auto sent = HttpApi::CreativeGetList({1, 1, {}}).value().Data.value().value(0);
    EXPECT_EQ(sent.VideoOffset * 1000, draft.VideoOffset);
    EXPECT_EQ(studio.drafts().read(draft.Id).value().VideoOffset, draft.VideoOffset);

    ASSERT_TRUE(studio.server().command("approve " + studio.serverSaid("review").section(' ', 0, 0)));
    ASSERT_TRUE(studio.tap("作品"));
    studio.settle();
    studio.shot("works-with-cover");
    ASSERT_TRUE(studio.tap("第一首"));
    EXPECT_TRUE(Pages::get().isOpen("CreatePage"));
}
