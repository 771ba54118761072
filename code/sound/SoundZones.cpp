#include "code/sound/SoundZones.h"

#include "code/data/MissionFile.h"
#include "code/data/SoundEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/senses/SoundPortal.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr float BFVector3::* kAxes[] = {&BFVector3::x, &BFVector3::y, &BFVector3::z};

float GetDepth(const BFBox& box, const BFVector3& point) // distance to the nearest face
{
    float depth = std::numeric_limits<float>::max();
    for (float BFVector3::* const axis : kAxes) {
        depth = std::min({depth, point.*axis - box.min.*axis, box.max.*axis - point.*axis});
    }
    return std::max(depth, 0.0f);
}

const BFSimRoom* FindRoom(const BFVector3& point)
{
    constexpr float kAboveFloor = 0.1f;
    const BFSimScene* const scene = BFSimScene::Get();
    return scene ? scene->FindRoomBelow(point, false, kAboveFloor) : nullptr;
}

const BFSimPortal* FindDoor(const BFBox& box)
{
    if (!BFSimScene::Get()) {
        return nullptr;
    }
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        for (const BFSimPortal* const opening : room->mPortals) {
            if (opening->mIsDoor && box.Contains(opening->mCentre)) {
                return opening;
            }
        }
    }
    return nullptr;
}

bool IsShut(const BFSimPortal* door)
{
    return door && !door->mObjects.empty() && GetPortalOpenness(door) <= Openness::ShutDoor;
}

} // namespace

void SoundZones::Load()
{
    std::vector<SoundZone> zones;
    for (const auto& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileSoundZoneEntry>()) {
        const bool hasTone = entry.mRoomTone != "<invalid>";
        zones.push_back({entry.GetBounds(), hasTone ? entry.mRoomTone : BFString(),
                         entry.mReverb > kMostEchoPresets ? std::uint16_t(0) : entry.mReverb,
                         entry.mIsTransitionZone});
    }
    Load(std::move(zones));
}

void SoundZones::Load(std::vector<SoundZone> zones)
{
    const auto saved = std::size_t(mSavedZone);
    Clear();
    mZones = std::move(zones);
    mMix.here = saved < mZones.size() ? &mZones[saved] : nullptr;
    for (const SoundZone& zone : mZones) {
        if (zone.isTransition) {
            AddTransition(zone);
        }
    }
}

void SoundZones::Clear()
{
    mMix = {};
    mSavedZone = -1;
    mHasStarted = mIsCrowded = false;
    mTransitions.clear();
    mZones.clear();
}

void SoundZones::Exchange(BFBinaryExchange& stream)
{
    auto zone = std::int32_t(mMix.here ? mMix.here - mZones.data() : -1);
    stream(zone);
    mSavedZone = stream.IsReading() ? zone : -1;
}

const SoundZone* SoundZones::FindPlainZone(const BFVector3& point) const
{
    const SoundZone* found = nullptr;
    for (const SoundZone& zone : mZones) {
        if (!zone.isTransition && zone.box.Contains(point)) {
            if (found) {
                return nullptr;
            }
            found = &zone;
        }
    }
    return found;
}

void SoundZones::AddTransition(const SoundZone& zone)
{
    for (float BFVector3::* const axis : kAxes) {
        std::array<Side, 2> sides;
        for (Side& side : sides) {
            side.middle = zone.box.GetCenter();
            side.middle.*axis = (&side == &sides[0] ? zone.box.min : zone.box.max).*axis;
            side.zone = FindPlainZone(side.middle);
            side.room = FindRoom(side.middle);
        }
        if (sides[0].zone && sides[1].zone && sides[0].zone != sides[1].zone) {
            mTransitions.push_back({&zone, axis, sides, FindDoor(zone.box)});
            return;
        }
    }
    BFErrorRecord("SndMgr::GetZonesForTransition")
        << "SndMgr::GetTransitionZoneEndPoints returned FALSE! Bad SoundZone Data!\n";
}

const SoundZone* SoundZones::FindNearest(const BFVector3& point) const
{
    const SoundZone* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const SoundZone& zone : mZones) {
        const float distance =
            std::min(BFVector3::Distance(point, zone.box.min), BFVector3::Distance(point, zone.box.max));
        if (!zone.isTransition && distance < least) {
            least = distance;
            nearest = &zone;
        }
    }
    return nearest;
}

// The tone of the near side stays at full level. The other one rises towards the middle, where they swap.
void SoundZones::MixTransition(const Transition& transition, const BFVector3& listener)
{
    const BFBox& box = transition.zone->box;
    const float half = (box.max.*transition.axis - box.min.*transition.axis) / 2;
    const float way = listener.*transition.axis - box.min.*transition.axis - half;
    const BFSimRoom* const room = FindRoom(listener);
    const auto& [first, second] = transition.sides;
    const bool isInRoom = first.room != second.room && (room == first.room || room == second.room);
    const bool isFirst = isInRoom ? room == first.room : way < 0;
    const float share = 1 - std::abs(way) / half;
    const bool isShut = IsShut(transition.door);
    mMix = {.here = isFirst ? first.zone : second.zone,
            .other = isFirst ? second.zone : first.zone,
            .otherTone = isShut ? 0 : share * std::min(GetDepth(box, listener), 1.0f),
            .otherEcho = share / 2};
}

const SoundMix& SoundZones::Mix(const BFVector3& listener)
{
    static constexpr const char* kMethod = "SndMgr::UpdateSoundZoneInfo";
    constexpr float kOverlap = 2; // metres in which one tone fades into the other
    for (const Transition& transition : mTransitions) {
        if (transition.zone->box.Contains(listener)) {
            MixTransition(transition, listener);
            return mMix;
        }
    }
    std::vector<const SoundZone*> zones;
    for (const SoundZone& zone : mZones) {
        if (!zone.isTransition && zone.box.Contains(listener)) {
            zones.push_back(&zone);
        }
    }
    const bool isCrowded = zones.size() > 2;
    if (!std::exchange(mIsCrowded, isCrowded) && isCrowded) {
        BFErrorRecord(kMethod) << "Too many sound zones!\n";
    }
    const bool isNowhere = zones.empty() && !mMix.here && BFGameStateMgr::Get()->IsMultiplayer();
    if (isNowhere && !std::exchange(mHasStarted, true)) {
        mMix = {.here = FindNearest(listener)}; // players may spawn outside all zones
        if (!mMix.here) {
            BFErrorRecord(kMethod) << "We couldn't find a zone to use upon spawning in!\n";
        }
    } else if (zones.size() == 1) {
        mMix = {.here = zones[0]};
    } else if (zones.size() == 2) {
        const bool isSecond = zones[1] == mMix.here;
        const SoundZone& other = *zones[isSecond ? 0 : 1];
        const float share = std::min(GetDepth(other.box, listener), kOverlap) / kOverlap;
        mMix = {zones[isSecond ? 1 : 0], &other, 1 - share, share, share};
    }
    mMix.isOutside = zones.empty();
    return mMix;
}
