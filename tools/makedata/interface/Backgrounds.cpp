#include "tools/makedata/interface/Interface.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFText.h"
#include "common/code/core/records/FieldValue.h"
#include "tools/makedata/pictures/Painter.h"
#include "tools/makedata/pictures/Skyline.h"

#include <future>

namespace {

using Palette = std::array<std::array<std::uint8_t, 4>, 256>; // alpha, red, green, blue

Palette MakePalette(const BFString& colours) // "RRGGBB RRGGBB ...", from the darkest up
{
    constexpr int kLength = 6;
    std::vector<BFVector3> steps;
    for (int start = 0; start < colours.GetLength(); start += kLength + 1) {
        HexColor::Parse(colours.Mid(start, start + kLength), steps.emplace_back());
    }
    Palette palette = {};
    for (std::size_t i = 0; i < palette.size() && steps.size() > 1; ++i) {
        const float place = float(i) / float(palette.size()) * float(steps.size() - 1);
        const auto step = std::size_t(place);
        const BFVector3 rgb = steps[step] + (steps[step + 1] - steps[step]) * (place - float(step));
        const auto toByte = [](float value) { return std::uint8_t(std::lround(value)); };
        palette[i] = {255, toByte(rgb.x), toByte(rgb.y), toByte(rgb.z)};
    }
    return palette;
}

// An image with a palette and without mip levels, in the first file version that has palettes.
std::string MakePaletteImage(const Palette& palette, const std::vector<std::uint8_t>& pixels)
{
    constexpr std::uint32_t kVersion = 7, kBits = 8;
    std::ostringstream out;
    const auto put = [&out](const auto&... values) { (WriteBytes(out, values), ...); };
    const auto flag = [](bool on) { return std::uint8_t(on); };
    put(kVersion, std::uint32_t(Skyline::kWidth), std::uint32_t(Skyline::kHeight));
    put(flag(true), kBits, flag(true), flag(false), std::array{kBits, kBits, kBits, kBits}, palette);
    out.write(reinterpret_cast<const char*>(pixels.data()), std::streamsize(pixels.size()));
    put(std::uint32_t(0), std::array<std::uint8_t, 7>{});                // neither entries nor flags
    put(std::array<std::uint32_t, 4>{0, 2, 3, 0}, std::uint8_t(0));      // blending, which isn't used
    put(std::array<std::uint32_t, 6>{}, std::array<std::uint32_t, 2>{}); // a still picture of one level
    put(std::uint8_t(0), std::int32_t(-1));                              // no text
    return out.str();
}

} // namespace

bool MakeBackgrounds(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const source =
        ParseSource(folders.from / "sample-src/backgrounds.xml", "Backgrounds", document);
    if (!source) {
        return false;
    }
    std::vector<std::future<std::vector<std::uint8_t>>> views; // each is painted in its own thread
    std::vector<Palette> lights;
    for (const BFXMLTag& tag : source->Children()) {
        if (tag.GetName() == "View") {
            const Skyline view{int(ParseInt(GetText(tag, "seed"))), ParseFloat(GetText(tag, "sun")),
                               ParseFloat(GetText(tag, "clouds"))};
            views.push_back(std::async(std::launch::async, &Skyline::Paint, view));
        } else if (tag.GetName() == "Light") {
            lights.push_back(MakePalette(GetText(tag, "colours")));
        }
    }
    int number = 0;
    for (auto& view : views) {
        const std::vector<std::uint8_t> pixels = view.get();
        for (const Palette& light : lights) {
            const BFString file = "background" + BFString::FormatZeroPadded(++number, 2) + ".bfb";
            if (!WriteDataFile(folders.to / "shell/art" / file.GetText(), MakePaletteImage(light, pixels))) {
                return false;
            }
        }
    }
    return true;
}
