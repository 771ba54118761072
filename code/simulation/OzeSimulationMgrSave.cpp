// The world in saved games. Each object writes itself.
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <tuple>

namespace {

void SetLeader(SimHuman& human, std::uint8_t slot)
{
    human.SetControllerSlot(slot);
    human.mState.mLife.mIsLedByAI = slot == BFGameObject::kNoSlot;
    human.LeaveCover();
}

// Prefers a living teammate to a dead one.
SimHuman* FindMate(const SimHuman& player, std::span<SimHuman* const> people)
{
    const auto place = [](const SimHuman& human) {
        return std::tuple(human.mTeam, human.mRole.mPlatoon, human.mRole.mFireTeam);
    };
    SimHuman* mate = nullptr;
    for (SimHuman* const human : people) {
        if (human != &player && place(*human) == place(player) && (!mate || mate->IsDead())) {
            mate = human;
        }
    }
    return mate;
}

// A game saved by one player may continue on a split screen, and vice versa. The second player takes control
// of one of the first player's AI teammates.
void ShareSquad(std::span<SimHuman* const> people)
{
    const auto find = [people](std::uint8_t slot) {
        const auto found = std::ranges::find(people, slot, &SimHuman::GetControllerSlot);
        return found == people.end() ? nullptr : *found;
    };
    const std::uint8_t secondSlot = GetOwnSlot(1);
    const SimHuman* const first = find(GetOwnSlot());
    SimHuman* const second = find(secondSlot);
    if (!BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen)) {
        if (second) {
            SetLeader(*second, BFGameObject::kNoSlot);
        }
    } else if (SimHuman* const mate = first && !second ? FindMate(*first, people) : nullptr) {
        SetLeader(*mate, secondSlot);
    }
}

} // namespace

void OzeSimulationMgr::WriteBin(std::ostream& out) const
{
    constexpr std::uint8_t kListsOpen = 1;
    constexpr std::uint32_t kNoWaypoints = 0;
    SimObjectPoolMgr::Instance()->Update(); // otherwise grenades that have just exploded would do so again
    WriteSquad(out);
    WriteInvincibility(out);
    BFGameObjectMgr::Instance()->WriteBin(out);
    SimObjectPoolMgr::Instance()->WriteBin(out);
    WriteBytes(out, GetHumanCount());
    WriteBytes(out, MentalImage::sNextNoise);
    WriteBytes(out, kListsOpen);
    WriteExplosions(out);
    WriteGasClouds(out);
    WriteBytes(out, kNoWaypoints);
    WriteBytes(out, mSynchTimer > 0);
    WriteBytes(out, mSynchTimer);
    WriteBytes(out, std::uint16_t(0));
    WriteBytes(out, std::uint16_t(GetCounter()));
    WriteBytes(out, GetDesignatedTarget());
    WriteSquadModels(out);
}

void OzeSimulationMgr::ReadBin(std::istream& in)
{
    SetSaveLoaded();
    SendMissionEffectNames(OzeDataMgr::Get()->GetActiveMission().mLists);
    ReadSquad(in);
    ReadInvincibility(in);
    BFGameObjectMgr::Instance()->ReadBin(in);
    SimObjectPoolMgr::Instance()->ReadBin(in);
    SetHumanCount(ReadBytes<std::uint16_t>(in));
    ReadBytes(in, MentalImage::sNextNoise);
    in.ignore(1); // kListsOpen, see WriteBin
    ReadExplosions(in);
    ReadGasClouds(in);
    in.ignore(std::streamsize(ReadCount(in, sizeof(BFVector3)) * sizeof(BFVector3))); // waypoints
    const bool runs = ReadBytes<std::uint8_t>(in) != 0;
    const auto seconds = ReadBytes<float>(in);
    mSynchTimer = runs ? seconds : 0;
    in.ignore(sizeof(std::uint16_t)); // an unused counter
    GetCounter() = ReadBytes<std::uint16_t>(in);
    SetDesignatedTarget(ReadBytes<std::int32_t>(in));
    if (constexpr float kFirstWithModels = 1.51f;
        OzeStateMgr::Get()->GetLoadedVersion() >= kFirstWithModels) {
        ReadSquadModels(in);
    }
    RebindPlayers();
}

void OzeSimulationMgr::RebindPlayers()
{
    std::vector<SimHuman*> people;
    for (const BFRef<OzeSimController>& object : GetSimObjects()) {
        if (auto* const human = dynamic_cast<SimHuman*>(object.Get())) {
            people.push_back(human);
        }
    }
    ShareSquad(people);
    for (SimHuman* const human : people) {
        const HumanView view = human->mView;
        human->SetUpControl();
        if (human->IsLocalPlayerControlled()) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgPlayerTakesObject, human->GetObjectID(),
                                   human->GetControllerSlot());
            PostMessageToTeamMask0(kPlayersTeam, kMsgInventoryReady, human->GetObjectID());
            PostMessageToTeamMask0(kPlayersTeam, kMsgSetTeamPosition, std::uint8_t(OzeRulesMgr::kPlayersSide),
                                   std::uint32_t(human->mTeam), human->mRole.mPlatoon,
                                   human->mRole.mFireTeam);
            human->WatchClimb();
            if (view.mIsScoped) { // taking control has lowered the scope
                human->ToggleScope();
                human->mView.mZoom = view.mZoom;
            }
        }
    }
}
