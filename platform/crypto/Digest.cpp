#include "platform/crypto/Digest.h"

#include <cassert>
#include <cstdlib>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace crypto {

void Digest::Free::operator()(evp_md_ctx_st* context) const
{
    EVP_MD_CTX_free(context);
}

Digest::Digest(Kind kind) : mContext(EVP_MD_CTX_new()), mKind(kind)
{
    Reset();
}

Digest::~Digest() = default;

void Digest::Reset()
{
    EVP_DigestInit_ex(mContext.get(), mKind == Md5 ? EVP_md5() : EVP_sha1(), nullptr);
}

void Digest::Update(std::span<const std::byte> bytes)
{
    EVP_DigestUpdate(mContext.get(), bytes.data(), bytes.size());
}

void Digest::Final(std::span<std::byte> digest)
{
    assert(digest.size() == GetSize());
    EVP_DigestFinal_ex(mContext.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
}

void FillRandom(std::span<std::byte> bytes)
{
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size())) != 1) {
        std::abort(); // ending the game is better than using predictable keys
    }
}

void Wipe(std::span<std::byte> bytes)
{
    OPENSSL_cleanse(bytes.data(), bytes.size());
}

} // namespace crypto
