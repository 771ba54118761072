#pragma once

#include "code/main/TestGameData.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDStatus.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/TestInterface.h"

// For tests and benchmarks: the head-up display of the sample data, open but before play begins. Without a
// simulation, it shows the status given to HUDStatus::Set.
struct TestHud {
    TestHud()
    {
        BFStrMgr::Create()->LoadStrings("shell/english/");
        BFFontMgr::Create()->Initialize(-1);
        BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres");
        BFScreenMetrics::Get().SetDisplaySize(800, 600);
        ShellRoot& root = *ShellRoot::Create();
        root.Initialize("quarro.bfres", false);
        data.state.SetState(
            BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone, 0));
        root.OpenChild(root.GetChild(ShellRoot::kHud), false);
    }
    ~TestHud()
    {
        HUDStatus::Set({});
        ShellRoot::Destroy();
        BFFontMgr::Destroy();
        BFStrMgr::Destroy();
        BFScreenMetrics::Get() = {};
    }
    TestHud(const TestHud&) = delete;
    TestHud& operator=(const TestHud&) = delete;

    BFContainer& GetBody() { return *ShellRoot::Get()->GetHUDChild(BFHudContainer::kBody)->AsContainer(); }

    TestGameData data;
    QuadRenderer renderer;
};
