#pragma once

#include "common/code/core/FiniteNumbers.h"

// Reads or writes fields, so that both directions share one list: exchange(mSpeed, mPlace, mName);
class BFBinaryExchange {
public:
    explicit BFBinaryExchange(std::istream& in) : mIn(&in) {}
    explicit BFBinaryExchange(std::ostream& out) : mOut(&out) {}
    bool IsReading() const { return mIn; }

    template <class... T> void operator()(T&... fields) { (Exchange(fields), ...); }
    template <class Stored, class T> void As(T& field) // stored in the stream as another type
    {
        auto value = Stored(field);
        Exchange(value);
        field = T(value);
    }
    // The number of items that follow. An item takes at least smallestItem bytes.
    std::uint32_t Count(std::size_t count, std::uint32_t smallestItem)
    {
        auto stored = std::uint32_t(count);
        if (mIn) {
            return ReadCount(*mIn, smallestItem);
        }
        Exchange(stored);
        return stored;
    }
    template <class T> void Fill(std::size_t count = 1, T value = {}) // fields that are no longer used
    {
        for (std::size_t i = 0; i < count; ++i) {
            T unused = value;
            Exchange(unused);
        }
    }

private:
    template <class T> void Exchange(T& field)
    {
        if constexpr (requires { field.ReadBin(*mIn); }) { // has its own binary form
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
