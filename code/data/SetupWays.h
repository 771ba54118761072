#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFVector4.h"
#include "common/code/core/records/FieldWays.h"

// Text and binary forms for fields that only missions have.

// Calls act for each part that ends in ';'.
template <class Act> void ForEachPart(std::string_view text, Act act)
{
    for (std::size_t end; (end = text.find(';')) != text.npos; text.remove_prefix(end + 1)) {
        act(text.substr(0, end));
    }
}

// "x;y;z;w;", where kMissingW replaces a missing w. A zero quaternion becomes the identity.
template <int kMissingW> struct Rotation : ByType {
    static void Parse(const BFString& text, BFQuaternion& value)
    {
        std::array<float, 4> parts = {0, 0, 0, kMissingW};
        std::size_t count = 0;
        ForEachPart(text, [&](std::string_view part) {
            if (count < parts.size()) {
                parts[count++] = ParseFloat(part);
            }
        });
        Set(value, std::bit_cast<BFQuaternion>(parts));
    }
    static BFString Print(const BFQuaternion& q)
    {
        BFString text;
        for (const float part : {q.x, q.y, q.z, q.w}) {
            text += PrintDecimals(part, 2) + ";";
        }
        return text;
    }
    static void ReadBin(std::istream& in, BFQuaternion& value)
    {
        BFQuaternion read;
        ByType::ReadBin(in, read);
        Set(value, read);
    }

private:
    static void Set(BFQuaternion& value, const BFQuaternion& q) { value = q.Dot(q) > 0 ? q : BFQuaternion(); }
};

struct OnFloor : ByType { // 2D position; XML has a third number
    static void Parse(const BFString& text, BFVector2& value) { value = BFTextToVector(text).XY(); }
    static BFString Print(const BFVector2& value) { return ByType::Print(BFVector3{value.x, value.y, 0}); }
};

// A list in an element of its own. Its items may have any name, and are written as kItemName.
template <const auto& kItemName, class Count> struct ListOf : Counted<Count> {
    template <class List> static void ParseXML(const BFXMLTag& tag, List& list)
    {
        for (const BFXMLTag& item : tag.Children()) {
            Each<Count>::ParseXML(item, list);
        }
    }
    template <class List> static void WriteXML(BFXMLTag& tag, const List& list)
    {
        Each<Count>::WriteEach(tag, kItemName, list);
    }
};

struct FileName : FilePath { // read as a path, written without its folders
    static BFString Print(const BFString& value) { return value.GetFileName(); }
};

struct PackedColor : ByType { // one number, 0xAARRGGBB
    static void Parse(const BFString& text, BFVector4& color)
    {
        const auto packed = std::uint32_t(ParseInt(text));
        const auto channel = [&](int shift) { return float(packed >> shift & 0xFF) * 0.003921569f; };
        color = {channel(16), channel(8), channel(0), channel(24)};
    }
    static BFString Print(const BFVector4& color)
    {
        const auto byte = [](float channel) {
            return std::uint32_t(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
        };
        return ByType::Print(byte(color.w) << 24 | byte(color.x) << 16 | byte(color.y) << 8 | byte(color.z));
    }
};

// For binary rows: a text that is only present if its string table id is -1.
template <auto kId, auto kText, class As = ByType> struct TextWithoutId {
    template <class Owner> static void ReadBin(Owner& owner, std::istream& in)
    {
        if (owner.*kId == -1) {
            As::ReadBin(in, owner.*kText);
        }
    }
    template <class Owner> static void WriteBin(const Owner& owner, std::ostream& out)
    {
        if (owner.*kId == -1) {
            As::WriteBin(out, owner.*kText);
        }
    }
};
template <auto kId, auto kText, class As = ByType>
inline constexpr TextWithoutId<kId, kText, As> kTextWithoutId{};
