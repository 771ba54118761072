#include "common/code/network/transport/BFKTPSocket.h"

#include "common/code/network/transport/BFKTPSocketMessage.h"

std::uint8_t BFKTPSocket::GetMessageFlags()
{
    return BFKTPSocketMessage::kUserData | BFKTPSocketMessage::kHasPayload;
}

bool BFKTPSocket::Answer(Error error)
{
    mError = error;
    return error == kSuccess;
}

bool BFKTPSocket::Send(std::uint8_t, std::span<const std::uint8_t>)
{
    return Answer(kNotAvailable);
}

bool BFKTPSocket::SendTo(const BFAddress&, std::uint8_t, std::span<const std::uint8_t>)
{
    return Answer(kNotAvailable);
}

bool BFKTPSocket::CanFit(std::size_t length) const
{
    return IsReady() && mToSend->CanFit(GetMessageFlags(), length);
}

bool BFKTPSocket::ReadMessage(BFNetStream& message)
{
    if (!HasMessage()) {
        return Answer(kNoMessage);
    }
    const std::span<const std::uint8_t> payload = mReceived->GetPayload();
    message.SetBytes(payload, mReceived->IsTagged());
    if (message.GetLength() != payload.size()) { // out of memory for now: the message stays
        return Answer(kNoMessage);
    }
    PopMessage();
    return Answer(kSuccess);
}

void BFKTPSocket::PopMessage()
{
    if (HasMessage()) {
        mReceived->PopFront();
    }
}

void BFKTPSocket::TakePort(std::uint8_t number)
{
    if (number != BFKTPMultiplexer::kNoPort) {
        mLocal.SetWithLogicalPort(mMultiplexer.GetLocalAddress(), number);
        mPortUse = mMultiplexer.GetPort(number).mUse;
        mOpened = true;
    }
}

BFKTPPort* BFKTPSocket::FindPort() const
{
    BFKTPPort* port = mMultiplexer.FindPort(mLocal.GetLogicalPort());
    return port && port->mUse == mPortUse ? port : nullptr;
}

void BFKTPSocket::ReleasePort()
{
    if (FindPort()) {
        mMultiplexer.ReleaseSocketPort(mLocal.GetLogicalPort());
    }
}
