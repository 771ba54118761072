/*
 * Gives datagram traffic its socket interface: one base class overrides how messages are sent,
 * received and popped, and two final classes differ only in the port kind they pass to it.
 */
#pragma once

#include "common/code/network/transport/BFKTPSocket.h"

using BFAddressRing = BFKTPQueue<BFAddress>;

// A connectionless socket: each message has its own destination or sender, and may get lost.
class BFKTPDatagramSocket : public BFKTPSocket {
public:
    ~BFKTPDatagramSocket() override;

    void UpdateSend() override;
    void UpdateReceive() override;
    void Close() override;
    bool SendTo(const BFAddress& destination, std::uint8_t flags,
                std::span<const std::uint8_t> bytes) override;
    std::size_t GetLongestMessage() const override;
    bool GetMessageSender(BFAddress& address) const override;
    void PopMessage() override;
    bool KeepsBoundaries() const override { return true; }
    bool IsReliable() const override { return false; }

protected:
    // The kind decides which destinations work: BFKTPMultiplexer::WriteDatagram() returns 0 if the
    // address kind doesn't match that of the port.
    BFKTPDatagramSocket(BFKTPMultiplexer& multiplexer, const BFAddress& local, std::uint16_t bufferSize,
                        BFKTPPort::Kind kind);

private:
    // This ring and the next must stay in step with the queued messages; an entry added or dropped
    // alone would pair later payloads with the wrong address.
    BFAddressRing mDestinations; // one for each message to send
    BFAddressRing mSenders;      // one for each message received
};

class BFKTPUnreliableSocket final : public BFKTPDatagramSocket {
public:
    BFKTPUnreliableSocket(BFKTPMultiplexer& multiplexer, const BFAddress& local, std::uint16_t bufferSize)
        : BFKTPDatagramSocket(multiplexer, local, bufferSize, BFKTPPort::kUnreliable)
    {
    }
};

class BFKTPVoiceSocket final : public BFKTPDatagramSocket {
public:
    BFKTPVoiceSocket(BFKTPMultiplexer& multiplexer, const BFAddress& local, std::uint16_t bufferSize)
        : BFKTPDatagramSocket(multiplexer, local, bufferSize, BFKTPPort::kVoice)
    {
    }
};
