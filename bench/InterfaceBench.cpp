/*
 * Measures the interface's work at three levels: drawing text, updating a container of components
 * and updating the whole HUD. Each benchmark prepares its objects before the loop, so only the
 * calls repeated in every frame are timed.
 */
#include "code/shell/hud/TestHud.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreen.h"
#include "platform/os/System.h"

#include <benchmark/benchmark.h>

namespace {

void TextDraw(benchmark::State& state) // 1000 letters, as in a full screen of lists
{
    BFFontMgr& fonts = *BFFontMgr::Create();
    fonts.Initialize(-1);
    if (!fonts.LoadFontFile(GetProgramFolder() + "data/shell/font.bfres")) {
        state.SkipWithError("make the sample data first");
        return;
    }
    for (auto _ : state) {
        // The text has forty characters with its spaces, so 25 lines make 1000. They are 16 apart,
        // the last at 24 * 16 = 384.
        for (std::int16_t line = 0; line < 25; ++line) {
            fonts.DrawTextAt("Forty letters make one line of the list.", 20, std::int16_t(line * 16), {},
                             fonts.GetFont(1));
        }
        fonts.FlushText();
    }
    BFFontMgr::Destroy();
}

void ComponentUpdate(benchmark::State& state) // 200 images in a container
{
    BFScreen root;
    BFContainer panel;
    for (int i = 0; i < 200; ++i) {
        const auto picture = BFRef<BFComponent>::Take(new BFComponent);
        picture->SetFlag(BFComponent::kHasQuad, true);
        picture->SetSize(20, 20);
        panel.AddChild(picture);
    }
    panel.Open();
    // Nothing changes the images between updates, so this is the cost of a panel at rest.
    for (auto _ : state) {
        panel.Update();
    }
}

void HeadUpDisplay(benchmark::State& state) // a frame of the whole HUD in a mission
{
    TestHud hud;
    PostToLocalSlot(kMsgStartPlay);
    PostToLocalSlot(kMsgStartHudTimer, 600.0f);
    // The status is set once, before the loop, so the measured frames show steady values rather
    // than a weapon being fired.
    HUDStatus status{.health = 3, .useDone = 0.5f, .spread = 0.1f};
    status.weapon = {.picture = "hud_rifle.bfb", .rounds = 20, .capacity = 30};
    HUDStatus::Set(status);
    for (auto _ : state) {
        ShellRoot::Get()->Update();
        hud.renderer.Take();
    }
}

BENCHMARK(TextDraw);
BENCHMARK(ComponentUpdate);
BENCHMARK(HeadUpDisplay);

} // namespace
