/*
 * Implements the pooled message: creation, addressing, typed payloads and the binary form. Create
 * prepares a pooled object, the Add overloads append payload objects, and the Get overloads fetch
 * them by index after checking the class id, so sender and receiver must agree on order and types.
 * WriteBin and ReadBin carry the id, a shortened time stamp and the payloads; source, destination,
 * delivery kind and the local-only flag are not part of that form, and the destination mask has
 * its own pair of methods. When the message is recycled, its payload references are dropped and it
 * returns to the pool.
 */
#include "common/code/framework/BFGameMessage.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryPool.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFTypedValues.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObject.h"
#include "common/code/framework/BFGameRulesMgr.h"

#include <algorithm>
#include <cmath>

namespace {

BFMemoryPool<BFGameMessage>& GetPool()
{
    static auto* pool = new BFMemoryPool<BFGameMessage>(32, 2, 1, "BFGameMessage"); // outlives static BFRefs
    return *pool;
}

// Machine 3 gives 8. Numbers from 64 up, including kNoMachine, give an empty mask, because
// shifting a 64-bit value that far is undefined. Adding or removing such a machine therefore
// changes nothing, and setting it clears the destination.
constexpr std::uint64_t Bit(std::uint8_t machine)
{
    return machine < 64 ? std::uint64_t(1) << machine : 0;
}

// Without a rules manager the mask is empty, so a message addressed to a team then has no
// destination at all.
std::uint64_t GetTeam(std::uint8_t team, BFGameRulesMgr::Group group)
{
    const BFGameRulesMgr* rules = BFGameRulesMgr::Get();
    return rules ? rules->GetMachineMask(team, group) : 0;
}

// The stream holds only the value's bytes, so the caller picks the type through the template
// argument. The value goes to the end of the payloads, which makes the order of the read calls the
// payload order.
template <class Value> void AddRead(BFGameMessage& message, std::istream& in)
{
    const BFRef<Value> value = Value::Create();
    value->ReadBin(in);
    message.AddObject(value);
}

} // namespace

BFGameMessage::BFGameMessage()
{
    // Room for 16 payloads up front. Recycle clears the vector without giving up its storage, so a
    // reused message seldom has to allocate here.
    mPayloads.reserve(16);
}

BFRef<BFGameMessage> BFGameMessage::Create(std::uint16_t id)
{
    // A pooled message can still hold values from its last use, so the fields are set again below.
    // The payloads are not, because Recycle has already emptied them.
    BFGameMessage* message = GetPool().Allocate();
    message->ResetRefCount();
    message->mID = id;
    message->mSource = GetLocalMachine();
    // Uses mSource, so the source must be set first. A new message is addressed to this machine
    // alone until a destination call changes that.
    message->mDestination = Bit(message->mSource);
    message->mLocalOnly = false;
    message->mDeliveryKind = kReliable;
    const BFClockMgr* clock = BFClockMgr::Get();
    // Messages can be created before there is a clock; they are stamped 0.
    message->mTimeStamp = clock ? clock->GetTime() : 0;
    return BFRef<BFGameMessage>::Take(message);
}

void BFGameMessage::Recycle()
{
    // Drops the payload references now. Otherwise the objects would stay alive while the message
    // lies unused in the pool, and would turn up again in its next use.
    mPayloads.clear();
    GetPool().Free(this);
}

void BFGameMessage::SetDestination(std::uint8_t machine)
{
    mDestination = Bit(machine);
}

void BFGameMessage::AddDestination(std::uint8_t machine)
{
    mDestination |= Bit(machine);
}

void BFGameMessage::RemoveDestination(std::uint8_t machine)
{
    mDestination &= ~Bit(machine);
}

void BFGameMessage::SetDestinationTeamMask0(std::uint8_t team)
{
    mDestination = GetTeam(team, BFGameRulesMgr::kLocal);
}

void BFGameMessage::SetDestinationTeamMask1(std::uint8_t team)
{
    mDestination = GetTeam(team, BFGameRulesMgr::kMembers);
}

void BFGameMessage::SetDestinationTeamMask2(std::uint8_t team)
{
    mDestination = GetTeam(team, BFGameRulesMgr::kAuthority);
}

void BFGameMessage::SetDestinationTeamMask3(std::uint8_t team)
{
    mDestination = GetTeam(team, BFGameRulesMgr::kOthers);
}

void BFGameMessage::SetDestinationTeamMask1Except(std::uint8_t team, std::uint8_t machine)
{
    // The mask must come first: it replaces the whole destination and would bring back a bit
    // removed earlier.
    SetDestinationTeamMask1(team);
    RemoveDestination(machine);
}

void BFGameMessage::RemoveLocalDestination()
{
    RemoveDestination(GetLocalMachine());
}

bool BFGameMessage::IsForLocalSlot() const
{
    return (mDestination & Bit(GetLocalMachine())) != 0;
}

// Ignores this machine's own bit. On machine 2, whose bit is 4, a mask of 5 is both local and
// remote, since 5 without 4 leaves 1 for machine 0. A mask of 4 is local only.
bool BFGameMessage::HasRemoteDestination() const
{
    return (mDestination & ~Bit(GetLocalMachine())) != 0;
}

void BFGameMessage::Add(bool value)
{
    mPayloads.emplace_back(BFBool::Create(value));
}

void BFGameMessage::Add(std::int8_t value)
{
    mPayloads.emplace_back(BFChar::Create(value));
}

void BFGameMessage::Add(std::uint8_t value)
{
    mPayloads.emplace_back(BFUChar::Create(value));
}

void BFGameMessage::Add(std::int16_t value)
{
    mPayloads.emplace_back(BFShort::Create(value));
}

void BFGameMessage::Add(std::uint16_t value)
{
    mPayloads.emplace_back(BFUShort::Create(value));
}

void BFGameMessage::Add(std::int32_t value)
{
    mPayloads.emplace_back(BFInt::Create(value));
}

void BFGameMessage::Add(std::uint32_t value)
{
    mPayloads.emplace_back(BFUInt::Create(value));
}

void BFGameMessage::Add(std::int64_t value)
{
    mPayloads.emplace_back(BFInt64::Create(value));
}

void BFGameMessage::Add(float value)
{
    mPayloads.emplace_back(BFFloat::Create(value));
}

void BFGameMessage::Add(const BFVector3& value)
{
    mPayloads.emplace_back(BFFloat3::Create({value.x, value.y, value.z}));
}

// Stored as x, y, z, w. The matching Get relies on this order when it rebuilds the quaternion from
// elements 0 to 3.
void BFGameMessage::Add(const BFQuaternion& value)
{
    mPayloads.emplace_back(BFFloat4::Create({value.x, value.y, value.z, value.w}));
}

void BFGameMessage::Add(const char* value)
{
    mPayloads.emplace_back(BFStr::Create(value));
}

void BFGameMessage::Add(const BFString& value)
{
    mPayloads.emplace_back(BFStr::Create(value));
}

void BFGameMessage::Add(void* value)
{
    mPayloads.emplace_back(BFVoidPtr::Create(value));
}

void BFGameMessage::Add(std::span<const std::uint8_t> value)
{
    mPayloads.emplace_back(BFBinaryPayloadObject::Create(value));
}

// The message shares the object with the caller, so later changes to it show up in the payload. A
// null reference is stored too and takes up an index; the typed Get overloads then treat it as
// missing.
void BFGameMessage::Add(BFRef<BFStreamable> value)
{
    mPayloads.push_back(std::move(value));
}

// The indexes shift by the number of payloads already here: with two present, the other message's
// payload 0 becomes payload 2.
void BFGameMessage::CopyPayloads(const BFGameMessage& other)
{
    mPayloads.insert(mPayloads.end(), other.mPayloads.begin(), other.mPayloads.end());
}

// The common check behind the typed getters. The class id must match exactly and numbers are not
// converted: a payload added as std::int32_t is not found by a Get for std::uint16_t, even if its
// value would fit. An index past the end and a null payload give null as well.
const BFStreamable* BFGameMessage::Find(std::size_t index, std::uint16_t classID) const
{
    const BFStreamable* value = GetObject(index);
    return value && value->GetClassID() == classID ? value : nullptr;
}

// Value supplies the class id to look for and get is the BFStreamable getter that fits it; the two
// must belong together. The target is written only after the check, which is how the Get overloads
// leave it unchanged on failure.
template <class Value, class Getter, class T>
bool BFGameMessage::Store(std::size_t index, Getter get, T& to) const
{
    const BFStreamable* value = Find(index, Value::kClassID);
    if (value) {
        to = (value->*get)();
    }
    return value != nullptr;
}

bool BFGameMessage::Get(std::size_t index, bool& value) const
{
    return Store<BFBool>(index, &BFStreamable::GetBool, value);
}

bool BFGameMessage::Get(std::size_t index, std::int8_t& value) const
{
    return Store<BFChar>(index, &BFStreamable::GetChar, value);
}

bool BFGameMessage::Get(std::size_t index, std::uint8_t& value) const
{
    return Store<BFUChar>(index, &BFStreamable::GetUChar, value);
}

bool BFGameMessage::Get(std::size_t index, std::int16_t& value) const
{
    return Store<BFShort>(index, &BFStreamable::GetShort, value);
}

bool BFGameMessage::Get(std::size_t index, std::uint16_t& value) const
{
    return Store<BFUShort>(index, &BFStreamable::GetUShort, value);
}

bool BFGameMessage::Get(std::size_t index, std::int32_t& value) const
{
    return Store<BFInt>(index, &BFStreamable::GetInt, value);
}

bool BFGameMessage::Get(std::size_t index, std::uint32_t& value) const
{
    return Store<BFUInt>(index, &BFStreamable::GetUInt, value);
}

bool BFGameMessage::Get(std::size_t index, std::int64_t& value) const
{
    return Store<BFInt64>(index, &BFStreamable::GetInt64, value);
}

bool BFGameMessage::Get(std::size_t index, float& value) const
{
    return Store<BFFloat>(index, &BFStreamable::GetFloat, value);
}

bool BFGameMessage::Get(std::size_t index, BFString& value) const
{
    return Store<BFStr>(index, &BFStreamable::GetString, value);
}

bool BFGameMessage::Get(std::size_t index, void*& value) const
{
    return Store<BFVoidPtr>(index, &BFStreamable::GetVoidPtr, value);
}

bool BFGameMessage::Get(std::size_t index, BFVector3& value) const
{
    // The getter yields a pointer to the payload's floats, so the elements are copied out before
    // returning and the caller does not depend on the payload's lifetime.
    const float* from = nullptr;
    if (!Store<BFFloat3>(index, &BFStreamable::GetFloat3, from)) {
        return false;
    }
    value = {from[0], from[1], from[2]};
    return true;
}

bool BFGameMessage::Get(std::size_t index, BFQuaternion& value) const
{
    const float* from = nullptr;
    if (!Store<BFFloat4>(index, &BFStreamable::GetFloat4, from)) {
        return false;
    }
    value = {from[0], from[1], from[2], from[3]};
    return true;
}

bool BFGameMessage::Get(std::size_t index, std::span<const std::uint8_t>& value) const
{
    const BFStreamable* payload = Find(index, BFBinaryPayloadObject::kClassID);
    if (!payload) {
        return false;
    }
    const auto& buffer = static_cast<const BFBinaryPayloadObject*>(payload)->GetBuffer();
    // A payload of the right type without a buffer is still a success and gives an empty span, so
    // true does not promise any bytes.
    value = buffer ? std::span<const std::uint8_t>(buffer->GetData(), buffer->GetLength())
                   : std::span<const std::uint8_t>();
    return true;
}

bool BFGameMessage::Refuse() const
{
    BFErrorRecord("BFGameMessage::Refuse")
        << "Refused message " << mID << " from machine " << int(mSource) << '\n';
    return false;
}

// Compares the recorded source with the team's authority. Without a rules manager the answer is
// false, so a caller that checks this turns the message down.
bool BFGameMessage::IsFromAuthority(std::uint8_t team) const
{
    const BFGameRulesMgr* rules = BFGameRulesMgr::Get();
    return rules && mSource == rules->GetAuthority(team);
}

// Unlike Get with a BFString, this does not check the class id; what a payload of another type
// returns is up to that payload.
const char* BFGameMessage::GetString(std::size_t index) const
{
    const BFStreamable* value = GetObject(index);
    return value ? value->GetString() : nullptr;
}

BFRef<BFBufferPool::Buffer> BFGameMessage::GetBinaryBuffer(std::size_t index) const
{
    const BFStreamable* value = Find(index, BFBinaryPayloadObject::kClassID);
    return value ? static_cast<const BFBinaryPayloadObject*>(value)->GetBuffer()
                 : BFRef<BFBufferPool::Buffer>();
}

const std::uint8_t* BFGameMessage::GetBinary(std::size_t index, std::size_t size) const
{
    const BFRef<BFBufferPool::Buffer> buffer = GetBinaryBuffer(index); // the payload keeps it alive
    return buffer && buffer->GetLength() == size ? buffer->GetData() : nullptr;
}

BFStreamable* BFGameMessage::GetObject(std::size_t index) const
{
    return index < mPayloads.size() ? mPayloads[index].Get() : nullptr;
}

// The time stamp shrinks to three bytes: whole seconds modulo 65536 and a fraction in 1/256
// seconds, rounded down. For 70000.5 the bytes hold 4464 and 128, which read back as 4464.5.
// ReadBin must take the fields in this same order.
void BFGameMessage::WriteBin(std::ostream& out) const
{
    const float whole = std::floor(mTimeStamp);
    WriteBytes(out, mID);
    // Goes through 32 bits because converting a float straight to a 16-bit type is undefined when
    // the value doesn't fit, while narrowing an integer simply wraps.
    WriteBytes(out, std::uint16_t(std::uint32_t(whole)));
    WriteBytes(out, std::uint8_t((mTimeStamp - whole) * 256));
    WriteBytes(out, std::uint8_t(mPayloads.size()));
    for (const BFRef<BFStreamable>& payload : mPayloads) {
        BFClassUtils::Get()->WriteObject(payload.Get(), out);
    }
}

// Payloads are appended to those already present, so start from an empty message. The source is
// not in the stream and has to be set by the receiver with SetSource.
void BFGameMessage::ReadBin(std::istream& in)
{
    ReadBytes(in, mID);
    const auto whole = ReadBytes<std::uint16_t>(in);
    const auto fraction = ReadBytes<std::uint8_t>(in);
    mTimeStamp = float(whole) + float(fraction) / 256;
    ReadPayloads(in);
}

void BFGameMessage::ReadPayloads(std::istream& in)
{
    // Also ends when the stream fails, so a count larger than the data does not keep the loop
    // creating objects.
    for (auto count = ReadBytes<std::uint8_t>(in); count > 0 && in; --count) {
        const auto classID = ReadBytes<std::uint16_t>(in);
        BFRef<BFStreamable> value = BFClassUtils::Get()->CreateObject(classID);
        if (!value || dynamic_cast<const BFGameObject*>(value.Get())) { // game objects aren't valid payloads
            BFErrorRecord("BFGameMessage::ReadPayloads", 192)
                << "Could not create object for id " << classID << '\n';
            // The length of an unknown object isn't known, so nothing after it can be decoded.
            // Failing the stream tells the caller, who gets no return value; payloads read before
            // this point stay in the message.
            in.setstate(std::ios::failbit);
            return;
        }
        value->ReadBin(in);
        AddObject(std::move(value));
    }
}

// Writes the value without its class id, so the reader must know the type, as ReadBool and its
// siblings do. A missing payload writes nothing.
void BFGameMessage::WritePayload(std::size_t index, std::ostream& out) const
{
    if (const BFStreamable* value = GetObject(index)) {
        value->WriteBin(out);
    }
}

void BFGameMessage::Print(std::ostream& out) const
{
    out << "MessageID: " << mID << std::endl
        << "Timestamp: " << mTimeStamp << std::endl
        << "Payloads:  " << mPayloads.size() << std::endl;
    for (std::size_t i = 0; i < mPayloads.size(); ++i) {
        out << "Payload " << i << " : ";
        if (mPayloads[i]) {
            mPayloads[i]->Print(out);
        } else {
            out << "NULL";
        }
        out << '\n';
    }
}

// Sent apart from WriteBin. The cast to a signed value keeps all 64 bits: a mask with only machine
// 63 becomes negative, and ReadDestinationMask casts it back to the same mask.
void BFGameMessage::WriteDestinationMask(std::ostream& out) const
{
    BFInt64::Create(std::int64_t(mDestination))->WriteBin(out);
}

void BFGameMessage::ReadDestinationMask(std::istream& in)
{
    const BFRef<BFInt64> mask = BFInt64::Create();
    mask->ReadBin(in);
    mDestination = std::uint64_t(mask->GetInt64());
}

void BFGameMessage::ReadBool(std::istream& in)
{
    AddRead<BFBool>(*this, in);
}

void BFGameMessage::ReadChar(std::istream& in)
{
    AddRead<BFChar>(*this, in);
}

void BFGameMessage::ReadUChar(std::istream& in)
{
    AddRead<BFUChar>(*this, in);
}

void BFGameMessage::ReadUShort(std::istream& in)
{
    AddRead<BFUShort>(*this, in);
}

void BFGameMessage::ReadInt(std::istream& in)
{
    AddRead<BFInt>(*this, in);
}

void BFGameMessage::ReadUInt(std::istream& in)
{
    AddRead<BFUInt>(*this, in);
}

void BFGameMessage::ReadFloat(std::istream& in)
{
    AddRead<BFFloat>(*this, in);
}

void BFGameMessage::ReadFloat3(std::istream& in)
{
    AddRead<BFFloat3>(*this, in);
}
