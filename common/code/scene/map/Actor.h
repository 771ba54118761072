#pragma once

#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/nodes/BFGroupNode.h"

class BFRoom;

// An object in a room of the map, such as furniture, a door or a person. It is drawn with its room.
class Actor {
public:
    enum Flag : std::uint32_t {
        kLitByRoom = 1,
        kMarkedMaterial = 8, // has a part that is transparent or not kOrdinary
        kListed = 0x10,      // drawn when in view
        kNotSimulated = 0x20,
        kFromMap = 0x80
    };
    enum class Kind : std::uint32_t {
        SharedNode, // the node moves to the actor only while it is drawn
        WorldNode,  // the node has its own position in the world
        OwnPlace    // the node follows the actor
    };

    Actor() = default;
    ~Actor() { SetRoom(nullptr); }
    Actor(const Actor&) = delete;
    Actor& operator=(const Actor&) = delete;

    bool ReadBin(std::istream& in); // only the name
    void WriteBin(std::ostream& out) const;

    BFRoom* GetRoom() const { return mRoom; }
    void SetRoom(BFRoom* room); // may be null; appends the actor to the room's list
    const BFString& GetRoomName() const;
    void SetNodeLightState(std::uint32_t state);

    void SyncNodeTransform(); // does nothing unless mKind is OwnPlace
    BFSphere GetBoundingSphere() const;
    bool IsVisibleThisFrame() const; // invisible actors needn't move in every frame
    void Draw(BFCamera& camera);

    std::uint32_t mFlags = kLitByRoom | kListed;
    Kind mKind = Kind::OwnPlace;
    int mCategory = kCharacterCategory; // a BFDrawCategory
    BFString mName = "Unnamed";
    BFRef<BFXformObject> mNode;
    // Unused with WorldNode.
    BFVector3 mPosition;
    BFQuaternion mOrientation;
    float mScale = 1;

private:
    friend class BFMapScene; // determines what is in view

    BFTransform GetPlace() const { return {mPosition, mOrientation.ToMatrix3(), mScale}; }

    BFRoom* mRoom = nullptr;
    std::uint32_t mSeenPass = 0; // last pass that found it in view
};
