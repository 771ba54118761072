#pragma once

#include "common/code/network/UserConnect.h"

class BFNetSet;

// A machine's connections in a multiplayer game: a host's to its clients, or a client's to its host.
// Connections are identified by the number of the other machine; a client's host is kServerSlot.
class BFGENetSet {
public:
    explicit BFGENetSet(ConnectRules& rules) : mRules(rules) {}
    virtual ~BFGENetSet() = default;
    BFGENetSet(const BFGENetSet&) = delete;
    BFGENetSet& operator=(const BFGENetSet&) = delete;

    virtual BFNetSet& GetEndpoint() = 0;
    const BFNetSet& GetEndpoint() const { return const_cast<BFGENetSet*>(this)->GetEndpoint(); }
    bool IsUsable() const;    // neither closing nor closed
    void Receive();           // handles the messages that have arrived
    void TransmitNetworkIO(); // drops connections that have timed out, then sends what is queued
    virtual void Close() = 0; // notifies the other side; the set sends nothing more afterwards

    virtual UserConnectState GetConnectionState(int connection) const = 0;
    virtual float GetConnectionStateTime(int connection) const = 0; // when the current state began
    virtual void Disconnect(int connection, DisconnectReason reason) = 0;
    bool IsConnected(int connection) const;
    bool IsConnecting(int connection) const;
    bool IsDisconnecting(int connection) const;

protected:
    virtual void CheckTimeOuts() = 0;
    // Whether the connection has exceeded the time limit of its state.
    bool HasTimedOut(int connection) const;

    ConnectRules& mRules;
    bool mIsClosing = false;
};

// Whether a connection may change from one state to the other. Logs an error if not.
bool CheckStateChange(const char* method, UserConnectState from, UserConnectState to, int connection);
