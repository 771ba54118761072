#pragma once

#include "code/data/SetupObject.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/DataRecord.h"

#include <cassert>

class SetupObjectLists;

// A kind of setup object is a class with a pool and a table of its own fields, and a row in the factory:
//     class SetupFileObjectEntry final : public SetupKind<SetupFileObjectEntry, SetupType::Object> {
//     public:
//         static constexpr BFPoolSettings kPool = SetupPool("SetupFileObjectEntry");
//         static const Form<Self> kForm;
//         static const Form<Self> kState; // only when it differs from the binary form
//         BFString mFile;

constexpr BFPoolSettings SetupPool(const char* name)
{
    return {"SetupObject", name, 1, 1};
}

// Adds the fields of T::kForm to those of the base class.
template <class T, class Base> class SetupForm : public Base {
public:
    using Self = T;

    void XMLParseAttribute(const BFString& name, const BFString& value) override
    {
        if (!T::kForm.ParseField(Me(), name, value)) {
            Base::XMLParseAttribute(name, value);
        }
    }
    void XMLParseChild(const BFXMLTag& child) override
    {
        if (!T::kForm.ParseElement(Me(), child)) {
            Base::XMLParseChild(child);
        }
    }
    void WriteXML(BFXMLTag& tag) const override
    {
        Base::WriteXML(tag);
        T::kForm.WriteXML(Me(), tag);
    }
    void ReadBin(std::istream& in) override
    {
        Base::ReadBin(in);
        T::kForm.ReadBin(Me(), in);
    }
    void WriteBin(std::ostream& out) const override
    {
        Base::WriteBin(out);
        T::kForm.WriteBin(Me(), out);
    }
    void ReadState(std::istream& in) override
    {
        if constexpr (requires { T::kState; }) {
            T::kState.ReadBin(Me(), in);
        } else {
            Base::ReadState(in);
        }
    }
    void WriteState(std::ostream& out) const override
    {
        if constexpr (requires { T::kState; }) {
            T::kState.WriteBin(Me(), out);
        } else {
            Base::WriteState(out);
        }
    }

private:
    T& Me() { return static_cast<T&>(*this); }
    const T& Me() const { return static_cast<const T&>(*this); }
};

// An object in one of the mission's lists.
class SetupFileEntry : public SetupForm<SetupFileEntry, SetupObject> {
public:
    static const Form<Self> kForm;

    // The units of a force are nested in XML, but have one list per kind in memory. See ForceEntries.h.
    virtual void ParseUnits(const BFXMLTag&, SetupObjectLists&) {}
    virtual void WriteUnits(BFXMLTag&, const SetupObjectLists&) const {}
    virtual void RemoveOwned(SetupObjectLists&) {}
    virtual void RemoveReferences(SetupObjectLists&) const {} // held by other entries

    std::int32_t mScriptId = 0; // used by the mission's script
    BFString mName = "no name";
};

template <class T, SetupType kTypeId, class Base = SetupForm<T, SetupFileEntry>>
class SetupKind : public Base, public BFPooledObject<T> {
public:
    static constexpr SetupType kType = kTypeId;
    using BFPooledObject<T>::operator new;
    using BFPooledObject<T>::operator delete;

    SetupType GetType() const override { return kType; }
    void CopyFrom(const SetupObject& other) override
    {
        assert(other.GetType() == kType);
        static_cast<T&>(*this) = static_cast<const T&>(other);
    }
};
