#include "common/code/animation/Motion.h"

#include <algorithm>
#include <cmath>

std::unique_ptr<Motion> Motion::Create(std::uint32_t kind)
{
    switch (kind) {
    case kRotation:
        return std::make_unique<RotationMotion>();
    case kDisplacement:
        return std::make_unique<DisplacementMotion>();
    case kTranslation:
        return std::make_unique<TranslationMotion>();
    default:
        return nullptr;
    }
}

std::uint16_t Motion::FindKey(float frame, std::uint16_t near) const
{
    const auto isBehind = [&](std::size_t key) {
        return frame >= float(mKeys[key].start + mKeys[key].length);
    };
    std::size_t key = std::min<std::size_t>(near, mKeys.size() - 1);
    while (key > 0 && !isBehind(key - 1)) {
        --key;
    }
    while (key + 1 < mKeys.size() && isBehind(key)) {
        ++key;
    }
    return std::uint16_t(key);
}

void Motion::LocateKey(MotionState& state) const
{
    state.previousKey = state.key;
    state.key = FindKey(state.frame, state.key);
    state.nextKey = !IsOnLastKey(state)       ? std::uint16_t(state.key + 1)
                    : state.Has(state.kLoops) ? std::uint16_t(0)
                                              : state.key;
    const Key& key = GetKeyOf(state);
    state.keyFraction = (state.frame - float(key.start)) / float(key.length);
}

void Motion::SeekEvent(MotionState& state) const
{
    const auto next = std::ranges::find_if(
        mEvents, [&state](const auto& event) { return float(event->mFrame) >= state.frame; });
    state.nextEvent = std::int16_t(next - mEvents.begin() - (state.Has(state.kForward) ? 0 : 1));
}

void Motion::Start(MotionState& state) const
{
    state.Set(state.kStartPending, false);
    state.Set(state.kPlaying);
    state.frame = state.previousFrame = state.startFrame;
    SeekEvent(state);
    LocateKey(state);
    state.previousKey = state.key;
}

float Motion::GetStep(float frames, const MotionState& state) const
{
    constexpr float kLongest = 600;
    if (state.Has(state.kSnaps)) {
        return std::ceil(state.frame + (state.Has(state.kForward) ? 0.9f : -1.1f)) - state.frame;
    }
    const float step = std::clamp(frames * state.speed, 0.0f, kLongest);
    return state.Has(state.kForward) ? step : -step;
}

void Motion::Advance(float frames, MotionState& state, MotionEventContext* owner, float shift) const
{
    if (state.Has(state.kFinished)) {
        return;
    }
    if (state.Has(state.kStartPending)) {
        Start(state);
    }
    state.Set(state.kHasJustStopped, false);
    state.previousFrame = state.frame;
    if (!state.Has(state.kPlaying)) {
        return;
    }
    const float passed = std::abs(GetStep(frames, state));
    if (!state.Has(state.kHeld)) {
        const float step = GetStep(frames + shift, state);
        state.frame += step;
        step >= 0 ? AdvanceForward(state, owner) : AdvanceBackward(state, owner);
        LocateKey(state);
    }
    if (state.Has(state.kFadingIn)) {
        state.fadeElapsed = std::clamp(state.fadeElapsed + passed, 0.0f, state.fadeLength);
        state.drive = passed < state.fadeLength ? std::min(state.drive + passed / state.fadeLength, 1.0f) : 1;
    }
}

namespace {

void Hold(MotionState& state)
{
    state.frame = state.stopFrame;
    state.Set(state.kStops, false);
    state.Set(state.kHeld | state.kHasJustStopped);
}

void CountLoop(MotionState& state)
{
    if (state.Has(state.kCountsLoops)) {
        state.loopCount = std::int8_t(state.loopCount - (state.loopCount > 1 ? 1 : 0));
        state.Set(state.kLoops, state.loopCount > 1);
    }
    state.Set(state.kStops, state.stopFrame != MotionBlendRequest::kNoStop);
}

} // namespace

void Motion::AdvanceForward(MotionState& state, MotionEventContext* owner) const
{
    const float last = GetLastFrame();
    FireEvents(state, 1, owner);
    if (state.Has(state.kStops) && state.stopFrame <= state.frame) {
        Hold(state);
    } else if (state.frame >= last && state.Has(state.kLoops) && last > 0) {
        CountLoop(state);
        while (state.frame >= last) {
            state.frame -= last;
            state.nextEvent = 0;
            FireEvents(state, 1, owner);
        }
    } else {
        state.frame = std::min(state.frame, last);
    }
}

void Motion::AdvanceBackward(MotionState& state, MotionEventContext* owner) const
{
    const float last = GetLastFrame();
    FireEvents(state, -1, owner);
    if (state.Has(state.kStops) && state.stopFrame >= state.frame) {
        Hold(state);
    } else if (state.frame < 0 && state.Has(state.kLoops) && last > 0) {
        CountLoop(state);
        while (state.frame < 0) {
            state.frame += last;
            state.nextEvent = std::int16_t(mEvents.size()) - 1;
            FireEvents(state, -1, owner);
        }
    } else {
        state.frame = std::max(state.frame, 0.0f);
    }
}

void Motion::FireEvents(MotionState& state, int way, MotionEventContext* owner) const
{
    while (state.nextEvent >= 0 && std::size_t(state.nextEvent) < mEvents.size()) {
        const MotionEvent& event = *mEvents[std::size_t(state.nextEvent)];
        if (float(way) * (float(event.mFrame) - state.frame) > 0) { // still ahead
            return;
        }
        if (owner) {
            event.Fire(*owner, state);
        }
        state.nextEvent = std::int16_t(state.nextEvent + way);
    }
}

BFQuaternion Motion::GetChannelRotation(const MotionState& state, std::size_t channel) const
{
    const std::size_t channels = GetChannelCount();
    return BFQuaternion::Slerp(mRotations[state.key * channels + channel],
                               mRotations[state.nextKey * channels + channel], state.keyFraction);
}

bool RotationMotion::GetChannelTranslation(BFVector3& place, const MotionState&, std::size_t channel) const
{
    place = channel == 0 ? mBaseTranslation : place;
    return channel == 0;
}

bool TranslationMotion::GetChannelTranslation(BFVector3& place, const MotionState& state,
                                              std::size_t channel) const
{
    const BFVector3 &from = mTranslations[state.key * GetChannelCount() + channel],
                    &to = mTranslations[state.nextKey * GetChannelCount() + channel];
    place = from + state.keyFraction * (to - from);
    return true;
}
