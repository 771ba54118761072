#pragma once

#include "common/code/scene/BFGroupNode.h"

class BFRoom;

// Something that stands in a room of the map: furniture, a door, a person. It is drawn with its room.
class Actor {
public:
    enum Flag : std::uint32_t {
        kLitByRoom = 1,
        kSeenFromNextRoom = 2, // even when nobody looks into its own
        kMarkedMaterial = 8,
        kListed = 0x10, // with all that a view shows
        kNotSimulated = 0x20,
        kFromMap = 0x80
    };
    enum class Kind : std::uint32_t {
        SharedNode, // the place of the actor counts only while it is drawn
        WorldNode,  // the node has its place in the world
        OwnPlace    // the node follows the actor
    };

    Actor() = default;
    ~Actor() { SetRoom(nullptr); }
    Actor(const Actor&) = delete;
    Actor& operator=(const Actor&) = delete;

    BFRoom* GetRoom() const { return mRoom; }
    void SetRoom(BFRoom* room); // null: in none; it comes last in the list of the room
    void SetNodeLightState(std::uint32_t state);

    std::uint32_t mFlags = kLitByRoom | kListed;
    Kind mKind = Kind::OwnPlace;
    int mDrawClass = 1;
    BFString mName = "Unnamed";
    BFRef<BFXformObject> mNode;

private:
    BFRoom* mRoom = nullptr;
};
