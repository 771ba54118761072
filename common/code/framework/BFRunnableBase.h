#pragma once

#include <cstdint>

// The lifecycle of managers and simulated objects, kept in one state word.
class BFRunnableBase {
public:
    static constexpr std::uint16_t kHeldBit = 1;
    static constexpr std::uint16_t kPausedBit = 2;
    static constexpr std::uint16_t kStarted = 0x20; // the low bits hold the two flags above
    static constexpr std::uint16_t kStopped = 0x30;
    static constexpr std::uint16_t kReleased = 64;

    virtual ~BFRunnableBase() = default;

    virtual void Update() = 0; // once a frame
    virtual void Start();
    virtual void Stop();
    virtual void Pause();
    virtual void Resume();
    virtual void Hold();
    virtual void Unhold();
    virtual void Notify(std::int32_t) {}
    virtual void Release(); // final: a released object can't be started, paused or held
    virtual const char* GetName() const { return "BFRunnable"; }

    bool IsRunning() const { return std::uint16_t(mState - kStarted) < 16; } // also while paused or held
    bool IsPaused() const { return (mState & kPausedBit) != 0; }
    bool IsHeld() const { return (mState & kHeldBit) != 0; }
    bool IsReleased() const { return mState == kReleased; }
    std::uint16_t GetState() const { return mState; }

private:
    std::uint16_t mState = 0;
};
