#include "common/code/core/BFMemoryPool.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

TEST(BFMemoryPool, HandsOutNeighboursAndReusesTheLastReturned)
{
    BFMemoryPool<int> pool(32, 2, 1, "numbers");
    std::vector<int*> taken;
    for (int i = 0; i < 64; ++i) {
        taken.push_back(pool.Allocate());
        if (i % 32 > 0) {
            EXPECT_EQ(taken[std::size_t(i)], taken[std::size_t(i - 1)] + 1);
        }
    }
    EXPECT_EQ(pool.GetChunkCount(), 2);
    const int* late = pool.Allocate();
    EXPECT_EQ(pool.GetChunkCount(), 3);
    EXPECT_EQ(pool.Allocate(), late - 1);
    pool.Free(taken[5]);
    EXPECT_EQ(pool.Allocate(), taken[5]);
}

TEST(BFMemoryPool, IsThreadSafe)
{
    BFMemoryPool<int> pool(16, 1, 1, "numbers");
    const auto work = [&pool] {
        for (int i = 0; i < 20000; ++i) {
            int* mine = pool.Allocate();
            *mine = i;
            ASSERT_EQ(*mine, i);
            pool.Free(mine);
        }
    };
    std::thread other(work);
    work();
    other.join();
}

} // namespace
