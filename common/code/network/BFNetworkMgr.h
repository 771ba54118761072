#pragma once

#include "common/code/core/BFIPList.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/network/BFGENetSet.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

#include <array>
#include <map>
#include <memory>
#include <vector>

class BFAddressSet;
class BFGameInfo;
class BFGEServerSet;
class BFGEClientSet;
class BFJournalPlayer;
class BFJournalRecorder;
class BFNetMessage;

// The engine's half of the network manager: exchanges game messages with other machines, keeps track of the
// connected ones, and synchronises them where the game has to wait for all. Machine numbers are those of the
// rules manager; a client can also address its host as kServerSlot.
class BFNetworkMgr : public BFRunnable, protected ConnectRules {
public:
    // A machine's relation to this one, which messages about it include.
    enum Mark : std::int16_t { kUnknown = -1, kOther, kOwn, kReplay };

    static BFNetworkMgr* Get();
    ~BFNetworkMgr() override;

    // Implemented in BFNetworkMgrSend.cpp. The message manager calls Send for messages to other machines.
    void Send(BFGameMessage& message, bool flush);
    void SetNetworkClass(std::uint16_t messageID, std::uint16_t classID); // class that encodes the message
    void Flush(); // during long loads: sends what is queued, but handles no messages
    void TakeMessage(const BFNetMessage& message);
    void TakeMessage(BFGameMessage& message, std::uint8_t source); // handles it here, if permitted

    bool IsConnected(int machine) const;
    bool IsConnecting(int machine) const;
    bool IsDisconnecting(int machine) const;
    UserConnectState GetConnectionState(int machine) const;
    float GetConnectionStateTime(int machine) const;
    void Disconnect(int machine, DisconnectReason reason);
    bool IsDedicatedServer() const { return mIsDedicated; } // without picture, sound or a player of its own
    void SetDedicatedServer(bool isDedicated) { mIsDedicated = isDedicated; }

    virtual const BFGameInfo* GetGameInfo() const { return nullptr; } // describes the current game
    std::uint32_t GetGameID() const override;
    BFVersion GetVersion() const override;
    BFVersion GetRequiredVersion() const override;

    // For hosts only.
    bool GetConnectionAddress(int machine, BFAddress& address) const;
    void BanConnection(int machine); // permanently: the list is saved to a file
    bool IsConnectionBanned(int machine) const;
    void SetAcceptingEntries(bool accepts);

    std::uint32_t ListLocalAddresses(BFArray<BFString>* addresses) const;
    void SelectHost(const BFAddress& address) { mHostAddress = address; } // the next client set joins it
    BFWinKTPNetworkInfo* GetNetworkInfo() const { return mInfo.get(); }   // null while the network is off

    // Direct messages between machines in an online room, without a host; in BFNetworkMgrRelay.cpp.
    void OpenRelay();
    void CloseRelay();
    void AddRelayMember(const BFString& name, const BFAddress& address);
    void RemoveRelayMember(const BFString& name);

    bool IsPlayingJournal() const { return mPlayer != nullptr; }
    bool IsRecordingJournal() const { return mRecorder != nullptr; }

    int Initialize() override;
    void Update() override;
    void Notify(std::int32_t what) override;
    void Release() override;
    const char* GetName() const override { return "Network"; }
    std::uint16_t GetClassID() const override { return 31; }

protected:
    BFNetworkMgr();
    int InitChildren() override;
    int InitCreators() override;
    int InitHandlers() override;

    virtual void Reset();
    virtual void StartNetwork(bool online, const BFString& localAddress, std::uint16_t port);
    virtual void StopNetwork();
    virtual void HandleRoundEvent(const BFGameMessage& message);
    virtual bool ShouldJournal(const BFGameMessage& message) const;
    BFGEClientSet* GetClientSet() const; // null unless this machine is a client

    // ConnectRules; the game implements the rest.
    float GetTime() const override;
    bool IsAddressBanned(const BFAddress& address) const override;
    void OnUserJoined(int machine, const BFNamedRecord& user) override;
    void OnUserLeft(int machine) override;
    void OnMachineAssigned(int machine) override;
    void OnPasswordWanted() override;

private:
    struct Synch { // the host waits until all of these machines have answered
        bool isActive = false;
        std::uint32_t cookie = 0;
        std::uint64_t machines = 0;
        float deadline = 0;
    };
    struct ClosedSet { // deleted later: it may be delivering a message right now
        std::unique_ptr<BFGENetSet> set;
        float deadline;
    };
    struct Allowance { // counts a client's messages in the current second
        float second = 0;
        int messages = 0;
    };

    void CloseSet(); // its last messages are still sent for a moment
    void ServeClosedSets();
    static void StopHostList(); // must happen before the transport ends
    void CheckSynchs();
    void AnnouncePlayers(std::uint8_t machine);
    void AnnounceGone(std::int8_t machine, DisconnectReason reason);
    bool IsFlooding(std::uint8_t machine);
    bool MayTakeMessage(const BFGameMessage& message, std::uint8_t source);
    void SendToSet(const BFNetMessage& message);
    void StopRecording();
    void StopPlaying();

    void HandleGameModeChange(const BFGameMessage& message);
    void HandleResetSession(const BFGameMessage& message);
    void HandleStartNetwork(const BFGameMessage& message);
    void HandleStopNetwork(const BFGameMessage& message);
    void HandleStartSynch(const BFGameMessage& message);
    void HandleSynchQuery(const BFGameMessage& message);
    void HandleSynchAnswer(const BFGameMessage& message);
    void HandleSendThroughHost(const BFGameMessage& message);
    void HandleForwardByHost(const BFGameMessage& message);
    void HandleMachineConnected(const BFGameMessage& message);
    void HandleMachineGone(const BFGameMessage& message);
    void HandleDropMachine(const BFGameMessage& message);
    void HandleStartRecording(const BFGameMessage& message);
    void HandleStopRecording(const BFGameMessage& message);
    void HandleStartPlaying(const BFGameMessage& message);
    void HandleStopPlaying(const BFGameMessage& message);

    std::unique_ptr<BFWinKTPNetworkInfo> mInfo; // owns the transport's thread; must outlive the sets
    std::unique_ptr<BFGENetSet> mSet;
    std::unique_ptr<BFAddressSet> mRelay;
    std::map<BFString, BFAddress> mRelayMembers;
    std::vector<ClosedSet> mClosedSets;
    bool mIsStopWanted = false; // stops the network once no set uses it
    bool mReceives = true;      // alternates with sending, update by update
    bool mIsDedicated = false;
    std::vector<std::uint16_t> mNetworkClasses; // by message id
    BFAddress mHostAddress;
    std::array<std::int16_t, kMachineCount> mMarks;
    std::map<std::uint8_t, BFNamedRecord> mUsers; // only filled on a host; by machine
    std::array<Synch, kRulesTeamCount> mSynchs;
    std::array<Allowance, kMachineCount> mAllowances;
    std::vector<std::uint32_t> mRefused; // machine and message id of refusals already logged
    BFIPList mBanned;
    std::unique_ptr<BFJournalRecorder> mRecorder;
    std::shared_ptr<BFJournalPlayer> mPlayer;
};
