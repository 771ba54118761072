#include "common/code/animation/Motion.h"

#include <cmath>

void DisplacementMotion::SetKeyDisplacements(std::vector<BFVector3> displacements)
{
    mKeyDisplacements = std::move(displacements);
    mPath.assign(1, {});
    for (std::size_t key = 0; key < mKeyDisplacements.size(); ++key) {
        mPath.push_back(mPath.back() + float(mKeys[key].length) * mKeyDisplacements[key]);
    }
}

bool DisplacementMotion::GetChannelTranslation(BFVector3& place, const MotionState& state,
                                               std::size_t channel) const
{
    if (channel != 0) {
        return false;
    }
    BFVector3 way = mPath[state.key];
    if (!IsOnLastKey(state)) {
        way += state.keyFraction * float(GetKeyOf(state).length) * mKeyDisplacements[state.key];
    } else if (state.Has(state.kLoops)) {
        way *= 1 - state.keyFraction; // back to the start
    }
    place = mBaseTranslation + way;
    for (int axis = 0; axis < 3; ++axis) {
        if (state.axisMask >> axis & 1) {
            (&place.x)[axis] = (&state.axisOverride.x)[axis];
        }
    }
    return true;
}

// The last key continues the displacement of the one before.
BFVector3 DisplacementMotion::GetDisplacement(std::size_t key) const
{
    return mKeyDisplacements[std::min(key, mKeyDisplacements.size() - 1)];
}

BFVector3 DisplacementMotion::GetRootVelocity(const MotionState& state, float scale) const
{
    const bool isHeld = state.Has(state.kHeld) && !state.Has(state.kHasJustStopped);
    if (mKeys.size() <= 1 || isHeld || state.frame == state.previousFrame) {
        return {};
    }
    BFVector3 velocity = GetDisplacement(state.key);
    if (IsOnLastKey(state) && state.Has(state.kLoops)) {
        velocity += state.keyFraction * (GetDisplacement(0) - velocity);
    }
    const bool isForward = state.Has(state.kForward);
    if (state.key != state.previousKey && state.previousKey < mKeys.size()) { // average of all keys passed
        const Key &now = GetKeyOf(state), &before = mKeys[state.previousKey];
        const float sinceStart = state.frame - float(now.start),
                    beforeSinceStart = state.previousFrame - float(before.start);
        const float timeNow = isForward ? sinceStart : float(now.length) - sinceStart,
                    timeBefore = isForward ? float(before.length) - beforeSinceStart : beforeSinceStart;
        BFVector3 way = timeNow * velocity + timeBefore * GetDisplacement(state.previousKey);
        float time = timeNow + timeBefore;
        const std::size_t first = isForward ? state.previousKey : state.key,
                          end = isForward ? state.key : state.previousKey;
        for (std::size_t key = (first + 1) % mKeys.size(); key != end; key = (key + 1) % mKeys.size()) {
            way += float(mKeys[key].length) * GetDisplacement(key);
            time += float(mKeys[key].length);
        }
        velocity = IsNearlyZero(time) ? velocity : way / time;
    }
    velocity *= scale * state.speed * (isForward ? 1.0f : -1.0f);
    for (int axis = 0; axis < 3; ++axis) {
        if (!(state.axisMask >> axis & 1)) {
            (&velocity.x)[axis] = 0;
        }
    }
    return velocity;
}

BFVector3 DisplacementMotion::GetAverageVelocity(float scale) const
{
    BFVector3 sum;
    for (const BFVector3& displacement : mKeyDisplacements) {
        sum += displacement;
    }
    return mKeyDisplacements.empty() ? sum : scale / float(mKeyDisplacements.size()) * sum;
}
