#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <iosfwd>

class MotionControlMixer;

// Decides which motion a slot plays, and what follows when the motion has ended.
class MotionController {
public:
    static constexpr std::size_t kMostHandlers = 7;
    using Handlers = std::array<std::uint16_t, kMostHandlers>; // their numbers; 0: none

    // Forbidden has a bit for each slot that can't start while this one is active.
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
    virtual bool IsExclusive() const { return false; } // while active, later slots are not updated
    virtual void Stop(bool fades);

    // Saved games.
    virtual void ReadState(std::istream& in);
    virtual void WriteState(std::ostream& out) const;

    Handlers mHandlers{}; // chosen by the person's style

protected:
    // Both return whether the motion still plays. PlayOn chooses it again in every frame.
    bool PlayOn(std::size_t handler);
    bool PlayOnce(std::size_t handler);
    void End(); // stops the slot

    MotionControlMixer& mMixer;
    const std::size_t mSlot;
    std::uint32_t mForbidden;
};
