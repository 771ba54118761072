#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

// A FIFO queue of bytes.
class JVByteQueue {
public:
    void Append(std::span<const std::byte> bytes);
    bool Consume(std::span<std::byte> out); // fills the whole span, or returns false and takes nothing
    // Copies bytes without taking them. If there are too few, copies those and returns false.
    bool Peek(std::span<std::byte> out) const;
    void Drop(std::size_t count);
    void Clear();
    std::size_t GetCount() const { return mBytes.size() - mStart; }
    std::span<const std::byte> View() const { return std::span(mBytes).subspan(mStart); }

private:
    JVBytes mBytes;
    std::size_t mStart = 0; // the bytes before it have been consumed
};
