#pragma once

#include "common/code/core/BFObjectPool.h"

#include <cassert>

struct BFPoolSettings {
    const char* group; // heading in the memory report
    const char* name;
    std::uint32_t growthFactor;
    std::uint32_t firstGrowth;
};

// Gives a class its own pool for new and delete. The class describes the pool:
//     class GunFile : public BFDataFile, public BFPooledObject<GunFile> {
//     public:
//         static constexpr BFPoolSettings kPool = {"FileReaders", "GunFile", 1, 24};
// A pooled class that derives from another one must choose which operators to use:
//         using BFPooledObject<GunFile>::operator new;
//         using BFPooledObject<GunFile>::operator delete;
template <class T> class BFPooledObject {
public:
    static BFObjectPool& GetPool()
    {
        // Never destroyed: static objects may hold pooled ones until the program ends.
        static auto* pool = new BFObjectPool(T::kPool.growthFactor, T::kPool.name, T::kPool.group,
                                             T::kPool.firstGrowth, sizeof(T));
        return *pool;
    }
    static void* operator new([[maybe_unused]] std::size_t size)
    {
        assert(size == sizeof(T));
        return GetPool().Get();
    }
    static void operator delete(void* object) { GetPool().Release(object); }
};
