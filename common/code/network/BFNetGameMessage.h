#pragma once

#include "common/code/network/BFNetMessage.h"

// Carries any game message: its id, time stamp and typed values.
class BFNetGameMessage final : public BFMessageClass<BFNetGameMessage, BFNetMessage> {
public:
    static constexpr std::uint16_t kClassID = 39;
    static constexpr std::uint16_t kType = 3002;
    static constexpr std::size_t kLargest = 16384; // bytes; a larger message is not sent

    BFNetGameMessage() : BFMessageClass(kType) {}
    BFNetGameMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    bool Write(BFNetStream& stream) const override;
    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
};

// A client's message that isn't for the host alone. The host forwards it and handles its own copy, if any.
class BFNetRelayMessage final : public BFMessageClass<BFNetRelayMessage, BFNetMessage> {
public:
    static constexpr std::uint16_t kClassID = 40;
    static constexpr std::uint16_t kType = 3010;

    BFNetRelayMessage() : BFMessageClass(kType) {}
    BFNetRelayMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    bool Write(BFNetStream& stream) const override;
    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
};
