#include "code/shell/DebriefMenu.h"

#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/MainMenu.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFRootContainer.h"

namespace {

using enum BFRootContainer::Child;

constexpr std::uint16_t kPanels[] = {kDebriefObjectivesPanel, kSquadStatisticsPanel, kOptionsMenu,
                                     kSaveGamePanel, kSavePreviewPanel};
constexpr int kLastMission = 16;

enum Button : std::uint16_t { // among the children
    kResultsButton = 2,
    kOptionsButton,
    kLoadButton,
    kNewestSaveButton,
    kAutosaveButton,
    kContinueButton
};

bool IsWon()
{
    return OzeScriptMgr::Get()->GetMissionOutcome() == OzeScriptMgr::kComplete;
}

} // namespace

DebriefMenu::DebriefMenu() : ShellMenu(kPanels) {}

void DebriefMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    if (!on) {
        return;
    }
    EnableButton(kOptionsButton, kOptionsMenu);
    for (const std::uint32_t load : {kLoadButton, kNewestSaveButton, kAutosaveButton}) {
        EnableButton(load, kSaveGamePanel);
    }
    ShowResults(true);
    SelectButton(kResultsButton);
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->PlayMusic(IsWon() ? "music_actionwon" : "music_actionloss", 0);
    }
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    if (IsWon() && rules.mChoice.mIsCampaign) {
        OzeDataMgr& data = *OzeDataMgr::Get();
        data.GetUserProfile().SetMissionCompleted(std::uint32_t(rules.mChoice.mNumber) - 1,
                                                  rules.mDifficultyLevel);
        data.SaveUserProfile();
    }
}

void DebriefMenu::ShowResults(bool slides)
{
    ShowPanel(kDebriefObjectivesPanel, slides);
    ShowPanel(kSquadStatisticsPanel, slides);
}

void DebriefMenu::OnButton(std::uint16_t child)
{
    DeactivatePanelsExcept(-1);
    switch (child) {
    case kResultsButton:
        ShowResults(false);
        break;
    case kOptionsButton:
        ShowPanel(kOptionsMenu, false);
        break;
    case kContinueButton:
        Continue();
        break;
    default:
        break;
    }
}

void DebriefMenu::Continue()
{
    std::uint16_t next = kSinglePlayerMenu;
    if (IsWon() && OzeRulesMgr::Get()->mChoice.mNumber == kLastMission) {
        next = kMainMenu;
        if (auto* const menu = dynamic_cast<MainMenu*>(BFScreen::Get()->GetChild(kMainMenu))) {
            menu->ShowCreditsNext();
        }
    }
    PostToLocalSlot(kMsgReturnToShell, next);
}

void DebriefMenu::ReturnToLinked()
{
    DeactivatePanelsExcept(-1);
    PostToLocalSlot(kMsgReturnToShell, std::uint16_t(kMainMenu));
}
