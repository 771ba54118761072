#include "code/online/OzeLobbyWorker.h"

#include "code/online/LobbyErrorTexts.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/onlineservice/link/JVPatience.h"
#include "common/code/onlineservice/link/JVTcpStream.h"
#include "platform/crypto/Digest.h"

namespace {
constexpr int kPumpTime = 500;        // in ms; can be long, as no frame waits for this thread
constexpr double kLongestWait = 30;   // in seconds, for any answer
constexpr double kLastAnswerWait = 5; // in seconds, for any answer after a cancel
constexpr double kNatWait = 3;        // in seconds; if UDP is blocked, no answer ever comes
} // namespace

OzeLobbyWorker::OzeLobbyWorker(OzeLobbyClient& client, std::string password, bool createsAccount)
    : mClient(client), mPassword(std::move(password)), mCreatesAccount(createsAccount)
{
}

OzeLobbyWorker::~OzeLobbyWorker()
{
    Abandon();
    crypto::Wipe(std::as_writable_bytes(std::span(mPassword)));
}

void OzeLobbyWorker::Cancel()
{
    mIsCancelled = true;
    RequestStop();
}

void OzeLobbyWorker::Abandon()
{
    mIsAbandoned = true;
    Join();
}

int OzeLobbyWorker::Run(const std::stop_token& stop)
{
    const JVPatience patience(int(kLongestWait) * 1000, stop);
    while (!mIsDone && !mIsAbandoned) {
        Pause(stop);
        mClient.PumpAll(kPumpTime);
        const State before = mState;
        Step();
        if (mState != before) {
            mWaitingSince = JVSeconds();
        }
    }
    return mOutcome;
}

void OzeLobbyWorker::Finish(Outcome outcome)
{
    mOutcome = outcome;
    mIsDone = true;
}

void OzeLobbyWorker::Disconnect()
{
    mClient.DisconnectAll();
    mClient.PumpAll(kPumpTime);
}

void OzeLobbyWorker::Step()
{
    const double waited = JVSeconds() - mWaitingSince;
    switch (mState) {
    case kGetAddresses:
        if (mClient.RequestServiceAddresses()) {
            mState = kConnectRouter;
        } else {
            mClient.SetError(kClientError, kServiceNotFound);
            Finish(kNothing);
        }
        break;
    case kConnectRouter:
        mState = kWaiting;
        mClient.ConnectRouter();
        break;
    case kCreateAccount:
        mState = kWaiting;
        mClient.CreateAccount();
        break;
    case kLogIn:
        mState = mClient.SendLogin() ? kWaitingForReply : kFailed;
        break;
    case kJoinWaitModule:
        mState = mClient.JoinWaitModule() ? kWaitingForReply : kFailed;
        break;
    case kConnectWaitModule:
        mState = kWaitingForReply;
        mClient.ConnectWaitModule();
        break;
    case kLoginWaitModule:
        mState = mClient.SendWaitModuleLogin() ? kWaitingForReply : kFailed;
        break;
    case kProbeNat:
    case kProbeSecondNat:
        mClient.ProbeNatServer(mState, mNatServer);
        break;
    case kLoginNat:
    case kLoginSecondNat:
        mClient.LoginPacketChannel(mState);
        break;
    case kWaitingForNat:
        if (mIsCancelled) {
            mState = kCancelled;
        } else if (waited > kNatWait) {
            mState = kNatUnknown;
        }
        break;
    case kNatUnknown:
        mClient.mNatType = OzeLobbyClient::kUnknownNat;
        mState = kLoginServices;
        break;
    case kLoginServices:
        mState = kWaitingForServices;
        mClient.LoginServices();
        break;
    case kWaitingForServices:
        if (mIsCancelled) {
            mState = kCancelled;
        } else if (mConfirmed == kAllParts || waited > kLongestWait) { // some parts may never answer
            Finish(kSignedIn);
        }
        break;
    case kWaiting:
    case kWaitingForReply:
        if (mIsCancelled && (mState == kWaiting || waited > kLastAnswerWait)) {
            mState = kCancelled;
        } else if (waited > kLongestWait) {
            mClient.SetError(kClientError, kServiceLost);
            mState = kFailed;
        }
        break;
    case kAccountCreated:
    case kAccountRefused:
        mState = kWaiting; // until the disconnect calls OnRouterLost
        mClient.DisconnectAll();
        break;
    case kAccountDone:
        Finish(kEnded);
        break;
    case kCancelled:
        Disconnect();
        Finish(kNothing);
        break;
    case kUserModified:
    case kFailed:
        Disconnect();
        Finish(kEnded);
        break;
    }
}

void OzeLobbyWorker::OnRouterLost()
{
    if (mIsCancelled) {
        mClient.SetError(kClientError, kSignInStopped);
    } else if (mCreatesAccount) {
        mState = kAccountDone;
    } else if (mState != kFailed) {
        mClient.SetError(kClientError, kServiceLost);
        mState = kFailed;
    }
}

// If two servers see the same port, other machines will see it too.
void OzeLobbyWorker::OnNatProbeResult(State step, bool isSeen, std::uint16_t port)
{
    if (mState != kWaitingForNat) {
        return; // too late, or a duplicate
    }
    if (!isSeen) {
        mState = kNatUnknown;
    } else if (step == kLoginNat && mClient.mNatServers.size() > 1) {
        mSeenPort = port;
        ++mNatServer;
        mState = kProbeSecondNat;
    } else {
        if (step == kLoginSecondNat) {
            mClient.mNatType = port == mSeenPort ? OzeLobbyClient::kSamePort : OzeLobbyClient::kOtherPorts;
        }
        mState = kLoginServices;
    }
}
