#include "code/simulation/motion/HumanMotionEvents.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFText.h"

#include <algorithm>

namespace {

using Mixer = HumanMotionControlMixer;

// The effect of an event. The value is the number that follows its name.
using Action = void (*)(Mixer& mixer, const MotionState& state, float value);

// Every machine animates all people, so footsteps need no network messages.
void PutFootDown(Mixer& mixer, const MotionState&, float isRight)
{
    mixer.GetHuman().Tell(kMsgFootstep, isRight != 0);
}

void EnablePhysics(Mixer& mixer, const MotionState& state, float seconds)
{
    if (!state.Has(MotionState::kLoops) && mixer.GetHuman().IsDead()) {
        mixer.GoLimp(seconds);
    }
}

void ChangeStance(Mixer& mixer, const MotionState&, float stance)
{
    mixer.GetHuman().Tell(kMsgSetStance, std::uint32_t(stance));
}

void SwapWeapon(Mixer& mixer, const MotionState& state, float)
{
    mixer.GetHuman().Tell(kMsgShowWeaponInHand, !state.Has(MotionState::kForward)); // in reverse, it is drawn
}

void SwapItem(Mixer& mixer, const MotionState&, float isShown)
{
    mixer.GetHuman().Tell(kMsgShowItemInHand, isShown != 0);
}

void ActivateItem(Mixer& mixer, const MotionState& state, float)
{
    if (state.Has(MotionState::kForward)) { // in reverse, the hand only moves away
        mixer.GetHuman().TriggerCurrentItem();
    }
}

void DeactivateItem(Mixer&, const MotionState&, float) {} // no item needs this

void ThrowItem(Mixer& mixer, const MotionState&, float)
{
    mixer.GetHuman().ReleaseCurrentItem();
}

void PlaceItem(Mixer& mixer, const MotionState&, float)
{
    mixer.GetHuman().UseCurrentItem();
}

void OpenDoor(Mixer& mixer, const MotionState& state, float)
{
    SimHuman& human = mixer.GetHuman();
    if (!state.Has(MotionState::kLoops) && human.mUse.mObject != -1) {
        human.SendUseComplete();
    }
}

void BatterDoor(Mixer& mixer, const MotionState&, float)
{
    constexpr float kForce = 18;
    SimHuman& human = mixer.GetHuman();
    SimDoor* const door = OzeSimulationMgr::Get()->FindDoorInFrontNearby(human);
    if (!door) {
        return;
    }
    const BFVector3 place = door->GetCenterPoint();
    PostMessageToTeamMask0(kPlayersTeam, kMsgDoorBattered, place);
    BFQuaternion across; // the person may stand at an angle to the door
    door->GetApproachPointOnFloor(human.GetPosition(), across);
    door->ApplyMinorHit(place, across.Rotate(OzeGameConstants::kForward), kForce);
    if (door->OpensTowards(human.GetPosition())) { // the person's own body would block it
        door->BreachByHuman(human);
    }
}

void AdjustFacing(Mixer& mixer, const MotionState&, float degrees)
{
    mixer.AdjustFacing(degrees * kBFPi / 180);
}

void StartFireLoop(Mixer& mixer, const MotionState&, float)
{
    mixer.GetHuman().Tell(kMsgStartFireLoop);
}

void StopFireLoop(Mixer& mixer, const MotionState&, float)
{
    mixer.GetHuman().Tell(kMsgStopFireLoop);
}

struct Row {
    std::string_view name;
    Action action;
};
constexpr Row kRows[] = {
    {"FootDown", PutFootDown},
    {"LFoot_Down", PutFootDown},
    {"RFoot_Down", PutFootDown},
    {"EnablePhysics", EnablePhysics},
    {"Enable_Physics", EnablePhysics},
    {"StanceChange", ChangeStance},
    {"SetStance_Crouch", ChangeStance},
    {"SwapWeapon", SwapWeapon},
    {"SwapItem", SwapItem},
    {"ActivateItem", ActivateItem},
    {"DeactivateItem", DeactivateItem},
    {"ThrowItem", ThrowItem},
    {"PlaceItem", PlaceItem},
    {"OpenDoor", OpenDoor},
    {"BatterDoor", BatterDoor},
    {"AdjustFacing", AdjustFacing},
    {"ChargeWeapon", StartFireLoop},
    {"ReloadShell", StopFireLoop},
};

class HumanMotionEvent final : public MotionEvent {
public:
    HumanMotionEvent(Action action, float value) : mAction(action), mValue(value) {}
    void Fire(MotionEventContext& owner, const MotionState& state) const override
    {
        mAction(static_cast<Mixer&>(owner), state, mValue);
    }

private:
    Action mAction;
    float mValue;
};

float GetValue(std::string_view name, std::string_view text)
{
    constexpr float kShortBlend = 0.1f;
    return name == "Enable_Physics"                             ? kShortBlend
           : name == "RFoot_Down" || name == "SetStance_Crouch" ? 1
                                                                : ParseFloat(text);
}

class Maker final : public MotionEventMaker {
public:
    std::unique_ptr<MotionEvent> Create(std::uint16_t, const BFString& entry) const override
    {
        const std::string_view text = entry.View();
        const std::size_t end = std::min(text.find('%'), text.size());
        const Row* const row = std::ranges::find(kRows, text.substr(0, end), &Row::name);
        if (row == std::end(kRows)) {
            return nullptr;
        }
        const std::string_view value = text.substr(std::min(end + 1, text.size()));
        return std::make_unique<HumanMotionEvent>(row->action, GetValue(row->name, value));
    }
};

} // namespace

const MotionEventMaker& GetHumanMotionEvents()
{
    static const Maker maker;
    return maker;
}
