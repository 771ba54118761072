#define OPENSSL_SUPPRESS_DEPRECATED // the newer functions only support big-endian words
#include "platform/crypto/Blowfish.h"

#include <openssl/blowfish.h>
#include <openssl/crypto.h>

namespace crypto {

Blowfish::Blowfish(std::span<const std::byte> key) : mKey(std::make_unique<bf_key_st>())
{
    BF_set_key(mKey.get(), int(key.size()), reinterpret_cast<const unsigned char*>(key.data()));
}

Blowfish::~Blowfish()
{
    OPENSSL_cleanse(mKey.get(), sizeof(*mKey));
}

void Blowfish::Encrypt(std::uint32_t (&words)[2]) const
{
    BF_encrypt(words, mKey.get());
}

void Blowfish::Decrypt(std::uint32_t (&words)[2]) const
{
    BF_decrypt(words, mKey.get());
}

} // namespace crypto
