#include "code/shell/BFKeyCapturePanel.h"
#include "code/shell/BFLoadingScreen.h"
#include "code/shell/BriefingPanel.h"
#include "code/shell/CreditsPage.h"
#include "code/shell/DebriefMenu.h"
#include "code/shell/InGameMenu.h"
#include "code/shell/MainMenu.h"
#include "code/shell/MissionBrowser.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ModsPanel.h"
#include "code/shell/ObjectivesPanel.h"
#include "code/shell/SaveGamePanel.h"
#include "code/shell/SavePreviewPanel.h"
#include "code/shell/ShellMusicPanel.h"
#include "code/shell/SinglePlayerMenu.h"
#include "code/shell/SquadStatisticsPanel.h"
#include "code/shell/SupplierPage.h"
#include "code/shell/TabbedPanel.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {34, &BFNewComponent<BFKeyCapturePanel>},
    {35, &BFNewComponent<BFLoadingScreen>, 1},
    {38, &BFNewComponent<MissionBrowser>},
    {39, &BFNewComponent<MainMenu>},
    {40, &BFNewComponent<SinglePlayerMenu>, 6},
    {41, &BFNewComponent<ShellPanel>},
    {42, &BFNewComponent<TabbedPanel>},
    {43, &BFNewComponent<CreditsPage>},
    {44, &BFNewComponent<SupplierPage>, 3},
    {45, &BFNewComponent<MissionSelectPanel>},
    {46, &BFNewComponent<BriefingPanel>},
    {47, &BFNewComponent<BriefingPage>},
    {48, &BFNewComponent<MapPage>},
    {74, &BFNewComponent<InGameMenu>, 8},
    {76, &BFNewComponent<ShellPanel>},
    {77, &BFNewComponent<ShellPanel>},
    {78, &BFNewComponent<ObjectivesPanel>},
    {79, &BFNewComponent<SquadStatisticsPanel>},
    {115, &BFNewComponent<DebriefMenu>},
    {122, &BFNewComponent<ModsPanel>},
    {123, &BFNewComponent<ShellMusicPanel>},
    {124, &BFNewComponent<SaveGamePanel>},
    {125, &BFNewComponent<SavePreviewPanel>},
};

// Registers the kinds before any shell file is read, in the game and in every test.
[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
