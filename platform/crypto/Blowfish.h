#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

struct bf_key_st;

namespace crypto {

// Encrypts blocks of two words. The caller chooses their byte order.
class Blowfish {
public:
    explicit Blowfish(std::span<const std::byte> key); // 1 to 72 bytes
    ~Blowfish();

    void Encrypt(std::uint32_t (&words)[2]) const;
    void Decrypt(std::uint32_t (&words)[2]) const;

private:
    std::unique_ptr<bf_key_st> mKey;
};

} // namespace crypto
