#pragma once

#include "common/code/core/BFRef.h"

// For a manager of which there is one. Its constructor is private and BFSingleton its friend:
//     class OzeDataMgr : public BFRunnable, public BFSingleton<OzeDataMgr> {
template <class T> class BFSingleton {
public:
    static T* Create() // the one there is, made on the first call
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
