// What people can use from where they are.
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

float GetUseRange(const SimHuman& human, const OzeSimController& object)
{
    using Constants = OzeGameConstants;
    if (object.GetClassID() == SimHuman::kClassID) {
        return Constants::kHostageUseRange;
    }
    if (!object.IsManipulatable()) {
        return Constants::kUseRange;
    }
    const std::int32_t kind = object.GetObjectKind();
    return kind == SimManipulatableObject::kCamera     ? Constants::kCameraUseRange
           : human.IsNotPlayerControlled()             ? Constants::kRemoteUseRange
           : kind == SimManipulatableObject::kPickedUp ? Constants::kPickUpRange
                                                       : Constants::kUseRange;
}

SimDoor* FindDoorInFront(const SimHuman& human, const BFSimRoom& room)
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

} // namespace

OzeSimController* SimQueries::FindInteractionTarget(const SimHuman& human)
{
    BFRayCastResult hit;
    if (!BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit,
                                    OzeGameConstants::kMostUseRange, &human, kUseRay)) {
        return nullptr;
    }
    auto* const object = dynamic_cast<OzeSimController*>(hit.mOwner);
    const bool isUsable = object && object->IsUsable() && !object->IsDead();
    return isUsable && hit.mDistance <= GetUseRange(human, *object) ? object : nullptr;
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
