#pragma once

#include "common/code/network/BFGENetSet.h"
#include "common/code/network/transport/BFServer.h"

class BFGEServerSet;
class EntryRequestMessage;

class HostEndpoint final : public BFServer {
public:
    static constexpr int kMostClients = 16; // machines 1 to 16; kRecorderMachine is 16, too
    static constexpr int kMostLinks = 35;   // machines 17 to 35 are only told that the game is full

    HostEndpoint(BFWinKTPNetworkInfo& info, BFGEServerSet& set);
    BFGEServerSet& GetSet() { return mSet; }
    void OnClientJoined(int machine) override;
    void OnClientLeft(int machine) override;
    int GetMaxSlots() const override { return kMostLinks; }

private:
    BFGEServerSet& mSet;
};

// A host's connections to its clients, with the state of each login. The host is machine 0, always connected.
class BFGEServerSet final : public BFGENetSet {
public:
    BFGEServerSet(BFWinKTPNetworkInfo& info, ConnectRules& rules) : BFGENetSet(rules), mEndpoint(info, *this)
    {
    }

    bool Start(); // false if the listening port is taken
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

    // Called for events at the endpoint and for the clients' messages.
    void HandleLink(int machine);
    void HandleLinkClosed(int machine);
    void HandleEntryRequest(int machine, const EntryRequestMessage& request);
    void HandlePassword(int machine, int entry, std::string_view text);
    void HandleUser(int machine, const BFNamedRecord& user);

private:
    struct Connection {
        UserConnectState state = kUserConnectState_Unconnected;
        float time = 0;
        bool hasUser = false;                // reported with OnUserJoined
        std::optional<bool> isPasswordRight; // set when a password arrives; the answer may be delayed
    };

    Connection* Find(int machine); // null for a number outside the clients' range
    bool SetConnectionState(int machine, UserConnectState state);
    void CheckTimeOuts() override;
    bool IsBarred(const BFAddress& address); // a wrong password bars an address for a few seconds
    bool IsAnnounced(int machine) const;
    void GreetIfAnnounced(int machine);
    void JudgePassword(int machine);
    void Admit(int machine);

    HostEndpoint mEndpoint;
    std::array<Connection, HostEndpoint::kMostLinks> mConnections;
    bool mAcceptsEntries = false;
    BFMap<BFAddress, float> mWrongPasswords; // when each address may try again
};
