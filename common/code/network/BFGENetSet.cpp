#include "common/code/network/BFGENetSet.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/network/transport/BFNetSet.h"

#include <array>

namespace {

constexpr unsigned From(std::initializer_list<UserConnectState> states)
{
    unsigned mask = 0;
    for (const UserConnectState state : states) {
        mask |= 1u << state;
    }
    return mask;
}

struct StateRow {
    const char* refusal; // null for states that can always be entered
    unsigned from;
    float limit; // in seconds; 0 for no limit
};

// On a host, the password comes before entry; a client expects entry until it is asked for the password.
constexpr std::array<StateRow, kUserConnectState_Disconnected + 1> kStates = {{
    {nullptr, 0, 0},
    {" to kUserConnectState_PendingVersion on port ", From({kUserConnectState_Unconnected}), 30},
    {" to kUserConnectState_PendingInfo on port ", From({kUserConnectState_PendingVersion}), 30},
    {" to kUserConnectState_PendingPassword on port ",
     From({kUserConnectState_PendingInfo, kUserConnectState_PendingEntry}), 90},
    {" to kUserConnectState_PendingEntry on port ",
     From({kUserConnectState_PendingInfo, kUserConnectState_PendingPassword}), 30},
    {" to kUserConnectState_Connected on port ", From({kUserConnectState_PendingEntry}), 0},
    {nullptr, 0, 5},
    {nullptr, 0, 5},
    {nullptr, 0, 0},
}};

} // namespace

bool CheckStateChange(const char* method, UserConnectState from, UserConnectState to, int connection)
{
    const StateRow& row = kStates.at(to);
    const bool isAllowed = !row.refusal || (row.from & 1u << from) != 0;
    if (!isAllowed) {
        BFErrorRecord(method, 210) << "Illegal connection state change from " << from << row.refusal
                                   << connection << '\n';
    }
    return isAllowed;
}

bool BFGENetSet::IsUsable() const
{
    return !mIsClosing && GetEndpoint().IsRunning();
}

void BFGENetSet::Receive()
{
    if (!mIsClosing) { // not IsUsable(): the loss of the last connection during a load is only reported now
        GetEndpoint().UpdateReceive();
    }
}

void BFGENetSet::TransmitNetworkIO()
{
    if (IsUsable()) {
        CheckTimeOuts();
    }
    if (IsUsable()) {
        GetEndpoint().UpdateSend();
    }
}

bool BFGENetSet::IsConnected(int connection) const
{
    return GetConnectionState(connection) == kUserConnectState_Connected;
}

bool BFGENetSet::IsConnecting(int connection) const
{
    const UserConnectState state = GetConnectionState(connection);
    return state >= kUserConnectState_PendingVersion && state <= kUserConnectState_PendingEntry;
}

bool BFGENetSet::IsDisconnecting(int connection) const
{
    const UserConnectState state = GetConnectionState(connection);
    return state == kUserConnectState_DisconnectingConnected ||
           state == kUserConnectState_DisconnectingPending;
}

bool BFGENetSet::HasTimedOut(int connection) const
{
    const float limit = kStates.at(GetConnectionState(connection)).limit;
    return limit > 0 && mRules.GetTime() - GetConnectionStateTime(connection) > limit;
}
