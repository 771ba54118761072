#include "code/simulation/motion/FPWMotionControllers.h"

#include "code/simulation/motion/FPWMotionControlMixer.h"

namespace {

using enum ViewMotionSlot;

// Plays one motion, then calls the slot's end function.
class ViewController final : public MotionController {
public:
    using End = void (*)(FPWMotionControlMixer& mixer);

    ViewController(FPWMotionControlMixer& mixer, ViewMotionSlot slot, std::uint32_t forbidden, End end)
        : MotionController(mixer, std::size_t(slot), forbidden), mEnd(end)
    {
    }
    void Update() override
    {
        if (!PlayOnce(0)) {
            MotionController::End();
            if (mEnd) {
                mEnd(static_cast<FPWMotionControlMixer&>(mMixer));
            }
        }
    }
    bool IsExclusive() const override // the left hand may throw while the gun still comes down
    {
        return mSlot == std::size_t(kFromSight) && !mMixer.IsControllerActive(std::size_t(kReady));
    }

private:
    End mEnd;
};

// Walking and standing loop until another slot takes over.
class EndlessController final : public MotionController {
public:
    EndlessController(FPWMotionControlMixer& mixer, ViewMotionSlot slot)
        : MotionController(mixer, std::size_t(slot), 0)
    {
    }
    void Update() override { PlayOnce(0); }
};

void Rest(FPWMotionControlMixer& mixer)
{
    mixer.MoveOrRest();
}

void FireOrRest(FPWMotionControlMixer& mixer)
{
    mixer.FireOrRest();
}

template <ViewMotionSlot kNext> void GoOn(FPWMotionControlMixer& mixer)
{
    mixer.StartController(kNext, true);
}

void PutRamAway(FPWMotionControlMixer& mixer)
{
    mixer.PutRamAway();
}

void StartOverlays(FPWMotionControlMixer& mixer)
{
    mixer.StartItemOverlays();
}

} // namespace

std::unique_ptr<MotionController> MakeViewMotionController(FPWMotionControlMixer& mixer, ViewMotionSlot slot)
{
    constexpr std::uint32_t kWhatRests = 0xC000, kWhatFires = 0xF800; // the second set includes the first
    struct Row {
        std::uint32_t forbidden;
        ViewController::End end;
    };
    static constexpr Row kRows[] = {
        {kWhatRests, FireOrRest},    // raised to the sight
        {kWhatRests, FireOrRest},    // lowered from the sight
        {kWhatFires, nullptr},       // put away
        {kWhatRests, Rest},          // drawn
        {kWhatFires, Rest},          // reloaded
        {kWhatFires, StartOverlays}, // lowered, to free the left hand
        {kWhatRests, GoOn<kUseRam>}, // ram raised, used and lowered
        {kWhatRests, GoOn<kLowerRam>},
        {kWhatRests, PutRamAway},
        {kWhatFires, Rest}, // throw: the weapon stays up
        {kWhatFires, Rest}, // raised again
        {kWhatRests, Rest}, // the three fire modes
        {kWhatRests, Rest},
        {kWhatRests, Rest},
    };
    if (slot == kMove || slot == kIdle) {
        return std::make_unique<EndlessController>(mixer, slot);
    }
    const Row& row = kRows[std::size_t(slot)];
    return std::make_unique<ViewController>(mixer, slot, row.forbidden, row.end);
}
