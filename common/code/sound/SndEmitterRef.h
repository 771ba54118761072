#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <utility>

class SndEmitter;

// Holds an emitter of the sound manager for as long as somebody needs it. It is null while sound is down, and
// once the manager has taken all emitters back.
class SndEmitterRef {
public:
    SndEmitterRef() = default;
    explicit SndEmitterRef(SndEmitter* emitter) { Hold(emitter); }
    SndEmitterRef(SndEmitterRef&& other) noexcept { Hold(other.Leave()); }
    SndEmitterRef& operator=(SndEmitterRef&& other) noexcept;
    ~SndEmitterRef() { Release(); }

    // A sound of a bank in memory, in place of the one before. The level, in decibels, adds to the event's.
    void Play(std::int32_t event, const BFVector3& point, float level = 0);
    void SetPosition(const BFVector3& point);
    void Release(); // falls silent
    bool IsPlaying() const;

    SndEmitter* Get() const { return mEmitter; }
    explicit operator bool() const { return mEmitter != nullptr; }
    SndEmitter* operator->() const { return mEmitter; }

private:
    friend class SndEmitter; // takes itself away

    void Hold(SndEmitter* emitter);
    SndEmitter* Leave();

    SndEmitter* mEmitter = nullptr;
};
