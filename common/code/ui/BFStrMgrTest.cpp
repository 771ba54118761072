#include "common/code/ui/BFStrMgr.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

std::string MakeEntries(const std::vector<std::string>& texts)
{
    std::ostringstream out;
    WriteBytes(out, std::uint16_t(texts.size()));
    for (const std::string& text : texts) {
        BFString(text).WriteBin(out);
        WriteBytes(out, std::uint16_t(0));
    }
    return out.str();
}

void WriteTables() // the second one is in a separate file
{
    std::ostringstream out;
    BFString("Texts").WriteBin(out);
    WriteBytes(out, std::array<std::uint16_t, 3>{1, 0, 2});
    BFString("Menu").WriteBin(out);
    BFString().WriteBin(out);
    out << std::string(2, '\0') << MakeEntries({"Play", "100%% done", "%1 of %0%", "%x %2."});
    BFString("Credits").WriteBin(out);
    BFString("credits.bfres").WriteBin(out);
    out << std::string("\0\1", 2);
    TestFolder::Write("data/shell/english/strings.bfres", out.str());
}

TEST(BFStrMgr, MissingTextsAreReplacedByAnExplanation)
{
    TestInterface test;
    BFStrMgr& texts = *BFStrMgr::Get();
    EXPECT_EQ(texts.GetString(0), "<invalid>");
    WriteTables();
    TestFolder::Write("data/shell/english/strings.txt");
    BFFileSystem::Get().BuildRoots("data");
    EXPECT_TRUE(texts.LoadStrings("shell/english/"));

    EXPECT_EQ(texts.GetString(0), "Play");
    EXPECT_EQ(texts.GetString(40), "NULL table=Menu, idx=40");
    EXPECT_EQ(texts.GetString(TextId(7, 0)), "<invalid>");
    EXPECT_EQ(texts.FormatWithText(1, nullptr), "100% done");
    EXPECT_EQ(texts.FormatString(2, {"3", "5"}), "5 of 3");
    EXPECT_EQ(texts.FormatString(3, {}), "%x .");

    constexpr std::uint32_t kCredits = TextId(1, 0);
    for (int i = 0; i < 2; ++i) { // recorded each time, as the file may still appear
        EXPECT_EQ(texts.GetString(kCredits), "NULL table=Credits, idx=0");
        EXPECT_THAT(test.log.Take(), HasSubstr("could not find [credits.bfres]"));
    }
    TestFolder::Write("data/shell/english/credits.bfres", MakeEntries({"Many"}));
    BFFileSystem::Get().BuildRoots("data");
    EXPECT_EQ(texts.GetString(kCredits), "Many");
    TestFolder::Write("data/shell/english/credits.bfres", MakeEntries({"More"}));
    EXPECT_EQ(texts.GetString(kCredits), "Many");
    texts.UnloadTable(1);
    EXPECT_EQ(texts.GetString(kCredits), "More");
}

TEST(BFStrMgr, KeyedTextsCanBeWordsOrQuotedTexts)
{
    TestInterface test;
    TestFolder::Write("data/shell/english/strings.txt", "TITLE \"Hello world\" more\r\n"
                                                        "//TITLE No\n// TITLE No\nALONE\n\n"
                                                        "\tQUOTE  \"say \\\"a\\\\b\\\"\"\n"
                                                        "TWICE one\nTWICE two\n" +
                                                            std::string(2047, 'x') + "\nLATE text\n");
    BFFileSystem::Get().BuildRoots("data");
    BFStrMgr& texts = *BFStrMgr::Get();
    EXPECT_FALSE(texts.LoadStrings("shell/english/")); // a line is too long
    EXPECT_THAT(test.log.Take(), HasSubstr("strings.txt is damaged"));

    const std::pair<const char*, const char*> kTexts[] = {
        {"TITLE", "Hello world"},       {"QUOTE", "say \"a\\b\""},          {"TWICE", "two"},
        {"ALONE", "!find key [ALONE]"}, {"//TITLE", "!find key [//TITLE]"}, {"LATE", "!find key [LATE]"}};
    for (const auto& [key, text] : kTexts) {
        EXPECT_EQ(texts.GetKeyedString(key), text);
        EXPECT_EQ(texts.HasKey(key), *text != '!') << key;
    }
    std::filesystem::remove("data/shell/english/strings.txt");
    BFFileSystem::Get().BuildRoots("data");
    texts.LoadStrings("shell/english/");
    EXPECT_FALSE(texts.HasKey("TITLE"));
}

TEST(BFStrMgr, KeyedTextsOfAllActiveModsAreRead)
{
    TestInterface test;
    TestFolder::Write("data/shell/english/strings.txt", "run Run\nrifle Rifle");
    TestFolder::Write("mods/a/shell/english/strings.txt", "rifle A\npistol A");
    TestFolder::Write("mods/b/shell/english/strings.txt", "rifle B\nknife B");
    TestFolder::Write("mods/c/shell/english/strings.txt", "run C");
    TestFolder::Write("ModsSet.txt", "mods/b/ mods/a/");
    BFFileSystem::Get().BuildRoots("data");
    BFModsMgr::Get().ScanMods();
    BFStrMgr& texts = *BFStrMgr::Get();
    texts.LoadStrings("shell/english/");
    for (const auto& [key, text] :
         {std::pair("run", "Run"), {"rifle", "B"}, {"pistol", "A"}, {"knife", "B"}}) {
        EXPECT_EQ(texts.GetKeyedString(key), text);
    }
}

} // namespace
