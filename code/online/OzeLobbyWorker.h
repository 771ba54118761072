#pragma once

#include "code/online/OzeThread.h"

#include <string>

class OzeLobbyClient;

// One attempt to sign in or to create an account. While it runs, the client and all its listeners belong to
// its thread; the main thread may only ask it to stop and check whether it has finished.
class OzeLobbyWorker final : public OzeThread {
public:
    enum State {
        kFailed = 1,
        kCreateAccount = 2,
        kAccountCreated = 4,
        kUserModified = 5,
        kAccountDone = 6,
        kAccountRefused = 7,
        kNatUnknown = 14,
        kCancelled = 15,
        kWaiting = 16,
        kWaitingForReply = 17, // for the login's answer; a cancel also waits for it, but not as long
        kGetAddresses = 18,
        kConnectRouter = 19,
        kLogIn = 20,
        kJoinWaitModule = 21,
        kConnectWaitModule = 22,
        kLoginWaitModule = 23,
        kProbeNat = 24,
        kLoginNat = 25,
        kProbeSecondNat = 26,
        kLoginSecondNat = 27,
        kLoginServices = 28,
        kWaitingForServices = 29,
        kWaitingForNat = 30
    };
    enum Outcome { kNothing, kSignedIn, kEnded };

    OzeLobbyWorker(OzeLobbyClient& client, std::string password, bool createsAccount);
    ~OzeLobbyWorker() override;

    void Cancel();  // called when the player cancels
    void Abandon(); // for the client's destructor: waits for the thread, which ends at once
    bool IsCancelled() const { return mIsCancelled; }
    bool CreatesAccount() const { return mCreatesAccount; }
    const std::string& GetPassword() const { return mPassword; }

    // Called by the client's listeners.
    void SetState(State state) { mState = state; }
    void OnRouterLost();
    void OnNatProbeResult(State step, bool isSeen, std::uint16_t port);
    enum Part { kFriends = 1, kLobby = 2, kServices = 4, kAllParts = 7 };
    void Confirm(Part part) { mConfirmed |= part; }
    void SetAccountCreated() { mIsAccountCreated = true; }
    bool IsAccountCreated() const { return mIsAccountCreated; }

private:
    int Run(const std::stop_token& stop) override;
    void Step();
    void Finish(Outcome outcome);
    void Disconnect();

    OzeLobbyClient& mClient;
    std::string mPassword; // kept nowhere else, and wiped on destruction
    const bool mCreatesAccount;
    std::atomic<bool> mIsCancelled = false, mIsAbandoned = false;
    State mState = kGetAddresses;
    int mConfirmed = 0;
    bool mIsAccountCreated = false;
    int mNatServer = 0;
    std::uint16_t mSeenPort = 0; // own port as the first NAT server sees it
    double mWaitingSince = 0;
    bool mIsDone = false;
    Outcome mOutcome = kNothing;
};
