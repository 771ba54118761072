#pragma once

#include <cstdint>

// Settings of the transport, which they must outlive. Times are in milliseconds.
class BFKTPSettings {
public:
    virtual ~BFKTPSettings() = default;

    // Memory
    virtual std::uint16_t GetMaxDatagramSize() const { return 1400; }
    virtual std::uint32_t GetBufferCount() const { return 2048; } // payloads in transit
    virtual std::uint32_t GetBufferBlockSize() const { return 32; }
    virtual std::uint32_t GetBufferBlockCount() const { return 4096; }
    virtual std::uint32_t GetUnreliableQueueLimit() const { return 10; } // packets for one machine
    virtual std::uint32_t GetVoiceQueueLimit() const { return 10; }
    virtual std::uint32_t GetChannelPoolChunk() const { return 16; }
    virtual std::uint32_t GetControlPoolChunk() const { return 16; }
    virtual bool GetChannelPoolGrows() const { return true; }
    virtual bool GetControlPoolGrows() const { return true; }

    // The service thread
    virtual unsigned GetServiceSleep() const { return 50; } // after each pass
    virtual unsigned GetPassesPerSend() const { return 2; } // the others only receive

    // Connections
    virtual unsigned GetMinRetransmitTime() const { return 150; }
    virtual unsigned GetIdleAckInterval() const { return 10000; }
    virtual unsigned GetHandshakeResendInterval() const { return 500; }
    virtual unsigned GetHandshakeTimeout() const { return 5000; }
    virtual unsigned GetLingerTime() const { return 1000; } // closed ports are reused after this time
    virtual unsigned GetPingInterval() const { return 60000; }
    virtual unsigned GetDeadPeerTime() const { return 30000; }
    virtual unsigned GetChannelIdleTime() const { return 15000; }

    // Connection sets
    virtual bool IsUnreliableAllowed() const { return true; }
    virtual bool IsVoiceAllowed() const { return true; }
    // Unreliable messages are combined into datagrams of up to this many bytes; 0 disables this.
    virtual std::uint16_t GetCombineLimit() const { return 512; }
};

// The game's settings: short waits, and pools that don't grow.
class BFGameKTPSettings final : public BFKTPSettings {
public:
    std::uint32_t GetChannelPoolChunk() const override { return 24; }
    std::uint32_t GetControlPoolChunk() const override { return 24; }
    bool GetChannelPoolGrows() const override { return false; }
    bool GetControlPoolGrows() const override { return false; }
    unsigned GetServiceSleep() const override { return 20; }
};
