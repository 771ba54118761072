#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionController.h"

#include <memory>

class HumanMotionControlMixer;

// Base class for the controllers of a person's slots.
class HumanMotionController : public MotionController {
public:
    HumanMotionController(HumanMotionControlMixer& mixer, HumanMotionSlot slot, std::uint32_t forbidden);

protected:
    HumanMotionControlMixer& GetMixer() const;
};

std::unique_ptr<MotionController> MakeHumanMotionController(HumanMotionControlMixer& mixer,
                                                            HumanMotionSlot slot);

class FireMotionController : public HumanMotionController {
public:
    explicit FireMotionController(HumanMotionControlMixer& mixer);
    void Start() override;
    void Update() override;
    void Stop(bool fades) override;
    void ReadState(std::istream& in) override;

    void PullTrigger();
    void ReleaseTrigger() { mIsReleased = true; }
    bool IsReleased() const { return mTime > 0; }

private:
    bool mIsOut = false; // firing, and out of any cover
    bool mIsReleased = false;
    float mTime = 0;        // seconds since the trigger was released
    bool mIsLoaded = false; // a saved game was loaded since the last update
};

class HolsterMotionController : public HumanMotionController {
public:
    explicit HolsterMotionController(HumanMotionControlMixer& mixer);
    void Start() override { mIsDone = false; }
    void Update() override;
    void Stop(bool fades) override;

    // What the hands do next. SameWeapon: the work was cancelled, so they draw the weapon again.
    enum class Next : std::uint8_t { OtherWeapon, Work, SameWeapon };
    Next mNext = Next::OtherWeapon;

private:
    bool mIsDone = false;
};

class ManipulateMotionController : public HumanMotionController {
public:
    explicit ManipulateMotionController(HumanMotionControlMixer& mixer);
    void Start() override;
    void Update() override;
    void ReadState(std::istream& in) override;
    void BreakOff();

private:
    enum Phase { kBegins, kGoesOn, kEnds };
    void GoTo(Phase phase);
    void FindPhase();

    Phase mPhase = kBegins;
    bool mIsLoaded = false; // a saved game was loaded since the last update
};

class RaiseMotionController : public HumanMotionController {
public:
    explicit RaiseMotionController(HumanMotionControlMixer& mixer);
    void Update() override;
};
