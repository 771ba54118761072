#pragma once

#include "common/code/network/transport/BFKTPSocket.h"
#include "common/code/network/transport/BFRawMessage.h"

#include <optional>

class BFWinKTPNetworkInfo;

// A socket of a connection set, with the messages that wait on both sides of it.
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
    void Hear(); // only notes that the other is there: what it has sent stays in the socket
    std::optional<BFRawMessage> TakeMessage();

    bool IsOpened() const { return mSocket && mSocket->IsOpened(); }
    BFKTPSocket::Status GetStatus() const { return mSocket ? mSocket->GetStatus() : BFKTPSocket::kUnused; }
    bool GetPeerAddress(BFAddress& address) const { return mSocket && mSocket->GetPeerAddress(address); }

private:
    bool Open(const BFAddress& address, std::uint16_t bufferSize);
    void ClearOutgoing();
    bool CanCarry(const BFNetStream& bytes) const;
    std::uint16_t GetCombineLimit() const;
    void SendCombined(); // the first message, with others for the same port that fit into its datagram

    BFWinKTPNetworkInfo& mInfo;
    int mSlot; // what the messages received here say about their source
    std::unique_ptr<BFKTPSocket> mSocket;
    BFAddress mPeer;
    BFKTPQueue<BFRawMessage> mOutgoing;
    std::size_t mQueuedSize = 0; // of a reliable socket's outgoing messages
    BFKTPQueue<BFRawMessage> mIncoming;
};
