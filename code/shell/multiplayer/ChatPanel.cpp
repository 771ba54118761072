#include "code/shell/multiplayer/ChatPanel.h"

#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <istream>

namespace {

enum Child : std::uint32_t { kOpenRow, kLine, kText, kStart, kUp, kDown, kEnd };

} // namespace

const BFHandlerRow<ChatPanel> ChatPanel::kRows[] = {{kMsgChatArrived, &ChatPanel::HandleChat, 1}};

void ChatPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kEnd || !dynamic_cast<BFEditField*>(GetChild(kLine)) ||
        !dynamic_cast<BFLabel*>(GetChild(kText))) {
        in.setstate(std::ios::failbit);
    }
}

BFLabel& ChatPanel::GetText()
{
    return static_cast<BFLabel&>(*GetChild(kText));
}

void ChatPanel::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    ShellPanel::Unsubscribe();
}

void ChatPanel::Enter()
{
    if (!EnterOnce()) {
        Scroll(&BFLabel::ScrollToBottom); // messages may have arrived before the menu opened
        RegisterHandlers(*this, kRows);
    }
}

void ChatPanel::Leave()
{
    if (LeaveOnce()) {
        GetText().SetText({});
        UnregisterHandlers(*this, kRows);
    }
}

void ChatPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        ShowLine(false);
    }
}

void ChatPanel::Scroll(void (BFLabel::*scroll)(BFComponent* up, BFComponent* down))
{
    (GetText().*scroll)(GetChild(kUp), GetChild(kDown));
    GetChild(kStart)->SetEnabled(GetChild(kUp)->IsEnabled());
    GetChild(kEnd)->SetEnabled(GetChild(kDown)->IsEnabled());
}

void ChatPanel::ShowLine(bool on)
{
    GetChild(kLine)->SetText({});
    GetChild(kLine)->SetVisible(on);
    GetChild(kOpenRow)->SetVisible(!on);
    SetEditTarget(on ? GetChild(kLine) : nullptr);
}

void ChatPanel::SendLine()
{
    const BFString text = static_cast<BFEditField&>(*GetChild(kLine)).GetText();
    if (!text.IsEmpty()) {
        PostMessageToTeamMask2(kWholeGameTeam, kMsgSendChatLine, text, GetOwnSlot());
    }
    ShowLine(false);
}

void ChatPanel::HandleChat(const BFGameMessage&)
{
    if (!GetChild(kEnd)->IsEnabled()) { // doesn't scroll while the player reads earlier messages
        Scroll(&BFLabel::ScrollToBottom);
    } else {
        GetText().UpdateScrollButtons(GetChild(kUp), GetChild(kDown));
    }
}

bool ChatPanel::HandleMessage(const BFGameMessage& message)
{
    if (IsTextConfirmed(message) || message.GetID() == kMsgUiActivate) {
        GetChild(kLine)->IsVisible() ? SendLine() : ShowLine(true);
        return true;
    }
    if (message.GetID() == kMsgUiBackKey) {
        const bool wasOpen = GetChild(kLine)->IsVisible();
        if (wasOpen) {
            ShowLine(false);
        }
        return wasOpen;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPanel::HandleMessage(message);
    }
    switch (clicked->GetId()) {
    case kOpenRow:
        ShowLine(true);
        break;
    case kStart:
        Scroll(&BFLabel::ScrollToTop);
        break;
    case kUp:
        Scroll(&BFLabel::ScrollUp);
        break;
    case kDown:
        Scroll(&BFLabel::ScrollDown);
        break;
    case kEnd:
        Scroll(&BFLabel::ScrollToBottom);
        break;
    default:
        break;
    }
    return true;
}
