#include "tools/makedata/pictures/Skyline.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/pictures/Buildings.h"

#include <array>

namespace {

constexpr int kWidth = Skyline::kWidth, kHeight = Skyline::kHeight;
constexpr float kShore = 748;                   // where the water begins; all lengths are pixels
constexpr float kLamp = 0.97f, kFacade = 0.03f; // brightness of lit windows, and what dark ones add to walls

// Value noise in several octaves.
class Hills {
public:
    explicit Hills(Chance& chance)
    {
        std::ranges::generate(mHeights, [&] { return chance(0, 1); });
    }
    float operator()(float x, float y) const
    {
        float sum = 0, part = 0.5f;
        for (int size = 0; size < 5; ++size, part /= 2, x *= 2.03f, y *= 2.03f) {
            sum += part * Get(x, y);
        }
        return sum;
    }

private:
    static constexpr int kSide = 64;

    float Get(float x, float y) const
    {
        return GetHills(x, y, [this](int column, int row) {
            return mHeights[std::size_t(row & (kSide - 1)) * kSide + std::size_t(column & (kSide - 1))];
        });
    }

    std::array<float, std::size_t(kSide) * kSide> mHeights;
};

class SkylinePainter {
public:
    explicit SkylinePainter(const Skyline& view)
        : mChance(view.seed), mHills(mChance), mSun(view.sun * kWidth), mClouds(view.clouds)
    {
    }
    std::vector<std::uint8_t> Paint();

private:
    struct Row { // buildings at the same distance
        float size, ground, tone, mist;
        float lamps; // share of lit windows
    };

    void PaintSky();
    void PaintRow(const Row& row);
    void PaintSmoke(BFVector2 from, float size, float tone);
    void PaintWater();
    void PaintQuay();
    void Finish();

    float GetGlow(float x, float y, float reach) const
    {
        return std::exp(-std::hypot((x - mSun) * 0.62f, y - kShore + 60) / reach);
    }
    template <class Tone> void Cover(int top, int bottom, Tone tone) // tone(x, y, old)
    {
        for (int y = std::max(top, 0); y < std::min(bottom, kHeight); ++y) {
            for (int x = 0; x < kWidth; ++x) {
                float& pixel = mTones[std::size_t(y) * kWidth + std::size_t(x)];
                pixel = tone(float(x), float(y), pixel);
            }
        }
    }

    Chance mChance;
    Hills mHills;
    float mSun, mClouds;
    std::vector<float> mTones = std::vector<float>(std::size_t(kWidth) * kHeight);
};

void SkylinePainter::PaintSky()
{
    Cover(0, kHeight, [this](float x, float y, float) {
        const float height = 1 - y / kShore;
        const float glow = GetGlow(x, y, 330);
        const float air = 0.56f - 0.30f * GetStep(0, 1, height) + 0.42f * glow;
        // Cloud banks seem closer together further away.
        const float depth = 1 / (height + 0.16f);
        const float bank = mHills(x / 520 * (0.6f + depth * 0.2f) + depth, depth * 2.4f + y / 260);
        const float cloud = GetStep(0.62f - 0.3f * mClouds, 0.86f - 0.2f * mClouds, bank);
        const float edge = cloud * (1 - cloud) * 4; // lit from below
        return air + cloud * (0.10f * glow - 0.08f * height - 0.02f) + edge * (0.04f + 0.22f * glow);
    });
}

void SkylinePainter::PaintRow(const Row& row)
{
    Buildings all(mChance, kWidth, kHeight, row.ground, row.size, row.lamps);
    all.FillRow();
    for (const BFVector2& chimney : all.smoke) {
        PaintSmoke(chimney, row.size, row.tone);
    }
    Cover(0, int(row.ground), [&](float x, float y, float old) {
        const float light = GetGlow(x, y, 260);
        const float haze = row.mist * GetStep(row.ground - 260 * row.size, row.ground, y) * (0.5f + light);
        const float wall = row.tone + 0.10f * light + haze + kFacade * all.windows.Get(x, y);
        const float behind = std::lerp(old, wall, all.walls.Get(x, y));
        return std::lerp(behind, kLamp, all.lamps.Get(x, y) * 0.85f);
    });
}

void SkylinePainter::PaintSmoke(BFVector2 from, float size, float tone)
{
    const float wind = mChance(1.4f, 2.2f), darkness = std::lerp(tone, 0.55f, 0.55f);
    for (float way = 0; way < 1; way += 0.004f) {
        const float radius = (6 + 70 * way) * size;
        const float x = from.x + 330 * size * std::pow(way, wind) + mChance(-0.4f, 0.4f) * radius;
        const float y = from.y - 190 * size * std::pow(way, 0.8f) + mChance(-0.4f, 0.4f) * radius;
        const float amount = 0.16f * (1 - way), light = darkness + 0.25f * GetGlow(x, y, 300);
        const int left = std::max(int(x - radius), 0), right = std::min(int(x + radius), kWidth - 1);
        const int top = std::max(int(y - radius), 0), bottom = std::min(int(y + radius), kHeight - 1);
        for (int row = top; row <= bottom; ++row) {
            for (int column = left; column <= right; ++column) {
                const float away = std::hypot(float(column) - x, float(row) - y) / radius;
                float& pixel = mTones[std::size_t(row) * kWidth + std::size_t(column)];
                pixel = std::lerp(pixel, light, amount * (1 - GetStep(0, 1, away)));
            }
        }
    }
}

void SkylinePainter::PaintWater()
{
    Cover(int(kShore), kHeight, [this](float x, float y, float) {
        const float depth = (y - kShore) / (kHeight - kShore);
        const float wave = mHills(x / (60 + 240 * depth), (y - kShore) / (2 + 9 * depth)) - 0.5f;
        const float mirrored = std::clamp(2 * kShore - y - 3 + wave * 60 * depth, 0.0f, kShore - 1);
        const float aside = std::clamp(x + wave * 26 * (0.2f + depth), 0.0f, float(kWidth - 1));
        const float sky = mTones[std::size_t(mirrored) * kWidth + std::size_t(aside)];
        return sky * (0.86f - 0.34f * depth) + wave * 0.10f * (0.4f + GetGlow(x, 2 * kShore - y, 300));
    });
}

void SkylinePainter::PaintQuay()
{
    Mask mask(kWidth, kHeight);
    constexpr float kTop = 958;
    mask.Box(0, kTop, kWidth, kHeight);
    mask.Box(0, kTop - 5, kWidth, kTop);
    for (float x = mChance(20, 80); x < kWidth; x += 96) { // a railing
        mask.Box(x, kTop - 54, x + 4, kTop);
    }
    for (const float y : {kTop - 54, kTop - 30}) {
        mask.Box(0, y, kWidth, y + 3);
    }
    Cover(int(kTop) - 60, kHeight, [&](float x, float y, float old) {
        const float stone = 0.045f + 0.05f * mHills(x / 40, y / 12) * GetStep(kHeight, kTop, y);
        return std::lerp(old, stone, mask.Get(x, y));
    });
}

void SkylinePainter::Finish()
{
    Cover(0, kHeight, [this](float x, float y, float old) {
        const float haze = 0.10f * GetGlow(x, y, 220); // light in the air, also in front of near things
        const float corner = std::hypot(x / kWidth - 0.56f, (y / kHeight - 0.52f) * 0.8f);
        return (old + haze) * (1 - 0.55f * GetStep(0.32f, 0.80f, corner)) + mChance(-0.006f, 0.006f);
    });
}

std::vector<std::uint8_t> SkylinePainter::Paint()
{
    constexpr Row kRows[] = {
        {0.34f, kShore - 26, 0.47f, 0.14f, 0.0f}, // far away
        {0.58f, kShore - 12, 0.31f, 0.16f, 0.05f},
        {1.00f, kShore, 0.13f, 0.10f, 0.12f},
    };
    PaintSky();
    for (const Row& row : kRows) {
        PaintRow(row);
    }
    PaintWater();
    PaintQuay();
    Finish();
    std::vector<std::uint8_t> result(mTones.size());
    std::ranges::transform(mTones, result.begin(),
                           [](float tone) { return std::uint8_t(std::clamp(tone * 256, 0.0f, 255.0f)); });
    return result;
}

} // namespace

std::vector<std::uint8_t> Skyline::Paint() const
{
    return SkylinePainter(*this).Paint();
}
