/*
 * Checks pools that hand out the latest returned element first and that reset elements through a
 * release callback or, for lists, by emptying them.
 */
#include "foundation/pools/list_pool.h"
#include "support/app.h"
#include <gtest/gtest.h>

namespace {

using kestrevan::platform::ListPool;

class ListPools : public AppTest {};

TEST_F(ListPools, HandsOutTheLastGivenBackFirst) {
    kestrevan::platform::ObjectPool<int> pool([](int& element) { ++element; }, [](int& element) { element = 0; });
    const auto a = pool.Get(), b = pool.Get();
    EXPECT_EQ(*a, 1);
    pool.Release(a);
    pool.Release(b);
    pool.Release(a); // a second time: nobody else may get it as well
    EXPECT_EQ(*a, 0);
    EXPECT_EQ(pool.countInactive(), 2);

    // b came back after a, so it leaves first; the repeated release of a left two idle elements,
    // not three.
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    EXPECT_EQ(pool.countAll(), 2);
    EXPECT_EQ(pool.countActive(), 2);
}

TEST_F(ListPools, EmptiesListsWhenTheyComeBack) {
    const auto list = ListPool<float>::Get();
    *list = {1, 2, 3};
    ListPool<float>::Release(list);
    EXPECT_EQ(ListPool<float>::Get(), list);
    EXPECT_TRUE(list->empty());
}

} // namespace
