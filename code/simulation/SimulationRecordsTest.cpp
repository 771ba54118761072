#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/InventoryContents.h"
#include "code/simulation/Loadout.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

std::string Write(const BFStreamable& record)
{
    std::ostringstream out;
    record.WriteBin(out);
    return out.str();
}

bool Read(BFStreamable& record, const std::string& bytes)
{
    std::istringstream in(bytes);
    record.ReadBin(in);
    return bool(in);
}

TEST(FireTeamPosition, IndicesAreStreamedAsOneByte)
{
    FireTeamPosition sent;
    sent.mObjectID = 0x10002;
    sent.mCompany = 0x105;
    sent.mMember = 3;
    EXPECT_EQ(Write(sent), std::string("\x05\x02\x01\x05\0\0\x03", 7));
    FireTeamPosition read;
    EXPECT_TRUE(Read(read, Write(sent)));
    EXPECT_EQ(read.mObjectID, 0x10002);
    EXPECT_EQ(read.mCompany, 5u);
    EXPECT_EQ(read.mMember, 3u);
}

TEST(InventoryContents, IsReadWholeOrNotAtAll)
{
    InventoryContents sent;
    EXPECT_EQ(Write(sent), std::string(1, '\0'));
    sent.mEntries.Append({0, "m9.gun", 68, 4});
    sent.mEntries.Append({2, "frag.prj", 69, 0});
    const std::string bytes = Write(sent);
    EXPECT_EQ(bytes.substr(0, 18), std::string("\2\0\6\0\0\0m9.gun\x44\0\4\0\0\0", 18));
    InventoryContents read;
    EXPECT_TRUE(Read(read, bytes));
    ASSERT_EQ(read.mEntries.GetSize(), 2u);
    EXPECT_EQ(read.mEntries[1].file, "frag.prj");
    EXPECT_FALSE(Read(read, bytes.substr(0, bytes.size() - 1)));
    EXPECT_TRUE(read.mEntries.IsEmpty());
}

TEST(Loadout, SurvivesABinaryRoundTrip)
{
    Loadout sent;
    EXPECT_EQ(Write(sent).substr(0, 3), std::string("\0\2\0", 3));
    sent.mHasSettings = 1;
    sent.mSlots[0] = {68, "m9.gun", 1, 2, 3, 4, 5};
    sent.mSlots[3].file = "frag.prj";
    const std::string bytes = Write(sent);
    EXPECT_EQ(bytes.substr(3, 28), std::string("\x44\0\6\0\0\0m9.gun\1\0\0\0\2\0\3\0\4\0\0\0\5\0\0\0", 28));
    Loadout read;
    EXPECT_TRUE(Read(read, bytes));
    EXPECT_EQ(Write(read), bytes);
}

} // namespace
