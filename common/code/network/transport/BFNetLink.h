#pragma once

#include "common/code/network/transport/BFKTPSocket.h"
#include "common/code/network/transport/BFRawMessage.h"

#include <optional>

class BFWinKTPNetworkInfo;

// A connection set's socket with its queues of incoming and outgoing messages.
class BFNetLink {
public:
    BFNetLink(BFWinKTPNetworkInfo& info, int slot) : mInfo(info), mSlot(slot) {}
    BFNetLink(BFWinKTPNetworkInfo& info, int slot, std::unique_ptr<BFKTPSocket> socket);

    bool OpenDatagram(const BFAddress& local, std::uint16_t bufferSize = BFKTPSocket::kBufferSize);
    bool OpenReliable(const BFAddress& listener, std::uint16_t bufferSize = BFKTPSocket::kBufferSize);
    void Stop();
    void SetPeer(const BFAddress& peer) { mPeer = peer; } // messages from others are dropped

    bool QueueMessage(const BFNetStream& bytes);
    bool QueueMessageTo(const BFAddress& destination, const BFNetStream& bytes);
    void Flush();
    void Receive();
    void Hear(); // only keeps the connection alive: messages stay in the socket
    std::optional<BFRawMessage> TakeMessage();

    bool IsOpened() const { return mSocket && mSocket->IsOpened(); }
    BFKTPSocket::Status GetStatus() const { return mSocket ? mSocket->GetStatus() : BFKTPSocket::kUnused; }
    bool GetPeerAddress(BFAddress& address) const { return mSocket && mSocket->GetPeerAddress(address); }

private:
    bool Open(const BFAddress& address, std::uint16_t bufferSize);
    void ClearOutgoing();
    bool CanCarry(const BFNetStream& bytes) const;
    std::uint16_t GetCombineLimit() const;
    void SendCombined(); // the first message, with others for the same port that fit into the datagram

    BFWinKTPNetworkInfo& mInfo;
    int mSlot; // the source slot of messages received here
    std::unique_ptr<BFKTPSocket> mSocket;
    BFAddress mPeer;
    BFKTPQueue<BFRawMessage> mOutgoing;
    std::size_t mQueuedSize = 0; // size of a reliable socket's outgoing messages, in bytes
    BFKTPQueue<BFRawMessage> mIncoming;
};
