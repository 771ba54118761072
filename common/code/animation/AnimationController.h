#pragma once

#include <cstdint>
#include <iosfwd>
#include <limits>

// How time goes on after the end. Files hold these numbers; others leave time as it is.
enum class LoopMode : std::uint32_t { Once = 0, Loop = 1, PingPong = 3 };

// Brings a time into the range; it stays within whatever the mode.
float WrapTime(float time, LoopMode mode, float start, float end);

class AnimationController;

// All controllers there are, whether or not what they move is in the scene.
class AnimationControllerList {
public:
    static void Append(const AnimationController& controller);
    static void Remove(const AnimationController& controller);
    static bool Find(const AnimationController& controller);
};

// Gives something animated its own time. The display manager passes the time of the world to Update.
class AnimationController {
public:
    AnimationController() { AnimationControllerList::Append(*this); }
    AnimationController(const AnimationController&) = delete;
    AnimationController& operator=(const AnimationController&) = default;
    virtual ~AnimationController() { AnimationControllerList::Remove(*this); }
    virtual void Update(float time) = 0;

    float MapTime(float time); // to the time of the animation
    void SetRange(float start, float end) { mTiming.start = start, mTiming.end = end; }

    // Settings of the kind that files hold, in their order.
    struct Timing {
        std::uint32_t anchor = 0; // 1: the animation starts at the first time it is asked for
        LoopMode loop = LoopMode::Once;
        float spare = 0;
        float start = std::numeric_limits<float>::max(), end = -start;
        float speed = 1, offset = 0;
    };
    Timing mTiming;
    bool mIsAnimated = false;
    bool mIsActive = false; // of particle emitters: there is something to see
    bool mRestart = true;   // with the next time
    bool mIsPaused = true;

    // The long form begins with the first two switches.
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
    void ReadSettings(std::istream& in);
    void WriteSettings(std::ostream& out) const;

protected:
    void Anchor(float time); // once after a restart

private:
    std::uint8_t mSpareByte = 0;
};
