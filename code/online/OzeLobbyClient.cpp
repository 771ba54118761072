#include "code/online/OzeLobbyClient.h"

#include "code/network/OzeNetworkMgr.h"
#include "code/online/LobbyErrorTexts.h"
#include "code/online/OzeLobbyWorker.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/onlineservice/client/JVPacketChannel.h"
#include "common/code/onlineservice/link/JVPatience.h"
#include "common/code/onlineservice/link/JVTcpStream.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace {
OzeLobbyClient* sInstance = nullptr;
}

OzeLobbyClient* OzeLobbyClient::Get()
{
    return sInstance;
}

OzeLobbyClient::OzeLobbyClient(std::string serviceHost, std::uint16_t servicePort, bool isDemo)
    : mService{std::move(serviceHost), servicePort}, mProduct(isDemo ? "ZUREZUVU_BETA" : "ZUREZUVU"),
      mGameTag(isDemo ? "ZUREZUVU_BETA1" : "ZUREZUVU1.1")
{
    assert(!sInstance);
    sInstance = this;
}

OzeLobbyClient::~OzeLobbyClient()
{
    sInstance = nullptr;
    if (mWorker) {
        mWorker->Abandon(); // the worker's thread owns this client until it ends
    }
    DisconnectAll(); // also after an abandoned sign-in: its packet channel would call this object
}

void OzeLobbyClient::Update(int milliseconds)
{
    if (!mWorker) {
        StayConnected(milliseconds);
        EndSilence();
    } else if (mWorker->IsFinished()) {
        EndSignIn();
    }
    PostEvents();
}

// Events are kept for the next update.
void OzeLobbyClient::StayConnected(int milliseconds)
{
    if (!mWorker) {
        const JVPatience none(0); // frames must never block
        PumpAll(milliseconds);
    }
}

// The service's parts share the time. Each handles at least one message, and more as long as time is left.
void OzeLobbyClient::PumpAll(int milliseconds)
{
    const double end = JVSeconds() + milliseconds / 1000.0;
    const auto getRest = [end] { return std::max(0, int(std::ceil((end - JVSeconds()) * 1000))); };
    PumpRouter(getRest(), getRest());
    PumpLobby(getRest(), getRest());
    PumpFriends(getRest(), getRest());
    PumpClan(getRest(), getRest());
    JVPacketChannelPoll();
    PumpServerSearch(getRest(), getRest());
    PumpLadder(getRest(), getRest());
    PumpRemoteAlgorithm(getRest(), getRest());
}

// Disconnects from all parts of the service without waiting for answers.
void OzeLobbyClient::DisconnectAll()
{
    mIsSignedIn = mIsSearchReady = false; // so that closed connections don't count as lost
    mLosses.clear();
    EndClan();
    EndLadder();
    EndRemoteAlgorithm();
    LobbyDisconnect();
    DisconnectFriends();
    ResetServerSearch();
    JVPacketChannelClose();
    DisconnectRouter();
    mRouters.clear();
    mNatServers.clear();
    mRooms.clear();
    mFoundGames.clear();
    mRoom = mSession = {};
    ResetSession();
    mIsLeaving = false; // no connection is left that could confirm it
}

bool OzeLobbyClient::IsSignedIn() const
{
    return !mWorker && mIsSignedIn;
}

const char* OzeLobbyClient::GetNickname() const
{
    return mNickname.c_str();
}

void OzeLobbyClient::GetErrorText(int category, int code, BFString& text) const
{
    GetLobbyErrorText(category, code, text);
}

void OzeLobbyClient::Later(std::function<void()> event)
{
    const std::scoped_lock lock(mEventsMutex);
    mEvents.push_back(std::move(event));
}

void OzeLobbyClient::TellLoss(std::function<void()> event)
{
    if (mIsSignedIn) {
        mLosses.push_back(std::move(event));
    }
}

// Players in a game play on and only see a chat line: others can no longer find the game.
void OzeLobbyClient::WarnPlayer()
{
    if (mIsSignedIn && !mIsInMenu && !std::exchange(mIsWarned, true)) {
        Later([] {
            PostToLocalSlot(kMsgChatLine, GetLobbyErrorTextId(kClientError, kServiceLost), BFString(),
                            kNoPlayerSlot, kNoPlayerSlot, std::uint8_t(OzeNetworkMgr::kToPlayer));
        });
    }
}

void OzeLobbyClient::PostEvents()
{
    std::vector<std::function<void()>> events;
    {
        const std::scoped_lock lock(mEventsMutex);
        events.swap(mEvents);
    }
    if (!mWorker && mIsInMenu) {
        std::ranges::move(std::exchange(mLosses, {}), std::back_inserter(events));
    }
    for (const auto& post : events) {
        post();
    }
}

void OzeLobbyClient::PostFailure(LobbyEvent event, OzeLobbyError error) const
{
    BFString text;
    GetErrorText(error.category, error.code, text);
    PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event), false, std::int32_t(error.code), text);
}
