#include "code/shell/hud/ActionTextPanel.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDAimOverlay.h"
#include "code/shell/hud/HUDAimPanel.h"
#include "code/shell/hud/HUDAmmoDisplay.h"
#include "code/shell/hud/HUDChatPanel.h"
#include "code/shell/hud/HUDCounterLine.h"
#include "code/shell/hud/HUDDeviceCycleBar.h"
#include "code/shell/hud/HUDGauge.h"
#include "code/shell/hud/HUDHealthState.h"
#include "code/shell/hud/HUDHintBox.h"
#include "code/shell/hud/HUDIcons.h"
#include "code/shell/hud/HUDItemDisplay.h"
#include "code/shell/hud/HUDMapOverlay.h"
#include "code/shell/hud/HUDNightVision.h"
#include "code/shell/hud/HUDReticule.h"
#include "code/shell/hud/HUDRoundTimer.h"
#include "code/shell/hud/HUDScreenMarkers.h"
#include "code/shell/hud/HUDSensorDisplay.h"
#include "code/shell/hud/HUDSpectatorPanel.h"
#include "code/shell/hud/HUDStatusLine.h"
#include "code/shell/hud/HUDTeamScores.h"
#include "code/shell/hud/HUDWeaponIcon.h"
#include "code/shell/hud/HostageTextPanel.h"
#include "code/shell/hud/OrderMenus.h"
#include "code/shell/hud/TeamOrdersPanel.h"
#include "code/shell/hud/TeamStatusPanel.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {20, &BFNewComponent<HUDGauge>},
    {21, &BFNewComponent<HUDNightVision>},
    {22, &BFNewComponent<HUDReticule>},
    {25, &BFNewComponent<HUDTextBox>},
    {26, &BFNewComponent<HUDHintBox>},
    {27, &BFNewComponent<HUDAimOverlay>},
    {30, &BFNewComponent<HUDMapOverlay>},
    {37, &BFNewComponent<BFHudContainer>},
    {88, &BFNewComponent<HUDPanel>},
    {89, &BFNewComponent<HUDDeviceCycleBar>},
    {90, &BFNewComponent<TeamStatusPanel>},
    {91, &BFNewComponent<TeamOrdersPanel>},
    {92, &BFNewComponent<HUDTeamModeIcon>},
    {93, &BFNewComponent<ActionTextPanel>},
    {94, &BFNewComponent<HUDStatusLine>},
    {95, &BFNewComponent<HostageTextPanel>},
    {96, &BFNewComponent<HUDHealthState>},
    {97, &BFNewComponent<HUDAmmoDisplay>},
    {98, &BFNewComponent<HUDFireModeIcon>},
    {99, &BFNewComponent<HUDStanceIcon>},
    {100, &BFNewComponent<HUDStatusIcon>},
    {101, &BFNewComponent<HUDItemDisplay>},
    {102, &BFNewComponent<HUDWeaponIcon>},
    {103, &BFNewComponent<HUDTeamScores>},
    {104, &BFNewComponent<HUDRoundTimer>},
    {105, &BFNewComponent<HUDChatPanel>},
    {106, &BFNewComponent<MPSharpShooterIcon>},
    {107, &BFNewComponent<MPIronManIcon>},
    {108, &BFNewComponent<MPPurpleHeartIcon>},
    {109, &BFNewComponent<HUDEventIcon>},
    {110, &BFNewComponent<HUDSpectatorPanel>},
    {111, &BFNewComponent<HUDScreenMarkers>},
    {112, &BFNewComponent<HUDCounterLine>},
    {113, &BFNewComponent<HUDAimPanel>},
    {114, &BFNewComponent<HUDSensorDisplay>},
    {116, &BFNewComponent<HUDPopupMenu>},
    {117, &BFNewComponent<HUDOrderMenu>},
    {118, &BFNewComponent<HUDClearRoomMenu>},
    {119, &BFNewComponent<HUDPlaceMenu>},
    {120, &BFNewComponent<HUDGrenadeMenu>},
};

// Registers the kinds before any shell file is read, in the game and in every test.
[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
