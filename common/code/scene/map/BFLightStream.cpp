/*
 * Reads a light from either of two binary layouts into its fields. ReadRecord starts with a
 * version, by which ReadLaterFields decides what else follows; ReadOldRecord has none and ends
 * with the name. The fields have no tags, so the reads must keep their order, and values that
 * aren't kept still have to be read. Nodes aren't touched, so CreateNodes or UpdateNodes has to
 * follow.
 */
#include "common/code/scene/map/BFLight.h"

#include "common/code/core/BFBinaryStream.h"

void BFLight::ReadFlag(std::istream& in, std::size_t flag)
{
    // A flag takes a whole byte in the file; any value but 0 sets it.
    mFlags[flag] = ReadBytes<std::uint8_t>(in) != 0;
}

void BFLight::ReadPlace(std::istream& in)
{
    ReadBytes(in, mRange);
    ReadBytes<float>(in); // the range squared
    ReadBytes(in, mDirection);
    ReadBytes(in, mOrientation);
    ReadBytes(in, mPosition);
    ReadBytes<std::array<BFVector3, 2>>(in);
    ReadFlag(in, kEnabled);
    ReadBytes(in, mColour);
}

bool BFLight::ReadOldRecord(std::istream& in)
{
    ReadBytes(in, mKind);
    ReadBytes(in, mConeAngle);
    ReadBytes<float>(in);
    ReadPlace(in);
    for (const std::size_t flag : {6, 7, 8}) {
        ReadFlag(in, flag);
    }
    mName.ReadBin(in);
    // The kind is checked because it later serves as an array index. On failure the fields may
    // already have changed.
    return in && mKind < kKindCount;
}

bool BFLight::ReadRecord(std::istream& in)
{
    const auto version = ReadBytes<std::uint32_t>(in);
    ReadBytes(in, mKind);
    ReadBytes(in, mConeAngle);
    ReadBytes<float>(in); // half the cone angle
    ReadBytes<float>(in);
    ReadBytes(in, mSquareHalfWidth);
    ReadBytes(in, mSquareHalfHeight);
    ReadPlace(in);
    for (const std::size_t flag : {6, 7, 8, 9}) {
        ReadFlag(in, flag);
    }
    mName.ReadBin(in);
    mTextureName.ReadBin(in);
    ReadLaterFields(in, version);
    return in && mKind < kKindCount;
}

// Fields that later versions of the record have added.
void BFLight::ReadLaterFields(std::istream& in, std::uint32_t version)
{
    // The blocks add up: a record of version 6 has the first four and nothing after them. Fields
    // that a record lacks keep their values.
    if (version > 1) {
        ReadBytes<std::uint8_t>(in);
    }
    if (version > 3) {
        ReadBytes(in, mLightStates);
    }
    if (version > 4) {
        ReadFlag(in, 10);
        ReadBytes<std::uint32_t>(in);
    }
    if (version > 5) {
        ReadFlag(in, 3);
        // One byte stands for both flags here; from version 13 on, flag 4 gets its own byte
        // further down, which replaces this copy.
        mFlags[4] = mFlags[3];
    }
    if (version > 6) {
        ReadBytes<std::uint32_t>(in); // the light's number
    }
    if (version > 7) {
        ReadBytes<std::uint8_t>(in);
        ReadBytes(in, mBrightness);
    }
    if (version > 8) {
        ReadFlag(in, kProjectsTexture);
        if (version > 9) {
            ReadBytes(in, mAnimation.kind);
        } else {
            // Version 9 has a byte instead of the 32-bit kind and can't express kSteady: 1 means
            // kBlinks and 0 means kFades.
            mAnimation.kind = ReadBytes<std::uint8_t>(in) ? Animation::kBlinks : Animation::kFades;
        }
        ReadBytes(in, mAnimation.minimum);
        ReadBytes(in, mAnimation.onTime);
        ReadBytes(in, mAnimation.onRandom);
        ReadBytes(in, mAnimation.offTime);
        ReadBytes(in, mAnimation.offRandom);
        ReadFlag(in, kIsCube);
    }
    if (version > 10) {
        ReadFlag(in, kHasTwoNodes);
    }
    if (version > 11) {
        ReadBytes(in, mSpecularColour);
    }
    if (version > 12) {
        ReadFlag(in, 4);
        ReadFlag(in, 5);
    }
    if (version > 13) {
        ReadFlag(in, 13);
        ReadBytes<float>(in);
    }
    if (version > 14) {
        ReadBytes(in, mMotion.speed);
        ReadBytes(in, mMotion.axis);
        ReadFlag(in, 14);
        mMotion.names[0].ReadBin(in);
        mMotion.names[1].ReadBin(in);
        ReadBytes(in, mMotion.mode);
        ReadBytes(in, mMotion.amount);
    }
    if (version > 15) {
        ReadFlag(in, kForNode);
        // Version 16 has one byte for both flags. From version 17 on, the next byte overrides the
        // copy; before 16, kLightsGeometry keeps its default, which is on.
        mFlags[kLightsGeometry] = mFlags[kForNode];
    }
    if (version > 16) {
        ReadFlag(in, kLightsGeometry);
    }
}
