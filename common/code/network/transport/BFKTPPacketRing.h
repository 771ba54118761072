#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/network/transport/BFKTPQueue.h"

#include <algorithm>
#include <span>

// Data in transit between two ports.
struct BFKTPPacketRecord {
    static constexpr std::uint16_t kNoSequence = 0xFFFF;

    std::uint64_t mTime = 0; // time of the last transmission
    std::uint8_t mLocalPort = 255;
    std::uint8_t mRemotePort = 255;
    std::uint16_t mSequence = kNoSequence;
    BFRef<BFBufferPool::Buffer> mPayload;

    std::span<const std::uint8_t> GetBytes() const { return {mPayload->GetData(), mPayload->GetLength()}; }
};

// Packets that wait to be sent, acknowledged or read.
class BFKTPPacketRing : public BFKTPQueue<BFKTPPacketRecord> {
public:
    // A port's first packet, or the one with the given sequence number; end() if there is none.
    auto FindFirst(std::uint8_t localPort, std::uint16_t sequence = BFKTPPacketRecord::kNoSequence)
    {
        return std::ranges::find_if(*this, [=](const BFKTPPacketRecord& packet) {
            return packet.mLocalPort == localPort &&
                   (sequence == BFKTPPacketRecord::kNoSequence || sequence == packet.mSequence);
        });
    }
    std::uint32_t CountPort(std::uint8_t localPort) const
    {
        return std::uint32_t(std::ranges::count(*this, localPort, &BFKTPPacketRecord::mLocalPort));
    }
    void RemovePort(std::uint8_t localPort)
    {
        RemoveIf([=](const BFKTPPacketRecord& packet) { return packet.mLocalPort == localPort; });
    }
};
