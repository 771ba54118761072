#include "common/code/network/BFGEServerSet.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/network/BFNetGameMessage.h"
#include "common/code/network/ConnectMessages.h"
#include "common/code/network/game/CompactMessage.h"

#include <algorithm>

namespace {

constexpr float kPasswordPause = 5;   // seconds between attempts, against guessing
constexpr float kLongestAwaited = 10; // seconds that a machine may wait to be announced
constexpr int kMostAwaited = 4;       // machines at a time, so that unannounced ones can't take all slots

BFAddress GetHost(const BFAddress& address) // without the port
{
    return BFAddress(BFAddress::kRaw, 0, BFAddress::kNoPort, address.GetIPv4());
}

} // namespace

HostEndpoint::HostEndpoint(BFWinKTPNetworkInfo& info, BFGEServerSet& set) : BFServer(info), mSet(set)
{
    RegisterCreator(BFNetGameMessage::kType, &BFNetGameMessage::Create);
    RegisterCreator(BFNetRelayMessage::kType, &BFNetRelayMessage::Create);
    CompactMessage::RegisterCreators(*this);
    RegisterCreator(EntryRequestMessage::kType, &EntryRequestMessage::Create);
    RegisterCreator(PasswordMessage::kType, &PasswordMessage::Create);
    RegisterCreator(UserMessage::kType, &UserMessage::Create);
}

void HostEndpoint::OnClientJoined(int machine)
{
    mSet.HandleLink(machine);
}

void HostEndpoint::OnClientLeft(int machine)
{
    mSet.HandleLinkClosed(machine);
}

bool BFGEServerSet::Start()
{
    mAcceptsEntries = mEndpoint.AcceptConnections();
    return mAcceptsEntries;
}

BFGEServerSet::Connection* BFGEServerSet::Find(int machine)
{
    const bool isLink = machine >= 1 && machine <= HostEndpoint::kMostLinks;
    return isLink ? &mConnections[std::size_t(machine - 1)] : nullptr;
}

UserConnectState BFGEServerSet::GetConnectionState(int machine) const
{
    const Connection* connection = const_cast<BFGEServerSet*>(this)->Find(machine);
    return connection                ? connection->state
           : machine == kHostMachine ? kUserConnectState_Connected
                                     : kUserConnectState_Unconnected;
}

float BFGEServerSet::GetConnectionStateTime(int machine) const
{
    const Connection* connection = const_cast<BFGEServerSet*>(this)->Find(machine);
    return connection ? connection->time : 0;
}

bool BFGEServerSet::SetConnectionState(int machine, UserConnectState state)
{
    Connection& connection = *Find(machine);
    if (!CheckStateChange("BFGEServerSet::SetConnectionState", connection.state, state, machine)) {
        Disconnect(machine, DisconnectReason::kTimeOut);
        return false;
    }
    connection.state = state;
    connection.time = mRules.GetTime();
    return true;
}

bool BFGEServerSet::IsBarred(const BFAddress& address)
{
    const auto same = mWrongPasswords.FindByName(GetHost(address));
    return same != mWrongPasswords.End() && mRules.GetTime() < same->second;
}

bool BFGEServerSet::IsAnnounced(int machine) const
{
    BFAddress address;
    return GetAddress(machine, address) && mRules.IsAddressAllowed(address);
}

// The machine may connect before the online service has announced it, so it may wait for a while.
void BFGEServerSet::HandleLink(int machine)
{
    const auto awaited =
        std::ranges::count(mConnections, kUserConnectState_PendingVersion, &Connection::state);
    const bool mayWait = Find(machine) && (IsAnnounced(machine) || awaited < kMostAwaited);
    if (!mayWait) {
        mEndpoint.RemoveSlot(machine);
    } else if (SetConnectionState(machine, kUserConnectState_PendingVersion)) {
        GreetIfAnnounced(machine);
    }
}

void BFGEServerSet::GreetIfAnnounced(int machine)
{
    if (BFAddress address; GetAddress(machine, address) && IsBarred(address)) {
        return; // has to wait after a wrong password
    }
    if (IsAnnounced(machine)) {
        HostVersionMessage versions;
        versions.mVersion = mRules.GetVersion();
        versions.mRequiredVersion = mRules.GetRequiredVersion();
        mEndpoint.SendReliable(versions, machine);
        SetConnectionState(machine, kUserConnectState_PendingInfo);
    } else if (mRules.GetTime() - GetConnectionStateTime(machine) > kLongestAwaited) {
        mEndpoint.RemoveSlot(machine);
    }
}

void BFGEServerSet::HandleLinkClosed(int machine)
{
    Connection* connection = Find(machine);
    if (connection && std::exchange(*connection, Connection()).hasUser) {
        mRules.OnUserLeft(machine);
    }
}

void BFGEServerSet::HandleEntryRequest(int machine, const EntryRequestMessage& request)
{
    if (GetConnectionState(machine) != kUserConnectState_PendingInfo) {
        return;
    }
    BFAddress address;
    if (request.mGameID != mRules.GetGameID() || request.mVersion < mRules.GetRequiredVersion()) {
        Disconnect(machine, DisconnectReason::kClientTooOld);
    } else if (machine > HostEndpoint::kMostClients || !mRules.HasRoomFor(request.mPlayers)) {
        Disconnect(machine, DisconnectReason::kGameFull);
    } else if (!GetAddress(machine, address) || mRules.IsAddressBanned(address)) {
        Disconnect(machine, DisconnectReason::kBanned);
    } else if (request.mPlayers > 1 && !mRules.IsSecondPlayerAllowed()) {
        Disconnect(machine, DisconnectReason::kNoSecondPlayer);
    } else if (mRules.IsPasswordNeeded()) {
        SetConnectionState(machine, kUserConnectState_PendingPassword);
        mEndpoint.SendReliable(PasswordQuestionMessage(), machine);
    } else {
        Admit(machine);
    }
}

void BFGEServerSet::Admit(int machine)
{
    if (SetConnectionState(machine, kUserConnectState_PendingEntry)) {
        MachineNumberMessage number;
        number.mMachine = std::int8_t(machine);
        mEndpoint.SendReliable(number, machine);
    }
}

void BFGEServerSet::HandlePassword(int machine, int entry, std::string_view text)
{
    if (GetConnectionState(machine) != kUserConnectState_PendingPassword) {
        return; // the host hasn't asked for a password
    }
    if (std::optional<bool>& isRight = Find(machine)->isPasswordRight; !isRight) {
        isRight = entry == 0 && mRules.IsPassword(text);
        JudgePassword(machine);
    }
}

// While the address is barred, the answer waits, even for a correct password. Otherwise, an attacker could
// try passwords on several connections at once.
void BFGEServerSet::JudgePassword(int machine)
{
    BFAddress address;
    const bool hasAddress = GetAddress(machine, address);
    const std::optional<bool> isRight = Find(machine)->isPasswordRight;
    if (!isRight || (hasAddress && IsBarred(address))) {
        return;
    }
    if (*isRight) {
        Admit(machine);
        return;
    }
    if (hasAddress) {
        mWrongPasswords.Remove(GetHost(address));
        mWrongPasswords.Insert(GetHost(address), mRules.GetTime() + kPasswordPause);
    }
    Disconnect(machine, DisconnectReason::kWrongPassword);
}

void BFGEServerSet::HandleUser(int machine, const BFNamedRecord& user)
{
    if (GetConnectionState(machine) != kUserConnectState_PendingEntry) {
        return;
    }
    const int players = user.mHasSecondPlayer ? 2 : 1; // may be more than the entry request stated
    if (!mAcceptsEntries) {
        Disconnect(machine, DisconnectReason::kNoEntry);
    } else if (players > 1 && !mRules.IsSecondPlayerAllowed()) {
        Disconnect(machine, DisconnectReason::kNoSecondPlayer);
    } else if (!mRules.HasRoomFor(players)) { // others have joined since the request
        Disconnect(machine, DisconnectReason::kGameFull);
    } else if (SetConnectionState(machine, kUserConnectState_Connected)) {
        Find(machine)->hasUser = true;
        mRules.OnUserJoined(machine, user);
    }
}

// Only sends the reason. The client then closes the link itself, or CheckTimeOuts does after a few seconds.
void BFGEServerSet::Disconnect(int machine, DisconnectReason reason)
{
    if (!Find(machine) || (!IsConnected(machine) && !IsConnecting(machine))) {
        return;
    }
    DismissalMessage dismissal;
    dismissal.mReason = reason;
    mEndpoint.SendReliable(dismissal, machine);
    SetConnectionState(machine, IsConnected(machine) ? kUserConnectState_DisconnectingConnected
                                                     : kUserConnectState_DisconnectingPending);
}

void BFGEServerSet::Close()
{
    mEndpoint.StopAccepting();
    for (int machine = HostEndpoint::kMostLinks; machine >= 1; --machine) {
        Disconnect(machine, DisconnectReason::kHostLeft);
        *Find(machine) = Connection();
    }
    if (!mIsClosing) {
        mEndpoint.UpdateSend();
    }
    mIsClosing = true;
}

void BFGEServerSet::CheckTimeOuts()
{
    static constexpr const char* kMethod = "BFGEServerSet::TransmitNetworkIO";
    for (int machine = 1; machine <= HostEndpoint::kMostLinks; ++machine) {
        if (GetConnectionState(machine) == kUserConnectState_PendingVersion) {
            GreetIfAnnounced(machine);
        } else if (GetConnectionState(machine) == kUserConnectState_PendingPassword) {
            JudgePassword(machine);
        }
        if (!HasTimedOut(machine)) {
            continue;
        }
        if (IsDisconnecting(machine)) {
            BFErrorRecord(kMethod, 521) << machine << " timed out during disconnection\n";
            mEndpoint.RemoveSlot(machine);
        } else {
            BFErrorRecord(kMethod, 540) << "Timed out in connection state " << GetConnectionState(machine);
            Disconnect(machine, DisconnectReason::kTimeOut);
        }
    }
}
