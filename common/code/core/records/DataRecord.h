#pragma once

#include "common/code/core/records/FieldTable.h"

#include <initializer_list>

// Our data files are described by tables with one row per field. A record with a form reads and writes
// itself, both as an XML element and in a binary stream:
//
//     struct SensorData : DataRecord<SensorData> {
//         static const Form<SensorData> kForm;
//         float mRange = 10;
//         SensorKind mKind = {}; // an enumeration with a Vocabulary
//         BFString mModel;
//         ExplosionData mExplosion; // another record
//     };
//     constinit const Form<SensorData> SensorData::kForm = {
//         .fields{
//             {"range", Into<&SensorData::mRange>},
//             {"kind", Into<&SensorData::mKind>},
//             {"model", Into<&SensorData::mModel, FilePath>}, // not the type's default: see FieldWays.h
//         },
//         .elements{{"ExplosionData", Into<&SensorData::mExplosion>}},
//     };
//
// A new kind of file is a BFDataFile with a form for its root element; HandHeldItemFile is a simple example.

// How to report names that no row has. Without a text, they are ignored.
struct UnknownNames {
    void Report(const char* text, const BFString& name) const;

    const char* method = "";
    const char* field = nullptr;
    const char* element = nullptr;
};

template <class Owner> struct Form {
    std::initializer_list<Field<Owner>> fields = {};
    std::initializer_list<Element<Owner>> elements = {};
    std::initializer_list<BinaryField<Owner>> binary = {}; // if a stream has other fields or another order
    std::initializer_list<const char*> ignored = {};       // attributes of older versions
    UnknownNames unknown = {};
    bool anyCase = false; // ignores the case of attribute names

    void ParseXML(Owner& owner, const BFXMLTag& tag) const;
    void WriteXML(const Owner& owner, BFXMLTag& tag) const;
    void ReadBin(Owner& owner, std::istream& in) const;
    void WriteBin(const Owner& owner, std::ostream& out) const;

    bool ParseField(Owner& owner, const BFString& name, const BFString& text) const; // false when unknown
    bool ParseElement(Owner& owner, const BFXMLTag& tag) const;
    void WriteFields(const Owner& owner, BFXMLTag& tag) const;
    template <class Act> void ForEachBinary(Act act) const;
};

template <class Self> struct DataRecord {
    void ParseXML(const BFXMLTag& tag) { Self::kForm.ParseXML(static_cast<Self&>(*this), tag); }
    void WriteXML(BFXMLTag& tag) const { Self::kForm.WriteXML(static_cast<const Self&>(*this), tag); }
    void ReadBin(std::istream& in) { Self::kForm.ReadBin(static_cast<Self&>(*this), in); }
    void WriteBin(std::ostream& out) const { Self::kForm.WriteBin(static_cast<const Self&>(*this), out); }
};

template <class Owner>
bool Form<Owner>::ParseField(Owner& owner, const BFString& name, const BFString& text) const
{
    for (const Field<Owner>& field : fields) {
        if (name == field.name || (anyCase && EqualsAnyCase(name, field.name))) {
            field.read(owner, text);
            return true;
        }
    }
    return std::ranges::any_of(ignored, [&](const char* old) { return name == old; });
}

template <class Owner> bool Form<Owner>::ParseElement(Owner& owner, const BFXMLTag& tag) const
{
    const auto element = std::ranges::find(elements, tag.GetName().View(), &Element<Owner>::name);
    if (element == elements.end()) {
        return false;
    }
    element->read(owner, tag);
    return true;
}

template <class Owner> void Form<Owner>::ParseXML(Owner& owner, const BFXMLTag& tag) const
{
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        if (!ParseField(owner, attribute.mName, attribute.mValue)) {
            unknown.Report(unknown.field, attribute.mName);
        }
    }
    for (const BFXMLTag& child : tag.Children()) {
        if (!ParseElement(owner, child)) {
            unknown.Report(unknown.element, child.GetName());
        }
    }
}

template <class Owner> void Form<Owner>::WriteFields(const Owner& owner, BFXMLTag& tag) const
{
    for (const Field<Owner>& field : fields) {
        const BFString text = field.write(owner);
        if (field.when.Allows(owner, text)) {
            tag.AddAttribute(field.name, text);
        }
    }
}

template <class Owner> void Form<Owner>::WriteXML(const Owner& owner, BFXMLTag& tag) const
{
    WriteFields(owner, tag);
    for (const Element<Owner>& element : elements) {
        element.write(owner, element, tag);
    }
}

template <class Owner> template <class Act> void Form<Owner>::ForEachBinary(Act act) const
{
    if (binary.size() > 0) {
        std::ranges::for_each(binary, act);
    } else {
        std::ranges::for_each(fields, act);
        std::ranges::for_each(elements, act);
    }
}

template <class Owner> void Form<Owner>::ReadBin(Owner& owner, std::istream& in) const
{
    ForEachBinary([&](const BinaryField<Owner>& row) { row.readBin(owner, in); });
}

template <class Owner> void Form<Owner>::WriteBin(const Owner& owner, std::ostream& out) const
{
    ForEachBinary([&](const BinaryField<Owner>& row) { row.writeBin(owner, out); });
}
