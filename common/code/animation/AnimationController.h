#pragma once

#include <cstdint>
#include <iosfwd>
#include <limits>

// What an animation does after its end. Files store these values; unknown ones ignore speed and offset.
enum class LoopMode : std::uint32_t { Once = 0, Loop = 1, PingPong = 3 };

// Wraps or clamps a time, depending on the mode. The result is always within the range.
float WrapTime(float time, LoopMode mode, float start, float end);

class AnimationController;

// All existing controllers, whether or not their nodes are in the scene.
class AnimationControllerList {
public:
    static void Append(const AnimationController& controller);
    static void Remove(const AnimationController& controller);
    static bool Find(const AnimationController& controller);
};

// Gives an animated object its own time. The display manager passes the world time to Update.
class AnimationController {
public:
    AnimationController() { AnimationControllerList::Append(*this); }
    AnimationController(const AnimationController&) = delete;
    AnimationController& operator=(const AnimationController&) = default;
    virtual ~AnimationController() { AnimationControllerList::Remove(*this); }
    virtual void Update(float time) = 0;

    float MapTime(float time); // world time to animation time
    void SetRange(float start, float end) { mTiming.start = start, mTiming.end = end; }

    // Stored in files with this layout.
    struct Timing {
        std::uint32_t anchor = 0; // 1: the animation starts at the first time passed after a restart
        LoopMode loop = LoopMode::Once;
        float spare = 0;
        float start = std::numeric_limits<float>::max(), end = -start;
        float speed = 1, offset = 0;
    };
    Timing mTiming;
    bool mIsAnimated = false;
    bool mIsActive = false; // particle emitters: something is visible
    bool mRestart = true;   // the next update restarts the animation
    bool mIsPaused = true;

    // ReadBin and WriteBin also store mIsAnimated and mIsActive, in front of the settings.
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
    void ReadSettings(std::istream& in);
    void WriteSettings(std::ostream& out) const;

protected:
    void Anchor(float time); // takes effect once after a restart

private:
    std::uint8_t mSpareByte = 0;
};
