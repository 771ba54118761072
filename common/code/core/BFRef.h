#pragma once

#include <utility>

// A smart pointer to a reference-counted object. Create functions use Take to hand over the first reference.
template <class T> class BFRef {
public:
    BFRef() = default;
    BFRef(T* object) // adds a reference
        : mObject(object)
    {
        if (mObject) {
            mObject->AddRef();
        }
    }
    BFRef(const BFRef& other) : BFRef(other.mObject) {}
    BFRef(BFRef&& other) noexcept : mObject(std::exchange(other.mObject, nullptr)) {}
    template <class U> BFRef(const BFRef<U>& other) : BFRef(other.Get()) {}
    ~BFRef()
    {
        if (mObject) {
            mObject->DropRef();
        }
    }
    BFRef& operator=(BFRef other) noexcept
    {
        std::swap(mObject, other.mObject);
        return *this;
    }

    static BFRef Take(T* object) // adopts the caller's reference
    {
        BFRef ref;
        ref.mObject = object;
        return ref;
    }

    T* Get() const { return mObject; }
    T* operator->() const { return mObject; }
    T& operator*() const { return *mObject; }
    explicit operator bool() const { return mObject != nullptr; }
    friend bool operator==(const BFRef&, const BFRef&) = default;

private:
    T* mObject = nullptr;
};
