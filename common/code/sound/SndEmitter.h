#pragma once

#include "common/code/sound/SndFade.h"
#include "common/code/sound/SndSpeakers.h"

class SndEmitterRef;
struct SoundEvent;

// A sound with a position in the world: it plays, waits, repeats, or is silent behind closed doors. Emitters
// come from the pools of the sound manager, which updates them each frame.
class SndEmitter {
public:
    enum Flag : std::uint16_t {
        kAutoRelease = 0x1, // returns to its pool when it has played
        kVoice = 0x2,       // speech: moves its speaker's lips, and can be cut short
        kSameRoom = 0x8,    // always heard as if in the listener's room
        kActive = 0x10,
        kInaudible = 0x20, // too faint at the listener's position
        kPositioned = 0x40,
        kRepeating = 0x80, // playing; pauses afterwards
        kPausing = 0x100,  // plays again afterwards
        kDelayed = 0x400,
        kIn3D = 0x800, // without it, a stream has no direction and only fades with the distance
        kStopped = 0x1000,
        kFollows = 0x2000,     // moves with its speaker, and stops when they can't speak any more
        kAtListener = 0x4000,  // made by the player
        kRandomRepeat = 0x8000 // a delayed start begins with a pause
    };

    virtual ~SndEmitter() = default;

    void SetPosition(const BFVector3& position);
    const BFVector3& GetPosition() const { return mPosition; }
    BFVector3 GetHeardPosition() const;
    void SetFlags(std::uint16_t mask, bool on)
    {
        mFlags = std::uint16_t(on ? mFlags | mask : mFlags & ~mask);
    }
    bool HasFlags(std::uint16_t mask) const { return (mFlags & mask) == mask; }
    const SoundEvent* GetEvent() const { return mEvent; }

    virtual void Play(); // does nothing without a position
    void PlayDelayed(float seconds);
    void Stop();
    void FadeIn(float seconds) { mFade.StartIn(seconds); }
    void FadeOut(float seconds, float delay = 0) { mFade.TurnOut(seconds, delay); } // then stops
    bool IsActive() const { return !HasFlags(kStopped) && IsChannelPlaying(); }
    void SetLevel(float db); // added to the event's
    float GetLevel() const { return mLevel; }
    // Whether it is playing or scheduled to play.
    bool IsOn() const { return (mFlags & (kActive | kDelayed | kRepeating | kPausing)) != 0; }
    virtual void KeepLoop(float /*seconds*/) const {} // a gun's loop ends after this time unless kept again

    // For sound propagation: how much gets through to the listener, and through which opening.
    void SetHeard(float gain, const std::optional<BFVector3>& opening = {});

    // The emitter's room, cached for sound propagation until the emitter moves.
    static constexpr std::int32_t kNoRoom = -1;
    std::int32_t GetRoom() const { return mRoom; }
    void SetRoom(std::int32_t room) { mRoom = room; }
    std::int32_t GetSpeaker() const { return mSpeaker; } // the person who makes the sound
    void SetSpeaker(std::int32_t object) { mSpeaker = object; }

    void Update3D(); // call after the emitter, the listener or a door has moved
    int GetVolume() const;
    float GetRolloffDb(float distance) const;

    virtual void Reset();
    virtual void Update();
    virtual void ReturnToPool() = 0;
    virtual void UpdateVolume() = 0;

protected:
    virtual void StartChannel() = 0;
    virtual void StopChannel() = 0;
    virtual bool IsChannelPlaying() const = 0;
    void SetEvent(const SoundEvent* event) { mEvent = event; }
    void TellSpeaker(bool talks) const;
    float GetGain() const { return mGain * mFade.GetLevel(); }

private:
    friend class SndEmitterRef;

    void FollowSpeaker();

    SndEmitterRef* mHolder = nullptr; // loses its reference when the emitter returns to the pool
    const SoundEvent* mEvent = nullptr;
    std::uint16_t mFlags = 0;
    BFVector3 mPosition;
    BFVector3 mLastPosition; // position at the last Update3D
    std::optional<BFVector3> mOpening;
    std::int32_t mRoom = kNoRoom, mSpeaker = kNobody;
    float mGain = 1, mLevel = 0;
    float mNextStart = 0; // in game time
    SndFade mFade;
};
