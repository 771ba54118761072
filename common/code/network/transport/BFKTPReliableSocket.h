#pragma once

#include "common/code/network/transport/BFKTPSocket.h"

// One end of a connection. An ordered one is a stream of messages, an unordered one hands over each message
// as soon as it has arrived.
class BFKTPReliableSocket final : public BFKTPSocket {
public:
    BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, const BFAddress& remote, std::uint16_t bufferSize);
    BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, std::uint8_t port,
                        std::uint16_t bufferSize); // accepted
    ~BFKTPReliableSocket() override;

    void UpdateSend() override;
    void UpdateReceive() override;
    void Close() override;
    bool Send(std::uint8_t flags, std::span<const std::uint8_t> bytes) override;
    std::size_t GetLongestMessage() const override;
    bool GetMessageSender(BFAddress& address) const override { return GetPeerAddress(address); }
    bool GetPeerAddress(BFAddress& address) const override;
    bool KeepsBoundaries() const override { return !mOrdered; }
    bool IsReliable() const override { return true; }

private:
    void MakeBuffers(std::uint16_t size);
    void MarkOpened();
    void KeepAlive();
    void TakeLastWords();

    bool mOrdered;
    BFKTPStreamReceiveBuffer* mStream = nullptr; // of an ordered socket: its receive buffer
    std::vector<std::uint8_t> mLastWords;        // of a peer that has closed, as far as they don't fit there
    std::uint64_t mLastCheck = 0;
    std::uint64_t mLastSend = 0;
    std::uint64_t mLastReceive = 0;
};
