#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Messages that a socket has received but its owner hasn't read yet.
class BFKTPReceiveBuffer {
public:
    explicit BFKTPReceiveBuffer(std::uint16_t capacity) : mData(capacity) {}
    virtual ~BFKTPReceiveBuffer() = default;

    std::span<std::uint8_t> FreeSpace() { return std::span(mData).subspan(mLength); } // fill, then Commit
    virtual unsigned Commit(std::size_t count) = 0; // returns how many messages became complete

    bool HasMessage() const { return mMessages > 0; }
    std::span<const std::uint8_t> GetPayload() const; // payload of the first message
    bool IsTagged() const;
    void PopFront();
    void Clear();

protected:
    // Counts complete messages up to the first whose header byte differs from the given bits under the mask.
    unsigned Complete(std::size_t count, std::uint8_t mask, std::uint8_t bits);
    virtual std::size_t MessageSizeAt(std::size_t position) const; // 0 until its length is known
    void DropIncomplete() { mLength = mCompleteEnd; }

    std::vector<std::uint8_t> mData;
    std::size_t mFront = 0; // start of the first message
    std::size_t mCompleteEnd = 0;
    std::size_t mLength = 0;
    unsigned mMessages = 0; // complete messages

private:
    void RemoveFront();
};

// For a byte stream that may be cut anywhere. Its keep-alive messages are dropped when they reach the front.
class BFKTPStreamReceiveBuffer final : public BFKTPReceiveBuffer {
public:
    using BFKTPReceiveBuffer::BFKTPReceiveBuffer;
    unsigned Commit(std::size_t count) override;
    bool IsBroken() const { return mBroken; } // the stream contained something that isn't a message

private:
    std::size_t MessageSizeAt(std::size_t position) const override;

    bool mBroken = false;
};

// For payloads that contain whole messages. Anything else in them is dropped.
class BFKTPMessageReceiveBuffer final : public BFKTPReceiveBuffer {
public:
    using BFKTPReceiveBuffer::BFKTPReceiveBuffer;
    unsigned Commit(std::size_t count) override;
};
