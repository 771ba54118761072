#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreen.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {

void TextDraw(benchmark::State& state) // 1000 letters, as on a full screen of lists
{
    BFFontMgr& fonts = *BFFontMgr::Create();
    fonts.Initialize(-1);
    const auto program = std::filesystem::canonical("/proc/self/exe").parent_path();
    if (!fonts.LoadFontFile(BFString((program / "data/shell/font.bfres").string()))) {
        state.SkipWithError("make the sample data first");
        return;
    }
    for (auto _ : state) {
        for (std::int16_t line = 0; line < 25; ++line) {
            fonts.DrawTextAt("Forty letters make one line of the list.", 20, std::int16_t(line * 16), {},
                             fonts.GetFont(1));
        }
        fonts.FlushText();
    }
    BFFontMgr::Destroy();
}

void ComponentUpdate(benchmark::State& state) // 200 pictures in a container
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
    for (auto _ : state) {
        panel.Update();
    }
}

BENCHMARK(TextDraw);
BENCHMARK(ComponentUpdate);

} // namespace
