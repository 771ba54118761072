#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <typeinfo>

// A type as the logs name it: "class BFVector3", "bool", "class BFString *".
std::string BFTypeText(const std::type_info& type);

// The size that logs and growth rules count for a type. They were set for 4-byte pointers and hold for ours,
// so a type with pointers in it states its size with a specialisation.
template <class T>
inline constexpr std::uint32_t kBFElementSize = std::is_pointer_v<T> ? 4 : std::uint32_t(sizeof(T));
