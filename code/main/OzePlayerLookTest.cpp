#include "code/main/CustomCharacter.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(OzePlayerLook, StoryCharactersAndCustomWomenAreNotPlain)
{
    const struct {
        const char* modelSet;
        std::uint8_t isCustom;
        std::int32_t gender;
        bool isPlain;
    } kCases[] = {
        {"r_tavrek_01.cms", 0, 0, true},  {"r_tavrek_01.cms", 0, 1, true}, {"r_osgar_02.cms", 0, 0, false},
        {"e_quellin.cms", 0, 0, false},   {"R_osgar_02.cms", 0, 0, true},  {"r_osgar_02.cms", 1, 0, true},
        {"r_tavrek_01.cms", 1, 1, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.modelSet);
        OzePlayerLook look;
        look.mModelSet = c.modelSet;
        look.mIsCustom = c.isCustom;
        look.mGender = c.gender;
        EXPECT_EQ(look.IsPlainCharacter(), c.isPlain);
    }
}

TEST(OzePlayerLook, SurvivesItsBinaryForm)
{
    OzePlayerLook sent;
    sent.mModelSet = "m";
    sent.mGameSet = "g";
    sent.mIsCustom = 1;
    sent.mSelection = 9;
    sent.SetFeatures(0x101, {1, 2, 3, 4, 5, 6});
    sent.SetOptions({10, 11, 12, 13, 14, 15, 16});
    std::stringstream bytes;
    sent.WriteBin(bytes);
    EXPECT_EQ(bytes.str(), std::string("\1\0\0\0m\1\0\0\0g\1\x9\1\1\2\3\4\5\6\xA\xB\xC\xD\xE\xF\x10", 26));
    OzePlayerLook read;
    read.ReadBin(bytes);
    EXPECT_TRUE(bytes);
    EXPECT_EQ(read.mGender, OzePlayerLook::kFemale);
    EXPECT_EQ(read.mFeatures, sent.mFeatures);
    EXPECT_EQ(read.mOptions, sent.mOptions);
}

TEST(CustomCharacter, BinaryFormFollowsTheFilesOrder)
{
    const CustomCharacter made = {"Ann", 1, 1, {7, 2, 3, 4, 5, 6}, {10, 11, 12, 13, 14, 15, 16}};
    std::stringstream file;
    WriteCustomCharacter(file, made);
    EXPECT_EQ(file.str(), std::string("\3\0\0\0Ann\1\7\0\0\0\1\0\0\0\4\2\5\6\3\xE\xA\x10\xD\xC\xB\xF", 28));
    CustomCharacter read;
    ReadCustomCharacter(file, read);
    EXPECT_TRUE(file);
    EXPECT_EQ(read.mName, "Ann");
    EXPECT_EQ(read.mFeatures, made.mFeatures);
    EXPECT_EQ(read.mOptions, made.mOptions);
}

} // namespace
