#include "engine/pools/PoolManager.h"
#include "testing/TestStage.h"

#include <gtest/gtest.h>

TEST(ObjectPool, HandsOutWhatCameBackFirst)
{
    Pools::ObjectPool<int> pool([made = 0]() mutable { return ++made; });
    const int first = pool.Get(), second = pool.Get();
    pool.Release(second);
    pool.Release(first);
    pool.Release(first); // only a warning
    EXPECT_EQ(pool.Get(), second);
    EXPECT_EQ(pool.Get(), first);
    EXPECT_EQ(pool.Get(), 3);
}

struct PoolManagerTest : testing::Test {
    TestStage stage;
    Pools::PoolManager &pools = Pools::PoolManager::Instance();
    std::unique_ptr<QQmlComponent> prefab = std::make_unique<QQmlComponent>(&stage.window.engine());

    PoolManagerTest() { prefab->setData("import QtQuick\nItem {}", {}); }
};

TEST_F(PoolManagerTest, ReusesItemsAndDropsIdlePools)
{
    const QPointer<QQuickItem> item = pools.Get(prefab.get(), {3, 4}, 0, stage.window.stage());
    const QPointer<QQuickItem> lasting = pools.GetAll(prefab.get());
    EXPECT_THROW(pools.Release(lasting), std::invalid_argument);
    pools.ReleaseAll(lasting);
    pools.Release(item);
    EXPECT_FALSE(item->isVisible());
    EXPECT_EQ(pools.Get(prefab.get()), item);

    stage.run(16);
    ASSERT_TRUE(item);
    pools.Release(item);
    stage.run(16);
    EXPECT_FALSE(item);
    EXPECT_TRUE(lasting);
    prefab.reset();
    EXPECT_FALSE(lasting);
}

TEST_F(PoolManagerTest, ForgetsItemsThatHaveEnded)
{
    auto page = std::make_unique<QQuickItem>();
    pools.Get(prefab.get(), {}, 0, page.get());
    QQuickItem *spare = pools.Get(prefab.get());
    pools.Release(spare);
    page.reset();
    delete spare;
    EXPECT_TRUE(pools.GetPool(prefab.get()).UserDict().empty());
    EXPECT_TRUE(pools.GetPool(prefab.get()).UnUseList().empty());
}
