#pragma once

#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/nodes/BFGroupNode.h"

class BFRoom;

// Something that stands in a room of the map: furniture, a door, a person. It is drawn with its room.
class Actor {
public:
    enum Flag : std::uint32_t {
        kLitByRoom = 1,
        kMarkedMaterial = 8, // has a part that is see-through or not ordinary
        kListed = 0x10,      // with all that a view shows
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

    bool ReadBin(std::istream& in); // the name alone
    void WriteBin(std::ostream& out) const;

    BFRoom* GetRoom() const { return mRoom; }
    void SetRoom(BFRoom* room); // null: in none; it comes last in the list of the room
    const BFString& GetRoomName() const;
    void SetNodeLightState(std::uint32_t state);

    void SyncNodeTransform(); // of a node that follows
    BFSphere GetBoundingSphere() const;
    bool IsVisibleThisFrame() const; // what nobody sees need not move in every frame
    void Draw(BFCamera& camera);

    std::uint32_t mFlags = kLitByRoom | kListed;
    Kind mKind = Kind::OwnPlace;
    int mCategory = kCharacterCategory; // that it is drawn in
    BFString mName = "Unnamed";
    BFRef<BFXformObject> mNode;
    // Not of a WorldNode.
    BFVector3 mPosition;
    BFQuaternion mOrientation;
    float mScale = 1;

private:
    friend class BFMapScene; // finds what is in view

    BFTransform GetPlace() const { return {mPosition, mOrientation.ToMatrix3(), mScale}; }

    BFRoom* mRoom = nullptr;
    std::uint32_t mSeenPass = 0; // the last one that found it in view
};
