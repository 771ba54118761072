#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"

#include <array>
#include <typeinfo>

// Rebuilds the objects that streams and messages carry as a class id followed by their own bytes.
class BFClassUtils {
public:
    using Creator = BFRef<BFStreamable> (*)();

    static BFClassUtils* Create(); // the one there is, made on the first call
    static BFClassUtils* Get();
    static void Destroy();

    int Initialize(); // only the creators of the typed values remain

    bool HasCreator(std::uint16_t classID) const { return classID < mCreators.size() && mCreators[classID]; }
    // A later creator takes the place of an earlier one. Ids beyond 1 to 255 are ignored.
    std::uint16_t RegisterCreator(std::uint16_t classID, Creator creator);
    // An id belongs to one class.
    template <class T> void RegisterClass(std::uint16_t classID = T::kClassID)
    {
        RegisterOwner(classID, [] { return BFRef<BFStreamable>::Take(new T); }, typeid(T));
    }
    BFRef<BFStreamable> CreateObject(std::uint16_t classID) const; // null without a creator
    BFRef<BFStreamable> ReadObject(std::istream& in) const;        // null: none there, or the stream is lost
    void WriteObject(const BFStreamable* object, std::ostream& out) const;

private:
    void RegisterOwner(std::uint16_t classID, Creator creator, const std::type_info& type);

    std::array<Creator, 256> mCreators = {};
};
