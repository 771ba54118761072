#include "common/code/network/MessageRights.h"

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// What a client must own to send a message, with the index of the value that names it.
enum class Needs { kNothing, kPlayerIn0, kPlayerIn1, kPlayerIn2, kMachineIn0, kObjectIn0, kObjectIn1 };

struct ClientRow {
    std::uint16_t id;
    Needs needs;
};

constexpr ClientRow kFromClients[] = {
    {kMsgMasterSynchAnswer, Needs::kNothing},
    {kMsgCheckMapIdentity, Needs::kNothing},
    {kMsgRemoteCommand, Needs::kNothing}, // has a password of its own
    {kMsgSubmitPlayerLook, Needs::kPlayerIn0},
    {kMsgSubmitLoadout, Needs::kPlayerIn0},
    {kMsgSubmitPlayerDetails, Needs::kPlayerIn0},
    {kMsgSetPlayerReady, Needs::kPlayerIn0},
    {kMsgRequestTeam, Needs::kPlayerIn0},
    {kMsgRequestRespawn, Needs::kPlayerIn0},
    {kMsgRequestVoiceFloor, Needs::kPlayerIn0},
    {kMsgVoiceData, Needs::kPlayerIn0},
    {kMsgRequestHostageHold, Needs::kPlayerIn0},
    {kMsgForwardByHost, Needs::kPlayerIn0},
    {kMsgSendChatLine, Needs::kPlayerIn1},
    {kMsgChatLine, Needs::kPlayerIn2},
    {kMsgMachineGone, Needs::kMachineIn0},
    {kMsgPlayerInfoArrived, Needs::kMachineIn0},
    {kMsgLobbyPlayerBlock, Needs::kMachineIn0},
    {kMsgHumanStateUpdate, Needs::kObjectIn0},
    {kMsgShotImpact, Needs::kObjectIn0},
    {kMsgShotHit, Needs::kObjectIn0},
    {kMsgShotMiss, Needs::kObjectIn0},
    {kMsgStartFire, Needs::kObjectIn0},
    {kMsgWeaponFired, Needs::kObjectIn0},
    {kMsgWeaponStopped, Needs::kObjectIn0},
    {kMsgSetVisionMode, Needs::kObjectIn0},
    {kMsgRequestLaunch, Needs::kObjectIn0},
    {kMsgRequestPlaceItem, Needs::kObjectIn0},
    {kMsgUseObject, Needs::kObjectIn0},
    {kMsgSmoothOperateDoor, Needs::kObjectIn0},
    {kMsgKillObject, Needs::kObjectIn0},
    {kMsgScopeOverlay, Needs::kObjectIn0},
    {kMsgRequestCameraGas, Needs::kObjectIn1},
};

struct HostRow {
    std::uint16_t first, last;
};

constexpr HostRow kFromHost[] = {
    {kMsgPlayerTakesObject, kMsgPlayerTakesObject},
    {kMsgSpectateSlot, kMsgSpectateSlot},
    {kMsgDeleteGameObject, kMsgSetStateBroadcast},
    {kMsgDeleteGameObjectNow, kMsgDeleteGameObjectNow},
    {kMsgSetHighestObjectId, kMsgSetHighestObjectId},
    {kMsgForwardByHost, kMsgForwardByHost},
    {kMsgMasterSynchQuery, kMsgMasterSynchQuery},
    {kMsgSetSlotValue, kMsgSetSlotValue},
    {kMsgRoundEvent, kMsgRoundEvent},
    {kMsgEnterAdZone, kMsgShareDataFile},
    {kMsgLoadEnvironment, kMsgLoadEnvironment},
    {kMsgResetMission, kMsgRemoveItem},
    {kMsgSlotJoinsTeam, kMsgSetTeamMember},
    {kMsgMissionLoadFailed, kMsgMissionLoadFailed},
    {kMsgSetItemState, kMsgClockState},
    {kMsgLockTeams, kMsgSetInventory},
    {kMsgBlockGameInput, kMsgBlockGameInput},
    {kMsgCloseAllScreens, kMsgCloseAllScreens},
    {kMsgPlayerLook, kMsgPlayerLook},
    {kMsgPlayerLoadout, kMsgPlayerLoadout},
    {kMsgGameInfo, kMsgGameInfo},
    {kMsgSetPlayerReady, kMsgSetPlayerReady},
    {kMsgRoundStarting, kMsgRoundStarting},
    {kMsgPlayerLeftNotice, kMsgPlayerLeftNotice},
    {kMsgRosterChanged, kMsgRosterChanged},
    {kMsgSetPlayerName, kMsgAssignTeam},
    {kMsgFlagCaptured, kMsgSetPlayerStatistic},
    {kMsgStatisticsSnapshot, kMsgRivalryObjectiveDone},
    {kMsgDataFileBatch, kMsgModListEnd},
    {kMsgModListEntry, kMsgModListEntry},
    {kMsgRoundTimeWarning, kMsgRoundTimerSync},
    {kMsgRemoteReply, kMsgRemoteReply},
    {kMsgMissionReady, kMsgLockMission},
    {kMsgStartSynchTimer, kMsgCancelSynchTimer},
    {kMsgSetTeamPosition, kMsgSetRound},
    {kMsgAddObjective, kMsgFailObjective},
    {kMsgSendChatLine, kMsgSendChatLine}, // for the log of the ready room
    {kMsgChatLine, kMsgChatLine},
    {kMsgVoiceData, kMsgSetSpeaker},
};

constexpr HostRow kFromHostInMission[] = {
    {kMsgStartBodyMotionSlot1, kMsgStartBodyMotionSlot1},
    {kMsgSetWeaponRaised, kMsgSetWeaponRaised}, // for computer-controlled characters
    {kMsgCreateGameObject, kMsgCreateGameObject},
    {kMsgLoadGameObject, kMsgLoadGameObject},
    {kMsgSelectWeapon, kMsgSelectItem},
    {kMsgSetVisionMode, kMsgSetVisionMode},
    {kMsgPlayerView, kMsgPlayerView},
    {kMsgRebuildWeaponModel, kMsgRebuildWeaponModel},
    {kMsgHumanStateUpdate, kMsgHumanStateUpdate},
    {kMsgProjectileStateUpdate, kMsgProjectileStateUpdate},
    {kMsgEnterWorld, kMsgLeaveWorld},
    {kMsgSetAgentAlert, kMsgSetAgentAlert},
    {kMsgPlayerHumanDied, kMsgBeginRespawn},
    {kMsgMissionBuilt, kMsgMissionBuilt},
    {kMsgWorldPopulated, kMsgWarmUpWorld},
    {2650, 2937}, // shots, objects, people and damage
    {kMsgStartHudTimer, kMsgStartHudTimer},
    {kMsgSetCounter, kMsgShowHint},
    {kMsgTeamEvent, kMsgTeamEvent},
    {kMsgVoiceCue, kMsgVoiceCue},
    {kMsgEnemyVoiceCue, kMsgEnemyVoiceCue},
    {kMsgSetDesignatedTarget, kMsgSetDesignatedTarget},
    {kMsgHostageAttached, kMsgHostageAttached},
    {kMsgHostageHoldState, kMsgHostageHoldState},
};

bool Contains(std::span<const HostRow> rows, std::uint16_t id)
{
    return std::ranges::any_of(rows, [id](const HostRow& row) { return id >= row.first && id <= row.last; });
}

bool IsInMission() // true while the map is loaded; otherwise messages about the mission are untimely
{
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    const BFSimScene* const map = BFSimScene::Get();
    return state && state->GetGameType() >= BFGameStateMgr::kTypeSynchronizing && map && map->GetWorld();
}

bool NamesOwnPlayer(const BFGameMessage& message, std::size_t index, std::uint8_t machine)
{
    std::uint8_t slot = kNoPlayerSlot;
    return message.Get(index, slot) && slot < kPlayerSlotCount && GetMachineOfSlot(slot) == machine;
}

bool NamesOwnObject(const BFGameMessage& message, std::size_t index, std::uint8_t machine)
{
    std::int32_t id = -1;
    const BFGameObjectMgr* const objects = BFGameObjectMgr::Instance();
    const BFGameObject* const object =
        IsInMission() && objects && message.Get(index, id) ? objects->GetObject(id) : nullptr;
    return object && object->IsOwnedBy(machine);
}

bool Has(Needs needs, const BFGameMessage& message, std::uint8_t client)
{
    std::int8_t machine = -1;
    switch (needs) {
    case Needs::kNothing:
        return true;
    case Needs::kPlayerIn0:
        return NamesOwnPlayer(message, 0, client);
    case Needs::kPlayerIn1:
        return NamesOwnPlayer(message, 1, client);
    case Needs::kPlayerIn2:
        return NamesOwnPlayer(message, 2, client);
    case Needs::kMachineIn0:
        return message.Get(0, machine) && machine == client;
    case Needs::kObjectIn0:
        return NamesOwnObject(message, 0, client);
    case Needs::kObjectIn1:
        return NamesOwnObject(message, 1, client);
    }
    return false;
}

} // namespace

bool MessageRights::MayTellHost(const BFGameMessage& message, std::uint8_t client)
{
    const auto row = std::ranges::find(kFromClients, message.GetID(), &ClientRow::id);
    return row != std::end(kFromClients) && Has(row->needs, message, client);
}

bool MessageRights::MayTellClient(const BFGameMessage& message)
{
    return Contains(kFromHost, message.GetID()) ||
           (IsInMission() && Contains(kFromHostInMission, message.GetID()));
}

bool MessageRights::MayReachOtherClients(const BFGameMessage& message, std::uint8_t client)
{
    return message.GetID() == kMsgChatLine && MayTellHost(message, client);
}
