#include "code/shell/BFLoadingScreen.h"

#include "code/main/TestGame.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/TestInterface.h"

#include <gtest/gtest.h>

namespace {

TEST(BFLoadingScreen, ShowsHintsAndProgress)
{
    TestInterface test;
    TestInterface::CopySampleData();
    ASSERT_TRUE(BFStrMgr::Get()->LoadStrings("shell/english/"));
    BFScreen root;
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    auto& screen = dynamic_cast<BFLoadingScreen&>(*root.GetChild(ShellRoot::kLoadingScreen));
    const auto getLine = [&screen](std::uint32_t line) {
        return dynamic_cast<BFLabel&>(*screen.GetChild(0)->GetChild(line)).GetText();
    };
    screen.ShowHints("rivalry");
    EXPECT_EQ(getLine(0), "Two teams, each with an objective of its own.");
    screen.ShowStatus(TextId(103, 0));
    EXPECT_EQ(getLine(0), "Loading");
    EXPECT_FALSE(screen.GetChild(0)->GetChild(6)->IsVisible()); // the picture

    SetLoadStatusText(TextId(103, 0));
    const std::pair<int, int> kSteps[] = {{0, 0}, {50, 24}, {100, 49}};
    for (const auto& [percent, done] : kSteps) {
        SetLoadProgress(percent);
        screen.UpdateScreenRect();
        const std::string bar =
            std::string(std::size_t(done), ':') + std::string(std::size_t(49 - done), '.');
        EXPECT_EQ(getLine(5), ("Loading [" + bar + "]").c_str());
    }
    SetLoadStatusText(0);
}

TEST(BFLoadingScreen, ShowsTextsOfTheCurrentCoopMap)
{
    SampleFolder folder;
    TestGame game;
    auto& screen = dynamic_cast<BFLoadingScreen&>(*ShellRoot::Get()->GetChild(ShellRoot::kLoadingScreen));
    OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    info.mGameType = OzeGameInfo::kCoOpMission;
    info.mCurrentMap = "m01.mis";
    const std::pair<int, std::uint32_t> kParts[] = {{0, 6}, {1, 6}, {2, 11}}; // map, first text
    for (const auto& [part, text] : kParts) {
        info.mMissionCounter = part;
        screen.ShowModeHints();
        EXPECT_EQ(dynamic_cast<BFLabel&>(*screen.GetChild(0)->GetChild(0)).GetText(),
                  BFStrMgr::Get()->GetString(TextId(114, text)));
    }
}

} // namespace
