#pragma once

#include <array>
#include <bit>
#include <cstdint>

class BFGameMessage;

// A member function bound to the object it is to be called on.
class BFMemberCallback {
public:
    template <class T>
    BFMemberCallback(T* object, void (T::*method)(const BFGameMessage&))
        : mObject(object), mMethod(std::bit_cast<Method>(method)), mInvoke(&InvokeOn<T>)
    {
    }

    void Invoke(const BFGameMessage& message) const { mInvoke(mObject, mMethod, message); }
    const void* GetObject() const { return mObject; }
    bool IsForObject(const void* object) const { return mObject == object; }

private:
    // The bytes of the member pointer, whose type only InvokeOn knows. std::function would put them on the
    // heap.
    using Method = std::array<std::uintptr_t, 2>;

    template <class T> static void InvokeOn(void* object, const Method& method, const BFGameMessage& message)
    {
        (static_cast<T*>(object)->*std::bit_cast<void (T::*)(const BFGameMessage&)>(method))(message);
    }

    void* mObject;
    Method mMethod;
    void (*mInvoke)(void* object, const Method& method, const BFGameMessage& message);
};
