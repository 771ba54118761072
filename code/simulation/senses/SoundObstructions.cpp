#include "code/simulation/senses/SoundObstructions.h"

#include "code/data/MissionFile.h"
#include "code/data/SoundEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/senses/SoundPortal.h"
#include "code/simulation/senses/SoundTrace.h"
#include "common/code/core/BFConsole.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// Slab test: clips the segment to each pair of planes. It hits the box if any part of it remains.
bool HitsSegment(const BFBox& box, const BFVector3& from, const BFVector3& to)
{
    float first = 0, last = 1;
    for (float BFVector3::* const axis : {&BFVector3::x, &BFVector3::y, &BFVector3::z}) {
        const float way = to.*axis - from.*axis;
        const float before = box.min.*axis - from.*axis, behind = box.max.*axis - from.*axis;
        if (IsNearlyZero(way)) {
            if (before > 0 || behind < 0) {
                return false;
            }
            continue;
        }
        const auto [enter, leave] = std::minmax({before / way, behind / way});
        first = std::max(first, enter);
        last = std::min(last, leave);
    }
    return first <= last;
}

} // namespace

void SoundObstructions::Load()
{
    constexpr float kAboveFloor = 0.1f;
    const BFSimScene& scene = *BFSimScene::Get();
    const auto findRoom = [&scene](const BFVector3& point) {
        return scene.FindRoomBelow(point, false, kAboveFloor);
    };
    mZones.clear();
    for (const auto& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileSoundObstructionZoneEntry>()) {
        mZones.push_back({entry.GetBounds(), findRoom(entry.mPos0), findRoom(entry.mPos1),
                          GetMaterialLoss(std::uint32_t(entry.mMaterial))});
    }
}

int SoundObstructions::GetLoss(const BFVector3& source, const BFVector3& listener,
                               std::span<const std::uint16_t> rooms) const
{
    if (BFVector3::Distance(source, listener) < 1) {
        return 0;
    }
    const auto isOnWay = [rooms](const BFSimRoom* room) {
        return room && std::ranges::count(rooms, room->GetID()) > 0;
    };
    int loss = 0;
    for (const Zone& zone : mZones) {
        if ((isOnWay(zone.first) || isOnWay(zone.second)) && HitsSegment(zone.box, source, listener)) {
            loss += zone.loss;
        }
    }
    if (SoundTrace::sObstructions && loss > 0) {
        BFConsole::Get().Printf("obstructed: %d", loss);
    }
    return loss;
}
