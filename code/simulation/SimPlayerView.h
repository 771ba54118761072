#pragma once

#include <cstddef>

class SimDoor;
class SimHuman;
struct BFVector3;

// What a player is shown of the world, beside its picture. For each view, after its camera has moved.
class SimPlayerView {
public:
    struct ScreenPoint {
        float x, y; // pixels
        bool isInside;
    };
    static ScreenPoint Project(const BFVector3& point);

    // Into gHUDMarkers: the frame around what he can use, and names over his mates.
    static void UpdateObjectHighlights(const SimHuman& player, std::size_t view);
    static void UpdateTeamMarkers(const SimHuman& player, std::size_t view);
    static bool UpdateDoorIndicator(const SimHuman& player); // over the handle of a door that he can use
    enum class DoorMarker { Open, Shut };
    static bool IsDoorMarkerOnScreen(const SimDoor& door, DoorMarker marker);

protected:
    SimPlayerView() = default;
    static void UpdateHumanDetail(); // those far away need fewer triangles
};
