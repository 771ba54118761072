// The binary format of updates, which usually take 21 to 25 bytes.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/Quantizer.h"
#include "common/code/simcore/PackedPlace.h"

#include <array>

namespace {

constexpr float kMostAxis = 2, kMostSpeedFactor = 2;

template <class Word> void WritePacked(std::ostream& out, const Quantizer<Word>& quantizer, float value)
{
    WriteBytes(out, quantizer.Pack(value));
}

template <class Word> float ReadPacked(std::istream& in, const Quantizer<Word>& quantizer)
{
    return quantizer.Unpack(ReadBytes<Word>(in));
}

const auto kYaw = Quantizer<std::uint8_t>::OfYaw();
const auto kPitch = Quantizer<std::uint8_t>::OfPitch();
const auto kAxis = Quantizer<std::uint8_t>::Between(-kMostAxis, kMostAxis);
const auto kFactor = Quantizer<std::uint16_t>::Between(0, kMostSpeedFactor);

// Packs several small numbers into one word, from the lowest bit up.
class PackedWord {
public:
    explicit PackedWord(std::uint16_t word = 0) : mWord(word) {}
    void Put(std::uint32_t value, int bits)
    {
        mWord = std::uint16_t(mWord | (value & ((1u << bits) - 1)) << mBit);
        mBit += bits;
    }
    std::uint8_t Take(int bits)
    {
        const int value = mWord >> mBit & ((1 << bits) - 1);
        mBit += bits;
        return std::uint8_t(value);
    }
    std::uint16_t Get() const { return mWord; }

private:
    std::uint16_t mWord;
    int mBit = 0;
};

} // namespace

void SimHumanStateUpdate::WriteBin(std::ostream& out) const
{
    BFObjectStateUpdate::WriteBin(out);
    const HumanControls& c = mControls;
    const auto has = [this](Part part) { return (mParts & part) != 0; };
    WriteBytes(out, mParts);
    if (has(kEvents)) {
        WriteBytes(out, c.mEvents);
        if ((c.mEvents & kEventKeysCleared) != 0) {
            WriteBytes(out, c.mKeysCleared);
        }
        if ((c.mEvents & kEventKeysSet) != 0) {
            WriteBytes(out, c.mKeysSet);
        }
        if ((c.mEvents & kEventFireMode) != 0) {
            WriteBytes(out, c.mFireMode);
        }
    }
    PackedWord word;
    word.Put(mIsKeyFrame, 1);
    word.Put(c.mIsStunned, 1);
    word.Put(c.mStance, 2);
    word.Put(c.mAlertness, 3);
    word.Put(c.mMotionRequest, 4);
    word.Put(c.mItem, 2);
    word.Put(c.mWeapon, 2);
    WriteBytes(out, word.Get());
    if (has(kPlace)) {
        WritePacked(out, kYaw, c.mBodyYaw);
        WritePacked(out, kYaw, c.mAimYaw);
        WritePacked(out, kPitch, c.mAimPitch);
        WritePackedPlace(out, c.mPosition);
        WriteBytes(out, std::uint8_t(c.mRoom));
    }
    if (has(kThrow)) {
        WriteBytes(out, std::uint8_t(c.mThrowKind));
        WritePackedPlace(out, c.mThrowPoint);
        WritePacked(out, kYaw, YawOf(c.mThrowDirection));
    }
    if (has(kGesture)) {
        WriteBytes(out, std::uint8_t(c.mGesture));
    }
    if (has(kKeys)) {
        WriteBytes(out, c.mKeys);
    }
    if (has(kAxes)) {
        WritePacked(out, kAxis, c.mForwardAxis);
        WritePacked(out, kAxis, c.mSideAxis);
    }
    if (has(kSpeedFactor)) {
        WritePacked(out, kFactor, c.mSpeedFactor);
    }
    if (has(kDamage)) {
        c.mDamage.WriteBin(out);
    }
    if (has(kActionTarget)) {
        WriteCompactUInt32(out, std::uint32_t(c.mActionTarget));
    }
}

void SimHumanStateUpdate::ReadBin(std::istream& in)
{
    BFObjectStateUpdate::ReadBin(in);
    HumanControls& c = mControls;
    c = {};
    const auto has = [this](Part part) { return (mParts & part) != 0; };
    ReadBytes(in, mParts);
    if (has(kEvents)) {
        ReadBytes(in, c.mEvents);
        if ((c.mEvents & kEventKeysCleared) != 0) {
            ReadBytes(in, c.mKeysCleared);
        }
        if ((c.mEvents & kEventKeysSet) != 0) {
            ReadBytes(in, c.mKeysSet);
        }
        if ((c.mEvents & kEventFireMode) != 0) {
            ReadBytes(in, c.mFireMode);
        }
    }
    // Always present, but only applied if the update has the corresponding part.
    PackedWord word(ReadBytes<std::uint16_t>(in));
    mIsKeyFrame = word.Take(1) != 0;
    c.mIsStunned = word.Take(1) != 0;
    c.mStance = std::min<std::uint32_t>(word.Take(2), kProne);
    c.mAlertness = word.Take(3);
    c.mMotionRequest = word.Take(4);
    c.mItem = word.Take(2);
    c.mWeapon = word.Take(2);
    if (has(kPlace)) {
        c.mBodyYaw = WrapAngle(ReadPacked(in, kYaw));
        c.mAimYaw = WrapAngle(ReadPacked(in, kYaw));
        c.mAimPitch = std::clamp(ReadPacked(in, kPitch), -kMostPitch, kMostPitch);
        c.mPosition = ReadPackedPlace(in);
        c.mRoom = ReadBytes<std::uint8_t>(in);
    }
    if (has(kThrow)) {
        c.mThrowKind = ReadBytes<std::uint8_t>(in);
        c.mThrowPoint = ReadPackedPlace(in);
        c.mThrowDirection = DirectionFromAngles(ReadPacked(in, kYaw));
    }
    if (has(kGesture)) {
        c.mGesture = ReadBytes<std::uint8_t>(in);
    }
    if (has(kKeys)) {
        ReadBytes(in, c.mKeys);
    }
    if (has(kAxes)) {
        c.mForwardAxis = ReadPacked(in, kAxis);
        c.mSideAxis = ReadPacked(in, kAxis);
    }
    if (has(kSpeedFactor)) {
        c.mSpeedFactor = ReadPacked(in, kFactor);
    }
    if (has(kDamage)) {
        c.mDamage.ReadBin(in);
    }
    if (has(kActionTarget)) {
        c.mActionTarget = std::int32_t(ReadCompactUInt32(in));
    }
    if (!in) {
        Reset();
    }
}
