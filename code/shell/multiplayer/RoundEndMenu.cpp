/*
 * Shows the results of a round together with awards, chat and options, and lets the server go on
 * to the next match. SetVisible sets up buttons, texts, panels and music and has award messages
 * delivered to HandleAward for as long as the menu is shown. Update enables the next button
 * depending on whether the round is over, and OnButton switches panels or calls AdvanceMatch.
 */
#include "code/shell/multiplayer/RoundEndMenu.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ClockText.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/multiplayer/StatusTextPanel.h"
#include "code/sound/Announcer.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kTeamResultPanel, kSoloResultPanel, kTeamScoreTable, kCoopScoreTable,
                                     kSoloScoreTable,  kFirstAward,      kFirstAward + 1, kLastAward,
                                     kOptionsMenu,     kChatPanel};

enum Button : std::uint16_t { kResultsButton = 2, kOptionsButton, kNextButton, kQuitButton };

struct Award {
    OzeStateMgr::AwardKind kind;
    std::uint32_t title; // followed by the text of the reason
    bool isTime;         // the value is a time in milliseconds
};
// Each award takes two consecutive text IDs, which is why the titles are two apart: 325 is a title
// and 326 its reason. The position in the table also becomes the state of the award's panel.
constexpr Award kAwards[] = {{OzeStateMgr::kSteadyHand, TextId(103, 325), false},
                             {OzeStateMgr::kLongestLife, TextId(103, 327), true},
                             {OzeStateMgr::kMostShotAt, TextId(103, 329), false}};

} // namespace

const BFHandlerRow<RoundEndMenu> RoundEndMenu::kRows[] = {{kMsgAwardAHolder, &RoundEndMenu::HandleAward, -1},
                                                          {kMsgAwardBHolder, &RoundEndMenu::HandleAward, -1},
                                                          {kMsgAwardCHolder, &RoundEndMenu::HandleAward, -1},
                                                          {kMsgAwardState, &RoundEndMenu::HandleAward, -1}};

RoundEndMenu::RoundEndMenu() : ShellMenu(kPanels) {}

void RoundEndMenu::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    ShellMenu::Unsubscribe();
}

void RoundEndMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    // Handlers are removed in both cases, so that showing the menu twice in a row doesn't register
    // them twice.
    UnregisterHandlers(*this, kRows);
    if (!on) {
        return;
    }
    RegisterHandlers(*this, kRows);
    ShellRoot::Get()->HideOverlays();
    SetMenuTopText(IsLanGame() ? TextId(104, 120) : TextId(104, 123));
    EnableButton(kOptionsButton, kOptionsMenu);
    // Clients don't see the next button, since it is the server that moves the match on.
    GetChild(kNextButton)->SetVisible(OzeStateMgr::Get()->IsServer());
    TellWhatToWaitFor();
    ShowResults(true);
    SelectButton(kResultsButton);
    if (SndMgr* const sound = SndMgr::Get()) {
        // Only a single team can lose here: it does so when the winner isn't Corvale. In games
        // with more sides everybody hears the winning music.
        const bool isLost = OzeStateMgr::Get()->GetGameInfo().HasOneTeam() &&
                            OzeRulesMgr::Get()->GetWinner() != OzeGameInfo::kCorvale;
        sound->PlayMusic(isLost ? "music_actionloss" : "music_actionwon", 0);
    }
    AnnounceMatchWinner();
}

// Players who join late see this screen during a running round. A dedicated server continues automatically.
void RoundEndMenu::TellWhatToWaitFor()
{
    constexpr std::uint32_t kMatch = TextId(2, 107), kResults = TextId(2, 111);
    constexpr std::uint32_t kMissionIsOn = TextId(104, 150), kRoundIsOn = TextId(104, 151),
                            kHostGoesOn = TextId(104, 152);
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool isOver = state.IsGameType9();
    SetTitleText(isOver ? kResults : kMatch);
    GetChild(kResultsButton)->SetTextId(isOver ? kResults : kMatch);
    if (BFComponent* const line = FindChildByName("Waiting")) {
        line->SetTextId(isOver ? kHostGoesOn : state.GetGameInfo().HasOneTeam() ? kMissionIsOn : kRoundIsOn);
        line->SetVisible(!isOver ||
                         (state.IsClient() && state.IsValidPlayerSlot(GetSlotOfMachine(kHostMachine))));
    }
}

void RoundEndMenu::ShowResults(bool slides)
{
    const std::int32_t type = OzeStateMgr::Get()->GetGameInfo().mGameType;
    for (const std::uint16_t panel : GetMatchPanels(MatchScreen::kRoundEnd, type)) {
        // Award panels are left out here, because FillAwards decides how many of them are needed.
        if (panel < kFirstAward || panel > kLastAward) {
            ShowPanel(panel, slides);
        }
    }
    FillAwards();
    ShowPanel(kChatPanel, true);
}

void RoundEndMenu::FillAwards()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const ShellPanel* const options = FindPanel(kOptionsMenu);
    // The options take the place of the results, so awards must not come up over them. With a
    // single team there are no awards.
    if ((options && options->IsVisible()) || state.GetGameInfo().HasOneTeam()) {
        return;
    }
    std::uint16_t panel = kFirstAward;
    // The panel number advances only after an award has been shown, so awards without a holder
    // leave no gap. If nobody has the first award, the second one moves into kFirstAward.
    for (const Award& award : kAwards) {
        const std::uint8_t holder = state.GetAwardHolder(award.kind);
        auto* const row = dynamic_cast<StatusTextPanel*>(FindPanel(panel));
        if (holder >= kPlayerSlotCount || !row) {
            continue;
        }
        BFStrMgr& texts = *BFStrMgr::Get();
        const std::int32_t value = state.GetAwardValue(award.kind);
        row->ShowAward(texts.GetString(award.title), state.GetPlayer(holder).mDetails.mDisplayName,
                       texts.GetString(award.title + 1) + " " +
                           (award.isTime ? GetClockText(value / 1000) : BFString(std::to_string(value))));
        // The state follows the kind of award and not the panel, so the second award keeps state 1
        // even in the first panel.
        row->SetState(std::uint16_t(&award - kAwards));
        ShowPanel(panel++, false);
    }
    // Panels that an earlier call filled and this one didn't need are closed, or they would go on
    // showing old awards.
    for (; panel <= kLastAward; ++panel) {
        if (ShellPanel* const rest = FindPanel(panel); rest && rest->IsVisible()) {
            rest->Close();
        }
    }
}

void RoundEndMenu::Update()
{
    BFComponent& next = *GetChild(kNextButton);
    const bool isOver = OzeRulesMgr::Get()->IsRoundOver();
    // The button is only set when its state has to change, as this runs on each update. Where it
    // is hidden, nothing is done.
    if (next.IsVisible() && next.IsEnabled() != isOver) {
        next.SetEnabled(isOver);
    }
    ShellMenu::Update();
}

void RoundEndMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kResultsButton:
        // The chat stays open when returning to the results, while the options below close it with
        // the other panels. ShowResults brings it back.
        DeactivatePanelsExcept(kChatPanel);
        ShowResults(false);
        break;
    case kOptionsButton:
        DeactivatePanelsExcept(-1);
        ShowPanel(kOptionsMenu, false);
        break;
    case kNextButton:
        RevertSelection();
        OzeStateMgr::Get()->AdvanceMatch();
        break;
    case kQuitButton:
        AskToQuit();
        break;
    default:
        break;
    }
}

bool RoundEndMenu::HandleMessage(const BFGameMessage& message)
{
    // As long as the chat panel is visible, activation messages go to it and not to the menu's
    // buttons.
    ShellPanel* const chat = message.GetID() == kMsgUiActivate ? FindPanel(kChatPanel) : nullptr;
    return chat && chat->IsVisible() ? chat->HandleMessage(message) : ShellMenu::HandleMessage(message);
}

void RoundEndMenu::ReturnToLinked()
{
    AskToLeaveMatch(GetId(), &LeaveMultiplayerGame);
}
