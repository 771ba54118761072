/*
 * Wraps a hash context in a small state machine: data goes in until Final stores the digest, which
 * can then be read as bytes or text until Reset starts over. The flag mIsFinalized decides which
 * calls succeed.
 */
#include "common/code/onlineservice/crypto/JVDigest.h"

#include <algorithm>

JVDigest::~JVDigest()
{
    crypto::Wipe(mDigest);
}

void JVDigest::Reset()
{
    mContext.Reset();
    mDigest.fill(std::byte(0));
    mIsFinalized = false;
}

bool JVDigest::UpdateFromFile(std::FILE* stream)
{
    // Reads from the stream's current position until fread returns nothing, and leaves closing it
    // to the caller.
    std::array<std::byte, 1024> chunk;
    while (const std::size_t read = std::fread(chunk.data(), 1, chunk.size(), stream)) {
        Update(std::span(chunk).first(read));
    }
    return true;
}

bool JVDigest::Update(std::span<const std::byte> data)
{
    if (!mIsFinalized) {
        mContext.Update(data);
    }
    return !mIsFinalized;
}

bool JVDigest::Final()
{
    if (mIsFinalized) {
        return false;
    }
    // MD5 fills only 16 of the 20 bytes.
    mContext.Final(std::span(mDigest).first(DigestSize()));
    mIsFinalized = true;
    return true;
}

bool JVDigest::GetDigest(std::span<std::byte> out) const
{
    if (mIsFinalized) {
        std::copy_n(mDigest.begin(), DigestSize(), out.begin());
    }
    return mIsFinalized;
}

bool JVDigest::GetHexDigest(std::string& text) const
{
    static constexpr char kDigits[] = "0123456789abcdef";
    if (!mIsFinalized) {
        return false;
    }
    // Cleared only now, so a refused call keeps the caller's text.
    text.clear();
    for (const std::byte byte : std::span(mDigest).first(DigestSize())) {
        text += kDigits[int(byte) >> 4];
        text += kDigits[int(byte) & 15];
    }
    return true;
}
