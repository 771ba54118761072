#pragma once

#include "common/code/network/transport/BFNetSet.h"

// The client's side: the connection to the server, and the places where its unreliable and voice messages
// arrive.
class BFClient : public BFNetSet {
public:
    explicit BFClient(BFWinKTPNetworkInfo& info);

    bool Connect(const BFAddress& server); // false when it cannot even be tried
    void Disconnect();
    void AssignSlot(int slot, bool unreliableEnabled); // the server's answer; connects the rest
    void SetBufferSize(std::uint16_t size) { mBufferSize = size; }

    void Stop() override;
    void UpdateSend() override;
    void UpdateReceive() override;
    bool IsRunning() const override;
    bool TransferTo(BFNetSet& target) override;
    bool UnreliableEnabled() const override;
    int GetOwnSlot() const override { return mOwnSlot; }

    virtual void OnConnected(int) {}    // our slot
    virtual void OnDisconnected(int) {} // the server's slot, as in the next
    virtual void OnConnectionFailed(int) {}

private:
    bool IsListening() const override { return mServer != nullptr; } // to its last words, too
    bool Send(const BFNetStream& bytes, int slot, Delivery delivery) override;
    void CreateUnreliableConnection();
    void CreateVoiceConnection();
    Link OpenDatagram(BFAddress::Kind kind, std::uint8_t port, BFAddress& server);
    bool CheckServer(); // false, and all is over, when the connection has ended
    void End(bool wasConnected);

    std::uint16_t mBufferSize = BFKTPSocket::kBufferSize;
    Link mServer, mUnreliable, mVoice;
    int mOwnSlot = kAddressSlot; // until the server assigns one
    bool mUnreliableAllowed = false;
    BFAddress mServerUnreliable, mServerVoice;
};
