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

// Common queries about the world. They return null or false if nothing is found.
class SimQueries {
public:
    static SimHuman* GetSimHumanFromID(std::int32_t id);             // null if the object isn't a person
    static float GetHumanFieldOfView(std::int32_t id);               // radians
    static BFVector3 GetHumanPoint(const SimHuman& human, int kind); // 0 to 5: points for visibility tests

    static bool AreMates(const SimHuman& one, const SimHuman& other); // never in free-for-all

    static bool HasLineOfSight(const SimHuman& human, const BFVector3& point);
    // Both return whether the ray hits anything.
    static bool CastRayWithSurface(const BFVector3& from, const BFVector3& direction, float length,
                                   BFRayCastResult& hit);
    static bool CastRayIgnoring(std::int32_t ignored, const BFVector3& from, const BFVector3& to,
                                BFRayCastResult& hit); // hits walls only

    // Both move the point down to the surface below. If there is none, they return false and leave it there.
    static bool SnapToFloor(BFVector3& point); // a walkable floor; also from slightly below it
    static bool DropToFloor(BFVector3& point); // any surface
    static BFRoom* GetRenderRoomBelow(const BFVector3& point);
    static BFRoom* GetRoomInfo(std::uint32_t index);

    // Appends the objects that overlap the phantom, each once.
    static bool CollectPhantomOverlaps(PhysPhantom& phantom, std::vector<OzeSimController*>& found,
                                       bool onlyPeople);
    static void SignalNamedObject(const BFString& name); // destroys the object

    // In SimQueriesUse.cpp.
    static OzeSimController* FindInteractionTarget(const SimHuman& human); // in view and within reach
    static float GetUseRange(const SimHuman& human, const OzeSimController& object);
    static bool MayManipulate(const SimHuman& human, const OzeSimController& object); // if the rules allow
    static OzeSimController* FindAimTarget(const SimHuman& human, float& distance);   // distance -1: no hit
    static SimHuman* FindFriendlyInLineOfFire(const SimHuman& shooter, const BFVector3& from,
                                              const BFVector3& to, std::int32_t team, float radius,
                                              bool sparesHostages = false); // civilians count as friends
    static SimDoor* FindDoorInFront(const SimHuman& human, const BFSimRoom& room);
    static SimDoor* FindDoorInFrontNearby(const SimHuman& human);        // also searches neighbouring rooms
    static bool CountExplosivesLinkedTo(const OzeSimController& placer); // true: at most one proximity mine

protected:
    SimQueries() = default;
};
