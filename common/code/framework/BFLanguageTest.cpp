#include "common/code/framework/BFLanguage.h"

#include "common/code/core/BFFileSystem.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

TEST(BFLanguage, FollowsTheSystemLanguageIfInstalled)
{
    struct Case {
        const char* what;
        unsigned language, country;
        bool isDemo;
        const char* installed;
        const char* name;
        bool isNorthAmerica;
    };
    const Case kCases[] = {
        {"german", 7, 1, false, "de_ding.fsb", "german", false},
        {"german without its files", 7, 1, false, "ding.fsb", "english", false},
        {"german demo", 7, 1, true, "de_ding.fsb", "english", false},
        {"canadian french", 12, 3, false, "fr_ding.fsb", "french", true},
        {"american english", 9, 1, false, "en_ding.fsb", "english", true},
        {"british english", 9, 2, false, "ding.fsb", "english", false},
        {"spanish", 10, 1, false, "sp_ding.fsb", "spanish", false},
        {"unknown", 0, 1, false, "ding.fsb", "english", false},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.what);
        const TestFolder folder;
        TestFolder::Write(std::string("data/audio/") + c.installed);
        BFFileSystem::Get().BuildRoots("data");
        const BFLanguage::Choice choice = BFLanguage::Choose(c.language | c.country << 10, c.isDemo);
        EXPECT_EQ(choice.name, c.name);
        EXPECT_EQ(choice.isNorthAmerica, c.isNorthAmerica);
    }
}

TEST(BFLanguage, NamesMapToIndices)
{
    EXPECT_EQ(BFLanguage::GetIndex("french"), 2);
    EXPECT_EQ(BFLanguage::GetIndex("Italian"), 5);
    EXPECT_EQ(BFLanguage::GetIndex("latin"), 1);
}
