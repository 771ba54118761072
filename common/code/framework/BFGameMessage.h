#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFTypeText.h"
#include "common/code/framework/BFMessageIds.h"

#include <array>
#include <string_view>
#include <vector>

class BFQuaternion;
class BFString;
struct BFVector3;

// What managers, game objects, screens and machines tell each other: an id, the machines it is for (one bit
// each) and typed payloads in a fixed order. Messages come from a pool and are handed around in a BFRef.
class BFGameMessage : public BFStreamable {
public:
    static constexpr std::uint8_t kNoMachine = 255;

    static BFRef<BFGameMessage> Create(std::uint16_t id); // for the local machine, stamped with the game time

    std::uint16_t GetID() const { return mID; }
    float GetTimeStamp() const { return mTimeStamp; }
    std::uint8_t GetSource() const { return mSource; }
    std::uint64_t GetDestination() const { return mDestination; }
    bool IsLocalOnly() const { return mLocalOnly; } // kept off the network whatever its destination
    void SetLocalOnly(bool localOnly) { mLocalOnly = localOnly; }
    std::int32_t GetDeliveryKind() const
    {
        return mDeliveryKind;
    } // 0 or 2: which transport channel carries it
    void SetDeliveryKind(std::int32_t kind) { mDeliveryKind = kind; }

    void SetDestination(std::uint8_t machine);
    void AddDestination(std::uint8_t machine);
    void RemoveDestination(std::uint8_t machine);
    void SetDestinationMask(std::uint64_t machines) { mDestination = machines; }
    // The members of a rules team: on this machine, all, those in authority, the others.
    void SetDestinationTeamMask0(std::uint8_t team);
    void SetDestinationTeamMask1(std::uint8_t team);
    void SetDestinationTeamMask2(std::uint8_t team);
    void SetDestinationTeamMask3(std::uint8_t team);
    void SetDestinationTeamMask1Except(std::uint8_t team, std::uint8_t machine);
    void RemoveLocalDestination();
    bool IsForLocalSlot() const;
    bool HasRemoteDestination() const;

    void AddBool(bool value);
    void AddChar(std::int8_t value);
    void AddUChar(std::uint8_t value);
    void AddShort(std::int16_t value);
    void AddUShort(std::uint16_t value);
    void AddInt(std::int32_t value);
    void AddUInt(std::uint32_t value);
    void AddInt64(std::int64_t value);
    void AddFloat(float value);
    void AddFloat3(const BFVector3& value);
    void AddFloat4(const BFQuaternion& value);
    void AddVoidPtr(void* value);
    void AddString(std::string_view value);
    void AddBFString(const BFString& value);
    void AddObject(BFRef<BFStreamable> value);
    void CopyPayloads(const BFGameMessage& other); // shares them

    using BFStreamable::GetBool, BFStreamable::GetChar, BFStreamable::GetUChar, BFStreamable::GetShort,
        BFStreamable::GetUShort, BFStreamable::GetInt, BFStreamable::GetUInt, BFStreamable::GetInt64,
        BFStreamable::GetFloat, BFStreamable::GetFloat3, BFStreamable::GetFloat4, BFStreamable::GetString,
        BFStreamable::GetVoidPtr; // a message is a value too, without any of these

    // False, and nothing stored, when the payload is missing or of another type: the sender may be another
    // machine.
    bool GetVoidPtr(std::size_t index, void*& value) const;
    bool GetBool(std::size_t index, bool& value) const;
    bool GetChar(std::size_t index, std::int8_t& value) const;
    bool GetUChar(std::size_t index, std::uint8_t& value) const;
    bool GetShort(std::size_t index, std::int16_t& value) const;
    bool GetUShort(std::size_t index, std::uint16_t& value) const;
    bool GetInt(std::size_t index, std::int32_t& value) const;
    bool GetUInt(std::size_t index, std::uint32_t& value) const;
    bool GetInt64(std::size_t index, std::int64_t& value) const;
    bool GetFloat(std::size_t index, float& value) const;
    bool GetFloat3(std::size_t index, BFVector3& value) const;
    bool GetFloat4(std::size_t index, std::array<float, 4>& value) const;
    bool GetQuaternion(std::size_t index, BFQuaternion& value) const;
    bool GetBFString(std::size_t index, BFString& value) const;
    const char* GetString(std::size_t index) const;                           // null when there is none
    const std::uint8_t* GetBinary(std::size_t index, std::size_t size) const; // null unless of just this size
    BFRef<BFBufferPool::Buffer> GetBinaryBuffer(std::size_t index) const;
    BFStreamable* GetObject(std::size_t index) const; // null when there is none
    std::size_t GetPayloadCount() const { return mPayloads.size(); }

    std::uint16_t GetClassID() const override { return 27; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void Print(std::ostream& out) const override;
    void ReadPayloads(std::istream& in);
    void WritePayload(std::size_t index, std::ostream& out) const;
    void ReadDestinationMask(std::istream& in);
    void WriteDestinationMask(std::ostream& out) const;

    // Append a value read from a stream that does not name its type.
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
    template <class Value, class Getter, class T> bool Get(std::size_t index, Getter get, T& to) const;

    std::uint16_t mID = 0;
    std::uint8_t mSource = kNoMachine;
    bool mLocalOnly = false;
    float mTimeStamp = 0;
    std::int32_t mDeliveryKind = 0;
    std::uint64_t mDestination = 0;
    std::vector<BFRef<BFStreamable>> mPayloads; // keeps its room from use to use
};

template <> inline constexpr std::uint32_t kBFElementSize<BFGameMessage> = 56;
