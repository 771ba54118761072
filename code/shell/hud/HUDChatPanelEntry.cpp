// Typing a line of chat.
#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/shell/hud/HUDChatPanel.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/OzeUIMgr.h"

namespace {

enum Child : std::uint32_t { kEntry, kPrefix };

std::uint8_t FindPlayer(std::string_view name)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot) && EqualsAnyCase(state.GetPlayer(slot).mDetails.mName, name)) {
            return slot;
        }
    }
    return kNoPlayerSlot;
}

} // namespace

BFEditField* HUDChatPanel::GetEntry()
{
    return dynamic_cast<BFEditField*>(GetChild(kEntry));
}

bool HUDChatPanel::MaySpeak() const // dead players may only chat while spectating
{
    const HUDStatus& status = GetStatus();
    const bool isInPlay = GetSimHumanForPanel("HUDChatPanel", 1030, "HUDChatPanel") && status.health != 0;
    return isInPlay ? status.context != kInputRespawn : status.context == kInputSpectating;
}

void HUDChatPanel::HandleOpen(const BFGameMessage& message)
{
    const bool isFreeForAll = OzeStateMgr::Get()->GetGameInfo().mGameType == OzeGameInfo::kFreeForAll;
    switch (message.GetID()) {
    case kMsgChatToAll:
        return OpenEntry(kToAll, {});
    case kMsgChatToTeam:
        return isFreeForAll ? void() : OpenEntry(kToTeam, {});
    case kMsgChatWhisper:
        return OpenEntry(kToPlayer, {});
    case kMsgChatReply:
        return OpenEntry(kToPlayer, mLastSender);
    default: // same mode as the last line
        return OpenEntry(isFreeForAll && mLastMode == kToTeam ? kToAll : mLastMode, mLastAddressee);
    }
}

void HUDChatPanel::OpenEntry(Mode mode, const BFString& addressee)
{
    BFEditField* const entry = GetEntry();
    if (mIsTyping || !entry || !IsShown() || !OzeStateMgr::Get()->IsMultiplayer() || !MaySpeak()) {
        return;
    }
    mIsTyping = true;
    mMustMend = false;
    mMode = mode;
    mAddressee = addressee;
    BFScreen::Get()->SetActiveChild(this);
    TakeKeys();
    ShowEntry();
}

void HUDChatPanel::TakeKeys()
{
    SendLocalNotification(kInputMenu);
    OzeUIMgr::Get()->ShowCursor(false); // there is nothing to click
    // These keys act like the enter key. Escape would otherwise open the in-game menu.
    for (const int key : {kKeyEscape, kKeyNumpadEnter}) {
        BFInputDeviceMgr::Instance().SetBinding(key, kMsgUiActivate, kBindReleaseOnly);
    }
    BFInputDeviceMgr::Instance().ClearBinding(kKeyGrave); // it would open the console
}

// The match goes on during typing: the camera may switch, for example when the watched player dies.
void HUDChatPanel::HandleContext(const BFGameMessage& message)
{
    std::int8_t context = kInputMenu;
    std::uint8_t player = 0;
    message.Get(0, context);
    message.Get(1, player);
    if (!mIsTyping || player != 0 || context == kInputMenu || context == kInputConsole) {
        return;
    }
    if (context == kInputRespawn || context == kInputMovie) { // these contexts hide the chat
        EndTyping();
    } else {
        TakeKeys();
    }
}

void HUDChatPanel::ShowEntry()
{
    constexpr std::uint32_t kPrivate = TextId(104, 112), kAll = TextId(104, 113), kTeam = TextId(104, 114);
    const std::uint32_t text = mMode == kToAll ? kAll : mMode == kToTeam ? kTeam : kPrivate;
    const BFColor colour = mMode == kToAll    ? GetForegroundColor()
                           : mMode == kToTeam ? GetTableColour(kNeutralColour)
                                              : GetTableColour(kAlertColour);
    ShowText(kPrefix, BFStrMgr::Get()->GetString(text) + ": ", colour);
    BFEditField& entry = *GetEntry();
    entry.SetTextColour(colour);
    entry.SetVisible(true);
    entry.SetSelected(true);
    if (const BFLabel* const prefix = GetLabel(kPrefix)) {
        entry.SetRelativePosition({std::int16_t(prefix->GetRelativePosition().x + prefix->GetTextWidth()),
                                   entry.GetRelativePosition().y});
        entry.UpdateAbsolutePosition();
    }
}

bool HUDChatPanel::EndTyping()
{
    if (!std::exchange(mIsTyping, false)) {
        return false;
    }
    if (BFScreen& root = *BFScreen::Get(); root.GetActiveChild() == this) {
        root.SetActiveChild(nullptr);
    }
    ShowText(kPrefix, "");
    GetEntry()->SetSelected(false);
    GetEntry()->SetText("");
    GetEntry()->SetVisible(false);
    return true;
}

void HUDChatPanel::CloseEntry()
{
    if (EndTyping()) {
        HUDStatus::Refresh(); // the player may have died since the last frame
        SendLocalNotification(GetStatus().context);
    }
}

void HUDChatPanel::SetVisible(bool on)
{
    HUDPanel::SetVisible(on);
    if (!on) { // no CloseEntry: the next screen, such as the scores, has already taken the keys
        EndTyping();
    }
}

void HUDChatPanel::HandleClose(const BFGameMessage&)
{
    if (!std::exchange(mMustMend, false)) {
        CloseEntry();
    }
}

void HUDChatPanel::HandleDeath(const BFGameMessage& message)
{
    if (IsForPlayer(message)) {
        CloseEntry();
    }
}

bool HUDChatPanel::HandleMessage(const BFGameMessage& message)
{
    std::int32_t code = 0;
    if (message.GetID() != kMsgUiCharacter || !mIsTyping || !message.Get(0, code)) {
        return HUDPanel::HandleMessage(message);
    }
    constexpr std::int32_t kEnter = 13, kEscape = 27;
    if (code == kEscape) {
        GetEntry()->SetText(""); // releasing the key closes the line
    } else if (code == kEnter) {
        Send();
    } else if (MaySpeak()) {
        GetEntry()->HandleMessage(message);
    }
    return true;
}

void HUDChatPanel::Send()
{
    BFString text = GetEntry()->GetText();
    OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    if (text.IsEmpty() || !MaySpeak() || !network) {
        return;
    }
    const std::uint8_t addressee = mMode == kToPlayer ? TakeAddressee(text) : kNoPlayerSlot;
    if (mMode == kToPlayer && addressee == kNoPlayerSlot) {
        TellOfNobody(text);
        mMustMend = true;
        return;
    }
    network->SendChatMessage(text, mMode, GetOwnSlot(), addressee);
    mLastMode = mMode;
    if (mMode == kToPlayer) {
        mLastAddressee = OzeStateMgr::Get()->GetPlayer(addressee).mDetails.mName;
    }
    GetEntry()->SetText("");
}

std::uint8_t HUDChatPanel::TakeAddressee(BFString& text) const
{
    const std::string whole(text.View());
    for (std::size_t colon = whole.find(':'); colon != std::string::npos;
         colon = whole.find(':', colon + 1)) {
        if (const std::uint8_t named = FindPlayer(whole.substr(0, colon)); named != kNoPlayerSlot) {
            text = whole.substr(std::min(whole.find_first_not_of(' ', colon + 1), whole.size()));
            return named;
        }
    }
    return FindPlayer(mAddressee);
}

void HUDChatPanel::TellOfNobody(const BFString& text)
{
    constexpr std::uint32_t kUnknown = TextId(104, 148), kNoName = TextId(104, 149);
    BFStrMgr& texts = *BFStrMgr::Get();
    const int colon = text.Find(':');
    const BFString name = colon < 0 ? mAddressee : text.Mid(0, colon);
    const BFString told =
        name.IsEmpty() ? texts.GetString(kNoName) : texts.FormatWithText(kUnknown, name.GetText());
    OnChatMessage(*BFGameMessage::Create(kMsgChatLine, kNoString, told));
}

void HUDChatPanel::HandleMacro(const BFGameMessage& message)
{
    const auto& macros = BFGameStateMgr::Get()->GetOptions()->mMultiplayer.mChatMacros;
    const BFString& text = macros.at(std::size_t(message.GetID() - kMsgChatMacro0));
    OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    if (network && !text.IsEmpty() && OzeStateMgr::Get()->IsMultiplayer()) {
        network->SendChatMessage(text, OzeNetworkMgr::kUntagged, GetOwnSlot());
    }
}
