// Hosts, joins and launches matches, from the menus, the command line or a server.
#include "code/main/OzeStateMgr.h"

#include "code/main/OzeRulesMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFGameInfoMgr.h"

#include <algorithm>

namespace {

constexpr std::uint8_t kMatchDetail = 0x10;

void StartSession(std::uint8_t mode, std::int32_t event)
{
    using State = BFGameStateMgr;
    PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, mode, kMatchDetail));
    PostToLocalSlot(kMsgRoundEvent, event);
}

} // namespace

void OzeStateMgr::HostGame()
{
    OzeNetworkMgr::Get()->FollowAddress();
    ClearPlayerTable();
    mChosenMission = {};
    mIsRoundStarting = false; // the last match may have ended while it was loading
    StartSession(kHost, kRoundReset);
}

void OzeStateMgr::JoinHostByAddress(const BFString& text)
{
    const BFMultiplayerOptions& options = GetOptions()->mMultiplayer;
    const auto port = std::uint16_t(options.mLANPortNumber);
    if (options.mLANIPAddress == "0.0.0.0") {
        PostToLocalSlot(kMsgStartNetwork, false, port);
    } else {
        PostToLocalSlot(kMsgStartNetwork, false, port, options.mLANIPAddress);
    }
    BFGameInfoMgr::Get()->SelectHostByText(text);
    mGameInfo.Reset();
    ClearPlayerTable();
    StartSession(kClient, kRoundJoined);
}

void OzeStateMgr::JoinListedHost(const BFAddress& host)
{
    const BFGameInfo* const game = BFGameInfoMgr::Get()->GetActiveHostInfo(host);
    if (!game) {
        return; // the host has just gone
    }
    ClearPlayerTable();
    mGameInfo.Reset();
    mGameInfo.CopyFrom(*game);
    BFGameInfoMgr::Get()->SelectHost(host);
    StartSession(kClient, kRoundJoined);
}

bool OzeStateMgr::IsEverybodyReady() const // checks both sides; false if nobody plays
{
    bool isAnybodyThere = false;
    for (std::uint8_t slot = 0; slot < mPlayers.size(); ++slot) {
        const int team =
            mPlayers[slot].mIsOccupied ? mGameInfo.GetTeamOfSlot(slot) : OzeGameInfo::kSpectators;
        if (team != OzeGameInfo::kCorvale && team != OzeGameInfo::kMercenaries) {
            continue;
        }
        if (!mPlayers[slot].mDetails.mIsReady) {
            return false;
        }
        isAnybodyThere = true;
    }
    return isAnybodyThere;
}

// Sends everything that the machines have to agree on before they load.
void OzeStateMgr::LaunchMatch()
{
    mGameInfo.mInGame = 1; // also shown in the server list
    if (mGameInfo.HasOneTeam() && mGameInfo.GetRoundMission() == OzeGameInfo::kRandomMission) {
        mGameInfo.mMapList[mGameInfo.mCurrentRound] = mGameInfo.mCurrentMap; // kept until it is won
    }
    mGameInfo.mMissionCounter = std::min(mGameInfo.mMissionCounter, 1); // a mission begins with its first map
    SendMessageToTeamMask1(kPlayersTeam, kMsgLockTeams);
    SendMessageToTeamMask1(kWholeGameTeam, kMsgSetSkillLevel, std::uint8_t(mGameInfo.mCoOpSetting));
    BroadcastPlayerTable();
    NumberTeamPlayers();
    SendMessageToTeamMask0(kPlayersTeam, kMsgResetMission, false, false);
    const BFString mission = mGameInfo.mCurrentMap;
    SetActiveMission(mission);
    SendMessageToTeamMask1(kWholeGameTeam, kMsgSetMissionName, mission);
    StartRound();
}
