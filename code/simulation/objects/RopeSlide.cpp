#include "code/simulation/objects/RopeSlide.h"

#include "code/simulation/objects/SoftBodyCloth.h"
#include "common/code/framework/OzeGameConstants.h"

#include <algorithm>
#include <cmath>

namespace {

// Keeps people sliding down even where the rope is level.
BFVector3 LimitSlope(BFVector3 way)
{
    constexpr float kSlope = 0.2f;
    for (float* const side : {&way.x, &way.y}) {
        if (way.z < 0 && std::abs(*side / way.z) > kSlope) {
            way.z -= (1 - kSlope) * std::abs(*side);
            *side *= kSlope;
        }
    }
    return way;
}

} // namespace

void RopeSlide::Advance(const SoftBodyCloth& rope)
{
    constexpr float kFriction = 0.8f, kLongestStep = 0.1666f;
    constexpr float kFall = OzeGameConstants::kGravity * SoftBodyCloth::kStep * SoftBodyCloth::kStep;
    const auto getEnd = [&] { return rope.GetPoints()[rope.GetLinks()[mLink].second]; };
    const std::size_t links = rope.GetFreeCount() - 1; // links to pins come last
    const BFVector3 before = mPoint;
    float left = std::min((mMove + BFVector3(0, 0, kFriction * kFall)).Length(), kLongestStep);
    BFVector3 way = LimitSlope(getEnd() - mPoint);
    while (left > way.Length()) {
        if (mLink + 1 >= links) {
            mPoint = getEnd();
            mHasArrived = true;
            return;
        }
        left -= way.Length();
        mPoint = rope.GetPoints()[rope.GetLinks()[++mLink].first];
        way = LimitSlope(getEnd() - mPoint);
    }
    mPoint += left * way.GetNormalized();
    mMove = mPoint - before;
}
