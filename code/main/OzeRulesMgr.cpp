#include "code/main/OzeRulesMgr.h"

#include "code/main/Company.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

enum Addressees : std::uint8_t { kToAll, kToCompany, kToPlatoon, kToOthers }; // receivers of a player's chat

constexpr std::uint64_t Bit(int index)
{
    return std::uint64_t(1) << index;
}

} // namespace

OzeRulesMgr::OzeRulesMgr() = default;
OzeRulesMgr::~OzeRulesMgr() = default;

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
        {kMsgManipulateObject, &OzeRulesMgr::HandleManipulation},
        {kMsgRestoreRulesState, &OzeRulesMgr::HandleRestoreState},
    };
    RegisterForces();
    RegisterRound();
    RegisterObjectives();
    RegisterRivalry();
    RegisterCapture();
    RegisterRemote();
    return RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::HandleManipulation(const BFGameMessage& message)
{
    std::int32_t object = -1, user = -1;
    std::uint8_t phase = 0;
    if (!message.Read(object, user, phase)) {
        return;
    }
    if (auto* const human = BFGameObjectMgr::Find<SimHuman>(user)) {
        human->PlayUseSounds(message);
    }
    ManipulateRivalryObject(object, user, phase);
}

bool OzeRulesMgr::PromoteWaitingMachines()
{
    bool promoted = false;
    for (std::uint8_t machine = 0; machine < kMachineCount; ++machine) {
        promoted = PromoteMachine(machine);
    }
    return promoted;
}

bool OzeRulesMgr::PromoteMachine(std::uint8_t machine)
{
    if (machine >= kMachineCount || !(GetMachineMask(kWaitingTeam, kOthers) & Bit(machine))) {
        return false;
    }
    const std::uint8_t first = GetSlotOfMachine(machine);
    for (const std::uint8_t slot : {first, GetPartnerSlot(first)}) {
        if (GetSlotMask(kWaitingTeam, kOthers) & Bit(slot)) {
            SendMessageToTeamMask1(kWholeGameTeam, kMsgSlotLeavesTeam, slot, kWaitingTeam, kOthers);
            SendMessageToTeamMask1(kWholeGameTeam, kMsgSlotJoinsTeam, slot, kPlayersTeam, kOthers, "", 0, 0,
                                   ""); // all machines already know the player
            SendMessageToTeamMask1(kWholeGameTeam, kMsgSetSlotValue, slot, 1);
        }
    }
    return true;
}

std::uint64_t OzeRulesMgr::GetTeamMask(std::uint8_t slot, std::uint8_t kind, std::uint8_t team) const
{
    if (kind != kToCompany && kind != kToPlatoon) {
        return BFGameRulesMgr::GetTeamMask(slot, kind, team);
    }
    const int company = GetPlayerCompanyIndex(slot, team);
    if (company < 0) {
        return 0;
    }
    if (kind == kToCompany) {
        return GetCompanyColumnMask(std::uint32_t(company), team);
    }
    const int platoon = GetPlayerPlatoonIndex(slot, std::uint32_t(company), team);
    return GetPlatoon(std::uint32_t(company), std::uint32_t(platoon))->mColumns[team];
}

std::uint64_t OzeRulesMgr::GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const
{
    if (!isFromPlayer) {
        return slot == GetAuthority(kTalkTeam) ? GetTeamMask(slot, kind, kTalkTeam) : 0;
    }
    if (slot < 64 && (mLostHumans & Bit(slot))) { // the living don't hear the dead
        if (kind != kToAll && kind != kToOthers) {
            return 0;
        }
        kind = kToOthers;
    }
    return GetTeamMask(slot, kind, kTalkTeam);
}

void OzeRulesMgr::ResetTables()
{
    BFGameRulesMgr::ResetTables();
    mPlaysNormalHunts = true; // the host's choice lasts for one session
    ResetRound();
}

void OzeRulesMgr::ResetRound()
{
    const OzeStateMgr* const state = OzeStateMgr::Get(); // null in some tests
    mLostHumans = 0;
    mCompanies.clear();
    mTeamPlaces = {};
    mIsRoundOver = mIsRoundClosed = mIsMissionOver = mHasWarned = false;
    mEndDetected = mLastTimeSync = 0;
    ClearRivalry();
    mRivalry = {};
    mCapture = {};
    mGoalZones = {};
    mWinner = -1;
    mMissionStart = 0;
    mMissionTime = state && state->mIsTransition ? mMissionTime : 0; // counts all maps of a mission
    mSwitches[kNobodyIsHurt] = 0;
    if (!state || !state->mIsLoading) {
        mSwitches = {};
        mTimerSeconds = 0;
    }
}

void OzeRulesMgr::HandleResetMission(const BFGameMessage&)
{
    ResetRound();
}

void OzeRulesMgr::HandleLeave(const BFGameMessage& message)
{
    BFGameRulesMgr::HandleLeave(message);
    std::uint8_t slot = 0, team = 0;
    if (!message.Read(slot, team) || team != kPlayersTeam) {
        return;
    }
    TakeFromPlayer(slot); // on every machine, as each runs the objectives' clocks
    if (slot <= 1 && slot != GetAuthority(kPlayersTeam)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgRosterChanged);
        SendMessageToTeamMask1(kPlayersTeam, kMsgPlayerLeftNotice, std::int8_t(slot), false);
    }
}

void OzeRulesMgr::HandlePlayerHumanLost(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!IsAuthority(kPlayersTeam) || !message.Read(id)) {
        return;
    }
    const BFGameObject* human = BFGameObjectMgr::Instance()->GetObject(id);
    if (human && !human->IsNotPlayerControlled() && human->GetControllerSlot() < kPlayerSlotCount) {
        mLostHumans |= Bit(human->GetControllerSlot());
    }
}
