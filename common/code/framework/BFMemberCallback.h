#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <type_traits>

class BFGameMessage;

// Identifies an object by a pointer to any of its base classes.
class BFObjectKey {
public:
    template <class T> BFObjectKey(const T* object) : mPart(object), mWhole(object)
    {
        if constexpr (std::is_polymorphic_v<T>) {
            mWhole = dynamic_cast<const void*>(object);
        }
    }

    // In a destructor dynamic_cast no longer finds the whole object, but mPart still matches.
    bool operator==(const BFObjectKey& other) const { return mWhole == other.mWhole || mPart == other.mPart; }

private:
    const void* mPart;
    const void* mWhole;
};

// A member function bound to an object.
class BFMemberCallback {
public:
    template <class T>
    BFMemberCallback(T* object, void (T::*method)(const BFGameMessage&))
        : mObject(object), mKey(object), mMethod(std::bit_cast<Method>(method)), mInvoke(&InvokeOn<T>)
    {
    }

    void Invoke(const BFGameMessage& message) const { mInvoke(mObject, mMethod, message); }
    const BFObjectKey& GetKey() const { return mKey; }

private:
    // The bytes of the member function pointer, whose type only InvokeOn knows. std::function would allocate
    // them on the heap.
    using Method = std::array<std::uintptr_t, 2>;

    template <class T> static void InvokeOn(void* object, const Method& method, const BFGameMessage& message)
    {
        (static_cast<T*>(object)->*std::bit_cast<void (T::*)(const BFGameMessage&)>(method))(message);
    }

    void* mObject;
    BFObjectKey mKey;
    Method mMethod;
    void (*mInvoke)(void* object, const Method& method, const BFGameMessage& message);
};
