#pragma once

#include "common/code/core/BFBinaryStream.h"

// Reads or writes the fields of a record: whoever lists them in their order serves both.
class BFRecordStream {
public:
    explicit BFRecordStream(std::istream& in) : mIn(&in) {}
    explicit BFRecordStream(std::ostream& out) : mOut(&out) {}

    template <class... T> void operator()(T&... fields) { (Transfer(fields), ...); }

private:
    template <class T> void Transfer(T& field)
    {
        if constexpr (requires(std::istream & in) { field.ReadBin(in); }) {
            mIn ? field.ReadBin(*mIn) : field.WriteBin(*mOut);
        } else if constexpr (std::is_same_v<T, bool>) { // any byte but 0 is true
            mIn ? void(field = ReadBytes<std::uint8_t>(*mIn)) : WriteBytes(*mOut, field);
        } else {
            mIn ? ReadBytes(*mIn, field) : WriteBytes(*mOut, field);
        }
    }

    std::istream* mIn = nullptr;
    std::ostream* mOut = nullptr;
};
