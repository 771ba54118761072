#pragma once

#include "common/code/core/BFString.h"

class Actor;
class BFGameMessage;
class SetupObjectLists;
class SimDynamic;

// Loads a map, creates controllers for interactive objects and snaps the mission's positions to the floors.
class SimMapLoad {
public:
    void CreateMapObjectController(Actor& actor); // the tags in its name decide the class

protected:
    SimMapLoad() = default;
    void RegisterMapHandlers();

private:
    void HandleLoadMap(const BFGameMessage& message);
    bool LoadMapFile(const BFString& name);
    static void InitializeMapControllers(bool isSameMap); // creates bodies, fills openings
    static void FillOpenings(SimDynamic& thing);
    static void AdjustHeightsOverFloors(const SetupObjectLists& lists);
    static void ApplyRoomSettings(const SetupObjectLists& lists);
    static void CreateHingeConstraints(); // in SimMapLoadHinges.cpp
    static void CreateSoftBodies(const SetupObjectLists& lists);
};
