#pragma once

#include "common/code/network/transport/BFKTPSocket.h"

// One end of a reliable connection. An ordered socket delivers messages in the order sent, an unordered one
// as soon as each has arrived.
class BFKTPReliableSocket final : public BFKTPSocket {
public:
    BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, const BFAddress& remote, std::uint16_t bufferSize);
    BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, std::uint8_t port,
                        std::uint16_t bufferSize); // wraps an accepted connection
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
    BFKTPStreamReceiveBuffer* mStream = nullptr; // the receive buffer of an ordered socket
    std::vector<std::uint8_t> mLastWords; // sent by a peer that has closed; waits for room in the buffer
    std::uint64_t mLastCheck = 0;
    std::uint64_t mLastSend = 0;
    std::uint64_t mLastReceive = 0;
};
