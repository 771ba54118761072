#include "code/ai/RoomEntry.h"

#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"

namespace {

const SetupObjectLists* GetLists()
{
    return OzeDataMgr::Get() ? &OzeDataMgr::Get()->GetActiveMission().mLists : nullptr;
}

bool IsWithin(const SetupFileCornerZoneEntry& zone, const BFVector3& point)
{
    const BFBox box = zone.GetBounds();
    return point.x >= box.min.x && point.x <= box.max.x && point.y >= box.min.y && point.y <= box.max.y;
}

RoomEntryZone ReadZone(const SetupFileCornerZoneEntry& entry)
{
    const BFBox box = entry.GetBounds();
    RoomEntryZone zone = {entry.mVeskId, (box.min + box.max) * 0.5f, {}};
    for (const SetupCorner& corner : entry.mCorners) {
        zone.points.push_back({corner.mPos, corner.mFacing});
    }
    return zone;
}

} // namespace

RoomEntryZone FindEntryZone(const BFVector3& point)
{
    if (const SetupObjectLists* const lists = GetLists()) {
        for (const SetupFileCornerZoneEntry& zone : lists->Objects<SetupFileCornerZoneEntry>()) {
            if (IsWithin(zone, point)) {
                return ReadZone(zone);
            }
        }
    }
    return {};
}

RoomEntryZone GetEntryZone(std::int32_t id)
{
    const SetupObjectLists* const lists = GetLists();
    const auto* const zone = lists ? lists->Find<SetupFileCornerZoneEntry>(id) : nullptr;
    return zone ? ReadZone(*zone) : RoomEntryZone();
}

bool IsPointInZone(const BFVector3& point, std::int32_t id)
{
    const SetupObjectLists* const lists = GetLists();
    const auto* const zone = lists ? lists->Find<SetupFileCornerZoneEntry>(id) : nullptr;
    return zone && IsWithin(*zone, point);
}

bool FindRoomEntryPoint(const BFVector3& point, const BFVector3& direction, std::uint32_t& zoneID,
                        std::uint32_t& index)
{
    constexpr float kNear = 1;
    const SetupObjectLists* const lists = GetLists();
    if (!lists) {
        return false;
    }
    for (const SetupFileCornerZoneEntry& zone : lists->Objects<SetupFileCornerZoneEntry>()) {
        for (std::uint32_t i = 0; i < zone.mCorners.GetSize(); ++i) {
            const SetupCorner& corner = zone.mCorners[i];
            if ((corner.mPos - point).XY().LengthSquared() <= kNear * kNear &&
                DirectionFromAngles(corner.mFacing).XY().Dot(direction.XY()) > 0) {
                zoneID = std::uint32_t(zone.mVeskId);
                index = i;
                return true;
            }
        }
    }
    return false;
}
