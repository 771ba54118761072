#include "code/shell/hud/HUDSpectatorPanel.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

bool HUDSpectatorPanel::HandleMessage(const BFGameMessage& message)
{
    enum Child { kPrevious = 1, kNext };
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || (clicked->GetId() != kPrevious && clicked->GetId() != kNext)) {
        return HUDPanel::HandleMessage(message);
    }
    const bool isNext = clicked->GetId() == kNext;
    const HUDStatus& status = GetStatus();
    constexpr std::int32_t kNoKey = 0;
    const auto player = std::int32_t(GetView());
    if (status.context == kInputSecurityCamera && status.human) {
        PostToLocalSlot(isNext ? kMsgNextSecurityCamera : kMsgPreviousSecurityCamera,
                        status.human->GetObjectID());
    } else if (status.context == kInputRespawn) {
        PostToLocalSlot(isNext ? kMsgNextInsertionZone : kMsgPreviousInsertionZone, kNoKey, true, player);
    } else if (status.context == kInputSpectating) {
        PostToLocalSlot(isNext ? kMsgSpectateNext : kMsgSpectatePrevious, kNoKey, true, player);
    }
    return true;
}

void HUDSpectatorPanel::Refresh()
{
    FillView();
    const HUDStatus& status = GetStatus();
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool hasChoice =
        status.context == kInputSpectating || !state.IsMultiplayer() || !state.GetGameInfo().HasOneTeam();
    for (std::uint32_t i = 0; i < GetChildCount(); ++i) {
        GetChild(i)->SetVisible(hasChoice);
    }
    ShowText(0, status.context == kInputSpectating && status.watched ? status.watched->GetDisplayName()
                                                                     : BFString(" "));
}

void HUDSpectatorPanel::DrawPieces()
{
    if (GetStatus().context == kInputSecurityCamera) {
        PutPiece(0, {0, 0, float(mWidth), float(mHeight)}, GetForegroundColor());
    }
}
