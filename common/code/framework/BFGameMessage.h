#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFTypeText.h"
#include "common/code/framework/BFMessageIds.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

class BFQuaternion;
struct BFVector3;

// A message between managers, game objects, screens or machines: an id, the destination machines (one bit
// each) and typed payloads in a fixed order. Messages are pooled and passed around in a BFRef.
class BFGameMessage : public BFStreamable {
public:
    static constexpr std::uint8_t kNoMachine = 255;
    enum DeliveryKind : std::int32_t { kReliable = 0, kUnreliable = 2, kVoice = 3 }; // used between machines

    static BFRef<BFGameMessage> Create(std::uint16_t id); // for this machine, stamped with the game time
    template <class... Values> static BFRef<BFGameMessage> Create(std::uint16_t id, const Values&... values)
    {
        BFRef<BFGameMessage> message = Create(id);
        (message->Add(values), ...);
        return message;
    }

    std::uint16_t GetID() const { return mID; }
    float GetTimeStamp() const { return mTimeStamp; }
    std::uint8_t GetSource() const { return mSource; }
    void SetSource(std::uint8_t machine) { mSource = machine; } // for received messages
    std::uint64_t GetDestination() const { return mDestination; }
    bool IsLocalOnly() const { return mLocalOnly; } // never sent over the network, whatever its destination
    void SetLocalOnly(bool localOnly) { mLocalOnly = localOnly; }
    DeliveryKind GetDeliveryKind() const { return mDeliveryKind; }
    void SetDeliveryKind(DeliveryKind kind) { mDeliveryKind = kind; }

    void SetDestination(std::uint8_t machine);
    void AddDestination(std::uint8_t machine);
    void RemoveDestination(std::uint8_t machine);
    void SetDestinationMask(std::uint64_t machines) { mDestination = machines; }
    // Address machines of a rules team: this one if it is a member, all, the authority, or all others.
    void SetDestinationTeamMask0(std::uint8_t team);
    void SetDestinationTeamMask1(std::uint8_t team);
    void SetDestinationTeamMask2(std::uint8_t team);
    void SetDestinationTeamMask3(std::uint8_t team);
    void SetDestinationTeamMask1Except(std::uint8_t team, std::uint8_t machine);
    void RemoveLocalDestination();
    bool IsForLocalSlot() const;
    bool HasRemoteDestination() const;

    // The value's type selects the payload's: BFRef adds an object, any pointer but const char* a pointer.
    void Add(bool value);
    void Add(std::int8_t value);
    void Add(std::uint8_t value);
    void Add(std::int16_t value);
    void Add(std::uint16_t value);
    void Add(std::int32_t value);
    void Add(std::uint32_t value);
    void Add(std::int64_t value);
    void Add(float value);
    void Add(const BFVector3& value);
    void Add(const BFQuaternion& value);
    void Add(const char* value);
    void Add(const BFString& value);
    void Add(void* value);
    void Add(std::span<const std::uint8_t> value); // up to 65535 bytes
    void Add(BFRef<BFStreamable> value);
    void Add(char) = delete; // ambiguous: number or text
    void Add(const void*) = delete;

    void AddBool(bool value) { Add(value); }
    void AddChar(std::int8_t value) { Add(value); }
    void AddUChar(std::uint8_t value) { Add(value); }
    void AddShort(std::int16_t value) { Add(value); }
    void AddUShort(std::uint16_t value) { Add(value); }
    void AddInt(std::int32_t value) { Add(value); }
    void AddUInt(std::uint32_t value) { Add(value); }
    void AddInt64(std::int64_t value) { Add(value); }
    void AddFloat(float value) { Add(value); }
    void AddFloat3(const BFVector3& value) { Add(value); }
    void AddFloat4(const BFQuaternion& value) { Add(value); }
    void AddVoidPtr(void* value) { Add(value); }
    void AddString(std::string_view value) { Add(BFString(value)); }
    void AddBFString(const BFString& value) { Add(value); }
    void AddObject(BFRef<BFStreamable> value) { Add(std::move(value)); }
    void CopyPayloads(const BFGameMessage& other); // appends the same objects, not copies

    // Reads the payloads in order. If one is missing or has another type, which a faulty remote sender can
    // cause, logs an error and returns false. Pass a std::optional for a payload that may be missing.
    template <class... Values> bool Read(Values&... values) const
    {
        std::size_t index = 0;
        return (Get(index++, values) && ...) || Refuse();
    }
    bool Refuse() const; // logs an error; always returns false
    bool IsFromAuthority(std::uint8_t team) const;

    // Reads one payload. Returns false and leaves the value unchanged if it is missing or has another type.
    bool Get(std::size_t index, bool& value) const;
    bool Get(std::size_t index, std::int8_t& value) const;
    bool Get(std::size_t index, std::uint8_t& value) const;
    bool Get(std::size_t index, std::int16_t& value) const;
    bool Get(std::size_t index, std::uint16_t& value) const;
    bool Get(std::size_t index, std::int32_t& value) const;
    bool Get(std::size_t index, std::uint32_t& value) const;
    bool Get(std::size_t index, std::int64_t& value) const;
    bool Get(std::size_t index, float& value) const;
    bool Get(std::size_t index, BFVector3& value) const;
    bool Get(std::size_t index, BFQuaternion& value) const;
    bool Get(std::size_t index, BFString& value) const;
    bool Get(std::size_t index, void*& value) const;
    bool Get(std::size_t index, std::span<const std::uint8_t>& value) const; // valid as long as the message
    template <class T> bool Get(std::size_t index, BFRef<T>& value) const
    {
        T* const object = dynamic_cast<T*>(GetObject(index));
        if (object) {
            value = object;
        }
        return object != nullptr;
    }
    template <class T> bool Get(std::size_t index, std::optional<T>& value) const
    {
        if (index >= GetPayloadCount()) {
            return true;
        }
        T found{};
        const bool isRead = Get(index, found);
        if (isRead) {
            value = found;
        }
        return isRead;
    }

    using BFStreamable::GetBool, BFStreamable::GetChar, BFStreamable::GetUChar, BFStreamable::GetShort,
        BFStreamable::GetUShort, BFStreamable::GetInt, BFStreamable::GetUInt, BFStreamable::GetInt64,
        BFStreamable::GetFloat, BFStreamable::GetFloat3, BFStreamable::GetString,
        BFStreamable::GetVoidPtr; // not hidden by the overloads below

    bool GetVoidPtr(std::size_t index, void*& value) const { return Get(index, value); }
    bool GetBool(std::size_t index, bool& value) const { return Get(index, value); }
    bool GetChar(std::size_t index, std::int8_t& value) const { return Get(index, value); }
    bool GetUChar(std::size_t index, std::uint8_t& value) const { return Get(index, value); }
    bool GetShort(std::size_t index, std::int16_t& value) const { return Get(index, value); }
    bool GetUShort(std::size_t index, std::uint16_t& value) const { return Get(index, value); }
    bool GetInt(std::size_t index, std::int32_t& value) const { return Get(index, value); }
    bool GetUInt(std::size_t index, std::uint32_t& value) const { return Get(index, value); }
    bool GetInt64(std::size_t index, std::int64_t& value) const { return Get(index, value); }
    bool GetFloat(std::size_t index, float& value) const { return Get(index, value); }
    bool GetFloat3(std::size_t index, BFVector3& value) const { return Get(index, value); }
    bool GetQuaternion(std::size_t index, BFQuaternion& value) const { return Get(index, value); }
    bool GetBFString(std::size_t index, BFString& value) const { return Get(index, value); }
    const char* GetString(std::size_t index) const;                           // null if there is none
    const std::uint8_t* GetBinary(std::size_t index, std::size_t size) const; // null unless exactly this size
    BFRef<BFBufferPool::Buffer> GetBinaryBuffer(std::size_t index) const;
    BFStreamable* GetObject(std::size_t index) const; // null if there is none
    std::size_t GetPayloadCount() const { return mPayloads.size(); }

    std::uint16_t GetClassID() const override { return 27; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void Print(std::ostream& out) const override;
    void ReadPayloads(std::istream& in);
    void WritePayload(std::size_t index, std::ostream& out) const;
    void ReadDestinationMask(std::istream& in);
    void WriteDestinationMask(std::ostream& out) const;

    // Append a value read from a stream that doesn't store its type.
    void ReadBool(std::istream& in);
    void ReadChar(std::istream& in);
    void ReadUChar(std::istream& in);
    void ReadUShort(std::istream& in);
    void ReadInt(std::istream& in);
    void ReadUInt(std::istream& in);
    void ReadFloat(std::istream& in);
    void ReadFloat3(std::istream& in);

    BFGameMessage();

protected:
    void Recycle() override;

private:
    const BFStreamable* Find(std::size_t index, std::uint16_t classID) const;
    template <class Value, class Getter, class T> bool Store(std::size_t index, Getter get, T& to) const;

    std::uint16_t mID = 0;
    std::uint8_t mSource = kNoMachine;
    bool mLocalOnly = false;
    float mTimeStamp = 0;
    DeliveryKind mDeliveryKind = kReliable;
    std::uint64_t mDestination = 0;
    std::vector<BFRef<BFStreamable>> mPayloads; // keeps its capacity when the message is reused
};

template <> inline constexpr std::uint32_t kBFElementSize<BFGameMessage> = 56;
