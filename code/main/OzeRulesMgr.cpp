#include "code/main/OzeRulesMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <istream>

namespace {

constexpr std::uint8_t kMachines = 18;
constexpr std::uint8_t kPlayingTeam = 1;
constexpr std::uint8_t kListeningTeam = 3; // its members get what players say
constexpr std::uint8_t kWaitingTeam = 5;
constexpr std::uint8_t kToAll = 0; // whom a player speaks to
constexpr std::uint8_t kToOthers = 3;

constexpr std::uint64_t Bit(int index)
{
    return std::uint64_t(1) << index;
}

void TellEverybody(std::uint16_t id, std::uint8_t slot, std::uint8_t team)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->AddUChar(slot);
    message->AddUChar(team);
    message->AddUChar(BFGameRulesMgr::kOthers);
    if (id == kMsgSlotJoinsTeam) { // everybody knows the player already
        message->AddString("");
        message->AddInt(0);
        message->AddInt(0);
        message->AddString("");
    }
    SendMessageToTeamMask1(kWholeGameTeam, *message);
}

} // namespace

int OzeRulesMgr::Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                            std::uint32_t oldestVersion)
{
    const int status = BFGameRulesMgr::Initialize(name, gameID, version, oldestVersion);
    if (status != 0) {
        BFErrorRecord("OzeRulesMgr::Initialize") << "Could not initialize BFGameRulesMgr";
    }
    return status;
}

int OzeRulesMgr::InitFinish()
{
    static constexpr BFHandlerRow<OzeRulesMgr> kRows[] = {
        {kMsgResetMission, &OzeRulesMgr::HandleResetMission},
        {kMsgPlayerHumanLost, &OzeRulesMgr::HandlePlayerHumanLost},
    };
    return RegisterHandlers(*this, kRows);
}

bool OzeRulesMgr::PromoteWaitingMachines()
{
    bool promoted = false;
    for (std::uint8_t machine = 0; machine < kMachines; ++machine) {
        promoted = PromoteMachine(machine);
    }
    return promoted;
}

bool OzeRulesMgr::PromoteMachine(std::uint8_t machine)
{
    if (machine >= kMachines || !(GetMachineMask(kWaitingTeam, kOthers) & Bit(machine))) {
        return false;
    }
    for (const int slot : {2 * machine, 2 * machine + 1}) {
        if (GetSlotMask(kWaitingTeam, kOthers) & Bit(slot)) {
            TellEverybody(kMsgSlotLeavesTeam, std::uint8_t(slot), kWaitingTeam);
            TellEverybody(kMsgSlotJoinsTeam, std::uint8_t(slot), kPlayingTeam);
            const BFRef<BFGameMessage> entered = BFGameMessage::Create(kMsgSetSlotValue);
            entered->AddUChar(std::uint8_t(slot));
            entered->AddInt(1);
            SendMessageToTeamMask1(kWholeGameTeam, *entered);
        }
    }
    return true;
}

std::uint64_t OzeRulesMgr::GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const
{
    if (!isFromPlayer) {
        return slot == GetAuthority(kListeningTeam) ? GetTeamMask(slot, kind, kListeningTeam) : 0;
    }
    if (slot < 64 && (mLostHumans & Bit(slot))) { // the dead don't tell the living
        if (kind != kToAll && kind != kToOthers) {
            return 0;
        }
        kind = kToOthers;
    }
    return GetTeamMask(slot, kind, kListeningTeam);
}

void OzeRulesMgr::ResetTables()
{
    BFGameRulesMgr::ResetTables();
    ResetRound();
}

void OzeRulesMgr::ResetRound()
{
    mLostHumans = 0;
    mPlaysNormalHunts = true;
}

void OzeRulesMgr::HandleResetMission(const BFGameMessage&)
{
    ResetRound();
}

void OzeRulesMgr::HandleLeave(const BFGameMessage& message)
{
    BFGameRulesMgr::HandleLeave(message);
    std::uint8_t slot = 0, team = 0;
    if (!message.GetUChar(0, slot) || !message.GetUChar(1, team) || team != kPlayingTeam || slot > 1 ||
        GetLocalMachine() != GetAuthority(kPlayingTeam) || slot == GetAuthority(kPlayingTeam)) {
        return;
    }
    SendMessageToTeamMask1(kPlayingTeam, *BFGameMessage::Create(kMsgRosterChanged));
    const BFRef<BFGameMessage> notice = BFGameMessage::Create(kMsgPlayerLeftNotice);
    notice->AddChar(std::int8_t(slot));
    notice->AddBool(false);
    SendMessageToTeamMask1(kPlayingTeam, *notice);
}

void OzeRulesMgr::HandlePlayerHumanLost(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (GetLocalMachine() != GetAuthority(kPlayingTeam) || !message.GetInt(0, id)) {
        return;
    }
    const BFGameObject* human = BFGameObjectMgr::Instance()->GetObject(id);
    if (human && !human->IsNotPlayerControlled() && human->GetControllerSlot() < 2 * kMachines) {
        mLostHumans |= Bit(human->GetControllerSlot());
    }
}

// The state comes back as message 733, like everything that a loaded game tells its managers.
void OzeRulesMgr::ReadBin(std::istream& in)
{
    const BFRef<BFBinaryPayloadObject> state = BFBinaryPayloadObject::Create();
    state->ReadBin(in);
    if (!in) {
        return; // who loads the game sees it too
    }
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgRestoreRulesState);
    message->AddObject(state);
    PostToLocalSlot(*message);
}

void OzeRulesMgr::WriteBin(std::ostream& out) const
{
    BFBinaryPayloadObject::Create()->WriteBin(out);
}
