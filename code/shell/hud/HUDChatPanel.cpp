#include "code/shell/hud/HUDChatPanel.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/hud/ChatFilter.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTextWrap.h"

namespace {

constexpr std::uint32_t kFirstLine = 2; // child index, after the entry and its prefix
constexpr float kPeriod = 3;            // seconds between disappearing lines

enum Kind : std::uint8_t { kUntested, kAll, kTeam, kPrivate }; // kinds of chat line

bool IsInMenus() // the ready room or the scores; while a match loads, lines go to the HUD
{
    return OzeStateMgr::Get()->IsGameType3() || OzeStateMgr::Get()->IsGameType9();
}

std::string MakePlain(const BFString& text) // a backquote would break the line
{
    std::string plain(text.View());
    std::ranges::replace_if(
        plain, [](char letter) { return static_cast<unsigned char>(letter) < ' ' || letter == '`'; }, ' ');
    return plain;
}

void AddToLog(const std::string& line) // fills the log of the ready room
{
    constexpr std::uint32_t kLog = 2;
    constexpr std::size_t kMostLetters = 65535;
    constexpr std::string_view kLineEnd = "` ";
    BFComponent* const screen = ShellRoot::Get()->GetChild(ShellRoot::kChatPanel);
    auto* const log = dynamic_cast<BFLabel*>(screen ? screen->GetChild(kLog) : nullptr);
    if (!log) {
        return;
    }
    std::string whole(log->GetText().View());
    while (whole.size() + line.size() + kLineEnd.size() >= kMostLetters) { // drops the oldest lines
        const std::size_t end = whole.find(kLineEnd);
        if (end == std::string::npos) {
            return;
        }
        whole.erase(0, end + kLineEnd.size());
    }
    log->SetText(whole + line + std::string(kLineEnd));
    PostToLocalSlot(kMsgChatArrived, GetOwnSlot());
}

} // namespace

const BFHandlerRow<HUDChatPanel> HUDChatPanel::kRows[] = {
    {kMsgChatLine, &HUDChatPanel::OnChatMessage},
    {kMsgResetMission, &HUDChatPanel::HandleResetMission},
    {kMsgPlayerHumanDied, &HUDChatPanel::HandleDeath},
    {kMsgEnterChat, &HUDChatPanel::HandleOpen},
    {kMsgChatToAll, &HUDChatPanel::HandleOpen},
    {kMsgChatToTeam, &HUDChatPanel::HandleOpen},
    {kMsgChatWhisper, &HUDChatPanel::HandleOpen},
    {kMsgChatReply, &HUDChatPanel::HandleOpen},
    {kMsgUiActivate, &HUDChatPanel::HandleClose},
    {kMsgChatMacro0, &HUDChatPanel::HandleMacro},
    {kMsgChatMacro1, &HUDChatPanel::HandleMacro},
    {kMsgChatMacro2, &HUDChatPanel::HandleMacro},
    {kMsgChatMacro3, &HUDChatPanel::HandleMacro},
    {kMsgSendChatLine, &HUDChatPanel::LogLine},
    {kMsgSetInputContext, &HUDChatPanel::HandleContext, -1},
};

HUDChatPanel::HUDChatPanel() : HUDPanel(kFrameQuads) {}

void HUDChatPanel::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDChatPanel::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

bool HUDChatPanel::IsWanted() const
{
    const BFContainer* const menu = ShellRoot::Get()->GetInGameScreen();
    return OzeStateMgr::Get()->IsMultiplayer() && !(menu && menu->IsVisible());
}

void HUDChatPanel::HandleResetMission(const BFGameMessage&)
{
    EndTyping();
    for (std::uint32_t i = kFirstLine; i < GetChildCount(); ++i) {
        ShowText(i, "");
    }
    mLineTime = 0;
}

// Players who are out of the round can only chat with each other.
bool HUDChatPanel::ReadSender(const BFGameMessage& message, std::uint8_t own, BFString& line)
{
    constexpr std::array kTags = {BFComponent::kNoString, TextId(104, 113), TextId(104, 114),
                                  TextId(104, 112)};
    std::uint8_t sender = kNoPlayerSlot, addressee = kNoPlayerSlot, kind = 0;
    if (!message.Get(2, sender) || sender == kNoPlayerSlot) {
        return true;
    }
    message.Get(3, addressee);
    message.Get(4, kind);
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const int team = state.GetGameInfo().GetTeamOfSlot(own);
    if (sender >= kPlayerSlotCount || own >= kPlayerSlotCount || team < 0) {
        return false;
    }
    const OzePlayerDetails &speaker = state.GetPlayer(sender).mDetails,
                           &listener = state.GetPlayer(own).mDetails;
    const bool isTested = kind >= kAll && kind <= kPrivate;
    if ((isTested && speaker.mIsOut != listener.mIsOut) ||
        (kind == kTeam && state.GetGameInfo().GetTeamOfSlot(sender) != team) ||
        (kind == kPrivate && (addressee == kNoPlayerSlot || (own != addressee && own != sender)))) {
        return false;
    }
    if (kind == kPrivate && sender != own) {
        mLastSender = speaker.mName;
    }
    const BFString tag = isTested ? "<" + BFStrMgr::Get()->GetString(kTags[kind]) + "> " : BFString();
    line = tag + speaker.mName + ": ";
    return true;
}

void HUDChatPanel::OnChatMessage(const BFGameMessage& message)
{
    constexpr int kWidth = 400, kMostLines = 3;
    std::uint32_t id = kNoString;
    BFString line, text;
    const auto isFor = [&](std::uint8_t player) { return ReadSender(message, GetOwnSlot(player), line); };
    if (!message.Get(0, id) || (!isFor(0) && !isFor(1))) { // both players of a split screen share the panel
        return;
    }
    if (id == kNoString) {
        message.Get(1, text);
        FilterChat(text);
    } else {
        text = BFStrMgr::Get()->GetString(id);
    }
    const std::string whole = MakePlain(line + text);
    if (IsInMenus()) {
        AddToLog(whole);
    }
    int count = 0;
    for (const BFTextLine& part : WrapText(whole, BFFontMgr::Get()->GetFont(0), kWidth)) {
        if (count++ < kMostLines) {
            AddLine(whole.substr(part.start, part.length));
        }
    }
}

void HUDChatPanel::AddLine(const BFString& text)
{
    mLineTime = kPeriod;
    for (std::uint32_t i = kFirstLine; i < GetChildCount(); ++i) {
        if (const BFLabel* const line = GetLabel(i); line && line->GetText().IsEmpty()) {
            return ShowText(i, text);
        }
    }
    Scroll();
    ShowText(GetChildCount() - 1, text);
}

void HUDChatPanel::Scroll()
{
    for (std::uint32_t i = kFirstLine; i < GetChildCount(); ++i) {
        const BFLabel* const next = GetLabel(i + 1);
        ShowText(i, next ? next->GetText() : BFString());
    }
}

void HUDChatPanel::Refresh()
{
    if (mLineTime > 0 && (mLineTime -= BFClockMgr::Get()->GetFrameTime()) <= 0) {
        Scroll();
        const BFLabel* const first = GetLabel(kFirstLine);
        mLineTime = first && !first->GetText().IsEmpty() ? kPeriod : 0;
    }
    for (std::uint32_t i = kFirstLine; i < GetChildCount(); ++i) {
        if (BFLabel* const line = GetLabel(i)) {
            line->SetTextColour(GetForegroundColor());
        }
    }
}

void HUDChatPanel::DrawPieces()
{
    constexpr float kEdge = 8, kLines = 52;
    if (mLineTime == 0 && !mIsTyping) {
        return;
    }
    const float height = mIsTyping ? float(mHeight) - 2 * kEdge : kLines; // the entry stands below the lines
    PutFrame({kEdge, kEdge, float(mWidth) - 2 * kEdge, height}, kEdge, GetBackgroundColor());
}

void HUDChatPanel::LogLine(const BFGameMessage& message)
{
    BFString text;
    std::uint8_t sender = kNoPlayerSlot;
    if (!message.Read(text, sender) || (sender >= kPlayerSlotCount && sender != kNoPlayerSlot)) {
        return;
    }
    if (!IsInMenus()) { // players in the match see the ready room's chat on the HUD
        OnChatMessage(*BFGameMessage::Create(kMsgChatLine, kNoString, text, sender, kNoPlayerSlot, kAll));
        return;
    }
    FilterChat(text);
    const BFString speaker =
        sender == kNoPlayerSlot ? BFString() : OzeStateMgr::Get()->GetPlayer(sender).mDetails.mName + ": ";
    AddToLog(MakePlain(speaker + text));
}
