#include "common/code/core/BFImageResampler.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

struct Contributors { // source pixels that make up an output pixel
    std::uint32_t first;
    std::vector<float> weights; // their sum is 1
};

double GetBlackmanWeight(double t)
{
    const double angle = 2 * std::numbers::pi * t;
    return std::abs(t) <= 0.5 ? 0.42 + 0.5 * std::cos(angle) + 0.08 * std::cos(2 * angle) : 0;
}

std::vector<Contributors> FindContributors(std::uint32_t sourceSize, std::uint32_t size)
{
    const double scale = double(size) / sourceSize;
    const double factor = std::min(scale, 1.0); // shrinking widens the window
    const double reach = 0.5 / factor;
    std::vector<Contributors> contributors(size);
    for (std::uint32_t i = 0; i < size; ++i) {
        const double centre = i / scale + (scale < 1 ? reach : 0);
        // Pixels at the very edge of the window have no weight.
        int first = std::clamp(int(std::floor(centre - reach)) + 1, 0, int(sourceSize) - 1);
        int last = std::clamp(int(std::ceil(centre + reach)) - 1, 0, int(sourceSize) - 1);
        if (first > last) {
            std::swap(first, last); // halfway between two pixels
        }
        std::vector<double> weights;
        double sum = 0;
        for (int position = first; position <= last; ++position) {
            sum += weights.emplace_back(GetBlackmanWeight((centre - position) * factor));
        }
        contributors[i].first = std::uint32_t(first);
        for (const double weight : weights) {
            contributors[i].weights.push_back(
                float(sum > 1e-9 ? weight / sum : 1.0 / double(weights.size())));
        }
    }
    return contributors;
}

struct Sum {
    float alpha = 0, blue = 0, green = 0, red = 0;

    void Add(BFPixel pixel, float weight)
    {
        alpha += float(pixel.alpha) * weight;
        blue += float(pixel.blue) * weight;
        green += float(pixel.green) * weight;
        red += float(pixel.red) * weight;
    }
    BFPixel Round() const
    {
        const auto round = [](float value) { return std::uint8_t(value + 0.5f); };
        return {round(alpha), round(blue), round(green), round(red)};
    }
};

} // namespace

BFPixel* BFImageResampler::Resize(std::span<const BFPixel> source, std::uint32_t sourceWidth,
                                  std::uint32_t sourceHeight, std::span<BFPixel> destination,
                                  std::uint32_t width, std::uint32_t height) const
{
    const std::vector<Contributors> columns = FindContributors(sourceWidth, width);
    std::vector<BFPixel> narrowed(std::size_t(width) * sourceHeight);
    for (std::uint32_t y = 0; y < sourceHeight; ++y) {
        if (mProgress && !mProgress(int(y * 50 / sourceHeight))) {
            return nullptr;
        }
        const BFPixel* from = &source[std::size_t(y) * sourceWidth];
        BFPixel* to = &narrowed[std::size_t(y) * width];
        for (const auto& [first, weights] : columns) {
            Sum sum;
            const BFPixel* pixel = from + first;
            for (const float weight : weights) {
                sum.Add(*pixel++, weight);
            }
            *to++ = sum.Round();
        }
    }
    const std::vector<Contributors> rows = FindContributors(sourceHeight, height);
    std::vector<Sum> sums(width);
    for (std::uint32_t y = 0; y < height; ++y) {
        std::ranges::fill(sums, Sum());
        const BFPixel* from = &narrowed[std::size_t(rows[y].first) * width];
        for (const float weight : rows[y].weights) {
            for (Sum& sum : sums) {
                sum.Add(*from++, weight);
            }
        }
        std::ranges::transform(sums, &destination[std::size_t(y) * width], &Sum::Round);
    }
    return destination.data();
}
