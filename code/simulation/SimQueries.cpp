#include "code/simulation/SimQueries.h"

#include "common/code/simcore/BFSimScene.h"

bool SimQueries::SnapToFloor(BFVector3& point)
{
    constexpr float kRaise = 1;
    BFFloorQueryResult floor;
    const bool isFound = BFSimScene::Get()->FindFloor(point + BFVector3{0, 0, kRaise}, floor);
    if (isFound) {
        point.z = floor.mHeight;
    }
    if (IsNearlyZero(point.z)) {
        point.z = 0;
    }
    return isFound;
}

bool SimQueries::DropToFloor(BFVector3& point)
{
    constexpr float kFar = 10000;
    BFRayCastResult hit;
    const bool isFound = BFSimScene::Get()->CastRay({point, {0, 0, -1}}, hit, kFar, nullptr, kUseRay);
    if (isFound) {
        point = hit.mPoint;
    }
    return isFound;
}

BFRoom* SimQueries::GetRenderRoomBelow(const BFVector3& point)
{
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point, true, 0.1f);
    return room ? room->mRoom : nullptr;
}

BFRoom* SimQueries::GetRoomInfo(std::uint32_t index)
{
    const BFSimRoom* const room = BFSimScene::Get()->GetRoom(index);
    return room ? room->mRoom : nullptr;
}
