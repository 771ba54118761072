#pragma once

#include <cstdint>

// Base of objects that BFRef holds. They are made with one holder, their maker; a copy has its own. Only one
// thread may hold them: what several share uses BFSharedCount.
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
    virtual void Recycle(); // the last holder has gone; pooled classes go back to their pool
    void ResetRefCount() { mRefCount = 1; }

private:
    std::uint32_t mRefCount = 1;
};
