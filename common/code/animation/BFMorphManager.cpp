#include "common/code/animation/BFMorphManager.h"

#include "common/code/core/BFErrorRecord.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kUnitsPerSecond = 4800; // time units of curves

// Maps the time since the start to the time of the curve. The flag is false once the curve has run out.
std::pair<float, bool> GetCurveTime(const MorphCurve& curve, float time)
{
    const float first = curve.FirstKeyTime(), last = curve.LastKeyTime(), length = last - first;
    switch (curve.mLoop) {
    case LoopMode::Loop:
        return {first + (length > 0 ? std::fmod(time, length) : 0), true};
    case LoopMode::PingPong: {
        const float place = length > 0 ? std::fmod(time, 2 * length) : 0;
        return {place <= length ? first + place : last - (place - length), true};
    }
    default: // not std::clamp, which stops the program if the keys of a damaged file are out of order
        return {std::max(std::min(time, last), first), time <= last};
    }
}

bool IsOver(const MorphMotion& motion, float time)
{
    return std::ranges::none_of(motion.curves, [time](const MorphCurve& curve) {
        return !curve.IsEmpty() && GetCurveTime(curve, time).second;
    });
}

} // namespace

BFMorphManager::BFMorphManager() = default;

BFMorphManager::~BFMorphManager()
{
    StopMorphs();
}

void BFMorphManager::SetModels(std::vector<BFRef<BFSkinnedModel>> levels)
{
    StopMorphs();
    std::erase_if(levels, [](const BFRef<BFSkinnedModel>& model) { return !model->HasMorphTargets(); });
    mModels = std::move(levels);
}

void BFMorphManager::SetLOD(std::size_t level)
{
    if (std::exchange(mLevel, level) != level) {
        mHasChanged = true;
        if (!GetModel()) {
            StopMorphs();
        }
    }
}

BFSkinnedModel* BFMorphManager::GetModel() const
{
    return mLevel < std::min(mModels.size(), kLevelsThatMove) ? mModels[mLevel].Get() : nullptr;
}

int BFMorphManager::FindTarget(std::string_view name) const
{
    return mModels.empty() ? -1 : mModels.front()->FindMorphTarget(name);
}

// A new expression stops all motions of the face, so the dead don't keep talking.
void BFMorphManager::SetChannel(int target, float weight)
{
    if (target >= 0) {
        StopMorphs();
        mChannels[target] = weight;
        mHasChanged = true;
    }
}

void BFMorphManager::RemoveChannel(int target)
{
    if (mChannels.erase(target) > 0) {
        StopMorphs();
        mHasChanged = true;
    }
}

// Only the nearest faces may move; among equally near ones, those that began first.
bool BFMorphManager::IsAllowed() const
{
    const auto own = std::ranges::find(sMoving, this);
    const auto isNearer = [this](const BFMorphManager* face) { return face->mLevel < mLevel; };
    const auto isAsNear = [this](const BFMorphManager* face) { return face->mLevel == mLevel; };
    return std::ranges::count_if(sMoving, isNearer) + std::count_if(sMoving.begin(), own, isAsNear) <
           std::ptrdiff_t(kMostAtOnce);
}

bool BFMorphManager::PlayMorphMotion(std::shared_ptr<const MorphMotion> motion, float startTime,
                                     std::uint8_t mask, int priority)
{
    const auto collides = [mask](const Playback& playback) { return (playback.mask & mask) != 0; };
    if (!motion || !GetModel() || std::ranges::any_of(mPlaybacks, [&](const Playback& playback) {
            return collides(playback) && playback.priority > priority;
        })) {
        return false;
    }
    std::erase_if(mPlaybacks, collides);
    mPlaybacks.push_back({std::move(motion), startTime, mask, priority});
    if (std::ranges::find(sMoving, this) == sMoving.end()) {
        sMoving.push_back(this);
    }
    return true;
}

std::shared_ptr<const MorphMotion> BFMorphManager::GetMorphMotion(std::uint16_t id)
{
    if (mMotions && id < mMotions->size() && (*mMotions)[id]) {
        return (*mMotions)[id];
    }
    if (std::ranges::find(mMissing, id) == mMissing.end()) {
        mMissing.push_back(id);
        BFErrorRecord("BFMorphManager::GetMorphMotion", 239) << "Could not find motion " << id << " .\n";
    }
    return nullptr;
}

bool BFMorphManager::PlayMorphMotionById(std::uint16_t id, float startTime, std::uint8_t mask, int priority)
{
    return PlayMorphMotion(GetMorphMotion(id), startTime, mask, priority);
}

void BFMorphManager::StopMorphs()
{
    std::erase(sMoving, this);
    mHasChanged |= !mPlaybacks.empty();
    mPlaybacks.clear();
}

bool BFMorphManager::PlayLipSync(std::span<const Viseme> visemes, float startTime, int priority)
{
    constexpr std::uint8_t kMouth = 1;
    return GetModel() &&
           PlayMorphMotion(BuildLipSyncMotion(visemes, *mModels.front()), startTime, kMouth, priority);
}

void BFMorphManager::Update(float time)
{
    const auto getAge = [time](const Playback& playback) {
        return (time - playback.startTime) * kUnitsPerSecond;
    };
    if (!mPlaybacks.empty()) {
        mHasChanged = true;
        std::erase_if(mPlaybacks,
                      [&](const Playback& playback) { return IsOver(*playback.motion, getAge(playback)); });
        if (mPlaybacks.empty() || !IsAllowed()) {
            StopMorphs();
        }
    }
    BFSkinnedModel* const model = GetModel();
    if (!std::exchange(mHasChanged, false) || !model) {
        return;
    }
    std::vector<MorphDelta> deltas;
    const auto& targets = model->GetMorphTargets();
    const auto isTarget = [&targets](int number) { return number >= 0 && number < int(targets.size()); };
    if (!mChannels.empty() || !mPlaybacks.empty()) {
        deltas.resize(model->GetSkin().positions.size());
    }
    for (const auto& [target, weight] : mChannels) {
        if (isTarget(target)) {
            targets[std::size_t(target)].Apply(deltas, weight);
        }
    }
    for (const Playback& playback : mPlaybacks) {
        for (const MorphCurve& curve : playback.motion->curves) {
            if (isTarget(curve.mTargetIndex) && !curve.IsEmpty()) {
                curve.Apply(GetCurveTime(curve, getAge(playback)).first, targets[curve.mTargetIndex], deltas,
                            1);
            }
        }
    }
    model->SetMorph(std::move(deltas));
}
