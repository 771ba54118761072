#pragma once

#include "common/code/network/BFGENetSet.h"
#include "common/code/network/transport/BFServer.h"

class BFGEServerSet;
class EntryRequestMessage;

class HostEndpoint final : public BFServer {
public:
    static constexpr int kMostClients = 16; // the machines after them are those of replays

    HostEndpoint(BFWinKTPNetworkInfo& info, BFGEServerSet& set);
    BFGEServerSet& GetSet() { return mSet; }
    void OnClientJoined(int machine) override;
    void OnClientLeft(int machine) override;
    int GetMaxSlots() const override { return kMostClients; }

private:
    BFGEServerSet& mSet;
};

// The host's side: who has come how far. The host itself is machine 0 and always in.
class BFGEServerSet final : public BFGENetSet {
public:
    BFGEServerSet(BFWinKTPNetworkInfo& info, ConnectRules& rules) : BFGENetSet(rules), mEndpoint(info, *this)
    {
    }

    bool Start(); // false when nobody can reach us
    bool GetAcceptingEntries() const { return mAcceptsEntries; }
    void SetAcceptingEntries(bool accepts) { mAcceptsEntries = accepts; }
    bool GetAddress(int machine, BFAddress& address) const
    {
        return mEndpoint.GetClientAddress(machine, address);
    }

    HostEndpoint& GetEndpoint() override { return mEndpoint; }
    void Close() override;
    UserConnectState GetConnectionState(int machine) const override;
    float GetConnectionStateTime(int machine) const override;
    void Disconnect(int machine, DisconnectReason reason) override;

    // What the endpoint and the machines report.
    void HandleLink(int machine);
    void HandleLinkClosed(int machine);
    void HandleEntryRequest(int machine, const EntryRequestMessage& request);
    void HandlePassword(int machine, int entry, std::string_view text);
    void HandleUser(int machine, const BFNamedRecord& user);

private:
    struct Connection {
        UserConnectState state = kUserConnectState_Unconnected;
        float time = 0;
        bool hasUser = false;                // it has been told to the rules
        std::optional<bool> isPasswordRight; // once he has sent one; he may have to wait for the answer
    };

    Connection* Find(int machine); // null for numbers that no client has
    bool SetConnectionState(int machine, UserConnectState state);
    void CheckTimeOuts() override;
    bool IsBarred(const BFAddress& address); // after a wrong password, for a moment
    bool IsAnnounced(int machine) const;
    void GreetIfAnnounced(int machine);
    void JudgePassword(int machine);
    void Admit(int machine);

    HostEndpoint mEndpoint;
    std::array<Connection, HostEndpoint::kMostClients> mConnections;
    bool mAcceptsEntries = false;
    BFMap<BFAddress, float> mWrongPasswords; // until when their senders wait
};
