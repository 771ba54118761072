#pragma once

#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVPeerConnection.h"

// A link whose messages travel over UDP. They are never secure.
class JVPeerLink final : public JVLink {
public:
    JVPeerLink(int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow, int idleTimeout);
    ~JVPeerLink() override;

    // Waits for the answer, as long as the thread's patience allows, at most 3 s: where no UDP comes through,
    // none ever does.
    bool Connect(const std::string& host, std::uint16_t port, std::uint16_t localPort) override;
    bool Accept(std::uint16_t localPort, const JVDatagram& request); // the server's end
    bool Close() override;
    bool Update() override;
    std::unique_ptr<JVMessage> Receive() override;
    bool IsConnected() const { return mConnection.IsEstablished(); }

private:
    bool ReadPeerFrames();
    void FlushIntoConnection();

    JVPeerConnection mConnection;
};
