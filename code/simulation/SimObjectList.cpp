#include "code/simulation/SimObjectList.h"

#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <array>

namespace {

// Classes of objects that don't come with the map. They are listed as soon as they are created.
constexpr std::array kListedClasses = {SimHuman::kClassID,     SimProjectile::kClassID,
                                       SimExplosive::kClassID, SimSecurityCamera::kClassID,
                                       SimCTFObject::kClassID, SimManipulatableObject::kClassID,
                                       SimSoftBody::kClassID,  SimAdvertisement::kClassID};

void TellLinked(const OzeSimController& object, std::uint16_t id)
{
    if (object.IsManipulatable()) {
        PostToLocalSlot(id, object.GetObjectID());
    }
}

} // namespace

SimObjectList::SimObjectList() = default;

SimObjectList::~SimObjectList() = default;

void SimObjectList::RegisterObjectHandlers()
{
    using L = SimObjectList;
    static constexpr BFHandlerRow<L> kRows[] = {
        {kMsgGameObjectCreated, &L::HandleGameObjectCreated},
        {kMsgDeleteGameObject, &L::HandleDeleteObject},
        {kMsgRemoveCreatedObject, &L::HandleRemoveCreatedObject},
    };
    RegisterHandlers(*this, kRows);
}

void SimObjectList::AddSimObject(OzeSimController& object)
{
    if (!object.mName.IsEmpty() && !mNames.Find(object.mName)) { // a name refers to its first object
        mNames.Insert(object.mName, &object);
    }
    mObjects.emplace_back(&object);
    if (!object.HasFlag(OzeSimController::kOutOfWorld)) {
        LinkForUpdate(object);
    }
}

void SimObjectList::RemoveSimObject(OzeSimController& object)
{
    const BFRef<OzeSimController> held = &object;
    UnlinkSimObject(object);
    std::erase(mObjects, held);
    if (mNames.Find(object.mName) != &object) {
        return;
    }
    mNames.Remove(object.mName);
    const auto next = std::ranges::find(mObjects, object.mName, [](const auto& each) { return each->mName; });
    if (next != mObjects.end()) {
        mNames.Insert(object.mName, next->Get());
    }
}

void SimObjectList::LinkForUpdate(OzeSimController& object)
{
    if (std::ranges::count(mRing, &object) == 0) {
        mRing.push_back(&object);
        TellLinked(object, kMsgObjectLinked);
    }
}

bool SimObjectList::UnlinkSimObject(OzeSimController& object)
{
    const auto place = std::ranges::find(mRing, &object);
    if (place == mRing.end()) {
        return false;
    }
    for (auto& next : mWalks) {
        if (next == place) {
            ++next;
        }
    }
    mRing.erase(place);
    TellLinked(object, kMsgObjectUnlinked);
    return true;
}

OzeSimController* SimObjectList::GetSimObjectFromID(std::int32_t id) const
{
    return BFGameObjectMgr::Find<OzeSimController>(id);
}

void SimObjectList::HandleGameObjectCreated(const BFGameMessage& message)
{
    auto* const object = dynamic_cast<OzeSimController*>(message.GetObject(0));
    if (object && !object->mNode && object->GetClassID() != SimHuman::kClassID) { // its model failed to load
        PostToLocalSlot(kMsgDeleteGameObjectNow, object->GetObjectID());
        return;
    }
    if (object && std::ranges::count(kListedClasses, object->GetClassID()) > 0) {
        mHumanCount += object->GetClassID() == SimHuman::kClassID ? 1 : 0;
        AddSimObject(*object);
    }
}

void SimObjectList::HandleDeleteObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (OzeSimController* const object = message.Read(id) ? GetSimObjectFromID(id) : nullptr) {
        mDeleted.emplace_back(object);
    }
}

void SimObjectList::HandleRemoveCreatedObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (OzeSimController* const object = message.Read(id) ? GetSimObjectFromID(id) : nullptr) {
        mHidden.emplace_back(object);
    }
}

void SimObjectList::FinishRemovals()
{
    for (const BFRef<OzeSimController>& object : std::exchange(mDeleted, {})) {
        object->LeaveWorld();
        RemoveSimObject(*object);
    }
}

void SimObjectList::FinishHiddenRemovals()
{
    for (const BFRef<OzeSimController>& object : std::exchange(mHidden, {})) {
        object->LeaveWorld();
    }
}

void SimObjectList::ClearObjects()
{
    mRing.clear();
    std::ranges::fill(mWalks, mRing.end());
    mNames.Clear();
    mDeleted.clear();
    mHidden.clear();
    mObjects.clear();
    mHumanCount = 0;
}

void SimObjectList::ClearMissionObjects()
{
    const auto objects = mObjects; // a copy, as the loop removes objects
    for (const BFRef<OzeSimController>& object : objects) {
        if (object->mIsOfMap) {
            object->Reset();
        } else {
            object->LeaveWorld();
            RemoveSimObject(*object);
            PostToLocalSlot(kMsgDeleteGameObjectNow, object->GetObjectID());
        }
    }
    mDeleted.clear();
    mHidden.clear();
    mHumanCount = 0;
}
