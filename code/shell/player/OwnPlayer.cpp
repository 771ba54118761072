#include "code/shell/player/OwnPlayer.h"

#include "code/main/OzeStateMgr.h"
#include "code/main/PlayerMessages.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

// The second player of a split screen has no menus, and shares the first player's choices.
template <class Act> void ForOwnPlayers(const Act& act)
{
    for (const std::uint8_t slot : {GetOwnSlot(), GetOwnSlot(1)}) {
        if (GetPlayerOfSlot(slot) == 0 || OzeStateMgr::Get()->IsValidPlayerSlot(slot)) {
            act(slot);
        }
    }
}

} // namespace

OzePlayerDetails& GetOwnDetails()
{
    return OzeStateMgr::Get()->GetPlayer(GetOwnSlot()).mDetails;
}

void SubmitOwnDetails()
{
    ForOwnPlayers([](std::uint8_t slot) {
        const OzePlayerDetails& player = OzeStateMgr::Get()->GetPlayer(slot).mDetails;
        OzePlayerDetails details = GetOwnDetails();
        details.mName = player.mName; // each player keeps their own
        details.mDisplayName = player.mDisplayName;
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgSubmitPlayerDetails, slot, Copy(details));
    });
}

void SubmitOwnLoadout()
{
    ForOwnPlayers([](std::uint8_t slot) {
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgSubmitLoadout, slot, Copy(GetOwnDetails().mLoadout));
    });
}

void SetOwnReady(bool isReady)
{
    ForOwnPlayers([isReady](std::uint8_t slot) { OzeStateMgr::Get()->SetReadyFlag(slot, isReady); });
}

bool IsAboutOwnPlayer(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    return message.Get(0, slot) && GetMachineOfSlot(slot) == GetLocalMachine();
}

void SwitchOwnTeam()
{
    const int team = OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(GetOwnSlot());
    if (team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) {
        const std::uint32_t other = OzeGameInfo::kCorvale + OzeGameInfo::kMercenaries - std::uint32_t(team);
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgRequestTeam, GetOwnSlot(), other);
    }
}
