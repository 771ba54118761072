// Finds what people can use from where they are.
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UseRay.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

// People can't look straight down, so looking at the ground near their feet selects a charge in between.
static bool FindChargeAtFeet(const SimHuman& human, BFRayCastResult& hit)
{
    constexpr float kNear = 1.2f, kLow = 0.3f, kAside = 0.3f;
    const BFVector3 ground = hit.mPoint, feet = human.GetFeetPosition(), eye = human.GetViewPoint();
    OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (!simulation || BFVector3::Distance(feet, ground) > kNear || ground.z - feet.z > kLow ||
        dynamic_cast<const SimExplosive*>(hit.mOwner)) {
        return false;
    }
    bool isFound = false;
    simulation->VisitRing([&](const OzeSimController& object) {
        if (isFound || object.GetClassID() != SimExplosive::kClassID || !object.IsUsable() ||
            PointSegmentDistance({feet, ground}, object.GetPosition()) > kAside) {
            return;
        }
        const BFVector3 way = object.GetBoundsCentre() - eye;
        BFRayCastResult charge;
        isFound =
            BFSimScene::Get()->CastRay({eye, way.GetNormalized()}, charge, way.Length(), &human, kUseRay) &&
            charge.mOwner == &object;
        hit = isFound ? charge : hit;
    });
    return isFound;
}

bool CastUseRay(const SimHuman& human, float length, BFRayCastResult& hit)
{
    constexpr float kRadius = 0.05f;
    const BFSimScene& scene = *BFSimScene::Get();
    const BFVector3 eye = human.GetViewPoint(), way = human.GetViewDirection();
    const bool isFound = scene.CastRay({eye, way}, hit, length, &human, kUseRay);
    if (isFound && (FindChargeAtFeet(human, hit) || hit.mOwner || hit.mLadder)) {
        return true;
    }
    // Looking between the legs of a hostage selects the hostage, not the floor behind.
    BFSphereCastResult body;
    const BFVector3 end = isFound ? hit.mPoint : eye + way * length;
    const bool isSomebody = scene.SphereCast(eye, end, kRadius, body, &human, kUseRay, 0);
    const auto* const person = isSomebody ? dynamic_cast<const SimHuman*>(body.mOwner) : nullptr;
    if (!person || !person->IsUsable() || person->IsDead()) {
        return isFound;
    }
    hit = body;
    return true;
}

float SimQueries::GetUseRange(const SimHuman& human, const OzeSimController& object)
{
    using Constants = OzeGameConstants;
    if (object.GetClassID() == SimHuman::kClassID) {
        return Constants::kHostageUseRange;
    }
    if (object.GetClassID() == SimExplosive::kClassID) {
        return Constants::kPickUpRange; // it lies at the person's feet
    }
    if (!object.IsManipulatable()) {
        const auto* const door = dynamic_cast<const SimDoor*>(&object); // a door ajar has swung away
        return door && door->HasFlag(SimDoor::kAjar) ? Constants::kDoorUseRange : Constants::kUseRange;
    }
    const std::int32_t kind = object.GetObjectKind();
    return kind == SimManipulatableObject::kCamera     ? Constants::kCameraUseRange
           : human.IsNotPlayerControlled()             ? Constants::kAIUseRange
           : kind == SimManipulatableObject::kPickedUp ? Constants::kPickUpRange
                                                       : Constants::kUseRange;
}

// Mercenaries may only turn their cameras back on.
static bool IsToStayOn(const SimHuman& human, const OzeSimController& object)
{
    const auto* const camera = dynamic_cast<const SimSecurityCamera*>(&object);
    return camera && camera->GetCameraState() != SimSecurityCamera::kOff &&
           SimSecurityCamera::IsWatcher(human);
}

bool SimQueries::MayManipulate(const SimHuman& human, const OzeSimController& object)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return !IsToStayOn(human, object) &&
           (!rules || rules->CheckObjectivesForActor(human.GetControllerSlot(), object, false));
}

OzeSimController* SimQueries::FindInteractionTarget(const SimHuman& human)
{
    BFRayCastResult hit;
    if (!CastUseRay(human, OzeGameConstants::kMostUseRange, hit)) {
        return nullptr;
    }
    OzeSimController* const object = SimExplosive::FindUsedThing(hit.mOwner);
    const bool isUsable = object && object->IsUsable() && !object->IsDead();
    return isUsable && hit.mDistance <= GetUseRange(human, *object) ? object : nullptr;
}

OzeSimController* SimQueries::FindAimTarget(const SimHuman& human, float& distance)
{
    constexpr float kFar = 10000;
    BFRayCastResult hit;
    distance = -1;
    if (!BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit, kFar, &human,
                                    kAimRay)) {
        return nullptr;
    }
    distance = hit.mDistance;
    const float magnification =
        std::tan(OzeGameConstants::kFieldOfView / 2) / std::tan(human.mState.mLife.mFieldOfView / 2);
    const bool isNear = distance <= OzeGameConstants::kAimRange * magnification;
    return isNear ? dynamic_cast<OzeSimController*>(hit.mOwner) : nullptr;
}

SimHuman* SimQueries::FindFriendlyInLineOfFire(const SimHuman& shooter, const BFVector3& from,
                                               const BFVector3& to, std::int32_t team, float radius,
                                               bool sparesHostages)
{
    const BFVector3 way = to - from;
    const auto isSpared = [&](const OzeSimController& object) { // the squad spares all but active enemies
        const auto* const human = dynamic_cast<const SimHuman*>(&object);
        return human && (human->mTeam == team || (sparesHostages && human->IsCivilian()) ||
                         (shooter.IsOfPlayersTeam() && (!human->GetStatusFlag() || human->mSenses.mIsAlert)));
    };
    const auto isInTheWay = [&](const BFRef<OzeSimController>& object) {
        const BFVector3 there = object->GetTargetPoint() - from;
        return object.Get() != &shooter && !object->IsDead() && there.Dot(way) > 0 &&
               there.LengthSquared() < way.LengthSquared() &&
               RaySphereIntersect({from, way.GetNormalized()}, {object->GetTargetPoint(), radius}) &&
               isSpared(*object);
    };
    const auto& objects = OzeSimulationMgr::Get()->GetSimObjects();
    const auto found = std::ranges::find_if(objects, isInTheWay);
    return found == objects.end() ? nullptr : static_cast<SimHuman*>(found->Get());
}

SimDoor* SimQueries::FindDoorInFront(const SimHuman& human, const BFSimRoom& room)
{
    const BFVector3 eye = human.GetViewPoint();
    for (BFSimEntity* const object : room.GetObjects()) {
        auto* const door = dynamic_cast<SimDoor*>(object);
        if (!door || !door->IsUsable()) {
            continue;
        }
        const BFVector3 way = door->GetPointWorld(0) - eye;
        if (way.Length() < OzeGameConstants::kDoorUseRange && way.Dot(human.GetViewDirection()) > 0) {
            return door;
        }
    }
    return nullptr;
}

SimDoor* SimQueries::FindDoorInFrontNearby(const SimHuman& human)
{
    const BFSimRoom* const room = human.GetRoom();
    SimDoor* door = room ? FindDoorInFront(human, *room) : nullptr;
    for (std::size_t i = 0; room && !door && i < room->mNeighbours.size(); ++i) {
        door = FindDoorInFront(human, *room->mNeighbours[i]);
    }
    return door;
}

bool SimQueries::CountExplosivesLinkedTo(const OzeSimController& placer)
{
    int count = 0;
    OzeSimulationMgr::Get()->VisitRing([&](const OzeSimController& object) {
        const auto* const mine = dynamic_cast<const SimExplosive*>(&object);
        count += mine && mine->GetItemClass() == ItemClass::ProximityMine &&
                 mine->GetPlacer() == placer.GetObjectID();
    });
    return count <= 1;
}
