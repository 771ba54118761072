#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <utility>

class SndEmitter;

// Owns an emitter of the sound manager and returns it to its pool when it isn't needed any more. Null while
// sound is down, and after the manager has taken all emitters back.
class SndEmitterRef {
public:
    SndEmitterRef() = default;
    explicit SndEmitterRef(SndEmitter* emitter) { Hold(emitter); }
    SndEmitterRef(SndEmitterRef&& other) noexcept { Hold(other.Leave()); }
    SndEmitterRef& operator=(SndEmitterRef&& other) noexcept;
    ~SndEmitterRef() { Release(); }

    // Replaces the current sound by an event of a bank in memory. The level adds to the event's, in decibels.
    void Play(std::int32_t event, const BFVector3& point, float level = 0);
    void SetPosition(const BFVector3& point);
    void Release(); // also stops the sound
    bool IsPlaying() const;

    SndEmitter* Get() const { return mEmitter; }
    explicit operator bool() const { return mEmitter != nullptr; }
    SndEmitter* operator->() const { return mEmitter; }

private:
    friend class SndEmitter; // resets mEmitter when the emitter returns to its pool

    void Hold(SndEmitter* emitter);
    SndEmitter* Leave();

    SndEmitter* mEmitter = nullptr;
};
