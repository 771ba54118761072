/*
 * Defines the units that share a datagram, from handshake and close messages to acknowledgements
 * and data. A sender fills in the public fields, asks Size() whether the element fits and calls
 * Write(); a receiver picks the class by the type byte and calls Read(). Size() and Write() must
 * agree, because BFKTPDatagramWriter advances by the one after the other has filled the bytes.
 * Elements carry no length of their own: the packet header keeps it, and Read() gets a span that
 * ends with the element.
 */
#pragma once

#include <cstdint>
#include <span>
#include <vector>

// The elements of a datagram. Byte 0 is the type, byte 1 the destination port and byte 2 the source port;
// each machine numbers its own ports.
class BFKTPPacketElement {
public:
    // These values go over the network as byte 0, so changing one breaks the exchange with
    // machines that use the old value.
    enum Type : std::uint8_t {
        kOrderedData = 0x01,
        kUnorderedData = 0x02,
        kUnreliableData = 0x03,
        kVoiceData = 0x04,
        kRequestOpen = 0x10,
        kAcknowledgeOpen = 0x20,
        kOpenComplete = 0x30,
        kPing = 0x40,
        kReset = 0x50,
        kAcknowledge = 0x60,
        kClose = 0x70,
    };
    // The multiplexer has ports 0 to 254, so its FindPort() returns null for this number.
    static constexpr std::uint8_t kNoPort = 255;

    explicit BFKTPPacketElement(Type type) : mType(type) {}
    virtual ~BFKTPPacketElement() = default;
    // An override is needed wherever Write() produces more than the three common bytes.
    virtual std::size_t Size() const { return 3; }
    // The buffer must have room for Size() bytes; nothing is checked here.
    virtual void Write(std::uint8_t* out) const;
    // After false, some fields may already have changed, so the element shouldn't be used.
    virtual bool Read(std::span<const std::uint8_t> bytes); // false if bytes are missing

    std::uint8_t mDestinationPort = kNoPort;
    std::uint8_t mSourcePort = kNoPort;

private:
    Type mType;
};

class BFKTPReliableRequestOpenPacketElement final : public BFKTPPacketElement {
public:
    BFKTPReliableRequestOpenPacketElement() : BFKTPPacketElement(kRequestOpen) {}
    std::size_t Size() const override { return 4; }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    // Sent as byte 3, where any value but 0 is read as true.
    bool mOrdered = false;
};

class BFKTPReliableAcknowledgeOpenPacketElement final : public BFKTPPacketElement {
public:
    BFKTPReliableAcknowledgeOpenPacketElement() : BFKTPPacketElement(kAcknowledgeOpen) {}
    std::size_t Size() const override { return 5; }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    std::uint16_t mSequence = 0; // the initial sequence number of both sides
};

// The only element that stores the source port before the destination port.
class BFKTPReliableOpenCompletePacketElement final : public BFKTPPacketElement {
public:
    BFKTPReliableOpenCompletePacketElement() : BFKTPPacketElement(kOpenComplete) {}
    // Size() stays at 3, since only the order of the two ports changes.
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;
};

// The common three bytes say it all: the type and the two ports concerned.
class BFKTPResetPacketElement final : public BFKTPPacketElement {
public:
    BFKTPResetPacketElement() : BFKTPPacketElement(kReset) {}
};

class BFKTPReliableClosePacketElement final : public BFKTPPacketElement {
public:
    BFKTPReliableClosePacketElement() : BFKTPPacketElement(kClose) {}
};

// Addressed to a machine, not to a port.
class BFKTPPingPacketElement final : public BFKTPPacketElement {
public:
    explicit BFKTPPingPacketElement(bool isReply = false, std::uint16_t stamp = 0)
        : BFKTPPacketElement(kPing), mIsReply(isReply), mStamp(stamp)
    {
    }
    std::size_t Size() const override { return 4; }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    // Takes byte 1, where other elements have their destination port.
    bool mIsReply;
    // Only 16 bits wide, so it wraps after 65535 and differences must be taken modulo 65536.
    std::uint16_t mStamp; // the sender's clock, repeated in the reply
};

class BFKTPAcknowledgePacketElement final : public BFKTPPacketElement {
public:
    BFKTPAcknowledgePacketElement() : BFKTPPacketElement(kAcknowledge) {}
    // Grows with the gaps: a highest number of 20 with 17 and 19 missing takes 5 + 2 * 2 = 9
    // bytes.
    std::size_t Size() const override { return 5 + 2 * mMissing.size(); }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    std::uint16_t mHighest = 0;
    // Read() keeps at most BFKTPReceiveTracker::kWindow of them and drops the rest.
    std::vector<std::uint16_t> mMissing; // sequence numbers below the highest
};

// Data elements don't own their payload: it is part of a received datagram or of a pooled buffer.
class BFKTPReliableDataPacketElement : public BFKTPPacketElement {
public:
    // Three common bytes and two for the sequence number; the payload starts right behind them.
    static constexpr std::size_t kHeadSize = 5;

    using BFKTPPacketElement::BFKTPPacketElement;
    std::size_t Size() const override { return kHeadSize + mPayload.size(); }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    std::uint16_t mSequence = 0;
    // Its owner must outlive the element, or at least the last call of Write(). Read() never
    // leaves it empty when it succeeds.
    std::span<const std::uint8_t> mPayload;
};

class BFKTPOrderedDataPacketElement final : public BFKTPReliableDataPacketElement {
public:
    BFKTPOrderedDataPacketElement() : BFKTPReliableDataPacketElement(kOrderedData) {}
};

// Has the same layout as ordered data; only the type byte tells the receiver which of the two it
// is.
class BFKTPUnorderedDataPacketElement final : public BFKTPReliableDataPacketElement {
public:
    BFKTPUnorderedDataPacketElement() : BFKTPReliableDataPacketElement(kUnorderedData) {}
};

class BFKTPDatagramPacketElement : public BFKTPPacketElement {
public:
    // Two bytes less than for reliable data, as there is no sequence number to acknowledge.
    static constexpr std::size_t kHeadSize = 3;

    using BFKTPPacketElement::BFKTPPacketElement;
    std::size_t Size() const override { return kHeadSize + mPayload.size(); }
    void Write(std::uint8_t* out) const override;
    bool Read(std::span<const std::uint8_t> bytes) override;

    std::span<const std::uint8_t> mPayload;
};

class BFKTPUnreliableDataPacketElement final : public BFKTPDatagramPacketElement {
public:
    // Shares its layout with voice data, so the type byte alone separates them.
    BFKTPUnreliableDataPacketElement() : BFKTPDatagramPacketElement(kUnreliableData) {}
};

class BFKTPVoiceDataPacketElement final : public BFKTPDatagramPacketElement { // its source port is always 0
public:
    BFKTPVoiceDataPacketElement() : BFKTPDatagramPacketElement(kVoiceData) {}
};
