/*
 * Uses pools so small that the place of each block can be followed by hand. The tests cover growth
 * with a move, the read-only state with both results of Clone, and a pool that is used before
 * Init.
 */
#include "common/code/core/BFBufferPool.h"

#include <gtest/gtest.h>

namespace {

using Buffer = BFRef<BFBufferPool::Buffer>;

TEST(BFBufferPool, GrowingABufferKeepsItsBytes)
{
    BFBufferPool pool(4, 64, 5);
    Buffer first = pool.AllocateBuffer();
    const Buffer second = pool.AllocateBuffer();
    // The first buffer gets block 0. The second finds that taken and gets block 1.
    ASSERT_TRUE(first->Reserve(60) && second->Reserve(1));
    EXPECT_EQ(first->GetCapacity(), 64);
    const std::uint8_t* place = first->GetData();
    first->GetData()[59] = 7;
    // Blocks 2 and 3 are the first aligned pair that is free; block 0 is returned after the copy.
    ASSERT_TRUE(first->Reserve(100)); // the next block is in use
    EXPECT_NE(first->GetData(), place);
    EXPECT_EQ(first->GetData()[59], 7);
    EXPECT_EQ(first->GetCapacity(), 128);
    // Five blocks aren't free while the second buffer holds one, and the failed call leaves the
    // capacity alone.
    EXPECT_FALSE(first->Reserve(5 * 64));
    EXPECT_EQ(first->GetCapacity(), 128);

    first = nullptr;
    const Buffer third = pool.AllocateBuffer();
    EXPECT_TRUE(third->Reserve(64));
    // A new buffer tries block 0 first, which has been free since the move.
    EXPECT_EQ(third->GetData(), place);
}

TEST(BFBufferPool, BuffersAreReadOnlyAfterClearLive)
{
    BFBufferPool pool(2, 16, 8);
    Buffer buffer = pool.AllocateBuffer();
    ASSERT_TRUE(buffer->Reserve(16));
    buffer->SetLength(3);
    buffer->GetData()[2] = 9;
    buffer->ClearLive();
    buffer->SetLength(5);
    EXPECT_EQ(buffer->GetLength(), 3);
    EXPECT_FALSE(buffer->Reserve(1));

    // With a single holder, this also makes the buffer writable again.
    EXPECT_EQ(buffer->Clone(), buffer);
    const Buffer other = buffer;
    const Buffer copy = buffer->Clone();
    ASSERT_NE(copy, buffer);
    EXPECT_TRUE(copy->IsWritable());
    EXPECT_EQ(copy->GetLength(), 3);
    EXPECT_EQ(copy->GetData()[2], 9);
    EXPECT_FALSE(buffer->Clone()); // both buffers are in use
}

TEST(BFBufferPool, IsEmptyBeforeInit)
{
    BFBufferPool pool;
    EXPECT_FALSE(pool.AllocateBuffer());
    pool.Init(1, 16, 4);
    std::uint32_t first = 0;
    EXPECT_FALSE(pool.FindBlocks(4, first)); // the last possible run is never used
    // Reserve can still take all four blocks, since it extends the empty run at block 0 without a
    // search.
    EXPECT_TRUE(pool.AllocateBuffer()->Reserve(4 * 16));
}

} // namespace
