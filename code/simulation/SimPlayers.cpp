#include "code/simulation/SimPlayers.h"

#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimExplosive.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

namespace {

void KillLocalPlayer(const BFConsoleVariable*, int, const char* const*)
{
    if (const OzeStateMgr* const state = OzeStateMgr::Get()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgKillObject, state->GetLocalPlayerObjectID());
    }
}
const BFConsoleCommand kSuicides[] = {{"suicidesp", KillLocalPlayer},
                                      {"suicide", KillLocalPlayer, 1}}; // single-player, then multiplayer

// Players may only respawn in a zone of their own side.
bool IsInInsertionZone(const BFVector3& point, std::int32_t side)
{
    constexpr std::int32_t kAllSides = -1;
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    return std::ranges::any_of(lists.GetInsertionZones(SimPeople::IsFreeForAll() ? kAllSides : side),
                               [&point](const SetupFileZoneEntry* zone) { return zone->Contains(point); });
}

// There are no respawns in the last seconds of a round.
bool IsNearlyOver()
{
    constexpr float kLastMoments = 2;
    const OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    const float left = info.mTimeLimit - info.mGameTime;
    return OzeRulesMgr::Get()->IsRoundOver() || (info.mTimeLimit > 0 && left >= 0 && left < kLastMoments);
}

bool MayComeBack(std::uint8_t slot) // not while alive, nor after a death if respawns are off
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsValidPlayerSlot(slot) && state.GetSlotObjectId(slot) == -1 && !IsNearlyOver() &&
           (state.GetGameInfo().mAllowRespawns != 0 || !state.GetPlayer(slot).mDetails.mIsOut);
}

} // namespace

void SimPlayers::RegisterPlayerHandlers()
{
    using P = SimPlayers;
    static constexpr BFHandlerRow<P> kRows[] = {
        {kMsgMissionBuilt, &P::HandleMissionBuilt},    {kMsgPlayerTakesObject, &P::HandleTakeObject},
        {kMsgGivePlayerObject, &P::HandleGiveObject},  {kMsgRequestRespawn, &P::HandleRequestRespawn},
        {kMsgPlayerHumanDied, &P::HandleHumanDied},    {kMsgPlayerHumanOut, &P::HandleHumanOut},
        {kMsgSlotLeavesTeam, &P::HandleLeaveTeam},     {kMsgSpectateNext, &P::HandleSpectate},
        {kMsgSpectatePrevious, &P::HandleSpectate},    {kMsgObserveNextHuman, &P::HandleObserve},
        {kMsgObservePreviousHuman, &P::HandleObserve},
    };
    RegisterHandlers(*this, kRows);
}

void SimPlayers::ApplyMovementSpeedOption()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.GetGameMode() != 0) {
        OzeGameConstants::Get().SetAlternateMovementSpeed(
            state.IsGameMode1() && state.GetOptions()->mGame.mSpAlternateMovementSpeed);
    }
}

void SimPlayers::HandleMissionBuilt(const BFGameMessage&)
{
    ApplyMovementSpeedOption();
}

void SimPlayers::HandleTakeObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    if (!message.Read(id, slot) || GetMachineOfSlot(slot) != GetLocalMachine()) {
        return;
    }
    if (SimHuman* const human = SimQueries::GetSimHumanFromID(id)) {
        human->ResetControlInput();
        if (BFGameStateMgr::Get()->IsMultiplayer()) {
            LoadoutProfile::SaveClassDefault(); // for the next match
        }
    }
}

void SimPlayers::HandleGiveObject(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::int32_t id = -1;
    if (message.Read(slot, id) && OzeSimulationMgr::Get()->GetSimObjectFromID(id)) {
        PostToMachine(GetMachineOfSlot(slot), kMsgPlayerTakesObject, id, slot);
    }
}

void SimPlayers::HandleRequestRespawn(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    UnitPlace place;
    SetupPosition start;
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!IsAuthority(kPlayersTeam) || !simulation.IsWorldReady() ||
        !message.Read(slot, place.mCompany, place.mPlatoon, place.mFireTeam, start.mPos, start.mFacing) ||
        !MayComeBack(slot)) {
        return;
    }
    const int side = OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(slot);
    if (!IsInInsertionZone(start.mPos, side)) {
        simulation.FindHumanStartLocationInsertionZone(start.mPos, start.mFacing, side);
    }
    if (GetMachineOfSlot(slot) != GetLocalMachine()) { // the player's clock must not lag behind the respawn
        OzeRulesMgr::Get()->TellClock(GetMachineOfSlot(slot));
    }
    simulation.ForgetCarriedHuman(slot);
    const std::int32_t number = OzeStateMgr::Get()->GetPlayer(slot).mDetails.mTeamOrdinal;
    const std::int32_t human =
        simulation.CreatePlayerHuman(slot, start, place, std::uint32_t(std::max(number, 0)));
    if (human == -1) {
        return;
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgPlayerTakesObject, human, slot);
    OzeStateMgr::Get()->GetPlayer(slot).mDetails.mIsOut = false;
    OzeStateMgr::Get()->SendPlayerDetails(slot); // also informs players who wait for the next round
    const auto spawned = BFGameMessage::Create(kMsgPlayerSpawned, slot, human);
    spawned->AddDestination(GetMachineOfSlot(slot));
    OzeMessageMgr::Get()->Post(*spawned);
}

void SimPlayers::HandleHumanDied(const BFGameMessage& message)
{
    constexpr std::uint16_t kEndOfLifeScreen = 29;
    std::int32_t id = -1;
    SimHuman* const human = message.Read(id) ? SimQueries::GetSimHumanFromID(id) : nullptr;
    if (!human) {
        return;
    }
    const auto place = BFRef<FireTeamPosition>::Take(new FireTeamPosition);
    place->mObjectID = id;
    place->mCompany = std::uint32_t(human->mTeam);
    place->mPlatoon = human->mRole.mPlatoon;
    place->mFireTeam = human->mRole.mFireTeam;
    if (IsAuthority(kPlayersTeam)) {
        PostToLocalSlot(kMsgClearMemberMarks, place);
    }
    human->LeaveWorld();
    const std::uint8_t slot = human->GetControllerSlot();
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (slot >= kPlayerSlotCount) {
        return;
    }
    state.GetPlayer(slot).mObjectID = -1;
    if (!state.IsMultiplayer() || GetMachineOfSlot(slot) != GetLocalMachine()) {
        return;
    }
    if (state.GetGameInfo().mAllowRespawns != 0) {
        PostToLocalSlot(kMsgBeginRespawn, slot, place->mCompany, place->mPlatoon, place->mFireTeam);
    } else if (SpectateNextPlayer(slot, slot, true)) {
        SendLocalNotification(kInputSpectating, GetPlayerOfSlot(slot));
    } else {
        PostToLocalSlot(kMsgShowScreen, kEndOfLifeScreen);
    }
}

// Removes the charges that the person has placed.
void SimPlayers::HandleHumanOut(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!IsAuthority(kPlayersTeam) || !OzeStateMgr::Get()->IsMultiplayer() || !message.Read(id) || id == -1) {
        return;
    }
    OzeSimulationMgr::Get()->VisitRing([id](const OzeSimController& object) {
        const auto* const charge = dynamic_cast<const SimExplosive*>(&object);
        if (charge && charge->GetPlacer() == id) {
            SimObjectPoolMgr::TakeOut(*charge);
        }
    });
}

// Kills the human of a player who leaves, which also releases anything it was using.
void SimPlayers::HandleLeaveTeam(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!message.Read(slot, team) || team != kPlayersTeam || !IsAuthority(kPlayersTeam) ||
        !state.IsMultiplayer() || slot >= kPlayerSlotCount) {
        return;
    }
    BFStrMgr* const texts = BFStrMgr::Get();
    if (OzeNetworkMgr* const network = OzeNetworkMgr::Get(); network && texts) {
        network->SendServerText(state.GetPlayer(slot).mDetails.mDisplayName + " " +
                                texts->GetString(TextId(104, 23)));
    }
    if (SimHuman* const human = SimQueries::GetSimHumanFromID(state.GetSlotObjectId(slot))) {
        human->StopInput();
        PostToLocalSlot(kMsgKillObject, human->GetObjectID());
    }
}

bool SimPlayers::SpectateNextPlayer(std::uint8_t viewer, std::uint8_t current, bool isForward)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& info = state.GetGameInfo();
    const int side = SimPeople::IsFreeForAll() ? -1 : info.GetTeamOfSlot(viewer);
    const bool hasSide = side == OzeGameInfo::kCorvale || side == OzeGameInfo::kMercenaries;
    std::uint8_t target = current;
    for (std::uint8_t step = 0; step < kPlayerSlotCount; ++step) {
        target = state.GetNextValidPlayerSlot(target, isForward, viewer);
        if (target == current || !hasSide || info.GetTeamOfSlot(target) == side) {
            break;
        }
    }
    if (target == current || (hasSide && info.GetTeamOfSlot(target) != side)) {
        return false;
    }
    PostMessageToTeamMask0(kPlayersTeam, kMsgSpectateSlot, viewer, target);
    return true;
}

void SimPlayers::HandleSpectate(const BFGameMessage& message)
{
    std::int32_t player = 0;
    message.Get(2, player);
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player == 1 ? 1 : 0);
    const SimHuman* const human = camera ? camera->GetHuman() : nullptr;
    const std::uint8_t viewer = camera ? camera->GetSlot() : GetOwnSlot();
    SpectateNextPlayer(viewer, human ? human->GetControllerSlot() : viewer,
                       message.GetID() == kMsgSpectateNext);
}

void SimPlayers::HandleObserve(const BFGameMessage& message)
{
    bool isPressed = true;
    if (!message.Read(isPressed) || isPressed) {
        return;
    }
    std::vector<std::int32_t> others; // not controlled by players on this machine
    OzeSimulationMgr::Get()->VisitRing([&others](const OzeSimController& object) {
        if (object.GetClassID() == SimHuman::kClassID && !object.IsLocalPlayerControlled()) {
            others.push_back(object.GetObjectID());
        }
    });
    if (message.GetID() == kMsgObservePreviousHuman) {
        std::ranges::reverse(others);
    }
    const auto current = std::ranges::find(others, mObserved);
    const auto next = current == others.end() || current + 1 == others.end() ? others.begin() : current + 1;
    mObserved = next == others.end() ? -1 : *next;
}
