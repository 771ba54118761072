#include "code/shell/player/OwnPlayer.h"

#include "code/main/OzeStateMgr.h"
#include "code/main/PlayerMessages.h"
#include "common/code/framework/OzeMessageMgr.h"

OzePlayerDetails& GetOwnDetails()
{
    return OzeStateMgr::Get()->GetPlayer(GetOwnSlot()).mDetails;
}

void SubmitOwnDetails()
{
    PostMessageToTeamMask2(kPlayerTableTeam, kMsgSubmitPlayerDetails, GetOwnSlot(), Copy(GetOwnDetails()));
}

void SubmitOwnLoadout()
{
    PostMessageToTeamMask2(kPlayerTableTeam, kMsgSubmitLoadout, GetOwnSlot(), Copy(GetOwnDetails().mLoadout));
}

void SwitchOwnTeam()
{
    const int team = OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(GetOwnSlot());
    if (team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) {
        const std::uint32_t other = OzeGameInfo::kCorvale + OzeGameInfo::kMercenaries - std::uint32_t(team);
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgRequestTeam, GetOwnSlot(), other);
    }
}
