#pragma once

#include <cstdint>
#include <iosfwd>

// A clock in milliseconds that can be frozen and scaled, and can limit long frames.
class BFTimer {
public:
    static constexpr std::uint32_t kBinarySize = 38;

    BFTimer() { Reset(false); }
    void Reset(bool clamp); // with clamp, a long frame, such as a load, counts as 100 ms
    void Step();            // once a frame
    void Freeze();
    void Unfreeze();

    float GetTime() const { return mScaledSeconds; } // in seconds
    float GetFrameTime() const { return mFrameTime; }
    void SetFrameTime(float seconds) { mFrameTime = seconds; }
    float GetRealTime() const { return mRealSeconds; } // not scaled
    void SetScale(float scale) { mScale = scale; }

    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

private:
    std::uint32_t mLastTick = 0;
    std::uint32_t mFrameStep = 0;
    std::uint32_t mScaledTotal = 0;
    std::uint32_t mRealTotal = 0;
    std::uint32_t mLastUpdate = 0;
    std::uint32_t mHoldStart = 0;
    float mFrameTime = 0;
    float mScaledSeconds = 0;
    float mRealSeconds = 0;
    float mScale = 1;
    bool mFrozen = false;
    bool mClamp = false;
};
