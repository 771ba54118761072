#include "code/simulation/senses/RoomPairTable.h"

#include "code/simulation/senses/SoundPortal.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr float kLossByDistance = 50; // per unit, to compare paths; matches the real slope at about 17 units

BFVector3 GetCentre(const BFSimRoom& room)
{
    return (room.mBox.min + room.mBox.max) * 0.5f;
}

} // namespace

RoomPairTable::RoomPairTable(const BFSimScene& scene)
    : mScene(scene), mRoomCount(scene.GetRooms().size()), mPairs(mRoomCount * mRoomCount)
{
    for (const auto& portal : scene.GetPortals()) {
        mPortalCosts.push_back(GetPortalCost(portal.get()));
    }
}

int RoomPairTable::GetPortalCostByPortal(const BFSimPortal& portal) const
{
    return portal.mIndex < mPortalCosts.size() ? mPortalCosts[portal.mIndex] : kInaudibleLoss;
}

std::size_t RoomPairTable::CountPortals(const BFSimRoom& from, const BFSimRoom& to) const
{
    return std::size_t(std::ranges::count_if(
        from.mPortals, [&](const BFSimPortal* portal) { return portal->GetOtherRoom(&from) == &to; }));
}

const BFSimPortal* RoomPairTable::ChooseBestPath(const BFSimRoom& room, const BFSimRoom& next,
                                                 const BFVector3& from, const BFVector3& to) const
{
    const BFSimPortal* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const BFSimPortal* const portal : room.mPortals) {
        if (portal->GetOtherRoom(&room) != &next) {
            continue;
        }
        const float way =
            BFVector3::Distance(from, portal->mCentre) + BFVector3::Distance(portal->mCentre, to);
        const float cost = way * kLossByDistance + float(GetPortalCostByPortal(*portal));
        if (cost < least) {
            least = cost;
            best = portal;
        }
    }
    return best;
}

void RoomPairTable::ComputePath(std::uint16_t from, std::uint16_t to)
{
    const auto room = [this](std::int32_t index) -> const BFSimRoom& {
        return *mScene.GetRoom(std::size_t(index));
    };
    const BFVector3 start = GetCentre(room(from)), goal = GetCentre(room(to));
    // Costs are counted from the opening where the sound enters a room to the one where it leaves.
    const auto expand = [&](std::int32_t place, const auto& reach) {
        const BFSimRoom& here = room(place);
        const std::int32_t before = mSearch.GetParent(place);
        const BFSimPortal* const entry =
            before == AStarSearch::kNone ? nullptr : ChooseBestPath(room(before), here, start, goal);
        const BFVector3 point = entry ? entry->mCentre : start;
        for (const BFSimRoom* const next : here.mNeighbours) {
            if (const BFSimPortal* const exit = ChooseBestPath(here, *next, point, goal)) {
                reach(next->GetID(), BFVector3::Distance(point, exit->mCentre) * kLossByDistance +
                                         float(GetPortalCostByPortal(*exit)));
            }
        }
    };
    const auto estimate = [](std::int32_t) { return 0.0f; };

    Pair &there = GetPair(from, to), &back = GetPair(to, from);
    there = back = {};
    there.mIsKnown = back.mIsKnown = true;
    if (!mSearch.Find(from, to, mRoomCount, expand, estimate)) {
        BFErrorRecord("SoundPropagationManager::IntoMultipleRooms")
            << "PROP: PATH FOR: " << from << " TO: " << to << '\n';
        BFErrorRecord("SoundPropagationManager::IntoMultipleRooms") << "PROP: COULD NOT FIND PATH\n";
        return;
    }
    std::size_t count = 0;
    for (std::int32_t place = to; place != AStarSearch::kNone; place = mSearch.GetParent(place)) {
        if (count == kLongestPath) {
            there.mIsTooLong = back.mIsTooLong = true;
            return;
        }
        back.mRooms[count++] = std::uint16_t(place);
    }
    there.mCount = back.mCount = std::uint8_t(count);
    std::reverse_copy(back.mRooms.begin(), back.mRooms.begin() + std::ptrdiff_t(count), there.mRooms.begin());
}

std::span<const std::uint16_t> RoomPairTable::FindPath(const BFSimRoom& from, const BFSimRoom& to)
{
    if (from.GetID() >= mRoomCount || to.GetID() >= mRoomCount) {
        return {};
    }
    const Pair& pair = GetPair(from.GetID(), to.GetID());
    if (!pair.mIsKnown) {
        ComputePath(from.GetID(), to.GetID());
    }
    return {pair.mRooms.data(), pair.mCount};
}

SoundPath RoomPairTable::WalkPath(std::span<const std::uint16_t> rooms, const SoundPlace& source,
                                  const BFVector3& listener) const
{
    SoundPath path;
    BFVector3 point = source.mPoint;
    for (std::size_t i = 0; i + 1 < rooms.size(); ++i) {
        const BFSimPortal* const portal =
            ChooseBestPath(*mScene.GetRoom(rooms[i]), *mScene.GetRoom(rooms[i + 1]), point, listener);
        ++path.mOpenings;
        path.mNextToLast = std::exchange(path.mLast, portal);
        path.mDistance += BFVector3::Distance(point, portal->mCentre);
        path.mPortalLoss += GetPortalCostByPortal(*portal);
        point = portal->mCentre;
    }
    path.mDistance += BFVector3::Distance(point, listener);
    return path;
}

void RoomPairTable::OnPortalStateChanged(const BFSimPortal& portal)
{
    if (portal.mIndex >= mPortalCosts.size()) {
        return;
    }
    mPortalCosts[portal.mIndex] = GetPortalCost(&portal);
    const auto isBeside = [&](std::uint16_t room) {
        return std::ranges::count(portal.mRooms, mScene.GetRoom(room)) > 0;
    };
    for (Pair& pair : mPairs) {
        pair.mIsKnown &=
            !pair.mIsTooLong &&
            !std::ranges::any_of(pair.mRooms.begin(), pair.mRooms.begin() + pair.mCount, isBeside);
    }
}
