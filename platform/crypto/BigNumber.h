#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

struct bignum_st;

namespace crypto {

// An integer of any length, wiped from memory on destruction.
class BigNumber {
public:
    BigNumber(std::uint64_t value = 0);
    explicit BigNumber(std::span<const std::byte> bytes); // big-endian
    BigNumber(const BigNumber& other);
    BigNumber& operator=(BigNumber other);
    ~BigNumber();
    static BigNumber PowerOfTwo(int exponent);

    bool Write(std::span<std::byte> bytes) const; // big-endian, padded with zeros; false when it doesn't fit

    friend BigNumber operator+(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator-(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator*(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator%(const BigNumber& a, const BigNumber& b);
    friend std::strong_ordering operator<=>(const BigNumber& a, const BigNumber& b);
    friend bool operator==(const BigNumber& a, const BigNumber& b) { return (a <=> b) == 0; }

    // Modular exponentiation. 0 unless the modulus is odd.
    BigNumber Power(const BigNumber& exponent, const BigNumber& modulus) const;
    BigNumber Inverse(const BigNumber& modulus) const; // 0 when there is no inverse
    bool IsPrime() const;

private:
    struct Free {
        void operator()(bignum_st* number) const;
    };
    std::unique_ptr<bignum_st, Free> mNumber;
};

} // namespace crypto
