#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Messages that a socket hasn't passed to its port yet.
class BFKTPSendBuffer {
public:
    explicit BFKTPSendBuffer(std::uint16_t capacity) : mCapacity(capacity) { mData.reserve(capacity); }
    virtual ~BFKTPSendBuffer() = default;

    bool CanFit(std::uint8_t flags, std::size_t length) const;
    bool Append(std::uint8_t flags, std::span<const std::uint8_t> payload);
    virtual std::span<const std::uint8_t> Front() const = 0; // the bytes for the next write
    void Consume(std::size_t count);
    bool IsEmpty() const { return mData.empty(); }
    std::uint16_t GetCapacity() const { return mCapacity; }
    void Clear() { mData.clear(); }

protected:
    std::vector<std::uint8_t> mData;

private:
    std::uint16_t mCapacity;
};

class BFKTPStreamSendBuffer final : public BFKTPSendBuffer {
public:
    using BFKTPSendBuffer::BFKTPSendBuffer;
    std::span<const std::uint8_t> Front() const override { return mData; }
};

class BFKTPMessageSendBuffer final : public BFKTPSendBuffer {
public:
    using BFKTPSendBuffer::BFKTPSendBuffer;
    std::span<const std::uint8_t> Front() const override; // one message
};
