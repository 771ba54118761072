#pragma once

#include "common/code/core/FiniteNumbers.h"

// Reads or writes fields that are listed once for both ways: exchange(mSpeed, mPlace, mName);
class BFBinaryExchange {
public:
    explicit BFBinaryExchange(std::istream& in) : mIn(&in) {}
    explicit BFBinaryExchange(std::ostream& out) : mOut(&out) {}
    bool IsReading() const { return mIn; }

    template <class... T> void operator()(T&... fields) { (Exchange(fields), ...); }
    template <class Stored, class T> void As(T& field) // which takes another room in the stream
    {
        auto value = Stored(field);
        Exchange(value);
        field = T(value);
    }
    // Of items that follow; the smallest one has so many bytes.
    std::uint32_t Count(std::size_t count, std::uint32_t smallestItem)
    {
        auto stored = std::uint32_t(count);
        if (mIn) {
            return ReadCount(*mIn, smallestItem);
        }
        Exchange(stored);
        return stored;
    }
    template <class T> void Fill(std::size_t count = 1, T value = {}) // what nobody uses any more
    {
        for (std::size_t i = 0; i < count; ++i) {
            T unused = value;
            Exchange(unused);
        }
    }

private:
    template <class T> void Exchange(T& field)
    {
        if constexpr (requires { field.ReadBin(*mIn); }) { // its own way
            mIn ? field.ReadBin(*mIn) : field.WriteBin(*mOut);
        } else if constexpr (Numbers<T>) {
            mIn ? ReadFinite(*mIn, field) : WriteBytes(*mOut, field);
        } else {
            static_assert(!std::is_pointer_v<T>);
            mIn ? ReadBytes(*mIn, field) : WriteBytes(*mOut, field);
        }
    }
    void Exchange(bool& field) { As<std::uint8_t>(field); }

    std::istream* mIn = nullptr;
    std::ostream* mOut = nullptr;
};
