#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/view/BFRect.h"

#include <vector>

class Actor;
class BFMirror;
class BFRoom;

// A visible room, and the part of the screen that it is seen through.
struct SceneImageEntry {
    BFRoom* room;
    BFRect rect;
    BFRect walked; // largest rectangle that portals were followed from
};

// One rendered view of a frame: that of the camera, or what all mirrors in one plane show.
struct SceneImage {
    std::vector<SceneImageEntry> entries; // starts with startRoom, if any
    std::vector<Actor*> actors;
    BFRoom* startRoom = nullptr;
    BFRect rect;
    bool isDrawn = false;

    std::vector<BFMirror*> mirrors; // empty: the camera's own view
    BFRect mirrorRect;              // part of the screen that the mirrors cover
    bool reflects = false;          // otherwise it shows what is behind the surface
    bool isDrawnLate = false;       // after the other mirrors; blended over the main view
    bool hidesRooms = false;
    bool isNested = false; // drawn with the options for nested reflections
    BFPlane plane;         // nothing behind it is drawn
    BFMatrix reflection;

    void Start(BFRoom* room, const BFRect& within) // reuses allocated memory
    {
        entries.clear();
        actors.clear();
        mirrors.clear();
        startRoom = room;
        rect = within;
        mirrorRect = {};
        isDrawn = reflects = isDrawnLate = hidesRooms = isNested = false;
    }
    bool IsMirror() const { return !mirrors.empty(); }
};
