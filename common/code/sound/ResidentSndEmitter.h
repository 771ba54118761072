#pragma once

#include "common/code/sound/SndEmitter.h"
#include "platform/sound/SoundDevice.h"

// Plays an event of a bank in memory, like most sounds of the world.
class ResidentSndEmitter : public SndEmitter {
public:
    void SetSoundEvent(std::int32_t id);                         // an unknown id leaves it without an event
    void SetRecording(int recording) { mRecording = recording; } // -1: the event chooses one
    int GetChannel() const { return mChannel; }

    void Reset() override;
    void Update() override;
    void ReturnToPool() override;
    void UpdateVolume() override;
    void KeepLoop(float seconds) const override;

protected:
    void StartChannel() override;
    void StopChannel() override;
    bool IsChannelPlaying() const override;

private:
    int mChannel = snd::kNoChannel, mRecording = -1;
};

// Moves in a straight line and returns to its pool when it ends.
class MovingSndEmitter final : public ResidentSndEmitter {
public:
    void SetMovement(const BFVector3& direction, float speed) { mVelocity = direction * speed; } // units/s

    void Play() override;
    void Reset() override;
    void Update() override;
    void ReturnToPool() override;

private:
    BFVector3 mVelocity;
};
