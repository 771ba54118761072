#pragma once

#include "common/code/core/BFRef.h"

// Base class of managers with a single instance. It must be a friend to call their private constructor:
//     class OzeDataMgr : public BFRunnable, public BFSingleton<OzeDataMgr> {
template <class T> class BFSingleton {
public:
    static T* Create() // creates the instance on the first call
    {
        if (!sInstance) {
            sInstance = BFRef<T>::Take(new T);
        }
        return Get();
    }
    static T* Get() { return sInstance.Get(); }
    static void Destroy() { sInstance = {}; }

private:
    static inline BFRef<T> sInstance;
};
