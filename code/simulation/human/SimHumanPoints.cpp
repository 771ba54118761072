// Where the parts of a body are in the world.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFSimRoom.h"

#include <limits>

void SimHuman::UpdateCachedPoints()
{
    constexpr float kHead = 0.93f, kChest = 0.72f, kPelvis = 0.5f; // of the height
    const BFVector3 feet = GetPosition(), up = OzeGameConstants::kUp * GetHeight();
    mPoints.mHead = feet + up * kHead;
    mPoints.mChest = feet + up * kChest;
    mPoints.mPelvis = feet + up * kPelvis;
    UpdateViewPoint();
}

void SimHuman::UpdateViewPoint()
{
    mPoints.mEye = GetPosition() + OzeGameConstants::kUp * GetHeight();
    mPoints.mEyeRoom = mPoints.mMuzzleRoom = FindRoomAt(mPoints.mEye);
}

BFSimRoom* SimHuman::FindRoomAt(const BFVector3& point) const
{
    BFSimRoom* const room = GetRoom();
    const BFVector3 start = GetPosition() + OzeGameConstants::kUp * GetHeight();
    const BFSimPortal* const portal =
        room && !(start == point)
            ? room->FindFirstPortalCrossing(start, point, std::numeric_limits<float>::max())
            : nullptr;
    return portal ? portal->GetOtherRoom(room) : room;
}
