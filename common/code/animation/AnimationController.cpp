#include "common/code/animation/AnimationController.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

namespace {

std::unordered_set<const AnimationController*>& GetControllers()
{
    static auto& sControllers =
        *new std::unordered_set<const AnimationController*>; // outlives static objects
    return sControllers;
}

} // namespace

void AnimationControllerList::Append(const AnimationController& controller)
{
    GetControllers().insert(&controller);
}

void AnimationControllerList::Remove(const AnimationController& controller)
{
    GetControllers().erase(&controller);
}

bool AnimationControllerList::Find(const AnimationController& controller)
{
    return GetControllers().contains(&controller);
}

float WrapTime(float time, LoopMode mode, float start, float end)
{
    const float range = end - start;
    if (mode == LoopMode::Loop) {
        time = range == 0 ? start : start + std::fmod(time, range);
    } else if (mode == LoopMode::PingPong) {
        time = range == 0 ? start : start + std::fmod(time, 2 * range);
        if (time > range) { // ping-pong animations begin at 0
            time = end - (time - range);
        }
    }
    return std::max(std::min(time, end), start); // not clamp: without keys start is greater than end
}

void AnimationController::Anchor(float time)
{
    if (mRestart && mTiming.anchor == 1) {
        mTiming.offset = mTiming.start - time * mTiming.speed;
    }
    mRestart = false;
}

float AnimationController::MapTime(float time)
{
    Anchor(time);
    const bool isKnown = mTiming.loop == LoopMode::Once || mTiming.loop == LoopMode::Loop ||
                         mTiming.loop == LoopMode::PingPong;
    return WrapTime(isKnown ? time * mTiming.speed + mTiming.offset : time, mTiming.loop, mTiming.start,
                    mTiming.end);
}

void AnimationController::ReadBin(std::istream& in)
{
    mIsAnimated = ReadBytes<std::uint8_t>(in);
    mIsActive = ReadBytes<std::uint8_t>(in);
    ReadSettings(in);
}

void AnimationController::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mIsAnimated);
    WriteBytes(out, mIsActive);
    WriteSettings(out);
}

void AnimationController::ReadSettings(std::istream& in)
{
    ReadBytes(in, mTiming);
    mRestart = ReadBytes<std::uint8_t>(in);
    mIsPaused = ReadBytes<std::uint8_t>(in);
    ReadBytes(in, mSpareByte);
}

void AnimationController::WriteSettings(std::ostream& out) const
{
    WriteBytes(out, mTiming);
    WriteBytes(out, mRestart);
    WriteBytes(out, mIsPaused);
    WriteBytes(out, mSpareByte);
}
