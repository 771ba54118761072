// Reading and writing of motions.
#include "common/code/animation/Motion.h"

#include "common/code/animation/FixedPoint.h"

#include <algorithm>

namespace {

constexpr float kFloatDisplacements = 2.2f, kFloatTranslations = 2.3f, kFloatRotations = 2.4f;

BFQuaternion ReadRotation(std::istream& in, float version)
{
    return version >= kFloatRotations ? ReadBytes<BFQuaternion>(in) : ReadFixedRotation(in);
}

BFVector3 ReadPlace(std::istream& in, bool isFloat)
{
    return isFloat ? ReadBytes<BFVector3>(in) : ToVector(ReadBytes<FixedVector>(in));
}

struct KeyHeader {
    Motion::Key key;
    std::uint8_t channelCount = 0;
    std::uint32_t mask = 0; // channels that this key stores
};

KeyHeader ReadKeyHeader(std::istream& in)
{
    KeyHeader header;
    ReadBytes(in, header.key.start);
    ReadBytes(in, header.channelCount);
    ReadBytes(in, header.key.length);
    ReadBytes(in, header.mask);
    return header;
}

} // namespace

bool Motion::ReadBin(std::istream& in, float version)
{
    constexpr std::size_t kSmallestKey = 9;
    mName.ReadBin(in);
    ReadBytes(in, mFrameCount);
    ReadBytes(in, mId);
    const auto keyCount = ReadBytes<std::uint16_t>(in);
    mChannelWeights.resize(ReadBytes<std::uint8_t>(in));
    ReadItems(in, std::span(mChannelWeights));
    if (!in || mFrameCount == 0 || keyCount == 0 || mChannelWeights.empty() ||
        mChannelWeights.size() > kMostChannels || CountBytesLeft(in) / kSmallestKey < keyCount) {
        return false;
    }
    mKeys.resize(keyCount);
    if (!ReadKeys(in, version)) {
        return false;
    }
    ReadRest(in, version);
    return bool(in);
}

// A channel that a key omits keeps its value from the key before, or is constant.
bool Motion::ReadKeys(std::istream& in, float version)
{
    const std::size_t channels = GetChannelCount();
    ReadBytes<std::uint32_t>(in); // number of rotations in all keys
    const auto constants = ReadBytes<std::uint32_t>(in);
    ReadBytes<std::uint32_t>(in); // number of constants
    mRotations.resize(mKeys.size() * channels);
    mTranslations.resize(GetKind() == kTranslation ? mRotations.size() : 0);
    std::uint32_t end = 0;
    for (std::size_t i = 0; i < mKeys.size(); ++i) {
        const KeyHeader header = ReadKeyHeader(in);
        if (!in || header.channelCount != channels || header.key.start != end || header.key.length == 0) {
            return false;
        }
        mKeys[i] = header.key;
        end += header.key.length;
        for (std::size_t c = 0; c < channels; ++c) {
            const std::size_t item = i * channels + c;
            const bool isThere = header.mask >> c & 1;
            if (isThere || i > 0) {
                mRotations[item] = isThere ? ReadRotation(in, version) : mRotations[item - channels];
            }
            if (!mTranslations.empty() && (isThere || i > 0)) {
                mTranslations[item] =
                    isThere ? ReadPlace(in, version >= kFloatTranslations) : mTranslations[item - channels];
            }
        }
    }
    const auto readConstants = [&](auto& items, auto read) {
        for (std::size_t c = 0; c < channels && !items.empty(); ++c) {
            const auto value = constants >> c & 1 ? read() : items[c];
            for (std::size_t i = 0; i < mKeys.size() && constants >> c & 1; ++i) {
                items[i * channels + c] = value;
            }
        }
    };
    readConstants(mRotations, [&] { return ReadRotation(in, version); });
    readConstants(mTranslations, [&] { return ReadPlace(in, version >= kFloatTranslations); });
    return bool(in);
}

void Motion::WriteBin(std::ostream& out) const
{
    const std::size_t channels = GetChannelCount();
    std::uint32_t constants = 0, constantCount = 0;
    for (std::size_t c = 0; c < channels; ++c) {
        bool isConstant = true;
        for (std::size_t item = c; item < mRotations.size(); item += channels) {
            const BFQuaternion &first = mRotations[c], &other = mRotations[item];
            isConstant &=
                first.x == other.x && first.y == other.y && first.z == other.z && first.w == other.w;
            isConstant &= mTranslations.empty() || mTranslations[c] == mTranslations[item];
        }
        constants |= std::uint32_t(isConstant) << c;
        constantCount += isConstant;
    }
    mName.WriteBin(out);
    WriteBytes(out, mFrameCount);
    WriteBytes(out, mId);
    WriteBytes(out, std::uint16_t(mKeys.size()));
    WriteBytes(out, std::uint8_t(channels));
    for (const float weight : mChannelWeights) {
        WriteBytes(out, weight);
    }
    WriteBytes(out, std::uint32_t(mKeys.size() * (channels - constantCount)));
    WriteBytes(out, constants);
    WriteBytes(out, constantCount);
    const std::uint32_t all = channels == kMostChannels ? ~0u : (1u << channels) - 1;
    const auto write = [&](std::size_t key, std::uint32_t mask) {
        for (std::size_t c = 0; c < channels; ++c) {
            if (mask >> c & 1) {
                WriteBytes(out, mRotations[key * channels + c]);
                if (!mTranslations.empty()) {
                    WriteBytes(out, mTranslations[key * channels + c]);
                }
            }
        }
    };
    for (std::size_t i = 0; i < mKeys.size(); ++i) {
        WriteBytes(out, mKeys[i].start);
        WriteBytes(out, std::uint8_t(channels));
        WriteBytes(out, mKeys[i].length);
        WriteBytes(out, all & ~constants);
        write(i, all & ~constants);
    }
    for (std::size_t c = 0; c < channels; ++c) {
        if (constants >> c & 1) {
            WriteBytes(out, mRotations[c]);
        }
    }
    for (std::size_t c = 0; c < channels && !mTranslations.empty(); ++c) {
        if (constants >> c & 1) {
            WriteBytes(out, mTranslations[c]);
        }
    }
    WriteRest(out);
}

void RotationMotion::ReadRest(std::istream& in, float)
{
    ReadBytes(in, mBaseTranslation);
}

void RotationMotion::WriteRest(std::ostream& out) const
{
    WriteBytes(out, mBaseTranslation);
}

void DisplacementMotion::ReadRest(std::istream& in, float version)
{
    ReadBytes(in, mBaseTranslation);
    std::vector<BFVector3> displacements(mKeys.size() - 1);
    for (BFVector3& displacement : displacements) {
        displacement = ReadPlace(in, version >= kFloatDisplacements);
    }
    SetKeyDisplacements(std::move(displacements));
}

void DisplacementMotion::WriteRest(std::ostream& out) const
{
    WriteBytes(out, mBaseTranslation);
    for (const BFVector3& displacement : mKeyDisplacements) {
        WriteBytes(out, displacement);
    }
}
