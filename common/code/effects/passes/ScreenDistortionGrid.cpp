#include "common/code/effects/passes/ScreenDistortionGrid.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFMath.h"
#include "common/code/core/BFPerlinNoise.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFClockMgr.h"

#include <cmath>

namespace {

constexpr int kColumns = 64, kRows = 48;

float gApproach = 0.4f; // per second
const BFConsoleVariable kApproach("intScalerVel", &gApproach, "float");

// How far a vertex may move: not at all at the edge of the picture, and fully from a tenth inwards.
float GetFreedom(int i, int count)
{
    return std::min({float(i) / float(count / 10), float(count - i) / float(count / 10), 1.0f});
}

std::vector<std::uint16_t> MakeTriangles()
{
    std::vector<std::uint16_t> triangles;
    for (int i = 0; i < kColumns; ++i) {
        for (int j = 0; j < kRows; ++j) {
            const int here = i * (kRows + 1) + j, right = here + kRows + 1;
            for (const int corner : {here, right, right + 1, here, right + 1, here + 1}) {
                triangles.push_back(std::uint16_t(corner));
            }
        }
    }
    return triangles;
}

} // namespace

void ScreenDistortionGrid::Step(float seconds, PostProcessManager& passes)
{
    const float step = seconds * gApproach;
    mStrength =
        mStrength > mTarget ? std::max(mStrength - step, mTarget) : std::min(mStrength + step, mTarget);
    if (mStrength <= 0) {
        return;
    }
    constexpr float kPhaseSpeed = 0.75f;
    mPhase = std::fmod(mPhase + kPhaseSpeed * seconds, 2 * kBFPi);
    if (mTriangles.empty()) {
        mTriangles = MakeTriangles();
        mCorners.resize((kColumns + 1) * (kRows + 1));
    }
    Animate();
    passes.CopyBackBufferToFull();
    passes.DrawSceneCopy(mCorners, mTriangles);
}

void ScreenDistortionGrid::Animate()
{
    constexpr float kAmplitude = 0.025f, kNoise = 2.5f, kLeastNoise = 0.4f, kNoisePeriod = 1200;
    constexpr BFColor kTint = {148 / 255.0f, 241 / 255.0f, 24 / 255.0f, 1};
    constexpr BFColor kOtherTint = {209 / 255.0f, 249 / 255.0f, 155 / 255.0f, 1};
    const float time = std::fmod(BFClockMgr::Get()->GetTime(), kNoisePeriod);
    auto corner = mCorners.begin();
    for (int i = 0; i <= kColumns; ++i) {
        const float u = float(i) / kColumns, wave = std::sin(0.2f * float(i) + mPhase);
        for (int j = 0; j <= kRows; ++j) {
            const float v = float(j) / kRows;
            const float noise = BFPerlinNoise::Get().PerlinNoise2D(kNoise * u + time, kNoise * v + time);
            const float shift =
                std::lerp(kLeastNoise, 1.0f, std::clamp(noise, 0.0f, 1.0f)) * mStrength * kAmplitude;
            const float other = std::cos(0.3f * float(i + j) + mPhase);
            const float mix = (std::cos(0.3f * float(j) + mPhase) + wave) * 0.25f + 0.5f;
            const auto tint = [&](float first, float second) {
                return std::lerp(1.0f, std::lerp(first, second, mix), mStrength);
            };
            BFColor colour = {tint(kTint.red, kOtherTint.red), tint(kTint.green, kOtherTint.green),
                              tint(kTint.blue, kOtherTint.blue), 1};
            colour.Normalize();
            *corner++ = {{2 * u - 1, 1 - 2 * v, 0},
                         colour.ToARGB(),
                         u + shift * GetFreedom(i, kColumns) * wave,
                         v + shift * GetFreedom(j, kRows) * other};
        }
    }
}
