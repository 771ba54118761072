#include "common/code/effects/passes/TimedRemapQueue.h"

#include <algorithm>

namespace {

constexpr float kComes = 0.2f, kGoes = 0.8f; // shares of the ramp used for fading in and out

bool IsLess(const TimedRemapQueue::Request& a, const TimedRemapQueue::Request& b)
{
    return a.preset < b.preset;
}

// Rises from 0 to 1 between both times. If they are equal, the result is 1.
float Fade(float time, float from, float to)
{
    return from == to ? 1 : std::clamp((time - from) / (to - from), 0.0f, 1.0f);
}

} // namespace

void TimedRemapQueue::LoadPresets()
{
    mPresets[kDefault].LoadFromFile("default.remap");
    mPresets[kWounded].LoadFromFile("default_wounded.remap");
}

void TimedRemapQueue::LoadMissionPreset(const BFString& file)
{
    mPresets[kMission] = {}; // clears the last mission's preset
    mPresets[kMission].LoadFromFile(file);
}

void TimedRemapQueue::Push(const Request& request)
{
    const auto waiting = std::ranges::find(mRequests, request.preset, &Request::preset);
    if (waiting != mRequests.end()) {
        *waiting = request;
    } else if (request.preset == mCurrent.preset && request.preset != kMission) {
        // Continues at the current strength, as starting from 0 would flicker.
        const BFRemapSettings& preset = mPresets[request.preset];
        const float rise = preset.mDuration * preset.mRamp * kComes;
        if (request.startTime >= mCurrent.startTime + rise) {
            mCurrent = request;
            mCurrent.startTime -= std::min(mWeight, 1.0f) * rise;
        }
    } else if (request.preset < kPresetCount) {
        mRequests.push_back(request);
        std::ranges::push_heap(mRequests, IsLess);
    }
}

void TimedRemapQueue::Clear()
{
    mRequests.clear();
    mCurrent = {};
    mWeight = 0;
}

float TimedRemapQueue::GetEnd(const Request& request) const
{
    return request.startTime + mPresets[request.preset].mDuration;
}

void TimedRemapQueue::Update(float time)
{
    const float now = time * 0.001f;
    const auto pop = [this] {
        std::ranges::pop_heap(mRequests, IsLess);
        const Request head = mRequests.back();
        mRequests.pop_back();
        return head;
    };
    while (!mRequests.empty() && GetEnd(mRequests.front()) <= now) {
        pop();
    }
    if (mCurrent.preset == kMission || GetEnd(mCurrent) <= now) {
        mCurrent = mRequests.empty() ? Request() : pop();
    }
    if (mCurrent.preset == kMission) {
        mWeight = 0;
        return;
    }
    const BFRemapSettings& preset = mPresets[mCurrent.preset];
    const float ramp = preset.mDuration * preset.mRamp;
    const float start = mCurrent.startTime, end = GetEnd(mCurrent);
    const float isThere = start + ramp * kComes, leaves = end - ramp * kGoes;
    mWeight = mCurrent.strength * (now < isThere  ? Fade(now, start, isThere)
                                   : now > leaves ? Fade(now, end, leaves)
                                                  : 1);
}

RemapFrameSettings TimedRemapQueue::GetFrameSettings(bool isMonochrome) const
{
    return RemapFrameSettings::Blend(mPresets[isMonochrome ? kDefault : kMission], mPresets[mCurrent.preset],
                                     mWeight);
}
