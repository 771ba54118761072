#include "code/shell/multiplayer/ChatPanel.h"
#include "code/shell/multiplayer/GameSettingsPanel.h"
#include "code/shell/multiplayer/HostGameMenu.h"
#include "code/shell/multiplayer/HostSearchPanel.h"
#include "code/shell/multiplayer/HostSettingsPage.h"
#include "code/shell/multiplayer/MapRotationPage.h"
#include "code/shell/multiplayer/MatchMenus.h"
#include "code/shell/multiplayer/PagePairPanel.h"
#include "code/shell/multiplayer/PlayerScoreTable.h"
#include "code/shell/multiplayer/ReadyGameMenu.h"
#include "code/shell/multiplayer/ReadyRoomPlayerList.h"
#include "code/shell/multiplayer/RoundEndMenu.h"
#include "code/shell/multiplayer/RoundScorePanel.h"
#include "code/shell/multiplayer/ServerFilterPanel.h"
#include "code/shell/multiplayer/ServerListPanel.h"
#include "code/shell/multiplayer/StatusTextPanel.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {50, &BFNewComponent<HostGameMenu>, 7},
    {59, &BFNewComponent<HostSearchPanel>},
    {60, &BFNewComponent<PagePairPanel>},
    {61, &BFNewComponent<ServerListPanel>},
    {62, &BFNewComponent<ServerFilterPanel>},
    {63, &BFNewComponent<GameSettingsPanel>},
    {64, &BFNewComponent<HostSettingsPage>},
    {65, &BFNewComponent<MapRotationPage>},
    {66, &BFNewComponent<ShellPanel>}, // PlainPanel, which has no class of its own
    {73, &BFNewComponent<ChatPanel>},
    {80, &BFNewComponent<ReadyRoomPlayerList>},
    {81, &BFNewComponent<ReadyGameMenu>, 6},
    {82, &BFNewComponent<MultiplayerGameMenu>},
    {83, &BFNewComponent<MultiplayerSpectatorMenu>, 6},
    {84, &BFNewComponent<RoundEndMenu>, 5},
    {85, &BFNewComponent<RoundScorePanel>},
    {86, &BFNewComponent<PlayerScoreTable>},
    {87, &BFNewComponent<StatusTextPanel>},
};

[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
