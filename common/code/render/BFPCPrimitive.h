#pragma once

#include <cstdint>

// A material: what a batch of triangles is drawn with. All nodes that look the same share one.
class BFPCPrimitive {
public:
    virtual ~BFPCPrimitive() = default;

    bool IsPrivate() const { return mPrivate; } // never shared
    void AddRef() { ++mRefCount; }
    void DropRef()
    {
        if (--mRefCount == 0) {
            delete this;
        }
    }

protected:
    bool mPrivate = false;

private:
    std::uint32_t mRefCount = 1;
};
