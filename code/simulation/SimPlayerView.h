#pragma once

#include <cstddef>

class SimDoor;
class SimHuman;
struct BFVector3;

// Markers over a view, and the level of detail of people in it. Updated after the view's camera has moved.
class SimPlayerView {
public:
    struct ScreenPoint {
        float x, y; // pixels
        bool isInside;
    };
    static ScreenPoint Project(const BFVector3& point);

    // Both fill gHUDMarkers: frames around usable objects, and names above teammates.
    static void UpdateObjectHighlights(const SimHuman& player, std::size_t view);
    static void UpdateTeamMarkers(const SimHuman& player, std::size_t view);
    static bool UpdateDoorIndicator(const SimHuman& player); // over the handle of a usable door
    enum class DoorMarker { Open, Shut };
    static bool IsDoorMarkerOnScreen(const SimDoor& door, DoorMarker marker);

protected:
    SimPlayerView() = default;
    static void UpdateHumanDetail(); // sets the level of detail by distance
};
