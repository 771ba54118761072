#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <iosfwd>

class MotionControlMixer;

// Decides which motion a slot of a mixer plays, and what follows when that has run out.
class MotionController {
public:
    static constexpr std::size_t kMostHandlers = 7;
    using Handlers = std::array<std::uint16_t, kMostHandlers>; // by their numbers; 0: none

    // The slots that must not start while this one runs are bits.
    MotionController(MotionControlMixer& mixer, std::size_t slot, std::uint32_t forbidden)
        : mMixer(mixer), mSlot(slot), mForbidden(forbidden)
    {
    }
    virtual ~MotionController() = default;
    MotionController(const MotionController&) = delete;
    MotionController& operator=(const MotionController&) = delete;

    bool Forbids(std::size_t slot) const { return (mForbidden >> slot & 1) != 0; }
    virtual void Start() {}
    virtual void Update() = 0;                         // once a frame
    virtual bool IsExclusive() const { return false; } // later slots wait for the next frame
    virtual void Stop(bool fades);

    // Saved games; each kind adds its own.
    virtual void ReadState(std::istream& in);
    virtual void WriteState(std::ostream& out) const;

    Handlers mHandlers{}; // as the style of the person says

protected:
    // Both answer whether the motion still plays. The first chooses it anew in each frame.
    bool PlayOn(std::size_t handler);
    bool PlayOnce(std::size_t handler);
    void End(); // stops the slot

    MotionControlMixer& mMixer;
    const std::size_t mSlot;
    std::uint32_t mForbidden;
};
