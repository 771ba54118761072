// The people whom players lead.
#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// Nobody stands there, nor would one who does be in the leader's way.
bool IsFreeForMate(const BFVector3& point, const SetupFileZoneEntry& zone)
{
    constexpr float kApart = 1;
    const BFVector3 ahead = DirectionFromAngles(zone.mFacing);
    const auto isInTheWay = [&point](const BFRef<OzeSimController>& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        return human && (human->GetPosition() - point).LengthSquared() < kApart * kApart;
    };
    return (point - zone.GetCenter()).Dot(ahead) <= 0 &&
           std::ranges::none_of(OzeSimulationMgr::Get()->GetSimObjects(), isInTheWay);
}

// Beside the player, where there is cover that nobody has taken.
SetupPosition FindSquadStart(const SetupFileZoneEntry& zone, std::vector<BFSimCoverPoint*>& taken)
{
    constexpr float kNearby = 5;
    SetupPosition start;
    start.mFacing = zone.mFacing;
    BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(zone.GetCenter());
    const BFSimScene::FoundCover cover =
        room ? BFSimScene::Get()->FindNearestCover(zone.GetCenter(), *room, nullptr, kNearby)
             : BFSimScene::FoundCover{};
    if (cover.point) {
        start.mPos = cover.point->mPosition;
        cover.point->mIsOccupied = true;
        taken.push_back(cover.point);
        return start;
    }
    int tries = 50; // a small zone may be full
    do {
        OzeSimulationMgr::Get()->FindHumanStartLocationInsertionZone(start.mPos, start.mFacing,
                                                                     OzeRulesMgr::kPlayersSide);
    } while (--tries > 0 && !IsFreeForMate(start.mPos, zone));
    return start;
}

std::size_t GetPlayerCount()
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen) ? 2 : 1;
}

std::size_t GetSquadSize(std::size_t most) // with the players, all of whom need a body
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    const bool isHunt = state.mMissionKind == std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    const std::size_t chosen = isHunt ? choice.mSquadSize : state.mSquadSize;
    return choice.mIsAlone ? GetPlayerCount() : std::clamp(chosen, GetPlayerCount(), most);
}

} // namespace

void SimTeams::CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const SetupFileZoneEntry* const zone = GetStartZone();
    std::vector<BFSimCoverPoint*> taken;
    for (std::size_t i = 0; i < GetSquadSize(mission.mCorvaleTeam.size()); ++i) {
        const bool isPlayer = i < GetPlayerCount();
        const bool isLikeFirst = isPlayer && mission.mCorvaleTeam[i].mModelFile.IsEmpty(); // it is for one
        const CorvaleTeamSlot& slot = mission.mCorvaleTeam[isLikeFirst ? 0 : i];
        if (slot.mModelFile.IsEmpty()) {
            continue;
        }
        const SimInventories::SquadMember& chosen = simulation.GetSquadMember(isLikeFirst ? 0 : i);
        SetupFileActorEntry entry;
        entry.mVeskId = std::int32_t(i) + 4;
        entry.mName = "CorvaleMember " + std::to_string(i);
        entry.mSpawnData.mGameFile = slot.mGameFile;
        entry.mSpawnData.mModelFile = chosen.mModelFile.IsEmpty() ? slot.mModelFile : chosen.mModelFile;
        if (zone) {
            SetupPosition start;
            start.mPos = zone->GetCenter();
            start.mFacing = zone->mFacing;
            entry.mPositions.Append(i == 0 ? start : FindSquadStart(*zone, taken));
        }
        const Post post = {place.mCompany,
                           place.mPlatoon,
                           place.mFireTeam,
                           std::uint32_t(i),
                           GetLocalMachine(),
                           isPlayer ? GetOwnSlot(std::uint8_t(i)) : BFGameObject::kNoSlot,
                           true};
        const std::int32_t id = CreateHuman(entry, post);
        SimHuman* const human = SimQueries::GetSimHumanFromID(id);
        if (!human) {
            Fail("CreateCorvaleTeamSinglePlayer", "Failed to create Corvale member: ", std::to_string(i));
            continue;
        }
        const auto* const carried = simulation.FindCarriedHuman(human->mRole.mActor->mName, post.playerSlot);
        simulation.CreateInventoryFromLoadout(id, carried ? carried->mLoadout : chosen.mLoadout);
        if (carried) {
            human->GetStatistics().Assign(carried->mStatistics);
        }
    }
    for (BFSimCoverPoint* const point : taken) { // from now on they walk
        point->mIsOccupied = false;
    }
}

std::int32_t SimTeams::CreatePlayerHuman(std::uint8_t slot, const SetupPosition& start,
                                         const UnitPlace& place, std::uint32_t member)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    OzePlayerDetails& player = OzeStateMgr::Get()->GetPlayer(slot).mDetails;
    SetupFileActorEntry entry;
    entry.mName = player.mDisplayName + std::to_string(member);
    entry.mSpawnData.mModelFile = player.mLook.mModelSet;
    entry.mSpawnData.mGameFile = player.mLook.mGameSet;
    entry.mPositions.Append(start);
    const Post post = {place.mCompany, place.mPlatoon, place.mFireTeam,    member, GetMachineOfSlot(slot),
                       slot,           true,           player.mPlayerClass};
    const std::int32_t id =
        player.mLook.mIsCustom ? CreateHumanMP(entry, player.mLook, post) : CreateHuman(entry, post);
    if (id == kNone) {
        return Fail("CreateTeamPlayerSide", "Failed to create Team member: ", std::to_string(member));
    }
    const auto* const carried = simulation.FindCarriedHuman(player.mDisplayName, slot);
    simulation.CreateInventoryFromLoadout(id, carried ? carried->mLoadout : player.mLoadout);
    if (carried) {
        player.mStatistics.Assign(carried->mStatistics);
    }
    return id;
}

void SimTeams::CreateTeamPlayerSide(std::uint64_t slots, const UnitPlace& place, std::int32_t side,
                                    bool isAnnounced)
{
    std::uint32_t member = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if ((slots >> slot & 1) == 0 || !OzeStateMgr::Get()->IsValidPlayerSlot(slot)) {
            continue;
        }
        if (isAnnounced) {
            PostToMachine(GetMachineOfSlot(slot), kMsgBeginRespawn, slot, place.mCompany, place.mPlatoon,
                          place.mFireTeam);
            continue;
        }
        SetupPosition start;
        FindHumanStartLocationInsertionZone(start.mPos, start.mFacing, side);
        member += CreatePlayerHuman(slot, start, place, member) == kNone ? 0 : 1;
    }
}
