#include "common/code/simcore/BFSimCoverPoint.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

namespace {

constexpr float kNothing = -1;

float GetFreeWay(const BFVector3& from, const BFVector2& direction, float length) // squared
{
    BFRayCastResult hit;
    const BFRay ray = {from, {direction.x, direction.y, 0}};
    return BFSimScene::Get()->CastRay(ray, hit, length, nullptr, kCoverRay)
               ? (hit.mPoint - from).XY().LengthSquared()
               : kNothing;
}

BFVector2 GetUnit(const BFVector2& v)
{
    const float length = std::sqrt(v.LengthSquared());
    return length > 0 ? v * (1 / length) : v;
}

} // namespace

std::uint32_t ClassifyCover(const BFVector3& position, const std::array<BFVector2, 2>& edges, bool isLow)
{
    constexpr float kLowEye = 0.8f, kHighEye = 1.7f, kRange = 20, kBehindCover = 16, kBeyond = 2;
    constexpr float kStep = 1.2f, kSideRange = 3, kRoomAside = 4;
    const BFVector2 ahead = GetUnit(edges[0] + edges[1]);
    if (ahead.LengthSquared() == 0) {
        return 0;
    }
    const BFVector3 eye = position + BFVector3{0, 0, isLow ? kLowEye : kHighEye};
    const float cover = GetFreeWay(eye, ahead, kRange);
    if (cover == kNothing || cover > kBehindCover) {
        return 0;
    }
    const auto seesBeyond = [&](const BFVector3& from) {
        const float way = GetFreeWay(from, ahead, kRange);
        return way == kNothing || way > cover + kBeyond;
    };
    const auto isSideOpen = [&](const BFVector2& side) {
        const float room = GetFreeWay(eye, side, kSideRange);
        return (room == kNothing || room > kRoomAside) &&
               seesBeyond(eye + BFVector3{side.x, side.y, 0} * kStep);
    };
    const bool isFirstOpen = isSideOpen(GetUnit(edges[0] - edges[1]));
    const bool isSecondOpen = isSideOpen(GetUnit(edges[1] - edges[0]));
    if (isFirstOpen || isSecondOpen) {
        return (isFirstOpen ? 1 : 0) + (isSecondOpen ? 2 : 0);
    }
    return isLow && seesBeyond(position + BFVector3{0, 0, kHighEye}) ? 4 : 0;
}
