#include "code/main/OzeSaveGameHeader.h"
#include "code/main/TestMission.h"
#include "code/shell/ShellRoot.h"

namespace {

using enum ShellRoot::Screen;

TEST(DebriefMenu, PageStaysOpenIfLoadingFails)
{
    const TestMission mission("m01.mis");
    OzeSaveGameHeader gone;
    gone.mFileName = "gone.sav";
    OzeDataMgr::Get()->AddSaveHeader(gone);
    ShellRoot& root = *ShellRoot::Get();
    root.OpenChild(root.GetChild(kDebriefMenu), false);
    root.GetChild(kDebriefMenu)->AsContainer()->FindChildByName("LastSave")->Click();
    EXPECT_TRUE(root.GetChild(ShellRoot::kMessageBox)->IsVisible());
    EXPECT_TRUE(root.GetChild(kDebriefObjectivesPanel)->IsVisible());
}

} // namespace
