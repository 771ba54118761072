#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <typeinfo>

// The name of a type in the logs: "class BFVector3", "bool", "class BFString *".
std::string BFTypeText(const std::type_info& type);

// The size of a type for logs and growth rules. These rules were tuned for 4-byte pointers, so a type that
// contains pointers specialises this with its 32-bit size.
template <class T>
inline constexpr std::uint32_t kBFElementSize = std::is_pointer_v<T> ? 4 : std::uint32_t(sizeof(T));
