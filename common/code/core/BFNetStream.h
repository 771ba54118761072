#pragma once

#include "common/code/core/BFBufferPool.h"

#include <span>
#include <string_view>

class BFString;

// The bytes of a message, written and read field by field, little-endian. Copies share them until one is
// written to. In a tagged stream, a type byte precedes each field; such a stream can only be read.
class BFNetStream {
public:
    BFNetStream() = default;
    BFNetStream(std::span<const std::uint8_t> bytes, bool tagged) { SetBytes(bytes, tagged); }

    void Release(); // back to an empty stream
    void SetBytes(std::span<const std::uint8_t> bytes, bool tagged);
    void CopyFrom(const BFNetStream& other) { *this = other; }

    std::span<const std::uint8_t> GetBytes() const;
    std::uint16_t GetLength() const { return mBuffer ? mBuffer->GetLength() : std::uint16_t(0); }
    bool IsTagged() const { return mTagged; }

    // False if the shared pool is full, the message would exceed 65535 bytes or the stream is tagged.
    bool Reserve(std::size_t count);
    bool WriteU8(std::uint8_t value);
    bool WriteU16(std::uint16_t value);
    bool WriteS32(std::int32_t value) { return WriteU32(std::uint32_t(value)); }
    bool WriteU32(std::uint32_t value);
    bool WriteString(std::string_view text);
    bool WriteBytes(std::span<const std::uint8_t> bytes);
    bool WriteStream(const BFNetStream& other);

    // After a truncated field or one of another type, all later reads fail, so a decoder can check once at
    // the end.
    bool ReadBool(bool& value);
    bool ReadS8(std::int8_t& value);
    bool ReadU8(std::uint8_t& value);
    bool ReadU16(std::uint16_t& value);
    bool ReadS32(std::int32_t& value);
    bool ReadU32(std::uint32_t& value);
    bool ReadString(BFString& text);
    bool ReadBytes(std::span<std::uint8_t> destination, std::uint16_t& length);
    bool ReadStream(BFNetStream& stream);
    bool HasFailed() const { return mFailed; }
    bool IsAtEnd() const { return mPosition >= GetLength(); }
    void Rewind(); // restarts reading at the beginning and clears a failure

private:
    enum Tag : std::uint8_t;

    std::uint8_t* Extend(std::size_t count); // returns where the new bytes go, or null
    template <class T> bool WriteNumber(T value);
    const std::uint8_t* Take(std::size_t count); // the next bytes, or null
    bool TakeTag(Tag tag);
    template <class T> bool ReadNumber(Tag tag, T& value);
    bool ReadBlock(Tag tag, std::size_t limit, std::span<const std::uint8_t>& bytes);

    BFRef<BFBufferPool::Buffer> mBuffer;
    std::uint16_t mPosition = 0;
    bool mFailed = false;
    bool mTagged = false;
};
