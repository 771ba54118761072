/*
 * Gives the value classes their pools, binary forms and printed forms. Create takes an object from
 * the pool of its class and fills it, and Recycle clears the value and hands the object back.
 * ReadBin, WriteBin and Print pass the stored value to the Read, Write and PrintValue overloads,
 * which choose the format by the type of the value, while the kKind table supplies labels and pool
 * sizes by class. Binary payloads also need a buffer from a shared pool, which can run out and
 * then leaves the payload empty.
 */
#include "common/code/core/BFTypedValues.h"

#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryPool.h"

#include <algorithm>

namespace {

struct Kind {
    const char* name;
    const char* label;        // printed in front of the value
    // Written out instead of using sizeof, so it does not follow changes to a class. The float
    // classes rise by 4 for each component: 12, 16, 20, 24.
    std::uint32_t loggedSize; // size shown in the memory log
    std::uint32_t chunkSize;  // values per chunk of the pool
    std::uint32_t initialChunks;
};

// A class without an entry below would get this one, with a null name and label and sizes of 0, so
// a new class needs its own.
template <class Value> constexpr Kind kKind = {};
template <> constexpr Kind kKind<BFBool> = {"BFBool", "[bool] ", 12, 16, 1};
template <> constexpr Kind kKind<BFChar> = {"BFChar", "[char] ", 12, 128, 2};
template <> constexpr Kind kKind<BFUChar> = {"BFUChar", "[uchar] ", 12, 16, 1};
template <> constexpr Kind kKind<BFShort> = {"BFShort", "[short] ", 12, 16, 1};
template <> constexpr Kind kKind<BFUShort> = {"BFUShort", "[ushort] ", 12, 64, 1};
template <> constexpr Kind kKind<BFInt> = {"BFInt", "[int] ", 12, 32, 6};
template <> constexpr Kind kKind<BFUInt> = {"BFUInt", "[uint] ", 12, 16, 1};
template <> constexpr Kind kKind<BFFloat> = {"BFFloat", "[float] ", 12, 16, 1};
template <> constexpr Kind kKind<BFFloat2> = {"BFFloat2", "[float2] ", 16, 16, 1};
template <> constexpr Kind kKind<BFFloat3> = {"BFFloat3", "[float3] ", 20, 32, 1};
template <> constexpr Kind kKind<BFFloat4> = {"BFFloat4", "[float4] ", 24, 16, 1};
template <> constexpr Kind kKind<BFStr> = {"BFStr", "[string] ", 12, 32, 1};
template <> constexpr Kind kKind<BFInt64> = {"BFInt64", "[int64] (*can't write yet*) ", 16, 16, 1};
template <> constexpr Kind kKind<BFVoidPtr> = {"BFVoidPtr", "[void*] ", 12, 16, 1};
template <> constexpr Kind kKind<BFAddressObject> = {"BFAddressObject", "[BFAddressObject] ", 24, 4, 1};
template <>
constexpr Kind kKind<BFBinaryPayloadObject> = {"BFBinaryPayloadObject", "[BFBinaryPayloadObject] ", 12, 4, 1};

} // namespace

template <class Value>
    requires std::derived_from<Value, BFStreamable>
inline constexpr std::uint32_t kBFElementSize<Value> = kKind<Value>.loggedSize;

namespace {

// Each class has one pool, created at the first call, so static objects in other files can create
// values during startup in whatever order they run.
template <class Value> BFMemoryPool<Value>& GetPool()
{
    // Never destroyed: static objects may hold values until the program ends.
    constexpr const Kind& kind = kKind<Value>;
    static auto* pool = new BFMemoryPool<Value>(kind.chunkSize, kind.initialChunks, 1, kind.name);
    return *pool;
}

using Buffer = BFRef<BFBufferPool::Buffer>;

Buffer OpenBuffer(std::size_t length) // null if the length is 0 or the pool is full
{
    Buffer buffer = length > 0 ? BFBufferPool::GetShared().AllocateBuffer() : Buffer();
    return buffer && buffer->Reserve(std::uint32_t(length)) ? buffer : Buffer();
}

// The binary form of each type of value: its bytes, unless an overload below says otherwise.
template <class T> void Read(std::istream& in, T& value)
{
    ReadBytes(in, value);
}
// Overloads for plain types such as bool must stand above the members of BFTypedValue. Their names
// are looked up where the template is defined, so one added below would be passed over and the raw
// bytes used.
template <class T> void Write(std::ostream& out, const T& value)
{
    WriteBytes(out, value);
}

// A byte other than 0 or 1 would not be a valid bool, so it is compared: 5 reads as true and is
// written back as 1.
void Read(std::istream& in, bool& value)
{
    value = ReadBytes<std::uint8_t>(in) != 0;
}

void Read(std::istream& in, float& value)
{
    value = ReadPackedFloat(in);
}
void Write(std::ostream& out, float value)
{
    WritePackedFloat(out, value);
}

template <std::size_t kCount> void Read(std::istream& in, std::array<float, kCount>& value)
{
    std::ranges::generate(value, [&in] { return ReadPackedFloat(in); });
}
template <std::size_t kCount> void Write(std::ostream& out, const std::array<float, kCount>& value)
{
    std::ranges::for_each(value, [&out](float part) { WritePackedFloat(out, part); });
}

void Read(std::istream& in, BFString& value)
{
    value.ReadBin(in);
}
void Write(std::ostream& out, const BFString& value)
{
    value.WriteBin(out);
}

void Read(std::istream& in, std::int64_t& value) // the high half comes first
{
    // Needs a statement of its own: the operands of | may be evaluated in either order, which
    // could swap the halves.
    const auto high = ReadBytes<std::uint32_t>(in);
    value = std::int64_t(std::uint64_t(high) << 32 | ReadBytes<std::uint32_t>(in));
}
void Write(std::ostream& out, std::int64_t value)
{
    // For 2^32 + 2 the halves are 1 and 2. A negative value keeps its bits in the unsigned halves,
    // so -1 becomes 0xFFFFFFFF twice.
    WriteBytes(out, std::uint32_t(value >> 32));
    WriteBytes(out, std::uint32_t(value));
}

void Read(std::istream&, void*&) {} // an address means nothing on another machine
void Write(std::ostream&, void*) {}

void Read(std::istream&, BFAddress&) {}
void Write(std::ostream&, const BFAddress&) {}

void Read(std::istream& in, Buffer& value)
{
    // Gives up the old buffer first, so that the pool can hand it out again below if nothing else
    // holds it.
    value = Buffer();
    const auto length = ReadBytes<std::uint16_t>(in);
    value = OpenBuffer(length);
    if (!value) {
        in.ignore(length); // skips the bytes, so that the next value can be read
        return;
    }
    in.read(reinterpret_cast<char*>(value->GetData()), length);
    // A stream that ends early keeps what arrived: with a length of 5 and 2 bytes left, the
    // payload has 2 bytes and the stream is in a failed state.
    value->SetLength(std::uint16_t(in.gcount()));
    value->ClearLive();
}
void Write(std::ostream& out, const Buffer& value)
{
    // A null buffer is written as length 0, which reads back as null.
    const std::uint16_t length = value ? value->GetLength() : std::uint16_t(0);
    WriteBytes(out, length);
    if (length > 0) {
        out.write(reinterpret_cast<const char*>(value->GetData()), length);
    }
}

template <class T> void PrintValue(std::ostream& out, const T& value)
{
    out << value;
}
void PrintValue(std::ostream&, std::int64_t) {} // not supported, as its label says
void PrintValue(std::ostream& out, const Buffer& value)
{
    out << static_cast<void*>(value.Get());
}
template <std::size_t kCount> void PrintValue(std::ostream& out, const std::array<float, kCount>& value)
{
    const char* separator = "<";
    for (const float part : value) {
        out << separator << part;
        separator = ", ";
    }
    out << '>';
}

} // namespace

template <class Self, std::uint16_t kID, class T>
BFRef<Self> BFTypedValue<Self, kID, T>::Create(const T& value)
{
    Self* object = GetPool<Self>().Allocate();
    // An object from the pool may have been used before, so its old count must not carry over.
    object->ResetRefCount();
    object->mValue = value;
    return BFRef<Self>::Take(object);
}

template <class Self, std::uint16_t kID, class T> void BFTypedValue<Self, kID, T>::Recycle()
{
    // Must come before Free, after which the object may be handed out again.
    mValue = T(); // releases texts and buffers at once
    GetPool<Self>().Free(static_cast<Self*>(this));
}

template <class Self, std::uint16_t kID, class T> void BFTypedValue<Self, kID, T>::ReadBin(std::istream& in)
{
    Read(in, mValue);
}

template <class Self, std::uint16_t kID, class T>
void BFTypedValue<Self, kID, T>::WriteBin(std::ostream& out) const
{
    Write(out, mValue);
}

template <class Self, std::uint16_t kID, class T>
void BFTypedValue<Self, kID, T>::Print(std::ostream& out) const
{
    out << kKind<Self>.label;
    PrintValue(out, mValue);
    out << std::endl;
}

// The member definitions are visible only here, so each class needs its line. The arguments must
// repeat those of its base class, or the build fails.
template class BFTypedValue<BFBool, 1, bool>;
template class BFTypedValue<BFChar, 4, std::int8_t>;
template class BFTypedValue<BFUChar, 5, std::uint8_t>;
template class BFTypedValue<BFShort, 6, std::int16_t>;
template class BFTypedValue<BFUShort, 7, std::uint16_t>;
template class BFTypedValue<BFInt, 8, std::int32_t>;
template class BFTypedValue<BFUInt, 9, std::uint32_t>;
template class BFTypedValue<BFFloat, 12, float>;
template class BFTypedValue<BFFloat2, 13, std::array<float, 2>>;
template class BFTypedValue<BFFloat3, 14, std::array<float, 3>>;
template class BFTypedValue<BFFloat4, 15, std::array<float, 4>>;
template class BFTypedValue<BFStr, 17, BFString>;
template class BFTypedValue<BFInt64, 18, std::int64_t>;
template class BFTypedValue<BFVoidPtr, 19, void*>;
template class BFTypedValue<BFAddressObject, 57, BFAddress>;
template class BFTypedValue<BFBinaryPayloadObject, 58, Buffer>;

BFRef<BFBinaryPayloadObject> BFBinaryPayloadObject::Create(std::span<const std::uint8_t> bytes)
{
    // The binary form stores the length in 16 bits. Longer input is logged and treated as empty,
    // so the caller gets an object without a buffer instead of a null reference.
    if (bytes.size() > 65535) {
        BFErrorRecord("BFBinaryPayloadObject::Create") << "Too long for a message: " << bytes.size() << '\n';
        bytes = {};
    }
    const Buffer buffer = OpenBuffer(bytes.size());
    if (buffer) {
        std::ranges::copy(bytes, buffer->GetData());
        buffer->SetLength(std::uint16_t(bytes.size()));
        buffer->ClearLive();
    }
    return BFTypedValue::Create(buffer);
}

BFRef<BFBinaryPayloadObject> BFBinaryPayloadObject::Create(std::string_view bytes)
{
    return Create(std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
}
