#pragma once

#include "common/code/network/UserConnect.h"

class BFNetSet;

// One machine's connections during a game with others: the host's to all clients, or a client's to the host.
// Connections have the numbers of the machines behind them; to a client the host is kServerSlot.
class BFGENetSet {
public:
    explicit BFGENetSet(ConnectRules& rules) : mRules(rules) {}
    virtual ~BFGENetSet() = default;
    BFGENetSet(const BFGENetSet&) = delete;
    BFGENetSet& operator=(const BFGENetSet&) = delete;

    virtual BFNetSet& GetEndpoint() = 0;
    const BFNetSet& GetEndpoint() const { return const_cast<BFGENetSet*>(this)->GetEndpoint(); }
    bool IsUsable() const;    // neither closing nor closed
    void Receive();           // what has arrived acts at once
    void TransmitNetworkIO(); // ends what takes too long; what waits then goes out
    virtual void Close() = 0; // says good-bye. The set sends nothing afterwards

    virtual UserConnectState GetConnectionState(int connection) const = 0;
    virtual float GetConnectionStateTime(int connection) const = 0; // when it began
    virtual void Disconnect(int connection, DisconnectReason reason) = 0;
    bool IsConnected(int connection) const;
    bool IsConnecting(int connection) const;
    bool IsDisconnecting(int connection) const;

protected:
    virtual void CheckTimeOuts() = 0;
    // Has somebody been in his state for longer than one may?
    bool HasTimedOut(int connection) const;

    ConnectRules& mRules;
    bool mIsClosing = false;
};

// Whether a connection may go from one state to another. If not, there is an error record.
bool CheckStateChange(const char* method, UserConnectState from, UserConnectState to, int connection);
