#include "code/shell/hud/ActionTextPanel.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDAmmoDisplay.h"
#include "code/shell/hud/HUDCounterLine.h"
#include "code/shell/hud/HUDGauge.h"
#include "code/shell/hud/HUDHealthState.h"
#include "code/shell/hud/HUDHintBox.h"
#include "code/shell/hud/HUDIcons.h"
#include "code/shell/hud/HUDItemDisplay.h"
#include "code/shell/hud/HUDReticule.h"
#include "code/shell/hud/HUDRoundTimer.h"
#include "code/shell/hud/HUDStatusLine.h"
#include "code/shell/hud/HUDTeamScores.h"
#include "code/shell/hud/HUDWeaponIcon.h"
#include "code/shell/hud/TeamOrdersPanel.h"
#include "code/shell/hud/TeamStatusPanel.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {20, &BFNewComponent<HUDGauge>},        {22, &BFNewComponent<HUDReticule>},
    {25, &BFNewComponent<HUDTextBox>},      {26, &BFNewComponent<HUDHintBox>},
    {37, &BFNewComponent<BFHudContainer>},  {88, &BFNewComponent<HUDPanel>},
    {90, &BFNewComponent<TeamStatusPanel>}, {91, &BFNewComponent<TeamOrdersPanel>},
    {92, &BFNewComponent<HUDTeamModeIcon>}, {93, &BFNewComponent<ActionTextPanel>},
    {94, &BFNewComponent<HUDStatusLine>},   {96, &BFNewComponent<HUDHealthState>},
    {97, &BFNewComponent<HUDAmmoDisplay>},  {98, &BFNewComponent<HUDFireModeIcon>},
    {99, &BFNewComponent<HUDStanceIcon>},   {100, &BFNewComponent<HUDStatusIcon>},
    {101, &BFNewComponent<HUDItemDisplay>}, {102, &BFNewComponent<HUDWeaponIcon>},
    {103, &BFNewComponent<HUDTeamScores>},  {104, &BFNewComponent<HUDRoundTimer>},
    {109, &BFNewComponent<HUDEventIcon>},   {112, &BFNewComponent<HUDCounterLine>},
};

// Before anyone can read the shell file, in the game and in every test.
[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
