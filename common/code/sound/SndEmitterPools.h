#pragma once

#include "common/code/core/BFMemoryPool.h"
#include "common/code/sound/LFEEmitter.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/StreamSndEmitter.h"

// The memory log counts these sizes per emitter, instead of the real ones.
template <> inline constexpr std::uint32_t kBFElementSize<ResidentSndEmitter> = 168;
template <> inline constexpr std::uint32_t kBFElementSize<StreamSndEmitter> = 172;
template <> inline constexpr std::uint32_t kBFElementSize<MovingSndEmitter> = 188;
template <> inline constexpr std::uint32_t kBFElementSize<LFEEmitter> = 88;

// Allocates emitters of one kind and tracks those in use.
template <class T> class SndEmitterPool {
public:
    SndEmitterPool(std::uint32_t chunkSize, std::uint32_t initialChunks, std::uint32_t extendBy,
                   const char* name)
        : mPool(chunkSize, initialChunks, extendBy, name)
    {
    }

    T* Take()
    {
        T* emitter = mPool.Allocate();
        const auto place = std::ranges::find(mActive, nullptr);
        if (place == mActive.end()) {
            mActive.push_back(emitter);
        } else {
            *place = emitter;
        }
        return emitter;
    }

    bool Return(T* emitter) // false if it is not in use
    {
        const auto place = std::ranges::find(mActive, emitter);
        if (!emitter || place == mActive.end()) {
            return false;
        }
        *place = nullptr;
        emitter->Reset();
        mPool.Free(emitter);
        return true;
    }

    template <class Visit> void ForEach(Visit visit) // visit may take emitters from the pool and return them
    {
        for (std::size_t i = mActive.size(); i-- > 0;) {
            if (T* emitter = mActive[i]) {
                visit(*emitter);
            }
        }
    }

private:
    BFMemoryPool<T> mPool;
    std::vector<T*> mActive; // null: a free place
};

struct SndEmitterPools {
    void Clear() // also stops their sounds
    {
        ForEachInWorld([](SndEmitter& emitter) { emitter.ReturnToPool(); });
        lfe.ForEach([this](LFEEmitter& emitter) { lfe.Return(&emitter); });
    }
    template <class Visit> void ForEachInWorld(Visit visit)
    {
        resident.ForEach(visit);
        stream.ForEach(visit);
        moving.ForEach(visit);
    }

    SndEmitterPool<ResidentSndEmitter> resident{128, 4, 4, "ResidentSndEmitter"};
    SndEmitterPool<StreamSndEmitter> stream{12, 4, 4, "StreamSndEmitter"};
    SndEmitterPool<MovingSndEmitter> moving{24, 4, 4, "MovingSndEmitterPool"};
    SndEmitterPool<LFEEmitter> lfe{8, 2, 2, "LFEEmitterPool"};
};
