#include "code/simulation/camera/CameraShake.h"

#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeGameConstants.h"

#include <cmath>
#include <numeric>

float CameraShake::Wave::GetHeight(float time) const
{
    return mAmplitude * std::sin(time / mPeriod * 2 * kBFPi);
}

void CameraShake::Start(float amplitude, float period, float length)
{
    constexpr float kLeastPeriod = 1e-3f;
    const auto scatter = [](float value) {
        BFRandom& random = BFRandom::GetShared();
        return value * (random.GetFloat() + random.GetFloat()) / 2;
    };
    for (std::array<Wave, 3>* const waves : {&mAside, &mUp}) {
        for (Wave& wave : *waves) {
            wave = {scatter(amplitude), std::max(scatter(period), kLeastPeriod)};
        }
    }
    mStart = BFClockMgr::Get()->GetTime();
    mLength = length;
}

bool CameraShake::IsRunning() const
{
    return BFClockMgr::Get()->GetTime() - mStart < mLength;
}

BFVector3 CameraShake::GetOffset(const BFVector3& lookDirection, bool fades) const
{
    const float time = BFClockMgr::Get()->GetTime() - mStart;
    if (time >= mLength) {
        return {};
    }
    const float strength = fades ? 1 - time / mLength : 1;
    const auto sum = [&](const std::array<Wave, 3>& waves) {
        return std::accumulate(waves.begin(), waves.end(), 0.0f, [&](float height, const Wave& wave) {
            return height + strength * wave.GetHeight(time);
        });
    };
    return OzeGameConstants::kUp * sum(mUp) +
           lookDirection.Cross(OzeGameConstants::kUp).GetNormalized() * sum(mAside);
}
