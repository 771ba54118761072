#include "platform/crypto/BigNumber.h"

#include <openssl/bn.h>
#include <utility>

namespace crypto {

namespace {

struct FreeContext {
    void operator()(BN_CTX* context) const { BN_CTX_free(context); }
};

BN_CTX* GetContext()
{
    thread_local const std::unique_ptr<BN_CTX, FreeContext> context(BN_CTX_new());
    return context.get();
}

} // namespace

void BigNumber::Free::operator()(bignum_st* number) const
{
    BN_clear_free(number);
}

BigNumber::BigNumber(std::uint64_t value) : mNumber(BN_new())
{
    BN_set_word(mNumber.get(), value);
}

BigNumber::BigNumber(std::span<const std::byte> bytes)
    : mNumber(BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), nullptr))
{
}

BigNumber::BigNumber(const BigNumber& other) : mNumber(BN_dup(other.mNumber.get())) {}

BigNumber& BigNumber::operator=(BigNumber other)
{
    std::swap(mNumber, other.mNumber);
    return *this;
}

BigNumber::~BigNumber() = default;

BigNumber BigNumber::PowerOfTwo(int exponent)
{
    BigNumber result;
    BN_set_bit(result.mNumber.get(), exponent);
    return result;
}

bool BigNumber::Write(std::span<std::byte> bytes) const
{
    return BN_bn2binpad(mNumber.get(), reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size())) >=
           0;
}

BigNumber operator+(const BigNumber& a, const BigNumber& b)
{
    BigNumber result;
    BN_add(result.mNumber.get(), a.mNumber.get(), b.mNumber.get());
    return result;
}

BigNumber operator-(const BigNumber& a, const BigNumber& b)
{
    BigNumber result;
    BN_sub(result.mNumber.get(), a.mNumber.get(), b.mNumber.get());
    return result;
}

BigNumber operator*(const BigNumber& a, const BigNumber& b)
{
    BigNumber result;
    BN_mul(result.mNumber.get(), a.mNumber.get(), b.mNumber.get(), GetContext());
    return result;
}

BigNumber operator%(const BigNumber& a, const BigNumber& b)
{
    BigNumber result;
    BN_nnmod(result.mNumber.get(), a.mNumber.get(), b.mNumber.get(), GetContext());
    return result;
}

std::strong_ordering operator<=>(const BigNumber& a, const BigNumber& b)
{
    return BN_cmp(a.mNumber.get(), b.mNumber.get()) <=> 0;
}

BigNumber BigNumber::Power(const BigNumber& exponent, const BigNumber& modulus) const
{
    BigNumber result;
    const bool isDone = BN_is_odd(modulus.mNumber.get()) &&
                        BN_mod_exp_mont_consttime(result.mNumber.get(), mNumber.get(), exponent.mNumber.get(),
                                                  modulus.mNumber.get(), GetContext(), nullptr) == 1;
    return isDone ? result : BigNumber();
}

BigNumber BigNumber::Inverse(const BigNumber& modulus) const
{
    BigNumber result;
    const bool isDone =
        BN_mod_inverse(result.mNumber.get(), mNumber.get(), modulus.mNumber.get(), GetContext()) != nullptr;
    return isDone ? result : BigNumber();
}

bool BigNumber::IsPrime() const
{
    return BN_check_prime(mNumber.get(), GetContext(), nullptr) == 1;
}

} // namespace crypto
