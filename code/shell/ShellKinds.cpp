#include "code/shell/BFKeyCapturePanel.h"
#include "code/shell/BFLoadingScreen.h"
#include "code/shell/DebriefMenu.h"
#include "code/shell/InGameMenu.h"
#include "code/shell/MainMenu.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ObjectivesPanel.h"
#include "code/shell/ShellMusicPanel.h"
#include "code/shell/SinglePlayerMenu.h"
#include "code/shell/TabbedPanel.h"
#include "code/shell/player/CharacterView.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {34, &BFNewComponent<BFKeyCapturePanel>},  {35, &BFNewComponent<BFLoadingScreen>},
    {39, &BFNewComponent<MainMenu>},           {40, &BFNewComponent<SinglePlayerMenu>},
    {41, &BFNewComponent<ShellPanel>},         {42, &BFNewComponent<TabbedPanel>},
    {45, &BFNewComponent<MissionSelectPanel>}, {70, &BFNewComponent<CharacterView>},
    {74, &BFNewComponent<InGameMenu>},         {76, &BFNewComponent<ShellPanel>},
    {77, &BFNewComponent<ShellPanel>},         {78, &BFNewComponent<ObjectivesPanel>},
    {115, &BFNewComponent<DebriefMenu>},       {123, &BFNewComponent<ShellMusicPanel>},
};

// Before anyone can read the shell file, in the game and in every test.
[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
