#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

// Bytes that wait, the oldest first.
class JVByteQueue {
public:
    void Append(std::span<const std::byte> bytes);
    bool Consume(std::span<std::byte> out);    // takes as many as fit; false and none when there are fewer
    bool Peek(std::span<std::byte> out) const; // the same without taking them; fewer are copied too
    void Drop(std::size_t count);
    void Clear();
    std::size_t GetCount() const { return mBytes.size() - mStart; }
    std::span<const std::byte> View() const { return std::span(mBytes).subspan(mStart); }

private:
    JVBytes mBytes;
    std::size_t mStart = 0; // what lies before it is gone
};
