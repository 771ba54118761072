#include "code/ai/paths/Ladders.h"

#include "common/code/simcore/BFSimLadder.h"

BFVector3 GetLadderCentre(const BFSimLadder& ladder)
{
    const BFVector2 middle = ladder.GetMiddle();
    return {middle.x, middle.y, (ladder.mBottom + ladder.mTop) / 2};
}

BFVector3 GetLadderEnd(const BFSimLadder& ladder, bool isUpper)
{
    constexpr float kAway = 0.6f;
    BFVector3 end = GetLadderCentre(ladder) + ladder.mPlane.normal * (isUpper ? -kAway : kAway);
    end.z = isUpper ? ladder.mTop : ladder.mBottom;
    return end;
}
