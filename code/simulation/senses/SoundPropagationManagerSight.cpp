// How people see each other.
#include "code/data/ItemData.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/simulation/senses/PerceptionManager.h"
#include "code/simulation/senses/Sight.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>

namespace {

constexpr std::size_t kPhases = 12;
constexpr int kMostRays = 64; // per frame; the remaining people continue in the next one

// Recon soldiers are only heard and seen within these fractions of the usual distances.
float gReconSound = 0.5f, gReconSight = 0.7f;
const BFConsoleVariable kVariables[] = {{"CorvaleReconSoundMod", &gReconSound, "float"},
                                        {"CorvaleReconSightMod", &gReconSight, "float"}};

bool IsRecon(const OzeSimController& object)
{
    const auto* const human = dynamic_cast<const SimHuman*>(&object);
    return human && human->mRole.mPlayerClass == clsRecon &&
           human->mRole.mActorState == std::uint32_t(ActorSide::Corvale);
}

float GetEffectiveDistance(const SimHuman& observer, const OzeSimController& target)
{
    constexpr float kLeast = 0.5f;
    const BFVector3 way = target.GetTargetPoint() - observer.GetEyePoint();
    const float level = BFVector3{way.x, way.y, 0}.Length();
    return BFVector3{std::max(level - 2 * kHumanRadius, kLeast), 0, way.z}.Length();
}

} // namespace

bool SoundPropagationManager::LookAt(SimHuman& observer, const OzeSimController& target, bool isTracked,
                                     bool isNear)
{
    const auto* const human = dynamic_cast<const SimHuman*>(&target);
    MentalImage& image = *observer.GetMentalImage();
    bool isSeen = false;
    for (int i = 0; i < (isTracked && human ? MentalImage::kBodyPoints : 1); ++i) {
        const int part = (mSightPoint + i) % MentalImage::kBodyPoints;
        const BFVector3 point = human ? human->GetSightPoint(part) : target.GetTargetPoint();
        ++mRays;
        if (Sight(observer, point).IsClear()) {
            image.SeeObjectPoint(target, point, isNear, part,
                                 isNear ? Awareness::kIdentified : Awareness::kSeen);
            isSeen = true;
        } else if (isTracked) {
            image.LoseSightOfPoint(target, part);
        }
    }
    return isSeen;
}

void SoundPropagationManager::CheckAwareness(SimHuman& observer, OzeSimController& target)
{
    constexpr float kClose = 5; // anything in view is always noticed this close
    MentalImage& image = *observer.GetMentalImage();
    const Awareness* const known = image.FindEntry(target.GetObjectID());
    const bool isTracked = known && known->IsSighting();
    const bool isRecon = IsRecon(target);
    const float sightShare = isRecon ? gReconSight : 1, soundShare = isRecon ? gReconSound : 1;

    const Sight sight(observer, target.GetTargetPoint());
    const float distance = sight.GetDistance();
    const float range =
        sightShare * observer.mSenses.mSightRange * OzeSimulationMgr::Get()->GetSpottingDistance();
    const float chance = sight.GetAttention() * target.GetDetectionRadius();
    const bool isNoticed = chance > 0 && distance <= range &&
                           (isTracked || distance <= kClose || BFRandom::GetShared().GetFloat() <= chance);
    const bool isNear = GetEffectiveDistance(observer, target) <= chance * range;
    if (isNoticed && LookAt(observer, target, isTracked, isNear)) {
        return;
    }
    if (CanHearMovement(observer, target, distance / soundShare)) {
        image.SeeObject(target);
    } else {
        image.LoseSight(target);
    }
}

void SoundPropagationManager::ChooseObservers()
{
    std::size_t index = 0;
    for (OzeSimController* const object : mSensed) {
        if (object->GetMentalImage() && !object->IsDead()) {
            if (index++ % kPhases == mPhase || object->IsActionPending()) {
                mObservers.push_back(object->GetObjectID());
                object->ClearAction();
            }
        }
    }
    mPhase = (mPhase + 1) % kPhases;
    if (mPhase == 0) { // after a full round: otherwise each person would always test the same point
        mSightPoint = (mSightPoint + 1) % MentalImage::kBodyPoints;
    }
}

void SoundPropagationManager::UpdatePerception()
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    mSensed.clear();
    simulation.VisitRing([this](OzeSimController& object) {
        if (object.GetClassID() == SimHuman::kClassID || object.GetClassID() == SimProjectile::kClassID) {
            mSensed.push_back(&object);
        }
    });
    if (mObservers.empty()) {
        ChooseObservers();
    }
    mRays = 0;
    for (; !mObservers.empty(); mObservers.pop_back(), mTarget = 0) {
        auto* const observer = dynamic_cast<SimHuman*>(simulation.GetSimObjectFromID(mObservers.back()));
        for (; observer && mTarget < mSensed.size(); ++mTarget) {
            OzeSimController& target = *mSensed[mTarget];
            if (mRays > kMostRays - MentalImage::kBodyPoints) {
                return;
            }
            if (&target == observer) {
                continue;
            }
            if (target.GetClassID() == SimHuman::kClassID && target.IsDead()) {
                ++mRays;
                simulation.GetPerception().TestBodyNotice(*observer, target);
            } else {
                CheckAwareness(*observer, target);
            }
        }
    }
}
