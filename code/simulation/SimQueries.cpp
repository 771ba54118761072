#include "code/simulation/SimQueries.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/physics/PhysPhantom.h"

#include <algorithm>

SimHuman* SimQueries::GetSimHumanFromID(std::int32_t id)
{
    return dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
}

float SimQueries::GetHumanFieldOfView(std::int32_t id)
{
    const SimHuman* const human = GetSimHumanFromID(id);
    return human ? human->mState.mLife.mFieldOfView : OzeGameConstants::kFieldOfView;
}

BFVector3 SimQueries::GetHumanPoint(const SimHuman& human, int kind)
{
    constexpr int kPoints = 6;
    return kind >= 0 && kind < kPoints ? human.GetSightPoint(kind) : BFVector3();
}

bool SimQueries::AreMates(const SimHuman& one, const SimHuman& other)
{
    return one.mTeam == other.mTeam && !SimPeople::IsFreeForAll();
}

bool SimQueries::CastRayWithSurface(const BFVector3& from, const BFVector3& direction, float length,
                                    BFRayCastResult& hit)
{
    return BFSimScene::Get()->CastRay({from, direction}, hit, length, nullptr, kThrowWallRay);
}

bool SimQueries::CastRayIgnoring(std::int32_t ignored, const BFVector3& from, const BFVector3& to,
                                 BFRayCastResult& hit)
{
    const BFVector3 way = to - from;
    const OzeSimController* const object = OzeSimulationMgr::Get()->GetSimObjectFromID(ignored);
    return !way.IsZero() &&
           BFSimScene::Get()->CastRay({from, way.GetNormalized()}, hit, way.Length(), object, kWallRay);
}

bool SimQueries::HasLineOfSight(const SimHuman& human, const BFVector3& point)
{
    const BFVector3 way = point - human.GetViewPoint();
    BFRayCastResult hit;
    return way.IsZero() || !BFSimScene::Get()->CastRay({human.GetViewPoint(), way.GetNormalized()}, hit,
                                                       way.Length(), &human, kThrowRay);
}

bool SimQueries::SnapToFloor(BFVector3& point)
{
    constexpr float kRaise = 1;
    BFFloorQueryResult floor;
    const bool isFound = BFSimScene::Get()->FindFloor(point + BFVector3{0, 0, kRaise}, floor);
    if (isFound) {
        point.z = floor.mHeight;
    }
    if (IsNearlyZero(point.z)) {
        point.z = 0;
    }
    return isFound;
}

bool SimQueries::DropToFloor(BFVector3& point)
{
    constexpr float kFar = 10000;
    BFRayCastResult hit;
    const bool isFound = BFSimScene::Get()->CastRay({point, {0, 0, -1}}, hit, kFar, nullptr, kUseRay);
    if (isFound) {
        point = hit.mPoint;
    }
    return isFound;
}

BFRoom* SimQueries::GetRenderRoomBelow(const BFVector3& point)
{
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point);
    return room ? room->mRoom : nullptr;
}

BFRoom* SimQueries::GetRoomInfo(std::uint32_t index)
{
    const BFSimRoom* const room = BFSimScene::Get()->GetRoom(index);
    return room ? room->mRoom : nullptr;
}

bool SimQueries::CollectPhantomOverlaps(PhysPhantom& phantom, std::vector<OzeSimController*>& found,
                                        bool onlyPeople)
{
    struct Owners : PhysHitCollector {
        void AddHit(const PhysHit& hit) override
        {
            auto* const object = dynamic_cast<OzeSimController*>(
                static_cast<BFSimEntity*>(hit.object->GetProperty(kOwnerProperty)));
            const bool isMeant = object && (!onlyPeople || object->GetClassID() == SimHuman::kClassID);
            if (isMeant && std::ranges::count(found, object) == 0) {
                found.push_back(object);
            }
        }
        std::vector<OzeSimController*>& found;
        const bool onlyPeople;

        Owners(std::vector<OzeSimController*>& list, bool people) : found(list), onlyPeople(people) {}
    };
    Owners owners(found, onlyPeople);
    phantom.GetOverlaps(owners, false);
    return !found.empty();
}

void SimQueries::SignalNamedObject(const BFString& name)
{
    if (const OzeSimController* const object = OzeSimulationMgr::Get()->FindControllerByName(name)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgDestroyObject, object->GetObjectID());
    }
}
