#include "engine/Pages.h"
#include "social/moments/MomentCirl.h"
#include "testing/School.h"
#include "testing/TestGallery.h"

#include <gtest/gtest.h>

TEST(Moments, KeepsItsCoverAndLeadsToMyCreations)
{
    School school;
    TestGallery gallery;
    gallery.addPicture("a.png");
    Pages::get().open("MyAlbum");
    ASSERT_TRUE(school.tap("更换封面") && school.tap("a.png"));
    ASSERT_TRUE(school.waitFor([] { return !MomentCirl::CovingPath->isEmpty(); }));

    school.restartApp();
    ASSERT_TRUE(school.tap("消息"));
    Pages::get().open("WorkUI");
    Pages::get().open("MyAlbum");
    school.settle();
    EXPECT_FALSE(school.script<MomentCirl>()->Coveing().isEmpty());
    school.shot("moments");
    ASSERT_TRUE(school.tap("新动态") && school.tap("取消") && school.tap("新动态") && school.tap("从我的创作中选择"));
    school.settle();
    EXPECT_EQ(Pages::get().shown().last(), "CreationCetren");
}
