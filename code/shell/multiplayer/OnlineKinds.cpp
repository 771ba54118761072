#include "code/shell/multiplayer/AccountPanel.h"
#include "code/shell/multiplayer/FriendsPanel.h"
#include "code/shell/multiplayer/LadderPanel.h"
#include "code/shell/multiplayer/MultiplayerMenu.h"
#include "code/shell/multiplayer/OnlineMenu.h"
#include "code/shell/multiplayer/PlayerRecordPanel.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {49, &BFNewComponent<MultiplayerMenu>}, {51, &BFNewComponent<AccountPanel>},
    {52, &BFNewComponent<OnlineMenu>, 8},   {67, &BFNewComponent<LadderPanel>},
    {68, &BFNewComponent<FriendsPanel>},    {121, &BFNewComponent<PlayerRecordPanel>, 15},
};

[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
