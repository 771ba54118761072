#include "common/code/animation/MotionState.h"

#include "common/code/animation/FixedPoint.h"
#include "common/code/core/FiniteNumbers.h"

#include <algorithm>

float MotionState::GetWeight() const
{
    if (!Has(kPlaying)) {
        return 0;
    }
    return Has(kFadingIn) && fadeLength > 0 ? std::clamp(fadeElapsed / fadeLength, 0.0f, 1.0f) : 1;
}

void MotionState::SetFromRequest(const MotionBlendRequest& request)
{
    Set(kForward, request.isForward);
    Set(kLoops, request.loops);
    Set(kCountsLoops, request.countsLoops);
    Set(kMovesRoot, request.movesRoot);
    stopFrame = request.stopFrame;
    if (stopFrame != MotionBlendRequest::kNoStop) {
        Set(kStops, request.isForward ? request.startFrame <= stopFrame : request.startFrame >= stopFrame);
    }
    startFrame = request.startFrame;
    fadeLength = request.blendFrames;
    speed = request.speed;
    priority = request.priority;
    loopCount = std::int8_t(request.loopCount);
    if (Has(kCountsLoops) && loopCount <= 1) {
        Set(kLoops | kCountsLoops, false);
        loopCount = 0;
    }
    axisMask = request.axisMask;
    axisOverride = request.axisOverride;
}

void MotionState::ReadBin(std::istream& in, bool isDisplacement)
{
    ReadBytes(in, flags);
    ReadFinite(in, stopFrame);
    ReadBytes(in, priority);
    ReadFinite(in, fadeLength);
    ReadFinite(in, speed);
    ReadBytes(in, loopCount);
    ReadFinite(in, frame);
    ReadFinite(in, fadeElapsed);
    ReadBytes(in, nextEvent);
    ReadBytes(in, key);
    ReadBytes(in, nextKey);
    if (isDisplacement) {
        ReadBytes(in, axisMask);
        axisOverride = ToVector(ReadBytes<FixedVector>(in));
        ReadFinite(in, accumulated);
        ReadBytes(in, previousKey);
        ReadFinite(in, previousFrame);
    }
    drive = GetWeight();
}

void MotionState::WriteBin(std::ostream& out, bool isDisplacement) const
{
    WriteBytes(out, flags);
    WriteBytes(out, stopFrame);
    WriteBytes(out, priority);
    WriteBytes(out, fadeLength);
    WriteBytes(out, speed);
    WriteBytes(out, loopCount);
    WriteBytes(out, frame);
    WriteBytes(out, fadeElapsed);
    WriteBytes(out, nextEvent);
    WriteBytes(out, key);
    WriteBytes(out, nextKey);
    if (isDisplacement) {
        WriteBytes(out, axisMask);
        WriteBytes(out, ToFixed(axisOverride));
        WriteBytes(out, accumulated);
        WriteBytes(out, previousKey);
        WriteBytes(out, previousFrame);
    }
}
