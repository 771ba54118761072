// Creates the players and their squads.
#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// Whether the point is free and not in front of the leader.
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

// Finds a place near the player, in free cover if possible.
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

// Finds a free place one step away.
SetupPosition FindPlaceBeside(const SimHuman& human)
{
    constexpr int kWays = 8;
    const BFVector3 place = human.GetPosition(), hip = {0, 0, 1};
    SetupPosition result;
    result.mPos = place;
    result.mFacing = human.mState.mControls.mBodyYaw;
    for (int i = 0; i < kWays; ++i) {
        const float angle = result.mFacing + kBFPi / 2 + float(i) * 2 * kBFPi / kWays; // starts on the left
        BFVector3 point = place + DirectionFromAngles(angle);
        if (!BFSimScene::Get()->IsSegmentBlocked(place + hip, point + hip) &&
            SimQueries::SnapToFloor(point)) {
            result.mPos = point;
            break;
        }
    }
    return result;
}

std::size_t GetPlayerCount()
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen) ? 2 : 1;
}

std::size_t GetSquadSize(std::size_t most) // including the players, who all need a body
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    const bool isHunt = state.mMissionKind == std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    const std::size_t chosen = isHunt ? choice.mSquadSize : state.mSquadSize;
    return choice.mIsAlone ? GetPlayerCount() : std::clamp(chosen, GetPlayerCount(), most);
}

// In a solo mission, the second split-screen player looks like the first.
std::size_t FindLook(const MissionFile& mission, std::size_t member)
{
    return member < GetPlayerCount() && mission.mCorvaleTeam[member].mModelFile.IsEmpty() ? 0 : member;
}

} // namespace

void SimTeams::CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place)
{
    const SetupFileZoneEntry* const zone = GetStartZone();
    std::vector<BFSimCoverPoint*> taken;
    for (std::size_t i = 0; i < GetSquadSize(mission.mCorvaleTeam.size()); ++i) {
        if (mission.mCorvaleTeam[FindLook(mission, i)].mModelFile.IsEmpty()) {
            continue;
        }
        SetupPosition start;
        if (zone) {
            start.mPos = zone->GetCenter();
            start.mFacing = zone->mFacing;
        }
        CreateSquadMember(mission, place, i, zone && i > 0 ? FindSquadStart(*zone, taken) : start);
    }
    for (BFSimCoverPoint* const point : taken) { // they are free again once the squad moves
        point->mIsOccupied = false;
    }
}

void SimTeams::CreateSquadMember(const MissionFile& mission, const UnitPlace& place, std::size_t member,
                                 const SetupPosition& start)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const std::size_t look = FindLook(mission, member);
    const CorvaleTeamSlot& slot = mission.mCorvaleTeam[look];
    const SimInventories::SquadMember& chosen = simulation.GetSquadMember(look);
    SetupFileActorEntry entry;
    entry.mVeskId = std::int32_t(member) + 4;
    entry.mName = "CorvaleMember " + std::to_string(member);
    entry.mSpawnData.mGameFile = slot.mGameFile;
    entry.mSpawnData.mModelFile = chosen.mModelFile.IsEmpty() ? slot.mModelFile : chosen.mModelFile;
    entry.mPositions.Append(start);
    const bool isPlayer = member < GetPlayerCount();
    const Post post = {.company = place.mCompany,
                       .platoon = place.mPlatoon,
                       .fireTeam = place.mFireTeam,
                       .member = std::uint32_t(member),
                       .machine = GetLocalMachine(),
                       .playerSlot = isPlayer ? GetOwnSlot(std::uint8_t(member)) : BFGameObject::kNoSlot,
                       .isOfPlayers = true,
                       .numberInName = look == member ? 0 : std::uint32_t(member + 1)};
    const std::int32_t id = CreateHuman(entry, post);
    SimHuman* const human = SimQueries::GetSimHumanFromID(id);
    if (!human) {
        Fail("CreateCorvaleTeamSinglePlayer", "Failed to create Corvale member: ", std::to_string(member));
        return;
    }
    const auto* const carried =
        simulation.FindCarriedHuman(human->mRole.mActor->mName, post.playerSlot, post.member);
    simulation.CreateInventoryFromLoadout(id, carried ? carried->mLoadout : chosen.mLoadout);
    if (carried) {
        human->GetStatistics().Assign(carried->mStatistics);
    }
}

void SimTeams::AddSecondPlayer()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const SimHuman* const first = SimQueries::GetSimHumanFromID(state.GetLocalPlayerObjectID());
    if (!first || GetPlayerCount() < 2 || SimQueries::GetSimHumanFromID(state.GetLocalPlayerObjectID(1))) {
        return;
    }
    UnitPlace place;
    place.mCompany = std::uint32_t(first->mTeam);
    place.mPlatoon = first->mRole.mPlatoon;
    place.mFireTeam = first->mRole.mFireTeam;
    CreateSquadMember(OzeDataMgr::Get()->GetActiveMission(), place, 1, FindPlaceBeside(*first));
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
    const auto* const carried = simulation.FindCarriedHuman(player.mDisplayName, slot, member);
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
