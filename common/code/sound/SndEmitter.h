#pragma once

#include "common/code/sound/SndFade.h"
#include "common/code/sound/SndSpeakers.h"

class SndEmitterRef;
struct SoundEvent;

// A sound that has a place in the world: it plays, waits, repeats, or is silent behind closed doors. Emitters
// come from the pools of the sound manager, which updates them each frame.
class SndEmitter {
public:
    enum Flag : std::uint16_t {
        kAutoRelease = 0x1, // goes back to its pool when it has played
        kVoice = 0x2,       // its speaker talks
        kSameRoom = 0x8,    // always heard as if in the listener's room
        kActive = 0x10,
        kInaudible = 0x20, // no way leads from it to the listener
        kPositioned = 0x40,
        kRepeating = 0x80, // pauses when it has played
        kPausing = 0x100,  // and then plays again
        kDelayed = 0x400,
        kIn3D = 0x800, // a stream without it is flat, and only gets fainter with the distance
        kStopped = 0x1000,
        kFollows = 0x2000,     // its speaker: it goes with him, and ends with him
        kAtListener = 0x4000,  // a sound of the player's own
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

    virtual void Play(); // only when it has a position
    void PlayDelayed(float seconds);
    void Stop();
    void FadeIn(float seconds) { mFade.StartIn(seconds); }
    void FadeOut(float seconds, float delay = 0) { mFade.TurnOut(seconds, delay); } // and stop
    bool IsActive() const { return !HasFlags(kStopped) && IsChannelPlaying(); }
    void SetLevel(float db); // on top of the event's
    float GetLevel() const { return mLevel; }
    bool IsOn() const { return (mFlags & (kActive | kDelayed | kRepeating | kPausing)) != 0; } // or will be
    virtual void KeepLoop(float /*seconds*/) const {} // of a gun: it ends then, unless it is kept again

    // For sound propagation: how much gets through to the listener, and through which opening.
    void SetHeard(float gain, const std::optional<BFVector3>& opening = {});

    // The room that it sounds in, for sound propagation: forgotten when it moves.
    static constexpr std::int32_t kNoRoom = -1;
    std::int32_t GetRoom() const { return mRoom; }
    void SetRoom(std::int32_t room) { mRoom = room; }
    std::int32_t GetSpeaker() const { return mSpeaker; } // the person who makes the sound
    void SetSpeaker(std::int32_t object) { mSpeaker = object; }

    void Update3D(); // after it, the listener or a door has moved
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

    SndEmitterRef* mHolder = nullptr; // which has to know when it is taken away
    const SoundEvent* mEvent = nullptr;
    std::uint16_t mFlags = 0;
    BFVector3 mPosition;
    BFVector3 mLastPosition; // of the last Update3D
    std::optional<BFVector3> mOpening;
    std::int32_t mRoom = kNoRoom, mSpeaker = kNobody;
    float mGain = 1, mLevel = 0;
    float mNextStart = 0; // of the game's clock
    SndFade mFade;
};
