// The update of a layer in each frame.
#include "common/code/animation/MotionLayer.h"

#include <algorithm>
#include <cmath>

void MotionLayer::StartFade(Bone& bone, Bone::Fade fade)
{
    if (fade == Bone::Fade::In && !bone.isEnabled) {
        return;
    }
    const bool isThere = bone.fadeWeight == (fade == Bone::Fade::In ? 1.0f : 0.0f);
    bone.fade = isThere ? Bone::Fade::None : fade;
    bone.fadeTime = bone.fadeWeight * mFadeLength; // continues from the current weight
}

void MotionLayer::StartFade(Bone::Fade fade)
{
    for (Bone& bone : mBones) {
        StartFade(bone, fade);
    }
}

bool MotionLayer::AdvanceFade(Bone& bone, float frames, float length)
{
    if (bone.fade == Bone::Fade::None) {
        return bone.fadeWeight > 0;
    }
    const bool isIn = bone.fade == Bone::Fade::In;
    bone.fadeTime += isIn ? frames : -frames;
    if (isIn ? bone.fadeTime >= length : bone.fadeTime <= 0) {
        bone.fade = Bone::Fade::None;
    }
    bone.fadeTime = std::clamp(bone.fadeTime, 0.0f, length);
    bone.fadeWeight = length > 0 ? bone.fadeTime / length : (isIn ? 1.0f : 0.0f);
    return isIn || bone.fade != Bone::Fade::None;
}

// In a group, only the active layer with the highest priority fires events.
void MotionLayer::ChooseEventSource()
{
    MotionLayer* first = this;
    while (first && !first->IsActive()) {
        first = first->mNext;
    }
    MotionLayer* source = first;
    for (MotionLayer* layer = first ? first->mNext : nullptr; layer; layer = layer->mNext) {
        layer->mFiresEvents = false;
        if (layer->IsActive() && layer->mPriority > source->mPriority) {
            source = layer;
        }
    }
    if (source) {
        first->mFiresEvents = false;
        source->mFiresEvents = true;
    }
}

// Called on the first layer of a group. People change their direction at once, but their legs take some time
// to follow.
void MotionLayer::FollowPriorities(float frames)
{
    constexpr float kTime = 9; // frames from steps ahead to steps aside
    float whole = 0;
    bool isSeen = false;
    for (const MotionLayer* layer = this; layer; layer = layer->mNext) {
        whole += layer->GoesOn() ? layer->mPriority : 0;
        isSeen |= !layer->IsEmpty() && layer->mBones.front().fadeWeight > 0;
    }
    if (IsNearlyZero(whole)) { // all layers fade out
        return;
    }
    const float most = isSeen ? frames / kTime : 1;
    for (MotionLayer* layer = this; layer; layer = layer->mNext) {
        const float share = layer->GoesOn() ? layer->mPriority / whole : 0;
        layer->mShare += std::clamp(share - layer->mShare, -most, most);
    }
}

bool MotionLayer::Update(float frames, MotionEventContext* owner)
{
    if (mNext && !mPrevious) {
        ChooseEventSource();
        FollowPriorities(frames);
    }
    if (mStack.empty()) {
        return false;
    }
    mActiveBones.clear();
    for (Bone& bone : mBones) {
        if (AdvanceFade(bone, frames, mFadeLength)) {
            mActiveBones.push_back(&bone);
        }
    }
    float shift = 0;
    const int active = FindActiveTop();
    const MotionLayer* const next = FindActive(&MotionLayer::mNext);
    if (active >= 0 && next) { // keeps forward and sideways steps on the same foot
        const bool isForward = GetState(active).Has(MotionState::kForward);
        const float last = std::max(GetMotion(active).GetLastFrame(), 1.0f);
        shift = next->GetPhaseFrame(GetMotion(active), isForward) - GetState(active).frame;
        shift = std::remainder(shift, last); // one of the motions may have looped already
    }
    mEventBits = 0;
    if (mStack.back().state.Has(MotionState::kFinished) && mActiveBones.empty()) {
        ReleaseAll();
        return true;
    }
    bool changesClaims = false;
    for (std::size_t i = 0; i < mStack.size(); ++i) {
        auto& [motion, state] = mStack[i];
        const bool wasPlaying = state.Has(state.kPlaying);
        motion->Advance(frames, state, mFiresEvents ? owner : nullptr, shift);
        if (!state.Has(state.kPlaying)) {
            continue;
        }
        changesClaims |= !wasPlaying && mIsExclusive;
        const bool isAtEnd = state.frame == (state.Has(state.kForward) ? motion->GetLastFrame() : 0);
        if (isAtEnd && !state.Has(state.kHeld | state.kLoops | state.kFinished)) {
            if (i + 1 < mStack.size()) {
                mStack[i + 1].state.Set(MotionState::kStartPending | MotionState::kFadingIn);
            } else {
                changesClaims |= mIsExclusive; // the layers below fade in while this one fades out
            }
            state.Set(state.kFinished);
            state.priority = 0;
        }
        mEventBits = motion->mEventMask; // the newest counts: those below it fade out
        // Starts even during the fade-in, so that a brief lean ends promptly.
        if (state.Has(state.kFinished) && i + 1 == mStack.size()) {
            StartFade(Bone::Fade::Out);
        }
        // A motion that has fully faded in hides those below it, so they are removed.
        if (state.Has(state.kFadingIn) && state.fadeElapsed >= state.fadeLength) {
            state.Set(state.kFadingIn, false);
            mStack.erase(mStack.begin(), mStack.begin() + std::ptrdiff_t(i));
            break;
        }
    }
    return changesClaims;
}

bool MotionLayer::UpdateBoneFades(std::span<const std::uint8_t> claimed)
{
    for (Bone& bone : mBones) {
        const bool isEnabled = !claimed[bone.number];
        if (isEnabled != bone.isEnabled) {
            bone.isEnabled = isEnabled;
            StartFade(bone, isEnabled ? Bone::Fade::In : Bone::Fade::Out);
        }
    }
    return !mStack.empty();
}

void MotionLayer::ClaimBones(std::span<std::uint8_t> claimed) const
{
    if (!mIsExclusive || !IsActive()) {
        return;
    }
    for (const Bone& bone : mBones) {
        claimed[bone.number] = true;
    }
}
