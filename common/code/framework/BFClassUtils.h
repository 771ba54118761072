#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"

#include <array>
#include <typeinfo>

// Factory for the objects in streams and messages, where a class id precedes each object's data.
class BFClassUtils {
public:
    using Creator = BFRef<BFStreamable> (*)();

    static BFClassUtils* Create(); // creates the instance on the first call
    static BFClassUtils* Get();
    static void Destroy();

    int Initialize(); // resets the creators to those of the value types

    bool HasCreator(std::uint16_t classID) const { return classID < mCreators.size() && mCreators[classID]; }
    // Replaces an earlier creator. Ids outside 1 to 255 are ignored.
    std::uint16_t RegisterCreator(std::uint16_t classID, Creator creator);
    // Asserts that no other class has the same id.
    template <class T> void RegisterClass(std::uint16_t classID = T::kClassID)
    {
        RegisterOwner(classID, [] { return BFRef<BFStreamable>::Take(new T); }, typeid(T));
    }
    BFRef<BFStreamable> CreateObject(std::uint16_t classID) const; // null if the id has no creator
    BFRef<BFStreamable> ReadObject(std::istream& in) const;        // null for no object or an unknown class
    void WriteObject(const BFStreamable* object, std::ostream& out) const;

private:
    void RegisterOwner(std::uint16_t classID, Creator creator, const std::type_info& type);

    std::array<Creator, 256> mCreators = {};
};
