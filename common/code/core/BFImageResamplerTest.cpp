#include "common/code/core/BFImageResampler.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

TEST(BFImageResampler, AveragesNeighbouringPixels)
{
    std::vector<BFPixel> row;
    for (const int value : {0, 10, 250, 40, 50, 60, 70, 80}) {
        row.push_back({std::uint8_t(value), 0, 255, std::uint8_t(value)});
    }
    std::vector<BFPixel> same(8);
    EXPECT_EQ(BFImageResampler().Resize(row, 8, 1, same, 8, 1), same.data());
    EXPECT_EQ(same, row);

    // Centres 2 and 6, weights 0.34, 1, 0.34.
    std::vector<BFPixel> quarter(2);
    BFImageResampler().Resize(row, 8, 1, quarter, 2, 1);
    EXPECT_EQ(quarter[0], (BFPixel{159, 0, 255, 159}));
    EXPECT_EQ(quarter[1], (BFPixel{70, 0, 255, 70}));

    std::vector<BFPixel> tall(3);
    BFImageResampler().Resize(std::span(row).first(2), 1, 2, tall, 1, 3);
    EXPECT_EQ(tall[0].red, 0);
    EXPECT_EQ(tall[2].red, 10);
}

TEST(BFImageResampler, StopsWhenTheCallbackReturnsFalse)
{
    const std::vector<BFPixel> source(4 * 4, BFPixel{1, 1, 1, 1});
    std::vector<BFPixel> destination(4);
    std::vector<int> calls;
    const BFImageResampler resampler([&calls](int percent) {
        calls.push_back(percent);
        return percent < 25;
    });
    EXPECT_EQ(resampler.Resize(source, 4, 4, destination, 2, 2), nullptr);
    EXPECT_EQ(calls, (std::vector{0, 12, 25}));
    EXPECT_EQ(destination[0], BFPixel());
}

} // namespace
