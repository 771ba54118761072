/*
 * Turns the login messages into bytes and back, and passes each received one to the host or client
 * set that acts on it. Write puts the transport header first and then the fields in the order in
 * which Read expects them, so both must change together. Handle contains no login logic: it finds
 * the set behind the endpoint and calls the matching method with the fields.
 */
#include "common/code/network/ConnectMessages.h"

#include "common/code/network/BFGEClientSet.h"
#include "common/code/network/BFGEServerSet.h"

namespace {

// The cast is not checked at run time. It holds only because a host's messages are registered at
// host endpoints alone; the same goes for GetClient and client endpoints.
BFGEServerSet& GetHost(BFNetSet& set)
{
    return static_cast<HostEndpoint&>(set).GetSet();
}

BFGEClientSet& GetClient(BFNetSet& set)
{
    return static_cast<ClientEndpoint&>(set).GetSet();
}

} // namespace

void HostVersionMessage::Handle(BFNetSet& set)
{
    GetClient(set).HandleHostVersion(mVersion, mRequiredVersion);
}

// Stops at the first value that cannot be read, and accepts only one or two players, so 0 or 3
// makes the whole message fail.
bool EntryRequestMessage::Read(BFNetStream& stream)
{
    return stream.ReadU32(mGameID) && mVersion.Read(stream) && stream.ReadU8(mPlayers) && mPlayers >= 1 &&
           mPlayers <= 2;
}

bool EntryRequestMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU32(mGameID) && mVersion.Write(stream) &&
           stream.WriteU8(mPlayers);
}

void EntryRequestMessage::Handle(BFNetSet& set)
{
    GetHost(set).HandleEntryRequest(GetSourceSlot(), *this);
}

bool PasswordQuestionMessage::Read(BFNetStream& stream)
{
    return stream.ReadS8(mEntry);
}

bool PasswordQuestionMessage::Write(BFNetStream& stream) const
{
    // The signed number is written as its plain byte, and ReadS8 restores the sign: -1 travels as
    // 255.
    return BFTransportMessage::Write(stream) && stream.WriteU8(std::uint8_t(mEntry));
}

void PasswordQuestionMessage::Handle(BFNetSet& set)
{
    GetClient(set).HandlePasswordQuestion();
}

bool PasswordMessage::Read(BFNetStream& stream)
{
    return stream.ReadS8(mEntry) && stream.ReadString(mText);
}

bool PasswordMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU8(std::uint8_t(mEntry)) &&
           stream.WriteString(mText);
}

void PasswordMessage::Handle(BFNetSet& set)
{
    GetHost(set).HandlePassword(GetSourceSlot(), mEntry, mText);
}

bool MachineNumberMessage::Read(BFNetStream& stream)
{
    return stream.ReadS8(mMachine);
}

bool MachineNumberMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU8(std::uint8_t(mMachine));
}

void MachineNumberMessage::Handle(BFNetSet& set)
{
    GetClient(set).HandleMachineNumber(mMachine);
}

bool UserMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && mUser.Write(stream);
}

void UserMessage::Handle(BFNetSet& set)
{
    GetHost(set).HandleUser(GetSourceSlot(), mUser);
}

bool DismissalMessage::Read(BFNetStream& stream)
{
    std::int8_t reason = 0;
    const bool isRead = stream.ReadS8(reason);
    // Assigned even if reading failed, which has no effect, as Create then drops the message.
    mReason = DisconnectReason(reason);
    return isRead;
}

bool DismissalMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU8(std::uint8_t(mReason));
}

void DismissalMessage::Handle(BFNetSet& set)
{
    GetClient(set).Disconnect(kServerSlot, mReason);
}
