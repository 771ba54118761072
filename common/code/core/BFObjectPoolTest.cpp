/*
 * Checks growth, shrinking and the memory count of a pool used directly, then reuse through new
 * and delete of a class with its own pool.
 */
#include "common/code/core/BFObjectPool.h"

#include "common/code/core/BFPooledObject.h"

#include <gtest/gtest.h>

namespace {

class Pooled : public BFPooledObject<Pooled> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "Pooled", 1, 2};
    std::int64_t mValue = 0;
};

TEST(BFObjectPool, ShrinksToItsFirstChunk)
{
    BFObjectPool pool(4, "Sample", "Script", 8, 16);
    const std::size_t memoryAtStart = pool.GetMemory();
    EXPECT_EQ(pool.GetNumBlocks(), 1);
    std::vector<void*> taken;
    for (int i = 0; i < 13; ++i) {
        taken.push_back(pool.Get());
    }
    // The 13 objects are 8 from the first chunk, 4 from the second and 1 from the third.
    EXPECT_EQ(pool.GetNumBlocks(), 3);
    EXPECT_EQ(pool.GetNodesCreated(), 16);
    EXPECT_EQ(pool.GetMemory(), memoryAtStart + 2 * (4 * 16 + 12));
    for (int i = 0; i < 12; ++i) { // the third chunk stays in use
        pool.Release(taken[std::size_t(i)]);
    }
    pool.Shrink();
    EXPECT_EQ(pool.GetNumBlocks(), 2);
    // 15 were free, 3 of them in the third chunk; the second chunk took its 4 away.
    EXPECT_EQ(pool.GetFree(), 11);
    // taken[8] to taken[11] went with the second chunk, so taken[7] is now last in the free list.
    EXPECT_EQ(pool.Get(), taken[7]); // free objects keep their order
    pool.Release(taken[7]);
    pool.Release(taken[12]);
    pool.Shrink();
    EXPECT_EQ(pool.GetNumBlocks(), 1);
    EXPECT_EQ(pool.GetMemory(), memoryAtStart);
}

TEST(BFObjectPool, ServesNewAndDelete)
{
    const auto first = std::make_unique<Pooled>();
    auto second = std::make_unique<Pooled>();
    EXPECT_EQ(Pooled::GetPool().GetFree(), 0);
    const void* place = second.get();
    second.reset();
    // No other place is free, so new must return this one.
    EXPECT_EQ(std::make_unique<Pooled>().get(), place);
}

} // namespace
