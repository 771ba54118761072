// How people hear shots, doors and each other.
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/simulation/senses/SoundPortal.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/simulation/senses/SoundTrace.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFGameMessage.h"

#include <algorithm>
#include <cmath>

namespace {

using G = OzeGameConstants;

float GetNoise(const SimHuman& human) // the distance at which the person is heard in the open
{
    const HumanControls& controls = human.mState.mControls;
    const float noise = !controls.IsMoving()                                          ? G::kStandNoise
                        : controls.mKeys & kSpeedRun && controls.mStance == kStanding ? G::kRunNoise
                        : controls.mStance != kStanding                               ? G::kCrouchNoise
                                                                                      : G::kWalkNoise;
    return controls.mStance == kProne ? noise / 2 : noise;
}

// About 25 dB quieter than other shots. The sound event has its own range, but is missing if sound is off.
constexpr SoundRange kSilencedShot = {.mNearest = 0.04f, .mCutOff = 40};

bool IsSilent(const Firearm* gun, std::uint8_t slot) // thrown items, and guns whose file says so
{
    constexpr std::int32_t kNoSound = -1;
    return slot >= Inventory::kFirstItem ||
           (gun && gun->GetConfiguration().mRateOfFire.mModes[gun->GetFireMode()].mStartSound == kNoSound);
}

} // namespace

std::optional<float> SoundPropagationManager::GetAudibility(const SoundPlace& source,
                                                            const SoundPlace& listener,
                                                            const SoundRange& range)
{
    constexpr float kLossOfPercent = 95;
    if (BFVector3::Distance(source.mPoint, listener.mPoint) > range.mCutOff) {
        return {};
    }
    const std::optional<SoundPath> path = IntoMultipleRooms(source, listener);
    const int loss = path ? path->CostPath(range) : kInaudibleLoss;
    return loss >= kInaudibleLoss ? std::nullopt
                                  : std::optional(std::max(100 - float(loss) / kLossOfPercent, 0.0f));
}

float SoundPropagationManager::GetHearingFactor(const SoundPlace& source, const SoundPlace& listener)
{
    constexpr SoundRange kSteps = {.mNearest = 2, .mCutOff = 20};
    const std::optional<float> percent = GetAudibility(source, listener, kSteps);
    return percent ? std::pow(10.0f, -0.025f * (100 - *percent)) : 0;
}

void SoundPropagationManager::AlertHumansToSound(const SoundPlace& place, const OzeSimController& source,
                                                 Awareness::Detail kind, const SoundRange& range)
{
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        auto* const human = dynamic_cast<SimHuman*>(&object);
        if (!human || human == &source || human->IsDead() ||
            (human->mTeam == source.mTeam && !human->IsCivilian())) {
            return;
        }
        const std::optional<float> percent =
            GetAudibility(place, {human->GetRoom(), human->GetEyePoint()}, range);
        if (SoundTrace::sPeople) {
            BFConsole::Get().Printf("%s hears %.0f", human->mName.GetText(), percent.value_or(0));
        }
        if (percent && *percent >= human->mSenses.mHearingThreshold) {
            human->RaiseHearingThreshold(*percent);
            human->GetMentalImage()->AddEvent(source, place.mPoint, kind, *percent);
        }
    });
}

bool SoundPropagationManager::CanHearMovement(const SimHuman& observer, const OzeSimController& target,
                                              float distance)
{
    constexpr float kSquadShare = 0.75f;
    const auto* const human = dynamic_cast<const SimHuman*>(&target);
    const float noise = human ? GetNoise(*human) * observer.GetAlertnessFactor() : 0;
    if (distance >= noise) {
        return false;
    }
    const float factor = observer.GetRoom() == target.GetRoom()
                             ? 1
                             : GetHearingFactor({target.GetRoom(), target.GetTargetPoint()},
                                                {observer.GetRoom(), observer.GetEyePoint()});
    return distance < noise * factor * (observer.IsOfPlayersTeam() ? kSquadShare : 1);
}

void SoundPropagationManager::HandleShotNotice(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = Inventory::kNoSlot;
    OzeSimController* const shooter =
        mRooms && message.Read(id) ? OzeSimulationMgr::Get()->GetSimObjectFromID(id) : nullptr;
    message.Get(1, slot);
    const Firearm* const gun = SimShots::FindGun(shooter, slot);
    if (shooter && shooter->GetRoom() && !IsSilent(gun, slot)) {
        AlertHumansToSound({shooter->GetRoom(), shooter->GetPosition()}, *shooter, Awareness::kShot,
                           gun && gun->IsSuppressed() ? kSilencedShot : SoundRange());
    }
}

void SoundPropagationManager::HandleOperateDoor(const BFGameMessage& message)
{
    std::int32_t id = -1, user = -1;
    if (!mRooms || !message.Read(id, user)) {
        return;
    }
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const auto* const door = dynamic_cast<SimDoor*>(simulation.GetSimObjectFromID(id));
    const auto* const human = dynamic_cast<SimHuman*>(simulation.GetSimObjectFromID(user));
    if (door && !door->Refuses() && human && human->GetRoom()) {
        AlertHumansToSound({human->GetRoom(), human->GetPosition()}, *human, Awareness::kMovedDoor);
    }
}
