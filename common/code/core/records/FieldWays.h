#pragma once

#include "common/code/core/records/FieldValue.h"

#include <algorithm>
#include <limits>
#include <utility>

// Text and binary forms other than a type's default, for the rows of field tables. A file can define more:
// derive from ByType and replace what differs.

template <int kDigits> struct Decimals : ByType {
    static BFString Print(float value) { return PrintDecimals(value, kDigits); }
};

struct LowerCase : ByType {
    static void Parse(const BFString& text, BFString& value);
};

struct FilePath : ByType { // normalised by MakeFilePath
    static void Parse(const BFString& text, BFString& value);
};

struct InByte : ByType { // one byte in binary streams
    template <class T> static void ReadBin(std::istream& in, T& value)
    {
        value = ReadBytes<std::uint8_t>(in);
    }
    template <class T> static void WriteBin(std::ostream& out, const T& value)
    {
        WriteBytes(out, std::uint8_t(value));
    }
};

// An element with an attribute for each bit, 1 or 0. A bit without an attribute keeps its value.
struct FlagName {
    const char* name;
    std::uint32_t bit;
};
template <const auto& kFlagNames> struct Flags : ByType {
    template <class T> static void ParseXML(const BFXMLTag& tag, T& flags)
    {
        BFString text;
        for (const auto& [name, bit] : kFlagNames) {
            if (tag.GetAttribute(name, text)) {
                flags = T(ParseInt(text) != 0 ? flags | bit : flags & ~bit);
            }
        }
    }
    template <class T> static void WriteXML(BFXMLTag& tag, const T& flags)
    {
        for (const auto& [name, bit] : kFlagNames) {
            tag.AddAttributeInt(name, (flags & bit) != 0);
        }
    }
};

// A list preceded by its count in a binary stream. The count isn't trusted: the list grows as items arrive.
template <class Count> struct Counted : ByType {
    template <class List> static void ReadBin(std::istream& in, List& list)
    {
        list.SetSize(0);
        for (auto left = ReadBytes<Count>(in); left > 0 && in; --left) {
            typename List::value_type item{};
            ByType::ReadBin(in, item);
            list.Append(std::move(item));
        }
    }
    template <class List> static void WriteBin(std::ostream& out, const List& list)
    {
        const auto count = Count(std::min<std::uint32_t>(list.GetSize(), std::numeric_limits<Count>::max()));
        WriteBytes(out, count);
        for (std::uint32_t i = 0; i < count; ++i) {
            ByType::WriteBin(out, list[i]);
        }
    }
};

// Keeps the old list if the one in the stream is empty.
template <class Count> struct CountedUnlessNone : Counted<Count> {
    template <class List> static void ReadBin(std::istream& in, List& list)
    {
        List read = list;
        Counted<Count>::ReadBin(in, read);
        if (!read.IsEmpty()) {
            list = std::move(read);
        }
    }
};

// Records, and forms with a ParseXML of their own, read the whole element; other values only its text.
template <class As, class T> void ParseElement(const BFXMLTag& tag, T& value)
{
    if constexpr (requires { As::ParseXML(tag, value); }) {
        As::ParseXML(tag, value);
    } else if constexpr (requires { value.ParseXML(tag); }) {
        value.ParseXML(tag);
    } else {
        As::Parse(tag.GetValue(), value);
    }
}
template <class As, class T> void WriteElement(BFXMLTag& tag, const T& value)
{
    if constexpr (requires { As::WriteXML(tag, value); }) {
        As::WriteXML(tag, value);
    } else if constexpr (requires { value.WriteXML(tag); }) {
        value.WriteXML(tag);
    } else {
        tag.SetValue(As::Print(value));
    }
}

// A counted list that XML stores as one element per item, with the row's name.
template <class Count> struct Each : Counted<Count> {
    template <class List> static void ParseXML(const BFXMLTag& tag, List& list) // appends one item
    {
        typename List::value_type item{};
        ParseElement<ByType>(tag, item);
        list.Append(std::move(item));
    }
    template <class List> static void WriteEach(BFXMLTag& parent, const char* name, const List& list)
    {
        for (const auto& item : list) {
            WriteElement<ByType>(parent.AddChild(BFXMLTag::Create(name)), item);
        }
    }
};

// A record with a form other than its own.
template <const auto& kForm> struct ByForm {
    template <class T> static void ParseXML(const BFXMLTag& tag, T& value) { kForm.ParseXML(value, tag); }
    template <class T> static void WriteXML(BFXMLTag& tag, const T& value) { kForm.WriteXML(value, tag); }
    template <class T> static void ReadBin(std::istream& in, T& value) { kForm.ReadBin(value, in); }
    template <class T> static void WriteBin(std::ostream& out, const T& value) { kForm.WriteBin(value, out); }
};

// One item of an array.
template <std::size_t kIndex, class As = ByType> struct At {
    template <class T> static void Parse(const BFString& text, T& items) { As::Parse(text, items[kIndex]); }
    template <class T> static BFString Print(const T& items) { return As::Print(items[kIndex]); }
    template <class T> static void ParseXML(const BFXMLTag& tag, T& items)
    {
        ParseElement<As>(tag, items[kIndex]);
    }
    template <class T> static void WriteXML(BFXMLTag& tag, const T& items)
    {
        WriteElement<As>(tag, items[kIndex]);
    }
    template <class T> static void ReadBin(std::istream& in, T& items) { As::ReadBin(in, items[kIndex]); }
    template <class T> static void WriteBin(std::ostream& out, const T& items)
    {
        As::WriteBin(out, items[kIndex]);
    }
};
