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

// The engine's half of the network manager. It carries game messages to other machines and posts theirs here,
// knows who is connected, and waits for everybody where a game has to. Machines have the numbers of the rules
// manager; to a client the host is also kServerSlot.
class BFNetworkMgr : public BFRunnable, protected ConnectRules {
public:
    // What a machine is to this one. Messages about it carry the mark.
    enum Mark : std::int16_t { kUnknown = -1, kOther, kOwn, kReplay };

    static BFNetworkMgr* Get();
    ~BFNetworkMgr() override;

    // Sending, in BFNetworkMgrSend.cpp. The message manager calls it for what is meant for others.
    void Send(BFGameMessage& message, bool flush);
    void SetNetworkClass(std::uint16_t messageID, std::uint16_t classID); // the form in which it travels
    void Flush(); // in a long load: what waits goes out, and nothing acts here
    void TakeMessage(const BFNetMessage& message);
    void TakeMessage(BFGameMessage& message, std::uint8_t source); // acts here, if it may

    bool IsConnected(int machine) const;
    bool IsConnecting(int machine) const;
    bool IsDisconnecting(int machine) const;
    UserConnectState GetConnectionState(int machine) const;
    float GetConnectionStateTime(int machine) const;
    void Disconnect(int machine, DisconnectReason reason);
    bool IsDedicatedServer() const { return mIsDedicated; } // nobody sits here: no picture, sound or soldier
    void SetDedicatedServer(bool isDedicated) { mIsDedicated = isDedicated; }

    virtual const BFGameInfo* GetGameInfo() const { return nullptr; } // of the game that is played here
    std::uint32_t GetGameID() const override;
    BFVersion GetVersion() const override;
    BFVersion GetRequiredVersion() const override;

    // On a host.
    bool GetConnectionAddress(int machine, BFAddress& address) const;
    void BanConnection(int machine); // for good: the list is a file
    bool IsConnectionBanned(int machine) const;
    void SetAcceptingEntries(bool accepts);

    std::uint32_t ListLocalAddresses(BFArray<BFString>* addresses) const;
    void SelectHost(const BFAddress& address) { mHostAddress = address; } // whom the next client set joins
    BFWinKTPNetworkInfo* GetNetworkInfo() const { return mInfo.get(); }   // null while the network is off

    // Machines that talk past the host, in a room of the online service; in BFNetworkMgrRelay.cpp.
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

    // Of ConnectRules; the rest is the game's.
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
    struct ClosedSet { // it may be delivering a message right now, so it is not deleted at once
        std::unique_ptr<BFGENetSet> set;
        float deadline;
    };
    struct Allowance { // what a client may still send in this second
        float second = 0;
        int messages = 0;
    };

    void CloseSet(); // its last words then still go out for a moment
    void ServeClosedSets();
    static void StopHostList(); // before the transport that it uses ends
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

    std::unique_ptr<BFWinKTPNetworkInfo> mInfo; // with the transport's thread; outlives what uses it
    std::unique_ptr<BFGENetSet> mSet;
    std::unique_ptr<BFAddressSet> mRelay;
    std::map<BFString, BFAddress> mRelayMembers;
    std::vector<ClosedSet> mClosedSets;
    bool mIsStopWanted = false; // the network ends once no set uses it
    bool mReceives = true;      // this update, or else it sends
    bool mIsDedicated = false;
    std::vector<std::uint16_t> mNetworkClasses; // by message id
    BFAddress mHostAddress;
    std::array<std::int16_t, kMachineCount> mMarks;
    std::map<std::uint8_t, BFNamedRecord> mUsers; // on a host, by machine
    std::array<Synch, kRulesTeamCount> mSynchs;
    std::array<Allowance, kMachineCount> mAllowances;
    std::vector<std::uint32_t> mRefused; // machine and message id, each told once
    BFIPList mBanned;
    std::unique_ptr<BFJournalRecorder> mRecorder;
    std::shared_ptr<BFJournalPlayer> mPlayer;
};
