#include "common/code/ui/BFScreen.h"

#include "common/code/core/BFModsMgr.h"
#include "common/code/core/BFRandom.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

constexpr std::uint32_t kQuestionBox = 10, kWelcome = 31;

TEST(BFScreen, LoadsTheSampleDataAndOpensADialogBox)
{
    TestInterface test;
    TestInterface::CopySampleData();
    EXPECT_TRUE(BFStrMgr::Get()->LoadStrings("shell/english/"));
    EXPECT_TRUE(BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres"));
    EXPECT_GT(BFFontMgr::Get()->GetFont(0).GetTextWidth("Play"), 10);
    EXPECT_EQ(BFStrMgr::Get()->GetString(TextId(103, 0)), "Loading");

    BFScreen root;
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    EXPECT_GE(root.GetChildCount(), 81u);
    BFComponent* const box = root.GetChild(kQuestionBox);
    EXPECT_EQ(box->GetName(), "QuestionBox");
    EXPECT_FALSE(box->IsLoadedOnDemand());
    EXPECT_TRUE(root.GetChild(kWelcome)->IsLoadedOnDemand());

    EXPECT_TRUE(root.OpenChild(box, true));
    EXPECT_FALSE(root.OpenChild(box, true));
    box->Update();
    EXPECT_GT(test.renderer.Take().size(), 3u);
    root.CloseAll();
    EXPECT_TRUE(root.GetOpenScreens().empty());
}

TEST(BFScreen, BackKeyReturnsToThePreviousScreen)
{
    TestInterface test;
    TestInterface::CopySampleData();
    BFScreen root;
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    BFContainer* const first = root.GetChild(kQuestionBox)->AsContainer();
    BFContainer* const second = root.GetChild(kWelcome)->AsContainer();
    root.OpenChild(second, true, first->GetId());
    TestListener closed({kMsgScreenClosed});
    second->HandleMessage(*BFGameMessage::Create(kMsgUiBack));
    EXPECT_THAT(root.GetOpenScreens(), testing::ElementsAre(BFRef<BFContainer>(first)));
    EXPECT_EQ(closed.Take().size(), 1u); // the screen was loaded on demand
}

TEST(BFScreen, ReloadedScreenKeepsItsPosition)
{
    constexpr std::uint32_t kMissions = 32;
    TestInterface test;
    TestInterface::CopySampleData();
    BFScreen root;
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    const int left = root.GetChild(kMissions)->GetPosition().x;
    EXPECT_GT(left, 0); // beside its menu
    root.UnloadShellScreens();
    EXPECT_EQ(root.GetChild(kMissions)->GetPosition().x, left);
}

TEST(BFScreen, ReportsTheMissingFile)
{
    TestInterface test;
    BFFileSystem::Get().BuildRoots("data");
    BFScreen root;
    EXPECT_EQ(root.Initialize("Quarro.bfres", false), -1);
    EXPECT_THAT(test.log.Take(), HasSubstr("BFRootContainer::Initialize | 343] could not load quarro.bfres"));
}

// Corrupts files at random: each must either load, or fail with an error record that names it.
TEST(BFScreen, DamagedFilesAreReported)
{
    constexpr int kRounds = 60;
    const struct {
        std::string file;
        std::function<bool()> load;
    } kCases[] = {
        {"data/shell/quarro.bfres", [] { return BFScreen().Initialize("quarro.bfres", false) == 0; }},
        {"data/shell/font.bfres",
         [] {
             BFFontMgr::Get()->Clear();
             return BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres");
         }},
        {"data/shell/english/strings.bfres", [] { return BFStrMgr::Get()->LoadStrings("shell/english/"); }},
    };
    TestInterface test;
    TestInterface::CopySampleData();
    BFRandom random;
    random.Seed(7);
    for (const auto& [file, load] : kCases) {
        SCOPED_TRACE(file);
        const std::string sound = TestFolder::Read(file);
        int failures = 0;
        for (int round = 0; round < kRounds; ++round) {
            std::string damaged = sound;
            const auto pick = [&] { return std::size_t(random.GetIntInRange(0, int(sound.size()) - 1)); };
            for (int i = random.GetIntInRange(1, 4); i > 0; --i) {
                damaged[pick()] = char(random.GetIntInRange(0, 255));
            }
            if (round % 3 == 0) {
                damaged.resize(pick());
            }
            TestFolder::Write(file, damaged);
            test.log.Take();
            if (!load()) {
                ++failures;
                EXPECT_THAT(test.log.Take(), HasSubstr(std::filesystem::path(file).filename().string()));
            }
        }
        EXPECT_GT(failures, kRounds / 4);
    }
}

TEST(BFScreen, DamagedFilesOfAModFallBackToTheGamesOwn)
{
    TestInterface test;
    TestInterface::CopySampleData();
    for (const std::string file : {"shell/quarro.bfres", "shell/font.bfres", "shell/english/strings.bfres"}) {
        TestFolder::Write("mods/a/" + file, TestFolder::Read("data/" + file).substr(0, 3000));
    }
    TestFolder::Write("ModsSet.txt", "\"mods/a/\"");
    BFFileSystem::Get().BuildRoots("data");
    BFModsMgr::Get().ScanMods();
    BFScreen root;
    EXPECT_EQ(root.Initialize("quarro.bfres", false), 0);
    EXPECT_TRUE(BFFontMgr::Get()->LoadFontFile("mods/a/shell/font.bfres"));
    EXPECT_TRUE(BFStrMgr::Get()->LoadStrings("shell/english/"));
    const std::string log = test.log.Take();
    for (const char* const file : {"quarro", "font", "strings"}) {
        EXPECT_THAT(log, HasSubstr(file + std::string(".bfres is damaged")));
    }
}

} // namespace
