#include "common/code/network/BFGEClientSet.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/network/BFGEServerSet.h"
#include "common/code/network/BFNetGameMessage.h"
#include "common/code/network/ConnectMessages.h"
#include "common/code/network/game/CompactMessage.h"

ClientEndpoint::ClientEndpoint(BFWinKTPNetworkInfo& info, BFGEClientSet& set) : BFClient(info), mSet(set)
{
    RegisterCreator(BFNetGameMessage::kType, &BFNetGameMessage::Create);
    RegisterCreator(BFNetRelayMessage::kType, &BFNetRelayMessage::Create);
    CompactMessage::RegisterCreators(*this);
    RegisterCreator(HostVersionMessage::kType, &HostVersionMessage::Create);
    RegisterCreator(PasswordQuestionMessage::kType, &PasswordQuestionMessage::Create);
    RegisterCreator(DismissalMessage::kType, &DismissalMessage::Create);
    RegisterCreator(MachineNumberMessage::kType, &MachineNumberMessage::Create);
}

void ClientEndpoint::OnConnected(int)
{
    mSet.HandleLink();
}

void ClientEndpoint::OnDisconnected(int)
{
    mSet.HandleLinkClosed(DisconnectReason::kConnectionLost);
}

void ClientEndpoint::OnConnectionFailed(int)
{
    mSet.HandleLinkClosed(DisconnectReason::kTimeOut);
}

bool BFGEClientSet::Connect(const BFAddress& host)
{
    return mState == kUserConnectState_Unconnected && mEndpoint.Connect(host);
}

bool BFGEClientSet::SetConnectionState(UserConnectState state)
{
    if (!CheckStateChange("BFGEClientSet::SetConnectionState", mState, state, kServerSlot)) {
        Disconnect(kServerSlot, DisconnectReason::kTimeOut);
        return false;
    }
    mState = state;
    mStateTime = mRules.GetTime();
    return true;
}

void BFGEClientSet::HandleLink()
{
    SetConnectionState(kUserConnectState_PendingVersion);
}

void BFGEClientSet::HandleHostVersion(const BFVersion& version, const BFVersion& required)
{
    if (mRules.GetVersion() < required) {
        Disconnect(kServerSlot, DisconnectReason::kClientTooOld);
    } else if (version < mRules.GetRequiredVersion()) {
        Disconnect(kServerSlot, DisconnectReason::kHostTooOld);
    } else if (SetConnectionState(kUserConnectState_PendingInfo)) {
        EntryRequestMessage request;
        request.mGameID = mRules.GetGameID();
        request.mVersion = mRules.GetVersion();
        request.mPlayers = mRules.GetUser().mHasSecondPlayer ? 2 : 1;
        mEndpoint.SendReliable(request, kServerSlot);
        SetConnectionState(kUserConnectState_PendingEntry);
    }
}

void BFGEClientSet::HandlePasswordQuestion()
{
    if (SetConnectionState(kUserConnectState_PendingPassword)) {
        mRules.OnPasswordWanted();
    }
}

void BFGEClientSet::SendPassword(int entry, const BFString& text)
{
    if (mState == kUserConnectState_PendingPassword && !mIsClosing) {
        PasswordMessage password;
        password.mEntry = std::int8_t(entry);
        password.mText = text;
        mEndpoint.SendReliable(password, kServerSlot);
        SetConnectionState(kUserConnectState_PendingEntry);
    }
}

void BFGEClientSet::HandleMachineNumber(int machine)
{
    const bool isPossible = machine >= 1 && machine <= HostEndpoint::kMostClients;
    if (!isPossible) {
        Disconnect(kServerSlot, DisconnectReason::kConnectionLost);
    } else if (SetConnectionState(kUserConnectState_Connected)) {
        mRules.OnMachineAssigned(machine);
        UserMessage user;
        user.mUser = mRules.GetUser();
        mEndpoint.SendReliable(user, kServerSlot);
    }
}

void BFGEClientSet::Disconnect(int, DisconnectReason reason)
{
    if (!IsConnected(kServerSlot) && !IsConnecting(kServerSlot)) {
        return;
    }
    mReason = mReason.value_or(reason);
    SetConnectionState(IsConnected(kServerSlot) ? kUserConnectState_DisconnectingConnected
                                                : kUserConnectState_DisconnectingPending);
    mEndpoint.Disconnect(); // calls HandleLinkClosed
}

void BFGEClientSet::HandleLinkClosed(DisconnectReason reason)
{
    const bool wasIn =
        mState == kUserConnectState_Connected || mState == kUserConnectState_DisconnectingConnected;
    reason = mReason.value_or(reason);
    mState = kUserConnectState_Unconnected;
    mReason.reset();
    if (mIsClosing) {
        return; // closed by this side: nothing to report
    }
    if (wasIn) {
        mRules.NotifyConnectionLost(reason);
    } else {
        mRules.NotifyConnectFailed(reason);
    }
}

void BFGEClientSet::Close()
{
    if (!mIsClosing && mEndpoint.IsRunning()) {
        mEndpoint.UpdateSend();
    }
    mIsClosing = true;
    mEndpoint.Disconnect();
}

void BFGEClientSet::CheckTimeOuts()
{
    if (HasTimedOut(kServerSlot)) {
        BFErrorRecord record("BFGEClientSet::TransmitNetworkIO", 312);
        if (mState == kUserConnectState_PendingPassword) {
            record << "Timed out waiting for password validation\n";
        } else {
            record << "Timed out in connection state " << mState;
        }
        Disconnect(kServerSlot, DisconnectReason::kTimeOut);
    }
}
