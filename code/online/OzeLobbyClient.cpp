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
        mWorker->Abandon(); // until it has ended, this client is its
    }
    DisconnectAll(); // also what a sign-in that was given up has opened: the game's channel would call us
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

// What the service tells is kept for the next update.
void OzeLobbyClient::StayConnected(int milliseconds)
{
    if (!mWorker) {
        const JVPatience none(0); // a frame waits for nobody
        PumpAll(milliseconds);
    }
}

// The parts share the time. Each moves at least one message, and more while a part of a millisecond is left.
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

// Says goodbye to each part and waits for no answer.
void OzeLobbyClient::DisconnectAll()
{
    mIsSignedIn = mIsSearchReady = false; // so that what ends now isn't taken for lost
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
    mIsLeaving = false; // nobody is left who could confirm it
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

// Who is in a game plays on, and reads only a line: from now on nobody finds his game.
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
