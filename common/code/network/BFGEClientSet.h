#pragma once

#include "common/code/network/BFGENetSet.h"
#include "common/code/network/transport/BFClient.h"

#include <optional>

class BFGEClientSet;

class ClientEndpoint final : public BFClient {
public:
    ClientEndpoint(BFWinKTPNetworkInfo& info, BFGEClientSet& set);
    BFGEClientSet& GetSet() { return mSet; }
    void OnConnected(int machine) override;
    void OnDisconnected(int slot) override;
    void OnConnectionFailed(int slot) override;

private:
    BFGEClientSet& mSet;
};

// A client's connection to its host, with the state of the login.
class BFGEClientSet final : public BFGENetSet {
public:
    BFGEClientSet(BFWinKTPNetworkInfo& info, ConnectRules& rules) : BFGENetSet(rules), mEndpoint(info, *this)
    {
    }

    bool Connect(const BFAddress& host); // false if the attempt cannot even start
    void SendPassword(int entry, const BFString& text);

    ClientEndpoint& GetEndpoint() override { return mEndpoint; }
    void Close() override;
    UserConnectState GetConnectionState(int) const override { return mState; }
    float GetConnectionStateTime(int) const override { return mStateTime; }
    void Disconnect(int connection, DisconnectReason reason) override; // the first reason is reported

    // Called for events at the endpoint and for the host's messages.
    void HandleLink();
    void HandleLinkClosed(DisconnectReason reason); // a reason given to Disconnect takes precedence
    void HandleHostVersion(const BFVersion& version, const BFVersion& required);
    void HandlePasswordQuestion();
    void HandleMachineNumber(int machine);

private:
    bool SetConnectionState(UserConnectState state);
    void CheckTimeOuts() override;

    ClientEndpoint mEndpoint;
    UserConnectState mState = kUserConnectState_Unconnected;
    float mStateTime = 0;
    std::optional<DisconnectReason> mReason;
};
