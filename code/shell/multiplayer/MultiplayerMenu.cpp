#include "code/shell/multiplayer/MultiplayerMenu.h"

#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "code/shell/multiplayer/OnlineAccount.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint16_t kPanels[] = {ShellRoot::kAccountPanel};

enum Button : std::uint16_t { kOnline = 2, kLan };

void LeaveNetwork()
{
    PostToLocalSlot(kMsgStopNetwork);
    PostToLocalSlot(kMsgSetGameState,
                    BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, BFGameStateMgr::kAlone, 0));
}

} // namespace

MultiplayerMenu::MultiplayerMenu() : ShellMenu(kPanels) {}

MultiplayerMenu::~MultiplayerMenu()
{
    Listen(false);
}

void MultiplayerMenu::Listen(bool on)
{
    static constexpr BFHandlerRow<MultiplayerMenu> kRows[] = {
        {kMsgNetworkStarted, &MultiplayerMenu::HandleNetworkStarted, -1},
        {kMsgNetworkStopped, &MultiplayerMenu::HandleNetworkStopped, -1},
    };
    if (std::exchange(mIsListening, on) != on) {
        on ? void(RegisterHandlers(*this, kRows)) : UnregisterHandlers(*this, kRows);
    }
}

void MultiplayerMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    Listen(on);
    if (on) {
        mMustRestart = false;
        LeaveNetwork();
        PlayMenuMusic(1);
    }
}

void MultiplayerMenu::OnButton(std::uint16_t child)
{
    if (child != kOnline && child != kLan) {
        return;
    }
    mInLan = child == kLan;
    DeactivatePanelsExcept(-1);
    StartNetwork();
}

void MultiplayerMenu::StartNetwork()
{
    constexpr std::uint32_t kStartingLan = TextId(104, 27), kConnecting = TextId(104, 26);
    if (OzeNetworkMgr::Get()->GetLobby().GetClient()) { // left from an earlier session
        LeaveNetwork();
        mMustRestart = true;
        return;
    }
    const BFMultiplayerOptions& options = OzeStateMgr::Get()->GetOptions()->mMultiplayer;
    const auto port = std::uint16_t(mInLan ? options.mLANPortNumber : options.mQEVDotComPortNumber);
    const BFString& address = mInLan ? options.mLANIPAddress : options.mQEVIPAddress;
    LobbyBox::Wait(mInLan ? kStartingLan : kConnecting, GetId(),
                   [menu = BFRef<MultiplayerMenu>(this)] { menu->CancelNetwork(); });
    if (address == "0.0.0.0") {
        PostToLocalSlot(kMsgStartNetwork, !mInLan, port);
    } else {
        PostToLocalSlot(kMsgStartNetwork, !mInLan, port, address);
    }
}

void MultiplayerMenu::CancelNetwork()
{
    constexpr std::uint32_t kStopping = TextId(104, 28);
    LobbyBox::Wait(kStopping, GetId());
    PostToLocalSlot(kMsgStopNetwork);
}

void MultiplayerMenu::HandleNetworkStarted(const BFGameMessage& message)
{
    constexpr std::uint8_t kNobodyYet = 4, kDetail = 0x22;
    bool isStarted = false;
    if (!message.Read(isStarted)) {
        return;
    }
    LobbyBox::Close();
    if (!isStarted) {
        LobbyBox::TellPortIsTaken(mInLan, GetId());
        ClearSelection(); // allows another try
    } else if (mInLan) {
        UseAccountName();
        PostToLocalSlot(kMsgSetGameState,
                        BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, kNobodyYet, kDetail));
        GoTo(ShellRoot::kLanMenu, true);
    } else {
        ShowPanel(ShellRoot::kAccountPanel, true);
    }
}

void MultiplayerMenu::HandleNetworkStopped(const BFGameMessage&)
{
    LobbyBox::Close();
    if (std::exchange(mMustRestart, false)) {
        StartNetwork();
    }
}
