#include "code/simulation/motion/HumanMotionEvents.h"

#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"

namespace {

class FootDown final : public MotionEvent {
public:
    explicit FootDown(bool isRight) : mIsRight(isRight) {}
    void Fire(MotionEventContext& owner, const MotionState&) const override
    {
        // Every machine plays the motions of all people, so each hears the steps by itself.
        static_cast<HumanMotionControlMixer&>(owner).GetHuman().Tell(kMsgFootstep, mIsRight);
    }

private:
    bool mIsRight;
};

class Maker final : public MotionEventMaker {
public:
    std::unique_ptr<MotionEvent> Create(std::uint16_t, const BFString& entry) const override
    {
        const std::string_view name = entry.View();
        const bool isRight = name == "FootDown%1" || name == "RFoot_Down";
        const bool isStep = name.starts_with("FootDown") || name == "LFoot_Down" || isRight;
        return isStep ? std::make_unique<FootDown>(isRight) : nullptr;
    }
};

} // namespace

const MotionEventMaker& GetHumanMotionEvents()
{
    static const Maker maker;
    return maker;
}
