#include "common/code/network/game/CompactMessage.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFObjectStateUpdate.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/ObjectBlock.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/PackedPlace.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>
#include <utility>

namespace {

constexpr CompactForm kForms[] = {
    {66, 3012, kMsgHumanStateUpdate, "s"},   {92, 3025, kMsgDamage, "iipdcfvdUw"},
    {93, 3026, kMsgHitReport, "iifvdU"},     {99, 3014, kMsgShotNotice, "ibdf"},
    {100, 3015, kMsgWeaponFired, "i"},       {101, 3016, kMsgWeaponStopped, "i"},
    {102, 3017, kMsgRequestLaunch, "ibpdf"}, {103, 3018, kMsgShotHit, "iobpdiUvdi"},
    {104, 3019, kMsgShotImpact, "IbpdpdU"},  {105, 3020, kMsgShotMiss, "ibdo"},
    {107, 3022, kMsgImpactDecal, "pdU"},     {143, 3023, kMsgCarriedMessage, "m", true},
    {213, 3024, kMsgVoiceData, "buB", true},
};
constexpr std::size_t kLargest = 512; // in bytes

// Directions take 4 bytes: x and y, with the sign of z in their lowest bits. Both bits set: no direction.
void WriteDirection(std::ostream& out, const BFVector3& direction)
{
    constexpr float kSteps = 32767;
    const bool isNone = direction.LengthSquared() < 0.5f;
    const auto pack = [](float value) {
        return std::uint16_t(std::uint16_t((std::clamp(value, -1.0f, 1.0f) + 1) * kSteps) & ~1u);
    };
    WriteBytes(out, std::uint16_t(pack(direction.x) | (isNone || direction.z >= 0 ? 1 : 0)));
    WriteBytes(out, std::uint16_t(pack(direction.y) | (isNone || direction.z < 0 ? 1 : 0)));
}

BFVector3 ReadDirection(std::istream& in)
{
    constexpr float kStep = 1 / 32767.0f;
    const auto x = ReadBytes<std::uint16_t>(in), y = ReadBytes<std::uint16_t>(in);
    if (x & y & 1) {
        return {};
    }
    BFVector3 direction{float(x & ~1) * kStep - 1, float(y & ~1) * kStep - 1, 0};
    const float rest = 1 - direction.LengthSquared();
    direction.z = rest > 1e-6f ? (x & 1 ? 1.0f : -1.0f) * std::sqrt(rest) : 0;
    return direction.GetNormalized();
}

BFRef<BFGameMessage> ReadState(std::istream& in, const CompactForm& form)
{
    constexpr std::uint16_t kHumanUpdate = 91;
    const BFRef<BFStreamable> object = BFClassUtils::Get()->CreateObject(kHumanUpdate);
    auto* const update = dynamic_cast<BFObjectStateUpdate*>(object.Get());
    if (!update) {
        in.setstate(std::ios::failbit);
        return BFGameMessage::Create(form.message);
    }
    update->ReadBin(in);
    return BFGameMessage::Create(form.message, update->GetObjectID(), object);
}

// A message within a message: its id and time, and values that all have the same class.
void WriteCarried(std::ostream& out, const BFGameMessage& message)
{
    std::uint16_t id = 0, valueClass = 0;
    if (!message.Read(id, valueClass)) {
        out.setstate(std::ios::failbit);
        return;
    }
    const float time = message.GetTimeStamp(), whole = std::floor(time);
    WriteBytes(out, id);
    WriteBytes(out, valueClass);
    WriteBytes(out, std::uint16_t(std::uint32_t(whole)));
    WriteBytes(out, std::uint8_t((time - whole) * 256));
    WriteBytes(out, std::uint32_t(message.GetPayloadCount() - 2));
    for (std::size_t i = 2; i < message.GetPayloadCount(); ++i) {
        const BFStreamable* const value = message.GetObject(i);
        if (!value || value->GetClassID() != valueClass) {
            out.setstate(std::ios::failbit);
            return;
        }
        value->WriteBin(out);
    }
}

BFRef<BFGameMessage> ReadCarried(std::istream& in)
{
    constexpr std::uint32_t kMostValues = 255; // same limit as in any message
    const auto id = ReadBytes<std::uint16_t>(in), valueClass = ReadBytes<std::uint16_t>(in);
    std::stringstream start; // header of a message without values
    WriteBytes(start, id);
    WriteBytes(start, ReadBytes<std::uint16_t>(in));
    WriteBytes(start, ReadBytes<std::uint8_t>(in));
    WriteBytes(start, std::uint8_t(0));
    BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->ReadBin(start);
    const auto count = ReadBytes<std::uint32_t>(in);
    for (std::uint32_t i = 0; i < count && in; ++i) {
        const BFRef<BFStreamable> value = BFClassUtils::Get()->CreateObject(valueClass);
        if (!value || count > kMostValues) {
            in.setstate(std::ios::failbit);
            break;
        }
        value->ReadBin(in);
        message->AddObject(value);
    }
    return message;
}

void WriteBlock(std::ostream& out, std::span<const std::uint8_t> bytes)
{
    WriteBytes(out, std::uint16_t(bytes.size()));
    out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

std::span<const std::uint8_t> ReadBlock(std::istream& in) // valid until the next call
{
    static std::array<std::uint8_t, kLargest> bytes;
    const auto length = ReadBytes<std::uint16_t>(in);
    if (length > bytes.size() || !in.read(reinterpret_cast<char*>(bytes.data()), length)) {
        in.setstate(std::ios::failbit);
        return {};
    }
    return {bytes.data(), length};
}

// How one type of value is written and read, and its letter in CompactForm.
struct Coding {
    char letter;
    bool (*write)(std::ostream& out, const BFGameMessage& message, std::size_t index);
    void (*read)(std::istream& in, BFGameMessage& message);
};

template <class T, auto kWrite, auto kRead> constexpr Coding Code(char letter)
{
    return {letter,
            [](std::ostream& out, const BFGameMessage& message, std::size_t index) {
                T value{};
                const bool isThere = message.Get(index, value);
                kWrite(out, value);
                return isThere;
            },
            [](std::istream& in, BFGameMessage& message) { message.Add(T(kRead(in))); }};
}

template <class T> constexpr Coding Plain(char letter)
{
    return Code<T, [](std::ostream& out, T value) { WriteBytes(out, value); },
                [](std::istream& in) { return ReadBytes<T>(in); }>(letter);
}

constexpr Coding kCodings[] = {
    Plain<std::int32_t>('I'),
    Plain<std::uint32_t>('U'),
    Plain<std::uint16_t>('w'),
    Plain<std::uint8_t>('b'),
    Plain<std::int8_t>('c'),
    Code<bool, [](std::ostream& out, bool value) { WriteBytes(out, std::uint8_t(value)); },
         [](std::istream& in) { return ReadBytes<std::uint8_t>(in) != 0; }>('o'),
    Code<std::int32_t,
         [](std::ostream& out, std::int32_t value) { WriteCompactUInt32(out, std::uint32_t(value)); },
         ReadCompactUInt32>('i'),
    Code<std::uint32_t, WriteCompactUInt32, ReadCompactUInt32>('u'),
    Code<std::span<const std::uint8_t>, WriteBlock, ReadBlock>('B'),
    Code<float, WritePackedFloat, ReadPackedFloat>('f'),
    Code<BFVector3, WritePackedVector, ReadPackedVector>('v'),
    Code<BFVector3, WriteDirection, ReadDirection>('d'),
    Code<BFVector3, WritePackedPlace, ReadPackedPlace>('p'),
};

const Coding& FindCoding(char letter)
{
    return *std::ranges::find(kCodings, letter, &Coding::letter);
}

BFRef<CompactMessage> Take(CompactMessage* message)
{
    return BFRef<CompactMessage>::Take(message);
}

template <std::size_t kRow> BFRef<BFStreamable> Create()
{
    return BFRef<BFStreamable>(Take(new CompactMessage(kForms[kRow])));
}

template <std::size_t kRow>
BFRef<BFTransportMessage> Receive(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
{
    const auto message = Take(new CompactMessage(kForms[kRow], sourceSlot, sender, stream));
    return message->IsValid() ? BFRef<BFTransportMessage>(message) : BFRef<BFTransportMessage>();
}

template <std::size_t... kRow> void RegisterToSend(std::index_sequence<kRow...>)
{
    (BFClassUtils::Get()->RegisterCreator(kForms[kRow].classID, &Create<kRow>), ...);
}

template <std::size_t... kRow> void RegisterToReceive(std::index_sequence<kRow...>, BFNetSet& set)
{
    (set.RegisterCreator(kForms[kRow].type, &Receive<kRow>), ...);
}

constexpr auto kRows = std::make_index_sequence<std::size(kForms)>();

} // namespace

void CompactMessage::RegisterClasses()
{
    RegisterToSend(kRows);
    for (const CompactForm& form : kForms) {
        BFNetworkMgr::Get()->SetNetworkClass(form.message, form.classID);
    }
}

void CompactMessage::RegisterCreators(BFNetSet& set)
{
    RegisterToReceive(kRows, set);
}

CompactMessage::CompactMessage(const CompactForm& form, int sourceSlot, const BFAddress* sender,
                               BFNetStream& stream)
    : BFNetMessage(sourceSlot, sender, stream), mForm(form)
{
    const bool isReadable = form.needsNoMap || BFSimScene::Get(); // otherwise the map is already unloaded
    std::optional<std::string> bytes =
        mValid && !sender && isReadable ? ReadObjectBlock(stream, kLargest) : std::nullopt;
    mValid = bytes.has_value();
    if (mValid) {
        std::istringstream in(std::move(*bytes));
        ReadValues(in);
        mValid = !in.fail();
    }
}

bool CompactMessage::Write(BFNetStream& stream) const
{
    std::ostringstream text;
    WriteValues(text);
    return text && BFTransportMessage::Write(stream) && stream.WriteString(text.view());
}

BFRef<BFTransportMessage> CompactMessage::Clone() const
{
    return BFRef<BFTransportMessage>::Take(new CompactMessage(*this));
}

void CompactMessage::WriteBin(std::ostream& out) const
{
    mMessage->WriteBin(out);
}

void CompactMessage::ReadBin(std::istream& in)
{
    mMessage = BFGameMessage::Create(mForm.message);
    mMessage->ReadBin(in);
}

void CompactMessage::WriteValues(std::ostream& out) const
{
    if (mForm.values[0] == 'm') {
        WriteCarried(out, *mMessage);
        return;
    }
    if (mForm.values[0] == 's') {
        if (const BFStreamable* const state = mMessage->GetObject(1)) {
            state->WriteBin(out);
        } else {
            out.setstate(std::ios::failbit);
        }
        return;
    }
    std::size_t index = 0;
    for (const char* letter = mForm.values; *letter; ++letter) {
        if (!FindCoding(*letter).write(out, *mMessage, index++)) {
            BFErrorRecord("CompactMessage::WriteBin")
                << "Message " << mForm.message << " has no such value " << index - 1 << '\n';
            out.setstate(std::ios::failbit);
            return;
        }
    }
}

void CompactMessage::ReadValues(std::istream& in)
{
    if (mForm.values[0] == 's') {
        mMessage = ReadState(in, mForm);
        return;
    }
    if (mForm.values[0] == 'm') {
        mMessage = ReadCarried(in);
        return;
    }
    mMessage = BFGameMessage::Create(mForm.message);
    for (const char* letter = mForm.values; *letter; ++letter) {
        FindCoding(*letter).read(in, *mMessage);
    }
}
