#pragma once

#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVPeerConnection.h"

// A link over UDP, without support for secure messages.
class JVPeerLink final : public JVLink {
public:
    JVPeerLink(int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow, int idleTimeout);
    ~JVPeerLink() override;

    // Waits for the reply for at most 3 s, or less if JVPatience limits it: a firewall may block UDP.
    bool Connect(const std::string& host, std::uint16_t port, std::uint16_t localPort) override;
    bool Accept(std::uint16_t localPort, const JVDatagram& request); // called on the server's side
    bool Close() override;
    bool Update() override;
    std::unique_ptr<JVMessage> Receive() override;
    bool IsConnected() const { return mConnection.IsEstablished(); }

private:
    bool ReadPeerFrames();
    void FlushIntoConnection();

    JVPeerConnection mConnection;
};
