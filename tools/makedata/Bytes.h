#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFString.h"

#include <sstream>
#include <vector>

// Builds the contents of binary files from the inside out.

inline void AddBytes(std::ostream& out, const BFString& text) // prefixed with its length
{
    text.WriteBin(out);
}
inline void AddBytes(std::ostream& out, const std::string& bytes) // already encoded
{
    out << bytes;
}
inline void AddBytes(std::ostream& out, const std::vector<std::string>& pieces)
{
    for (const std::string& piece : pieces) {
        out << piece;
    }
}
template <class T> void AddBytes(std::ostream& out, const std::vector<T>& items)
{
    out.write(reinterpret_cast<const char*>(items.data()), std::streamsize(items.size() * sizeof(T)));
}
template <class T> void AddBytes(std::ostream& out, const T& number)
{
    WriteBytes(out, number);
}

template <class... T> std::string Bytes(const T&... items)
{
    std::ostringstream out;
    (AddBytes(out, items), ...);
    return std::move(out).str();
}

template <class T> std::string CountedBytes(const std::vector<T>& items)
{
    return Bytes(std::uint32_t(items.size()), items);
}

// A chunk of a map or model file.
inline std::string Chunk(std::uint32_t type, std::uint32_t version, const BFString& name,
                         const std::string& body)
{
    return Bytes(std::uint32_t(body.size()), type, BFString("Version"), version, name, body);
}
