#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <vector>

class BFRoom;
class BFSimRoom;
class OzeSimController;
class PhysPhantom;
class SimDoor;
class SimHuman;
struct BFRayCastResult;

// Questions about the world that many ask. What is not there answers null or false.
class SimQueries {
public:
    static SimHuman* GetSimHumanFromID(std::int32_t id);             // null for anything but a person
    static float GetHumanFieldOfView(std::int32_t id);               // radians
    static BFVector3 GetHumanPoint(const SimHuman& human, int kind); // one of the six by which he is seen

    static bool AreMates(const SimHuman& one, const SimHuman& other); // in free-for-all nobody has any

    static bool HasLineOfSight(const SimHuman& human, const BFVector3& point); // nothing is in the way
    // Both answer whether something is.
    static bool CastRayWithSurface(const BFVector3& from, const BFVector3& direction, float length,
                                   BFRayCastResult& hit);
    static bool CastRayIgnoring(std::int32_t ignored, const BFVector3& from, const BFVector3& to,
                                BFRayCastResult& hit); // only walls count

    // Both move the point onto what is below it. False: there is nothing, and it stays.
    static bool SnapToFloor(BFVector3& point); // one to stand on, also from a little below it
    static bool DropToFloor(BFVector3& point); // anything
    static BFRoom* GetRenderRoomBelow(const BFVector3& point);
    static BFRoom* GetRoomInfo(std::uint32_t index);

    // What a phantom touches, each once; appends it.
    static bool CollectPhantomOverlaps(PhysPhantom& phantom, std::vector<OzeSimController*>& found,
                                       bool onlyPeople);
    static void SignalNamedObject(const BFString& name); // it is destroyed

    // In SimQueriesUse.cpp.
    static OzeSimController* FindInteractionTarget(const SimHuman& human); // what he can use from where he is
    static float GetUseRange(const SimHuman& human, const OzeSimController& object);
    static bool MayManipulate(const SimHuman& human, const OzeSimController& object); // by the rules
    static OzeSimController* FindAimTarget(const SimHuman& human, float& distance); // -1: he aims at nothing
    static SimHuman* FindFriendlyInLineOfFire(const SimHuman& shooter, const BFVector3& from,
                                              const BFVector3& to, std::int32_t team, float radius,
                                              bool sparesHostages = false); // also who isn't of the team
    static SimDoor* FindDoorInFront(const SimHuman& human, const BFSimRoom& room);
    static SimDoor* FindDoorInFrontNearby(const SimHuman& human);        // also in the rooms beside his own
    static bool CountExplosivesLinkedTo(const OzeSimController& placer); // proximity mines: at most one

protected:
    SimQueries() = default;
};
