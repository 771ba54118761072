#pragma once

#include "common/code/core/BFNetStream.h"
#include "common/code/network/transport/BFKTPMultiplexer.h"
#include "common/code/network/transport/BFKTPPacketHeader.h"
#include "common/code/network/transport/BFKTPReceiveBuffer.h"
#include "common/code/network/transport/BFKTPSendBuffer.h"

#include <memory>

// The transport's interface to its users. Updates on the main thread move messages between the socket's
// buffers and its logical port.
class BFKTPSocket {
public:
    enum Status {
        kUnused = 1, // closed before it asked for a connection
        kConnecting,
        kConnected,
        kLost, // closed by the peer, or the peer is gone
        kFailed,
        kClosed, // closed by this side, or by a reset
        kListening,
    };
    enum Error {
        kSuccess = 0,
        kNoMessage = 2,
        kNotAvailable = 7,
        kWrongAddress = 10,
        kNotReady = 11, // not open, or no room at the moment
        kNothingToAccept = 13,
        kTooLong = 14,
    };

    static constexpr std::uint16_t kBufferSize = 4096; // bytes of queued messages in each direction

    BFKTPSocket(BFKTPMultiplexer& multiplexer, Status status) : mMultiplexer(multiplexer), mStatus(status) {}
    virtual ~BFKTPSocket() = default;
    BFKTPSocket(const BFKTPSocket&) = delete;
    BFKTPSocket& operator=(const BFKTPSocket&) = delete;

    virtual void UpdateSend() = 0;
    virtual void UpdateReceive() = 0;
    virtual void Close() = 0;

    // Reliable sockets support Send, the others SendTo.
    virtual bool Send(std::uint8_t flags, std::span<const std::uint8_t> bytes);
    virtual bool SendTo(const BFAddress& destination, std::uint8_t flags,
                        std::span<const std::uint8_t> bytes);
    static std::uint8_t GetMessageFlags(); // flags to pass to Send and SendTo
    bool CanFit(std::size_t length) const; // true if there is room right now
    virtual std::size_t GetLongestMessage() const = 0;

    virtual bool GetMessageSender(BFAddress& address) const = 0; // sender of the first message
    virtual bool GetPeerAddress(BFAddress&) const { return false; }
    bool ReadMessage(BFNetStream& message); // also removes the message
    virtual void PopMessage();
    bool HasMessage() const { return mReceived && mReceived->HasMessage(); }

    virtual bool KeepsBoundaries() const = 0;
    virtual bool IsReliable() const = 0;
    bool IsOpened() const { return mOpened; }
    Status GetStatus() const { return mStatus; }
    Error GetLastError() const { return mError; }
    const BFAddress& GetLocalAddress() const { return mLocal; }

protected:
    bool Answer(Error error); // stores the error; true for kSuccess
    void TakePort(std::uint8_t number);
    BFKTPPort* FindPort() const; // null if it no longer belongs to this socket
    void ReleasePort();
    bool IsReady() const { return mOpened && (mStatus == kConnected || mStatus == kListening); }

    BFKTPMultiplexer& mMultiplexer;
    BFAddress mLocal;
    Status mStatus;
    Error mError = kSuccess;
    bool mOpened = false;
    std::unique_ptr<BFKTPReceiveBuffer> mReceived;
    std::unique_ptr<BFKTPSendBuffer> mToSend;

private:
    std::uint32_t mPortUse = 0;
};
