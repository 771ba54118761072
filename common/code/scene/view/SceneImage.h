#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/view/BFRect.h"

#include <vector>

class Actor;
class BFMirror;
class BFRoom;

// A room in view, and the part of the screen through which it is seen.
struct SceneImageEntry {
    BFRoom* room;
    BFRect rect;
    BFRect walked; // the largest from which the walk went on
};

// What one picture of a frame shows: the view of the camera itself, or what is seen in mirrors of one plane.
struct SceneImage {
    std::vector<SceneImageEntry> entries; // the first is the room in which it starts
    std::vector<Actor*> actors;
    BFRoom* startRoom = nullptr;
    BFRect rect;
    bool isDrawn = false;

    std::vector<BFMirror*> mirrors; // none: the view of the camera
    BFRect mirrorRect;              // the part of the screen where they are
    bool reflects = false;          // else it shows what lies behind the surface
    bool isDrawnLate = false;       // after the other mirrors: their surfaces wait for the main view
    bool hidesRooms = false;
    bool isNested = false; // shows as little as a reflection in a reflection
    BFPlane plane;         // nothing behind it is drawn
    BFMatrix reflection;

    void Start(BFRoom* room, const BFRect& within) // keeps the memory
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
