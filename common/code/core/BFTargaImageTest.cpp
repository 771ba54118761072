#include "common/code/core/BFTargaImage.h"

#include <gtest/gtest.h>
#include <random>
#include <sstream>

namespace {

struct Header {
    char imageType = 2;
    char width = 2;
    char height = 2;
    char bitsPerPixel = 32;
    char descriptor = 0;
    char colorMapLength = 0;
    char colorMapType = 0;
};

std::string Write(const Header& header)
{
    return {3,
            header.colorMapType,
            header.imageType,
            0,
            0,
            header.colorMapLength,
            0,
            24,
            0,
            0,
            0,
            0,
            header.width,
            0,
            header.height,
            0,
            header.bitsPerPixel,
            header.descriptor,
            'i',
            'd',
            '!'};
}

std::string Read(const std::string& file) // returns the pixels' bytes
{
    std::istringstream in(file);
    BFTargaImage image;
    if (!image.Read(in)) {
        return "refused";
    }
    return {image.GetPixels().begin(), image.GetPixels().end()};
}

TEST(BFTargaImage, ReadsEverySupportedForm)
{
    const std::string picture = "abgrABGRABGRABGR"; // top row first; files have blue, green, red, alpha
    const std::pair<Header, std::string> kFiles[] = {
        {{.descriptor = 32}, "bgraBGRABGRABGRA"},
        {{}, "BGRABGRAbgraBGRA"},
        {{.colorMapLength = 2, .colorMapType = 1}, "123456BGRABGRAbgraBGRA"},
        {{.imageType = 10, .descriptor = 32},
         std::string("\0bgra\x82"
                     "BGRA",
                     10)},
        {{.imageType = 10},
         std::string("\2BGRABGRAbgra\xFF"
                     "BGRA",
                     18)},
    };
    for (const auto& [header, pixels] : kFiles) {
        EXPECT_EQ(Read(Write(header) + pixels), "abgrABGRABGRABGR") << &header - &kFiles[0].first;
    }
}

TEST(BFTargaImage, RejectsUnsupportedForms)
{
    const Header kHeaders[] = {{.imageType = 1},    {.bitsPerPixel = 24}, {.descriptor = 64},
                               {.colorMapType = 2}, {.colorMapType = 1},  {.height = 127}};
    for (const Header& header : kHeaders) {
        EXPECT_EQ(Read(Write(header) + std::string(100, 'x')), "refused") << &header - kHeaders;
    }
}

TEST(BFTargaImage, ReadsBackWhatItWrites)
{
    const std::string surface = "bgraBGRA--bgraBGRA--"; // rows with a gap
    BFTargaImage image;
    image.SetFromPixels({reinterpret_cast<const std::uint8_t*>(surface.data()), surface.size()}, 2, 2, 10);
    std::stringstream file;
    image.Write(file);
    EXPECT_EQ(file.str().substr(12), std::string("\2\0\2\0\x20\x20"
                                                 "bgraBGRAbgraBGRA",
                                                 22));
    EXPECT_EQ(Read(file.str()), "abgrABGRabgrABGR");
}

TEST(BFTargaImage, SurvivesDamagedFiles)
{
    std::mt19937 random(146);
    int refused = 0;
    for (int round = 0; round < 500; ++round) {
        std::string file = Write({.imageType = char(random() % 2 ? 2 : 10), .width = 9, .height = 9});
        for (int i = 0; i < 9 * 9 * 5; ++i) {
            file += char(random());
        }
        file[random() % 18] = char(random());
        refused += Read(file.substr(0, random() % 2 ? file.size() : random() % file.size())) == "refused";
    }
    EXPECT_GT(refused, 100);
    EXPECT_LT(refused, 450);
}

} // namespace
