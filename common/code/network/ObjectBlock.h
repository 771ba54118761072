#pragma once

#include "common/code/core/BFNetStream.h"

#include <optional>
#include <string>

// The binary form of an object on its way is one block of a network stream, which WriteString makes. Nothing
// when there is none, or a larger one.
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
