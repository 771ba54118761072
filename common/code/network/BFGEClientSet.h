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

// A client's side: how far we have come with the host.
class BFGEClientSet final : public BFGENetSet {
public:
    BFGEClientSet(BFWinKTPNetworkInfo& info, ConnectRules& rules) : BFGENetSet(rules), mEndpoint(info, *this)
    {
    }

    bool Connect(const BFAddress& host); // false when it cannot even be tried
    void SendPassword(int entry, const BFString& text);

    ClientEndpoint& GetEndpoint() override { return mEndpoint; }
    void Close() override;
    UserConnectState GetConnectionState(int) const override { return mState; }
    float GetConnectionStateTime(int) const override { return mStateTime; }
    void Disconnect(int connection, DisconnectReason reason) override; // the first reason stays

    // What the endpoint and the host report.
    void HandleLink();
    void HandleLinkClosed(DisconnectReason reason); // unless there is an earlier one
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
