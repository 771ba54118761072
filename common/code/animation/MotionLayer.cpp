#include "common/code/animation/MotionLayer.h"

#include <algorithm>

int MotionLayer::FindMotion(std::uint16_t id) const
{
    int place = int(mStack.size()) - 1;
    while (place >= 0 && GetMotion(place).mId != id) {
        --place;
    }
    return place;
}

int MotionLayer::FindActiveTop() const
{
    int place = int(mStack.size()) - 1;
    const auto isActive = [](const MotionState& state) {
        return state.Has(state.kPlaying) && !state.Has(state.kFinished);
    };
    while (place >= 0 && !isActive(mStack[std::size_t(place)].state)) {
        --place;
    }
    return place;
}

bool MotionLayer::CanInterrupt(int active, std::uint8_t priority) const
{
    return mStack.empty() ||
           priority >= (active < 0 ? mStack.back() : mStack[std::size_t(active)]).state.priority;
}

float MotionLayer::GetPhaseFrame(const Motion& motion, bool isForward) const
{
    const auto isPlaying = [](const Entry& entry) { return entry.state.Has(MotionState::kPlaying); };
    const auto top = std::find_if(mStack.rbegin(), mStack.rend(), isPlaying); // may be fading out
    const Entry& entry = top == mStack.rend() ? mStack.front() : *top;
    const float phase = entry.state.frame / std::max(entry.motion->GetLastFrame(), 1.0f);
    return (entry.state.Has(MotionState::kForward) == isForward ? phase : 1 - phase) * motion.GetLastFrame();
}

MotionLayer* MotionLayer::FindActive(MotionLayer* MotionLayer::* way) const
{
    MotionLayer* layer = this->*way;
    while (layer && !layer->IsActive()) {
        layer = layer->*way;
    }
    return layer;
}

bool MotionLayer::Play(const Motion& motion, MotionBlendRequest request, float share)
{
    if (!request.loops) {
        request.blendFrames = std::min(request.blendFrames, float(motion.mFrameCount));
    }
    int active = FindActiveTop();
    if (request.isImmediate) {
        if (!CanInterrupt(active, request.priority)) {
            return false;
        }
        if (request.blendFrames <= 0) {
            ReleaseAll();
            active = -1;
        }
    }
    const auto isWaiting = [](const Entry& entry) { return !entry.state.Has(MotionState::kPlaying); };
    const bool wasEmpty = mStack.empty();
    const bool startsNow =
        request.isImmediate ||
        (active < 0 && std::ranges::none_of(
                           mStack,
                           [&](const Entry& entry) {
                               return isWaiting(entry) && entry.state.Has(MotionState::kStartPending);
                           }));
    if (request.syncsPhase) {
        const MotionLayer* model = FindActive(&MotionLayer::mNext);
        model = model ? model : FindActive(&MotionLayer::mPrevious);
        if (model || (startsNow && !wasEmpty)) {
            request.startFrame = (model ? model : this)->GetPhaseFrame(motion, request.isForward);
        }
    }
    if (request.isImmediate && active >= 0) {
        MotionState& state = GetState(active);
        state.Set(state.kFinished);
        state.Set(state.kStops | state.kHeld, false);
        state.stopFrame = MotionBlendRequest::kNoStop;
    }
    // A motion that starts at once replaces one that is still waiting.
    const auto replaced =
        request.isImmediate
            ? std::ranges::find_if(mStack,
                                   [&](const Entry& entry) {
                                       return isWaiting(entry) && entry.state.priority <= request.priority;
                                   })
            : mStack.end();
    Entry& entry = replaced != mStack.end() ? *replaced : mStack.emplace_back();
    entry = {&motion, {}};
    entry.state.Set(MotionState::kStartPending, startsNow);
    entry.state.Set(MotionState::kFadingIn, startsNow && !wasEmpty);
    entry.state.SetFromRequest(request);
    entry.state.fadeElapsed = share * request.blendFrames;
    mFadeLength = request.blendFrames;
    StartFade(Bone::Fade::In);
    return wasEmpty;
}

void MotionLayer::PlayFromCurrent(std::size_t place, MotionBlendRequest request)
{
    const Motion& motion = *mStack[place].motion;
    MotionState& state = mStack[place].state;
    if (place + 1 == mStack.size()) {
        state.Set(state.kFinished, false);
        state.SetFromRequest(request);
        motion.SeekEvent(state);
        StartFade(Bone::Fade::In);
        return;
    }
    request.startFrame = state.frame;
    request.isImmediate &= CanInterrupt(FindActiveTop(), request.priority);
    float share = 0;
    if (request.isImmediate) { // the motion keeps its share of the pose
        share = place == 0 ? 1 : state.GetWeight();
        for (std::size_t i = place + 1; i < mStack.size(); ++i) {
            share *= 1 - mStack[i].state.GetWeight();
        }
        mStack.erase(mStack.begin() + std::ptrdiff_t(place));
    }
    Play(motion, request, share);
}

bool MotionLayer::StopMotion(std::size_t place, bool fades, bool isImmediate)
{
    MotionState& state = mStack[place].state;
    if (isImmediate || !state.Has(state.kPlaying)) {
        mStack.erase(mStack.begin() + std::ptrdiff_t(place));
        return mStack.empty();
    }
    state.stopFrame = MotionBlendRequest::kNoStop;
    state.Set(state.kLoops | state.kStops | state.kHeld, false);
    if (!fades) {
        return false; // the motion plays to its end
    }
    state.Set(state.kFinished);
    state.priority = 0;
    state.drive = 1;
    if (place + 1 != mStack.size()) {
        return false;
    }
    StartFade(Bone::Fade::Out);
    return true;
}

void MotionLayer::LengthenFade(float frames)
{
    mFadeLength = std::max(mFadeLength, frames);
    for (Bone& bone : mBones) {
        bone.fadeTime = bone.fadeWeight * mFadeLength; // continues from the current weight
    }
}

void MotionLayer::RetargetStop(std::size_t place, bool isForward, float stopFrame, bool stops)
{
    MotionState& state = mStack[place].state;
    if (!state.Has(state.kStops | state.kHeld)) {
        return;
    }
    state.stopFrame = stopFrame;
    state.Set(state.kHeld, false);
    state.Set(state.kForward, isForward);
    state.Set(state.kStops, stops);
    state.Set(state.kFadingIn);
    if (!isForward && state.fadeElapsed == 0) {
        state.fadeElapsed = state.fadeLength;
    }
    mStack[place].motion->SeekEvent(state);
}
