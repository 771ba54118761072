#pragma once

#include "common/code/core/BFNetStream.h"

#include <optional>
#include <string>

// Reads the binary form of an object, which the sender has written as one block with WriteString. Returns
// nothing if there is no block or a larger one.
inline std::optional<std::string> ReadObjectBlock(BFNetStream& stream, std::size_t largest)
{
    std::string bytes(largest, '\0');
    std::uint16_t length = 0;
    if (!stream.ReadBytes({reinterpret_cast<std::uint8_t*>(bytes.data()), bytes.size()}, length)) {
        return std::nullopt;
    }
    bytes.resize(length);
    return bytes;
}
