#include "code/shell/SinglePlayerMenu.h"

#include "code/shell/ShellMusic.h"
#include "common/code/sound/SndMgr.h"

namespace {

constexpr std::uint16_t kMissionSelect = 32, kBriefing = 33, kSquad = 40;
constexpr std::uint16_t kSquadPanels[] = {37, kSquad, 41, 42, 44, 45, 43};
constexpr std::uint16_t kPanels[] = {kMissionSelect, kBriefing, 37, kSquad, 41, 42, 44, 45, 43, 46};

enum Button : std::uint16_t { // among the children
    kMissionButton = 2,
    kBriefingButton,
    kSquadButton,
    kStartButton
};

} // namespace

SinglePlayerMenu::SinglePlayerMenu() : ShellMenu(kPanels) {}

void SinglePlayerMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    if (on) {
        EnableButton(kSquadButton, kSquad);
        ShowPanel(kMissionSelect, true);
        SelectButton(kMissionButton);
        PlayBriefingMusic(1);
    }
}

void SinglePlayerMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kMissionButton:
        DeactivatePanelsExcept(kMissionSelect);
        ShowPanel(kMissionSelect, false);
        break;
    case kBriefingButton:
        DeactivatePanelsExcept(kBriefing);
        ShowPanel(kBriefing, false);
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
    default:
        break;
    }
}

void SinglePlayerMenu::Start()
{
    constexpr std::int32_t kStartSound = 0x560000;
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->StopMusic(0);
        sound->PlaySound(kStartSound);
    }
    GoTo(kNoScreen, false);
}
