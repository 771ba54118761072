/*
 * Builds and parses binary messages in buffers from a pool. Writing goes through Reserve, which
 * gives the stream a buffer of its own before anything changes, and Extend, which lengthens it.
 * Reading goes through TakeTag and Take, which share a read position and a failure flag that stays
 * set until Rewind or until the stream's content is replaced. Writing appends at the end and
 * leaves the read position alone.
 */
#include "common/code/core/BFNetStream.h"

#include "common/code/core/BFString.h"

#include <algorithm>
#include <cstring>

// The values are part of the message format: in a tagged stream, the byte before a field must
// equal the tag of the type being read. The write methods put no tags.
enum BFNetStream::Tag : std::uint8_t {
    kBool = 0,
    kSigned8 = 1,
    kUnsigned8 = 2,
    kNumber16 = 4,
    kSigned32 = 5,
    kUnsigned32 = 6,
    kStream = 7,
    kString = 8,
    kBytes = 9,
};

void BFNetStream::Release()
{
    *this = BFNetStream();
}

void BFNetStream::SetBytes(std::span<const std::uint8_t> bytes, bool tagged)
{
    BFNetStream fresh; // the bytes may belong to this stream
    // Extend refuses a tagged stream, so the flag is set after the copy. More than 65535 bytes
    // leave the stream empty and untagged; either way, reading starts afresh.
    if (std::uint8_t* place = fresh.Extend(bytes.size())) {
        std::ranges::copy(bytes, place);
        fresh.mTagged = tagged;
    }
    *this = std::move(fresh);
}

std::span<const std::uint8_t> BFNetStream::GetBytes() const
{
    return mBuffer ? std::span<const std::uint8_t>(mBuffer->GetData(), mBuffer->GetLength())
                   : std::span<const std::uint8_t>();
}

bool BFNetStream::Reserve(std::size_t count)
{
    const std::size_t length = GetLength() + count;
    if (mTagged || length > 65535) {
        return false;
    }
    // The clone replaces mBuffer only once it has room, so a failed call leaves the stream as it
    // was.
    BFRef<BFBufferPool::Buffer> own = mBuffer ? mBuffer->Clone() : BFBufferPool::GetShared().AllocateBuffer();
    if (!own || !own->Reserve(std::uint32_t(length))) {
        return false;
    }
    mBuffer = std::move(own);
    return true;
}

std::uint8_t* BFNetStream::Extend(std::size_t count)
{
    if (!Reserve(count)) {
        return nullptr;
    }
    const std::uint16_t length = mBuffer->GetLength();
    mBuffer->SetLength(std::uint16_t(length + count));
    return mBuffer->GetData() + length;
}

template <class T> bool BFNetStream::WriteNumber(T value)
{
    std::uint8_t* place = Extend(sizeof(T));
    if (place) {
        std::memcpy(place, &value, sizeof(T));
    }
    return place != nullptr;
}

bool BFNetStream::WriteU8(std::uint8_t value)
{
    return WriteNumber(value);
}

bool BFNetStream::WriteU16(std::uint16_t value)
{
    return WriteNumber(value);
}

bool BFNetStream::WriteU32(std::uint32_t value)
{
    return WriteNumber(value);
}

bool BFNetStream::WriteString(std::string_view text)
{
    return WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

bool BFNetStream::WriteBytes(std::span<const std::uint8_t> bytes)
{
    if (!Reserve(2 + bytes.size())) { // all or nothing
        return false;
    }
    WriteNumber(std::uint16_t(bytes.size()));
    std::ranges::copy(bytes, Extend(bytes.size()));
    return true;
}

bool BFNetStream::WriteStream(const BFNetStream& other)
{
    const BFNetStream source = other; // other may be this stream
    const std::span<const std::uint8_t> bytes = source.GetBytes();
    if (!Reserve(3 + bytes.size())) {
        return false;
    }
    // The header is the 16-bit length of the content, then the tagged flag: an untagged stream
    // holding only 5 becomes 1, 0, 0, 5.
    WriteNumber(std::uint16_t(bytes.size()));
    WriteNumber(std::uint8_t(source.mTagged));
    std::ranges::copy(bytes, Extend(bytes.size()));
    return true;
}

const std::uint8_t* BFNetStream::Take(std::size_t count)
{
    if (mFailed || count > std::size_t(GetLength() - mPosition)) {
        mFailed = true;
        return nullptr;
    }
    // mBuffer isn't null here: callers pass TakeTag first, which stops at the end, and an empty
    // stream is at its end.
    const std::uint8_t* bytes = mBuffer->GetData() + mPosition;
    mPosition = std::uint16_t(mPosition + count);
    return bytes;
}

bool BFNetStream::TakeTag(Tag tag)
{
    if (mFailed || IsAtEnd()) { // reaching the end is not an error
        return false;
    }
    // Take(1) can't return null, as the check above leaves at least one byte.
    if (mTagged && *Take(1) != tag) {
        mFailed = true;
    }
    return !mFailed;
}

template <class T> bool BFNetStream::ReadNumber(Tag tag, T& value)
{
    const std::uint8_t* bytes = TakeTag(tag) ? Take(sizeof(T)) : nullptr;
    if (bytes) {
        // Copying works at odd addresses too. On failure, value stays untouched.
        std::memcpy(&value, bytes, sizeof(T));
    }
    return bytes != nullptr;
}

bool BFNetStream::ReadBool(bool& value)
{
    std::uint8_t byte = 0;
    if (!ReadNumber(kBool, byte)) {
        return false;
    }
    value = byte != 0;
    return true;
}

bool BFNetStream::ReadS8(std::int8_t& value)
{
    return ReadNumber(kSigned8, value);
}

bool BFNetStream::ReadU8(std::uint8_t& value)
{
    return ReadNumber(kUnsigned8, value);
}

bool BFNetStream::ReadU16(std::uint16_t& value)
{
    return ReadNumber(kNumber16, value);
}

bool BFNetStream::ReadS32(std::int32_t& value)
{
    return ReadNumber(kSigned32, value);
}

bool BFNetStream::ReadU32(std::uint32_t& value)
{
    return ReadNumber(kUnsigned32, value);
}

bool BFNetStream::ReadBlock(Tag tag, std::size_t limit, std::span<const std::uint8_t>& bytes)
{
    std::uint16_t length = 0;
    if (!ReadNumber(tag, length)) {
        return false;
    }
    // A block longer than the limit fails the stream instead of being cut. One of length 0
    // succeeds, since Take(0) still returns a pointer.
    const std::uint8_t* start = length <= limit ? Take(length) : nullptr;
    bytes = {start, start ? length : 0u};
    mFailed = !start;
    return !mFailed;
}

bool BFNetStream::ReadString(BFString& text)
{
    std::span<const std::uint8_t> bytes;
    if (!ReadBlock(kString, 65535, bytes)) {
        return false;
    }
    text = std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return true;
}

bool BFNetStream::ReadBytes(std::span<std::uint8_t> destination, std::uint16_t& length)
{
    std::span<const std::uint8_t> bytes;
    if (!ReadBlock(kBytes, destination.size(), bytes)) {
        return false;
    }
    std::ranges::copy(bytes, destination.begin());
    length = std::uint16_t(bytes.size());
    return true;
}

bool BFNetStream::ReadStream(BFNetStream& stream)
{
    std::uint16_t length = 0;
    if (!ReadNumber(kStream, length)) {
        return false;
    }
    // The extra byte is the tagged flag, which the length leaves out.
    const std::uint8_t* bytes = Take(1 + length);
    if (!bytes) {
        return false;
    }
    if (length == 0) {
        stream.Release();
    } else {
        // SetBytes copies before it replaces, so stream may be this one, whose buffer holds the
        // bytes.
        stream.SetBytes({bytes + 1, length}, bytes[0] != 0);
    }
    return true;
}

void BFNetStream::Rewind()
{
    mPosition = 0;
    mFailed = false;
}
