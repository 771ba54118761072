#include "code/shell/InGameMenu.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/LoadoutView.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kObjectivesPanel, kSquadStatisticsPanel, kOptionsMenu,
                                     kSaveGamePanel,   kSavePreviewPanel,     kLoadoutView,
                                     kEquipmentChooser};

enum Button : std::uint16_t { // child indices
    kObjectivesButton = 2,
    kOptionsButton,
    kResumeButton,
    kSaveButton,
    kLoadButton,
    kEquipmentButton,
    kQuitButton
};

bool MayChangeEquipment()
{
    return OzeDataMgr::Get()->GetActiveMission().mTrainingMode && !IsReplayPlaying();
}

} // namespace

InGameMenu::InGameMenu() : ShellMenu(kPanels) {}

void InGameMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    auto* const equipment =
        MayChangeEquipment() ? dynamic_cast<LoadoutView*>(FindPanel(kLoadoutView)) : nullptr;
    if (!on) {
        if (equipment) {
            equipment->ApplyChangedItems();
        }
        return;
    }
    EnableButton(kOptionsButton, kOptionsMenu);
    EnableButton(kSaveButton, kSaveGamePanel, !IsReplayPlaying());
    EnableButton(kLoadButton, kSaveGamePanel);
    EnableButton(kEquipmentButton, kLoadoutView);
    GetChild(kEquipmentButton)->SetVisible(MayChangeEquipment());
    if (equipment) {
        ShowEquipment(true);
        equipment->RememberItems();
        SelectButton(kEquipmentButton);
    } else {
        ShowObjectives(true);
        SelectButton(kObjectivesButton);
    }
}

void InGameMenu::Close()
{
    ShellMenu::Close();
    if (BFGameStateMgr::Get()->IsGameType7()) { // the mission may have ended while the menu was open
        ShellRoot::Get()->ResumeHUD();
    }
}

void InGameMenu::ShowEquipment(bool slides)
{
    ShowPanel(kLoadoutView, slides);
    ShowPanel(kEquipmentChooser, slides);
    if (auto* const view = dynamic_cast<LoadoutView*>(FindPanel(kLoadoutView))) {
        view->ShowLoadout(0, OzeSimulationMgr::Get()->GetSquadLoadout(0), true);
    }
}

void InGameMenu::ShowObjectives(bool slides)
{
    ShowPanel(kObjectivesPanel, slides);
    ShowPanel(kSquadStatisticsPanel, slides);
}

void InGameMenu::OnButton(std::uint16_t child)
{
    if (child == kQuitButton) {
        AskToQuit();
        return;
    }
    DeactivatePanelsExcept(-1);
    switch (child) {
    case kObjectivesButton:
        ShowObjectives(false);
        break;
    case kOptionsButton:
        ShowPanel(kOptionsMenu, false);
        break;
    case kResumeButton:
        LeaveNow();
        break;
    case kSaveButton:
    case kLoadButton:
        ShowSavedGames(child == kSaveButton);
        break;
    case kEquipmentButton:
        ShowEquipment(false);
        break;
    default:
        break;
    }
}

void InGameMenu::ReturnToLinked()
{
    constexpr std::uint32_t kLeaveQuestion = TextId(103, 229);
    const auto leave = [](BFDialogBox&) { PostToLocalSlot(kMsgReturnToShell, std::uint16_t(kMainMenu)); };
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(kLeaveQuestion), .owner = GetId(), .onYes = leave});
}
