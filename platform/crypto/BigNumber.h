#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

struct bignum_st;

namespace crypto {

// A whole number of any length, wiped when it goes.
class BigNumber {
public:
    BigNumber(std::uint64_t value = 0);
    explicit BigNumber(std::span<const std::byte> bytes); // the highest first
    BigNumber(const BigNumber& other);
    BigNumber& operator=(BigNumber other);
    ~BigNumber();
    static BigNumber PowerOfTwo(int exponent);

    bool Write(std::span<std::byte> bytes) const; // zeros in front; false when it is longer

    friend BigNumber operator+(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator-(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator*(const BigNumber& a, const BigNumber& b);
    friend BigNumber operator%(const BigNumber& a, const BigNumber& b);
    friend std::strong_ordering operator<=>(const BigNumber& a, const BigNumber& b);
    friend bool operator==(const BigNumber& a, const BigNumber& b) { return (a <=> b) == 0; }

    // `this` to the power, of an odd modulus; 0 when the modulus is no such number.
    BigNumber Power(const BigNumber& exponent, const BigNumber& modulus) const;
    BigNumber Inverse(const BigNumber& modulus) const; // 0 when there is none
    bool IsPrime() const;

private:
    struct Free {
        void operator()(bignum_st* number) const;
    };
    std::unique_ptr<bignum_st, Free> mNumber;
};

} // namespace crypto
