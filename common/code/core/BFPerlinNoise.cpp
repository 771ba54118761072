/*
 * Computes gradient noise: each whole-number point gets a slope of length 1 from shuffled tables,
 * and a value blends what the slopes at the surrounding corners give. Place splits a coordinate
 * into cells, offsets and weight, and the noise methods look up and blend 4 or 8 corners. The
 * constructor fills the tables, which are only read afterwards. The pattern repeats every 256
 * units.
 */
#include "common/code/core/BFPerlinNoise.h"

#include <numeric>
#include <random>

namespace {

// One coordinate: the whole numbers on either side, the offsets from them and the weight of the upper one.
struct Place {
    explicit Place(float coordinate)
    {
        // The cells wrap at 256, and 4096 is a multiple of that, so the shift doesn't change them.
        // Coordinates must be at least -4096. For -0.25, shifted is 4095.75, the cells are 255 and
        // 0, and the offsets 0.75 and -0.25.
        const float shifted = coordinate + 4096; // positive, so that truncation rounds down
        const int whole = int(shifted);
        const float r = shifted - float(whole);
        cells = {std::uint8_t(whole), std::uint8_t(whole + 1)};
        offsets = {r, r - 1};
        // This curve is flat at 0 and 1, so the noise has no creases where cells meet.
        blend = r * r * (3 - 2 * r);
    }
    std::array<std::uint8_t, 2> cells;
    std::array<float, 2> offsets;
    float blend;
};

float Mix(float a, float b, float t)
{
    // With t = 0 this is exactly a, so the noise is exactly 0 at whole numbers.
    return a + t * (b - a);
}

} // namespace

BFPerlinNoise::BFPerlinNoise()
{
    std::minstd_rand random; // the fixed seed gives the same noise on every run
    const auto component = [&random] { return (float(random() % 512) - 256) / 256; };
    std::iota(mOrder.begin(), mOrder.end(), std::uint8_t(0));
    // Shuffle and slopes draw from the same generator, so changing their order changes the noise.
    std::ranges::shuffle(mOrder, random);
    for (BFVector2& slope : mSlopes2) {
        slope = {component(), component()};
        slope *= 1 / std::sqrt(slope.LengthSquared());
    }
    for (BFVector3& slope : mSlopes3) {
        slope = {component(), component(), component()};
        slope /= std::sqrt(slope.LengthSquared());
    }
}

const BFPerlinNoise& BFPerlinNoise::Get()
{
    static const BFPerlinNoise noise;
    return noise;
}

float BFPerlinNoise::PerlinNoise2D(float x, float y) const
{
    const Place px(x), py(y);
    const auto corner = [&](int i, int j) {
        const std::uint8_t column = mOrder[px.cells[i]];
        const std::uint8_t cell = mOrder[std::uint8_t(column + py.cells[j])];
        return mSlopes2[cell].Dot({px.offsets[i], py.offsets[j]});
    };
    const auto row = [&](int j) { return Mix(corner(0, j), corner(1, j), px.blend); };
    return Mix(row(0), row(1), py.blend);
}

float BFPerlinNoise::PerlinNoise3D(float x, float y, float z) const
{
    const Place px(x), py(y), pz(z);
    const auto corner = [&](int i, int j, int k) {
        const std::uint8_t column = mOrder[px.cells[i]];
        const std::uint8_t cell = mOrder[std::uint8_t(column + py.cells[j])];
        // Corners that are neighbours in z use adjacent slopes, without another lookup in mOrder.
        return mSlopes3[std::uint8_t(cell + pz.cells[k])].Dot({px.offsets[i], py.offsets[j], pz.offsets[k]});
    };
    const auto row = [&](int j, int k) { return Mix(corner(0, j, k), corner(1, j, k), px.blend); };
    const auto layer = [&](int k) { return Mix(row(0, k), row(1, k), py.blend); };
    return Mix(layer(0), layer(1), pz.blend);
}
