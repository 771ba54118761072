#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionController.h"

#include <memory>

class HumanMotionControlMixer;

// A slot of a person.
class HumanMotionController : public MotionController {
public:
    HumanMotionController(HumanMotionControlMixer& mixer, HumanMotionSlot slot, std::uint32_t forbidden);

protected:
    HumanMotionControlMixer& GetMixer() const;
};

std::unique_ptr<MotionController> MakeHumanMotionController(HumanMotionControlMixer& mixer,
                                                            HumanMotionSlot slot);

// Those that others speak to.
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
    bool mIsOut = false; // round the corner, or over the cover
    bool mIsReleased = false;
    float mTime = 0;        // since then
    bool mIsLoaded = false; // from a saved game, a moment ago
};

class HolsterMotionController : public HumanMotionController {
public:
    explicit HolsterMotionController(HumanMotionControlMixer& mixer);
    void Start() override { mIsDone = false; }
    void Update() override;
    void Stop(bool fades) override;

    // What the hands are wanted for: the other weapon, work, or this weapon after all.
    enum class Next : std::uint8_t { OtherWeapon, Work, SameWeapon };
    Next mNext = Next::OtherWeapon;

private:
    bool mIsDone = false;
};

class ManipulateMotionController : public HumanMotionController {
public:
    explicit ManipulateMotionController(HumanMotionControlMixer& mixer);
    void Start() override
    {
        mPhase = kBegins;
        mIsLoaded = false;
    }
    void Update() override;
    void ReadState(std::istream& in) override;
    void BreakOff();

private:
    enum Phase { kBegins, kGoesOn, kEnds };
    void GoTo(Phase phase);
    void FindPhase();

    Phase mPhase = kBegins;
    bool mIsLoaded = false; // from a saved game, a moment ago
};

class RaiseMotionController : public HumanMotionController {
public:
    explicit RaiseMotionController(HumanMotionControlMixer& mixer);
    void Update() override;
};
