/*
 * Measures two loading steps on generated data held in memory: parsing an XML document of about a
 * megabyte, and building the mipmaps of a 1024 by 1024 image.
 */
#include "common/code/core/BFB.h"
#include "common/code/core/BFXMLDocument.h"

#include <benchmark/benchmark.h>
#include <sstream>

namespace {

void ReadXmlDocument(benchmark::State& state)
{
    std::string file = "<CombatModelFile>\n";
    // Adds whole elements until the text reaches 1 MiB, so it ends slightly above that and stays
    // well formed.
    for (int i = 0; file.size() < 1024 * 1024; ++i) {
        file +=
            "\t<Weapon name = \"rifle_" + std::to_string(i) +
            "\" clipSize = \"30\" reloadSound = \"audio/weapons/rifle_reload.wav\">\n"
            "\t\t<Range>120.5</Range>\n\t\t<Description>A rifle &amp; its sight</Description>\n\t</Weapon>\n";
    }
    file += "</CombatModelFile>\n";
    std::istringstream in(file);
    for (auto _ : state) {
        // Reading to the end can leave the stream in a failed state, in which seekg does nothing,
        // so the flags are cleared first.
        in.clear();
        in.seekg(0);
        BFXMLDocument document;
        if (!document.Parse(in)) {
            state.SkipWithError("the document does not parse");
        }
    }
}
BENCHMARK(ReadXmlDocument)->Unit(benchmark::kMillisecond);

void MakeMipMaps(benchmark::State& state)
{
    constexpr std::uint32_t kSide = 1024;
    std::vector<std::uint8_t> pixels(kSide * kSide * 4);
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        // Multiplies before shifting and keeps the low byte: i = 1000 gives 1000000 >> 9 = 1953,
        // stored as 161.
        pixels[i] = std::uint8_t(i * i >> 9);
    }
    BFB image;
    image.SetFromPixels(pixels, kSide, kSide, 4, BFB::Format::A8R8G8B8);
    for (auto _ : state) {
        image.GenerateMipMaps();
    }
}
BENCHMARK(MakeMipMaps)->Unit(benchmark::kMillisecond);

} // namespace
