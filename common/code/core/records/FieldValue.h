#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLTag.h"
#include "common/code/core/BFXMLVector.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <ranges>
#include <string>
#include <type_traits>

inline BFString PrintDecimals(float value, int digits)
{
    return BFString::FormatFloat(value, 0, digits);
}

// The names of an enumeration's values in files, in its order. Defined next to the enumeration:
//     enum class GripType : std::uint32_t { ForeGrip, Pump, Unknown };
//     template <> inline constexpr Vocabulary kVocabulary<GripType> = {{"foregrip", "pump"}, 2};
struct Vocabulary {
    static constexpr int kKeep = -1;

    int Find(std::string_view name, int old) const;
    int Check(std::uint32_t number, int old) const; // validates a number from a binary stream
    const char* GetName(std::uint32_t value) const;

    std::array<const char*, 16> names;
    int unknown = kKeep; // the value of any other name; kKeep leaves the old value
    bool exact = false;  // case-sensitive
};
template <class Enum> inline constexpr Vocabulary kVocabulary = {};

// The default text and binary forms of a value, chosen by its type.
struct ByType {
    template <class T> static void Parse(const BFString& text, T& value)
    {
        if constexpr (std::is_same_v<T, BFString>) {
            value = text;
        } else if constexpr (std::is_same_v<T, BFVector3>) {
            value = BFTextToVector(text);
        } else if constexpr (std::is_same_v<T, bool>) {
            value = text == "1";
        } else if constexpr (std::is_enum_v<T>) {
            static_assert(kVocabulary<T>.names[0] != nullptr);
            value = T(kVocabulary<T>.Find(text, int(value)));
        } else if constexpr (std::is_floating_point_v<T>) {
            value = ParseFloat(text);
        } else {
            static_assert(std::is_integral_v<T>);
            value = T(ParseInt(text));
        }
    }

    template <class T> static BFString Print(const T& value)
    {
        if constexpr (std::is_same_v<T, BFString>) {
            return value;
        } else if constexpr (std::is_same_v<T, BFVector3>) {
            BFString text;
            BFVectorToText(value, text);
            return text;
        } else if constexpr (std::is_enum_v<T>) {
            return kVocabulary<T>.GetName(std::uint32_t(value));
        } else if constexpr (std::is_floating_point_v<T>) {
            return PrintFloat(value);
        } else {
            return std::to_string(value); // "1" and "0" for bool
        }
    }

    template <class T> static void ReadBin(std::istream& in, T& value)
    {
        if constexpr (requires { value.ReadBin(in); }) { // texts and records
            value.ReadBin(in);
        } else if constexpr (std::ranges::range<T>) { // fixed-size arrays
            for (auto& item : value) {
                ReadBin(in, item);
            }
        } else if constexpr (std::is_class_v<T>) { // vectors and rotations hold nothing but floats
            std::array<float, sizeof(T) / sizeof(float)> floats;
            for (float& component : floats) {
                ReadBin(in, component);
            }
            value = std::bit_cast<T>(floats);
        } else if constexpr (std::is_same_v<T, bool>) {
            value = ReadBytes<std::uint8_t>(in) != 0;
        } else if constexpr (std::is_enum_v<T>) {
            value = T(kVocabulary<T>.Check(ReadBytes<std::underlying_type_t<T>>(in), int(value)));
        } else {
            static_assert(std::is_arithmetic_v<T>);
            ReadBytes(in, value);
            if (!std::isfinite(double(value))) { // never valid, and would spread to every result
                value = 0;
                in.setstate(std::ios::failbit);
            }
        }
    }

    template <class T> static void WriteBin(std::ostream& out, const T& value)
    {
        if constexpr (requires { value.WriteBin(out); }) {
            value.WriteBin(out);
        } else if constexpr (std::ranges::range<T>) {
            for (const auto& item : value) {
                WriteBin(out, item);
            }
        } else if constexpr (std::is_same_v<T, bool>) {
            WriteBytes(out, std::uint8_t(value));
        } else {
            WriteBytes(out, value);
        }
    }
};
