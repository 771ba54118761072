#pragma once

#include <cstdint>

// Base of objects held by BFRef. A new object has one holder, its creator; a copy has a count of its own. Not
// thread-safe: objects shared between threads use BFSharedCount.
class BFCounted {
public:
    BFCounted() = default;
    BFCounted(const BFCounted&) {}
    BFCounted& operator=(const BFCounted&) { return *this; }
    virtual ~BFCounted() = default;

    void AddRef() { ++mRefCount; }
    void DropRef()
    {
        if (--mRefCount == 0) {
            Recycle();
        }
    }
    std::uint32_t GetRefCount() const { return mRefCount; }

protected:
    virtual void Recycle(); // called when the last holder is gone; pooled classes return to their pool
    void ResetRefCount() { mRefCount = 1; }

private:
    std::uint32_t mRefCount = 1;
};
