/*
 * Reads the texture properties of an image file in stored order, with the version deciding which
 * fields are present. Fields that a version lacks are skipped and keep the values they had, so the
 * order and the version limits must match the file exactly.
 */
#include "common/code/core/BFBProperties.h"

#include "common/code/core/BFBinaryStream.h"

#include <span>

void BFBProperties::ReadBin(std::istream& in, std::uint32_t version)
{
    if (version >= 6) {
        const std::uint32_t entryCount = ReadCount(in, 8); // an entry has at least two counts
        // The blob, including its length, is stored only if there are entries.
        if (entryCount > 0) {
            mBlob.resize(ReadCount(in, 1));
            in.read(reinterpret_cast<char*>(mBlob.data()), std::streamsize(mBlob.size()));
        }
        mEntries.resize(entryCount);
        for (Entry& entry : mEntries) {
            entry.mName.ReadBin(in);
            entry.mItems.resize(ReadCount(in, 16));
            in.read(reinterpret_cast<char*>(entry.mItems.data()), std::streamsize(16 * entry.mItems.size()));
        }
    }
    // Older files have fewer flags: five before version 4 and seven before version 8.
    const std::size_t flagCount = version >= 8 ? 8 : version >= 4 ? 7 : 5;
    for (std::uint8_t& flag : std::span(mFlags).first(flagCount)) {
        ReadBytes(in, flag);
    }
    ReadBytes(in, mAnimationMode);
    if (version >= 5) {
        ReadBytes(in, mSourceBlend);
        ReadBytes(in, mDestBlend);
    }
    ReadBytes(in, mAlphaFunction);
    ReadBytes(in, mAlphaReference);
    ReadBytes(in, mFramePeriod);
    ReadBytes(in, mOther);
    mFrames.resize(ReadCount(in, 4));
    for (BFString& name : mFrames) {
        name.ReadBin(in);
    }
    ReadBytes(in, mMipLevelCount);
    ReadBytes(in, mDetail);
    if (version >= 3) {
        // One byte tells whether the text follows; the number comes either way.
        if (ReadBytes<std::uint8_t>(in) != 0) {
            mText.ReadBin(in);
        }
        ReadBytes(in, mNumber);
    }
}
