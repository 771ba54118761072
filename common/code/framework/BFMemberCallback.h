#pragma once

#include <functional>

class BFGameMessage;

// A member function bound to the object it is to be called on.
class BFMemberCallback {
public:
    template <class T>
    BFMemberCallback(T* object, void (T::*method)(const BFGameMessage&))
        : mObject(object),
          mInvoke([object, method](const BFGameMessage& message) { (object->*method)(message); })
    {
    }

    void Invoke(const BFGameMessage& message) const { mInvoke(message); }
    const void* GetObject() const { return mObject; }
    bool IsForObject(const void* object) const { return mObject == object; }

private:
    const void* mObject;
    std::function<void(const BFGameMessage&)> mInvoke;
};
