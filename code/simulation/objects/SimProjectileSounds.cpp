// Sounds of a projectile when it bounces, and while it gives off its cloud.
#include "code/simulation/objects/SimProjectile.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <numeric>

namespace {

enum Sound : std::int32_t {
    kOnGlass = 0x70000,
    kOnWood = 0x70001,
    kOnMetal = 0x70002,
    kOnEarth = 0x70003,
    kOnStone = 0x70004,
    kOnSoftThings = 0x70005,
    kCloud = 0x70010,
    kSilence = -1
};

struct Surfaces {
    std::uint32_t first, last; // materials
    Sound sound;
};
constexpr Surfaces kSurfaces[] = {
    {1, 21, kOnMetal},       {69, 70, kOnMetal},      {22, 34, kOnWood},       {44, 44, kOnWood},
    {72, 72, kOnWood},       {46, 54, kOnEarth},      {68, 68, kOnEarth},      {77, 77, kOnEarth},
    {55, 60, kOnGlass},      {61, 63, kOnSoftThings}, {71, 71, kOnSoftThings}, {73, 76, kOnSoftThings},
    {79, 80, kOnSoftThings}, {82, 82, kOnSoftThings}, {64, 67, kSilence},
};

Sound GetBounceSound(std::uint32_t material)
{
    const auto row = std::ranges::find_if(kSurfaces, [material](const Surfaces& surfaces) {
        return surfaces.first <= material && material <= surfaces.last;
    });
    return row == std::end(kSurfaces) ? kOnStone : row->sound;
}

} // namespace

void SimProjectile::UpdateBounceSound()
{
    constexpr float kPause = 0.1f, kDistance = 0.5f;  // between two bounces, at least
    constexpr float kFullSpeed = 20, kUnknown = 0.8f; // kUnknown: in a frame of no length
    constexpr float kQuieter = 12;                    // decibels, for a projectile that hardly moves
    const BFClockMgr& clock = *BFClockMgr::Get();
    const BFVector3 position = GetPosition();
    const float way = BFVector3::Distance(position, std::exchange(mPace.mPosition, position));
    const float time = clock.GetFrameTime();
    mPace.mSamples[mPace.mCount++ % mPace.mSamples.size()] = time > 0 ? way / time / kFullSpeed : kUnknown;
    if (!mListener.mNotes.mHasHit || mHasDetonated || clock.GetTime() - mLastBounceTime <= kPause ||
        BFVector3::DistanceSquared(position, mLastBouncePosition) <= kDistance * kDistance) {
        return;
    }
    const auto& samples = mPace.mSamples;
    const float sum = std::accumulate(samples.begin(), samples.end(), 0.0f);
    const float pace = mPace.mCount < samples.size() ? 1 : std::min(sum / float(samples.size()), 1.0f);
    const Sound sound =
        GetClass() == ProjectileClass::Virus ? kOnGlass : GetBounceSound(mListener.mNotes.mMaterial);
    mBounceSound.Play(sound, position, kQuieter * (pace - 1));
    mLastBounceTime = clock.GetTime();
    mLastBouncePosition = position;
}

void SimProjectile::StartLingeringSound()
{
    mLingeringSound.Play(kCloud, GetPosition());
}

void SimProjectile::ResetSounds()
{
    mBounceSound.Release();
    mLingeringSound.Release();
    mPace = {};
    mPace.mPosition = mState.mPosition;
    mLastBounceTime = 0;
    mLastBouncePosition = {};
}
