#include "code/shell/DebriefMenu.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/MainMenu.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kDebriefObjectivesPanel, kSquadStatisticsPanel, kOptionsMenu,
                                     kSaveGamePanel, kSavePreviewPanel};
constexpr int kLastMission = 16;

enum Button : std::uint16_t { // child indices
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
    const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
    const auto autosave =
        std::ranges::find(games, BFString(OzeGameConstants::kAutoSave), &OzeSaveGameHeader::mFileName);
    OzeSaveGameHeader played;
    played.TakeMission();
    EnableButton(kLoadButton, kSaveGamePanel);
    EnableButton(kNewestSaveButton, kSaveGamePanel, !games.empty());
    EnableButton(kAutosaveButton, kSaveGamePanel, autosave == games.end() || autosave->HasMissionOf(played));
    ShowResults(true);
    SelectButton(kResultsButton);
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->PlayMusic(IsWon() ? "music_actionwon" : "music_actionloss", 0);
    }
}

void DebriefMenu::ShowResults(bool slides)
{
    ShowPanel(kDebriefObjectivesPanel, slides);
    ShowPanel(kSquadStatisticsPanel, slides);
}

void DebriefMenu::OnButton(std::uint16_t child)
{
    if (child == kNewestSaveButton || child == kAutosaveButton) {
        RevertSelection(); // the page stays open if loading fails
        child == kNewestSaveButton ? LoadNewestSave() : LoadAutosave();
        return;
    }
    DeactivatePanelsExcept(-1);
    switch (child) {
    case kResultsButton:
        ShowResults(false);
        break;
    case kOptionsButton:
        ShowPanel(kOptionsMenu, false);
        break;
    case kLoadButton:
        ShowSavedGames(false);
        break;
    case kContinueButton:
        Continue();
        break;
    default:
        break;
    }
}

void DebriefMenu::LoadNewestSave()
{
    const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
    if (!games.empty()) {
        LoadSavedGame(games.back().mFileName, GetId());
    }
}

void DebriefMenu::LoadAutosave()
{
    constexpr std::int32_t kSound = 0x56000D;
    EndMusicWith(kSound);
    LoadSavedGame(OzeGameConstants::kAutoSave, GetId());
}

void DebriefMenu::Continue()
{
    std::uint16_t next = kSinglePlayerMenu;
    const SinglePlayerChoice& played = OzeRulesMgr::Get()->mChoice;
    if (IsWon() && played.mIsCampaign && played.mNumber == kLastMission) {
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
