#pragma once

#include "common/code/core/records/FieldWays.h"

// The rows of the tables that describe our data files. DataRecord.h shows how to use them.

// Which member a row reads and writes, and how.
template <auto kMember, class As> struct IntoMember {};
template <auto kMember, class As = ByType> inline constexpr IntoMember<kMember, As> Into{};

// An element whose fields are members of the same object.
template <const auto& kForm> struct WithinForm {};
template <const auto& kForm> inline constexpr WithinForm<kForm> Within{};

// Decides whether a row is written: always, unless its text is `unless`, or only if `test` returns true.
template <class Owner> struct When {
    using Test = bool (Owner::*)() const;

    constexpr When() = default;
    constexpr When(const char* unless) : mUnless(unless) {}
    constexpr When(Test test) : mTest(test) {}
    bool Allows(const Owner& owner, const BFString& text) const
    {
        return !(mUnless && text == mUnless) && (!mTest || (owner.*mTest)());
    }

private:
    const char* mUnless = nullptr;
    Test mTest = nullptr;
};

template <class Owner> struct BinaryField {
    template <auto kMember, class As>
    constexpr BinaryField(IntoMember<kMember, As>)
        : readBin([](Owner& owner, std::istream& in) { As::ReadBin(in, owner.*kMember); }),
          writeBin([](const Owner& owner, std::ostream& out) { As::WriteBin(out, owner.*kMember); })
    {
    }
    template <const auto& kForm>
    constexpr BinaryField(WithinForm<kForm>)
        : readBin([](Owner& owner, std::istream& in) { kForm.ReadBin(owner, in); }),
          writeBin([](const Owner& owner, std::ostream& out) { kForm.WriteBin(owner, out); })
    {
    }

    void (*readBin)(Owner&, std::istream&);
    void (*writeBin)(const Owner&, std::ostream&);
};

template <class Owner> struct Field : BinaryField<Owner> { // an attribute
    template <auto kMember, class As>
    constexpr Field(const char* rowName, IntoMember<kMember, As> into, When<Owner> rowWhen = {})
        : BinaryField<Owner>(into), name(rowName), when(rowWhen),
          read([](Owner& owner, const BFString& text) { As::Parse(text, owner.*kMember); }),
          write([](const Owner& owner) { return BFString(As::Print(owner.*kMember)); })
    {
    }

    const char* name;
    When<Owner> when;
    void (*read)(Owner&, const BFString&);
    BFString (*write)(const Owner&);
};

template <class Owner> struct Element : BinaryField<Owner> {
    template <auto kMember, class As>
    constexpr Element(const char* rowName, IntoMember<kMember, As> into, When<Owner> rowWhen = {})
        : BinaryField<Owner>(into), name(rowName), when(rowWhen),
          read([](Owner& owner, const BFXMLTag& tag) { ParseElement<As>(tag, owner.*kMember); }),
          write([](const Owner& owner, const Element& row, BFXMLTag& parent) {
              if constexpr (requires { As::WriteEach(parent, row.name, owner.*kMember); }) {
                  As::WriteEach(parent, row.name, owner.*kMember);
              } else {
                  BFXMLTagPtr tag = BFXMLTag::Create(row.name);
                  WriteElement<As>(*tag, owner.*kMember);
                  row.Add(owner, std::move(tag), parent);
              }
          })
    {
    }
    template <const auto& kForm>
    constexpr Element(const char* rowName, WithinForm<kForm> within, When<Owner> rowWhen = {})
        : BinaryField<Owner>(within), name(rowName), when(rowWhen),
          read([](Owner& owner, const BFXMLTag& tag) { kForm.ParseXML(owner, tag); }),
          write([](const Owner& owner, const Element& row, BFXMLTag& parent) {
              BFXMLTagPtr tag = BFXMLTag::Create(row.name);
              kForm.WriteXML(owner, *tag);
              row.Add(owner, std::move(tag), parent);
          })
    {
    }
    void Add(const Owner& owner, BFXMLTagPtr tag, BFXMLTag& parent) const
    {
        if (when.Allows(owner, tag->GetValue())) {
            parent.AddChild(std::move(tag));
        }
    }

    const char* name;
    When<Owner> when;
    void (*read)(Owner&, const BFXMLTag&);
    void (*write)(const Owner&, const Element& row, BFXMLTag& parent);
};
