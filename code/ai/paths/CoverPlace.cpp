#include "code/ai/paths/CoverPlace.h"

CoverPlace CoverPlace::FindNearest(BFSimRoom* room, const BFVector3& point)
{
    return {room, room ? room->FindClosestCover(point) : nullptr};
}

std::int32_t CoverPlace::GetIndex() const
{
    return std::int32_t(mPoint - mRoom->GetCoverPoint(0));
}

BFVector3 CoverPlace::GetFacing() const
{
    const BFVector2 &left = mPoint->mEdges[0], &right = mPoint->mEdges[1];
    const BFVector2 middle = left + right;
    return IsNearlyZero(middle.LengthSquared()) ? BFVector3{-right.y, right.x, 0} // half a turn wide
                                                : BFVector3{middle.x, middle.y, 0}.GetNormalized();
}

float CoverPlace::GetHalfWidth() const
{
    return AngleBetween2D(mPoint->mEdges[0], mPoint->mEdges[1]) / 2;
}
