#pragma once

class SetupObjectLists;

// The things that a mission places in the world.
class SimMissionObjects {
public:
    static void CreateMissionObjects(const SetupObjectLists& lists); // on all machines

protected:
    SimMissionObjects() = default;
};
