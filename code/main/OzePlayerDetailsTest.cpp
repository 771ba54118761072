#include "code/main/OzePlayerDetails.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(OzePlayerDetails, BinaryFormHasAFixedOrder)
{
    OzePlayerDetails details;
    details.mName = "ann";
    details.mDisplayName = "Ann2";
    details.mPlayerClass = 8;
    details.mReserved = 1;
    details.mIsReady = 2;
    details.mIsOut = 3;
    details.mStatistics.mCounters[16] = 77;
    details.mLook.mModelSet = "e_quellin.cms";
    details.mTeamOrdinal = 5;
    details.mLoadout.mSelectedItem = 3;
    std::stringstream stream;
    details.WriteBin(stream);

    BFString name, displayName;
    name.ReadBin(stream);
    displayName.ReadBin(stream);
    EXPECT_EQ(name, "ann");
    EXPECT_EQ(displayName, "Ann2");
    EXPECT_EQ(ReadBytes<std::uint32_t>(stream), 8u);
    EXPECT_EQ(ReadBytes<std::uint32_t>(stream) & 0xFFFFFF, 0x030201u); // the 4th byte counts the statistics
    stream.seekg(0);

    OzePlayerDetails read;
    read.ReadBin(stream);
    EXPECT_TRUE(stream);
    EXPECT_EQ(CountBytesLeft(stream), 0u);
    EXPECT_EQ(read.mStatistics.mCounters[16], 77);
    EXPECT_EQ(read.mLook.mModelSet, "e_quellin.cms");
    EXPECT_EQ(read.mTeamOrdinal, 5);
    EXPECT_EQ(read.mLoadout.mSelectedItem, 3);
    EXPECT_EQ(read.mLoadout.mSlots[1].file, "m9.gun");
}

TEST(OzePlayerDetails, ResetKeepsOnlyTheDisplayName)
{
    OzePlayerDetails details;
    details.mName = details.mDisplayName = "Ann";
    details.mPlayerClass = 8;
    details.mLoadout = {};
    details.Reset();
    EXPECT_EQ(details.mName, "");
    EXPECT_EQ(details.mDisplayName, "Ann");
    EXPECT_EQ(details.mPlayerClass, 1u);
    EXPECT_EQ(details.mLoadout.mSlots[0].file, "as9.gun");
}

} // namespace
