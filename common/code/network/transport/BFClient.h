#pragma once

#include "common/code/network/transport/BFNetSet.h"

// A client's reliable connection to its server, with sockets for unreliable and voice messages.
class BFClient : public BFNetSet {
public:
    explicit BFClient(BFWinKTPNetworkInfo& info);

    bool Connect(const BFAddress& server); // false if the attempt cannot even start
    void Disconnect();
    void AssignSlot(int slot, bool unreliableEnabled); // the server's answer; opens the other sockets
    void SetBufferSize(std::uint16_t size) { mBufferSize = size; }

    void Stop() override;
    void UpdateSend() override;
    void UpdateReceive() override;
    bool IsRunning() const override;
    bool TransferTo(BFNetSet& target) override;
    bool UnreliableEnabled() const override;
    int GetOwnSlot() const override { return mOwnSlot; }

    virtual void OnConnected(int) {}    // this client's slot
    virtual void OnDisconnected(int) {} // always kServerSlot, also in OnConnectionFailed
    virtual void OnConnectionFailed(int) {}

private:
    bool IsListening() const override { return mServer != nullptr; } // reads a closed server's last messages
    bool Send(const BFNetStream& bytes, int slot, Delivery delivery) override;
    void CreateUnreliableConnection();
    void CreateVoiceConnection();
    Link OpenDatagram(BFAddress::Kind kind, std::uint8_t port, BFAddress& server);
    bool CheckServer(); // if the connection has ended, cleans up and returns false
    void End(bool wasConnected);

    std::uint16_t mBufferSize = BFKTPSocket::kBufferSize;
    Link mServer, mUnreliable, mVoice;
    int mOwnSlot = kAddressSlot; // the server assigns the real one
    bool mUnreliableAllowed = false;
    BFAddress mServerUnreliable, mServerVoice;
};
