#include "code/shell/SinglePlayerMenu.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/SquadMemberBar.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kSquadPanels[] = {kCharacterView,    kSquadPanel,     kLoadoutView,
                                          kEquipmentChooser, kEquipmentFacts, kEquipmentName,
                                          kLoadoutActionBar};
constexpr std::uint16_t kPanels[] = {kMissionSelectPanel, kBriefingPanel,    kCharacterView,  kSquadPanel,
                                     kLoadoutView,        kEquipmentChooser, kEquipmentFacts, kEquipmentName,
                                     kLoadoutActionBar,   kLoadoutListPanel};

enum Button : std::uint16_t { // child indices
    kMissionButton = 2,
    kBriefingButton,
    kSquadButton,
    kStartButton,
    kAllMissionsButton = 8
};

} // namespace

SinglePlayerMenu::SinglePlayerMenu() : LoadoutMenu(kPanels) {}

void SinglePlayerMenu::SetVisible(bool on)
{
    LoadoutMenu::SetVisible(on);
    if (on) {
        EnableButton(kSquadButton, kCharacterView);
        EnableButton(kAllMissionsButton, kMissionBrowser);
        ShowPanel(kMissionSelectPanel, true);
        SelectButton(kMissionButton);
        PlayMenuMusic(1);
    }
}

void SinglePlayerMenu::EnableButtons(bool hasBriefing, bool hasMission)
{
    EnableButton(kBriefingButton, kBriefingPanel, hasBriefing);
    GetChild(kStartButton)->SetEnabled(hasMission);
}

void SinglePlayerMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kMissionButton:
        DeactivatePanelsExcept(kMissionSelectPanel);
        ShowPanel(kMissionSelectPanel, false);
        break;
    case kBriefingButton:
        DeactivatePanelsExcept(kBriefingPanel);
        ShowPanel(kBriefingPanel, false);
        break;
    case kSquadButton:
        DeactivatePanelsExcept(-1);
        for (const std::uint16_t panel : kSquadPanels) {
            ShowPanel(panel, false);
        }
        break;
    case kStartButton:
        Start();
        break;
    case kAllMissionsButton: // includes missions of mods, which aren't in the campaign
        KeepChoice();
        GoTo(kMissionBrowser, true);
        break;
    default:
        break;
    }
}

void SinglePlayerMenu::KeepChoice() // the menu shows it again when the player returns
{
    if (const auto* const panel = dynamic_cast<const MissionSelectPanel*>(FindPanel(kMissionSelectPanel))) {
        OzeRulesMgr::Get()->mChoice = panel->GetChoice();
    }
}

void SinglePlayerMenu::Start()
{
    EndMusicWith(kMissionStartSound);
    GoTo(kNoScreen, false);
}

void SinglePlayerMenu::OnLeave(std::uint16_t next)
{
    const auto* const panel = dynamic_cast<const MissionSelectPanel*>(FindPanel(kMissionSelectPanel));
    if (next != kNoScreen || !panel) {
        return;
    }
    if (auto* const squad = dynamic_cast<SquadMemberBar*>(FindPanel(kSquadPanel))) {
        squad->FillFromMission(); // no effect if the player has already seen the squad
    }
    const SinglePlayerChoice choice = panel->GetChoice();
    if (choice.mMission.IsEmpty()) { // this map has no such hunt
        DispatchMessageToLocal(kMsgShowScreen, GetId(), true, std::uint16_t(kMainMenu));
        return;
    }
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    rules.mChoice = choice;
    rules.mDifficultyLevel = panel->GetDifficulty();
    OzeStateMgr::Get()->mMissionKind = std::uint32_t(panel->GetMissionKind());
    OzeStateMgr::Get()->SetActiveMission(choice.mMission);
    LaunchMission();
}
