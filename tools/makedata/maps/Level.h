#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/models/Shapes.h"

#include <filesystem>

// A map as assets/sample-src/level.xml describes it.

struct LevelSurface : DataRecord<LevelSurface> {
    static const Form<LevelSurface> kForm;

    BFString mName, mTexture;
    float mSize = 2;              // units per repeat of the texture; 0: once on each face
    std::uint16_t mMaterial = 42; // decides how footsteps and bullet impacts sound and look
    std::uint16_t mClass = 0;     // the sum of what passes: 1 bullets, 2 thrown objects, 4 sight
    bool mGlows = false;          // self-lit, like a window seen from inside
    std::uint16_t mReflects = 0;  // percent; only for panes, all in one plane per room
};

struct LevelRoom : DataRecord<LevelRoom> {
    static const Form<LevelRoom> kForm;

    BFBox GetBox() const { return {mFrom, mTo}; }

    BFString mName;
    BFVector3 mFrom, mTo;
    bool mIsOutdoor = false; // has no ceiling
    BFString mFloor, mWall, mCeiling;
};

// A passage or window, upright in the common wall of two rooms.
struct LevelOpening : DataRecord<LevelOpening> {
    static const Form<LevelOpening> kForm;

    bool IsAlongY() const { return mAlong == "y"; }
    BFVector3 GetAlong() const { return IsAlongY() ? BFVector3(0, 1, 0) : BFVector3(1, 0, 0); }
    BFVector3 GetStart() const { return mAt - GetAlong() * (mWidth / 2); }
    std::array<BFVector3, 4> GetCorners() const; // clockwise from GetStart()

    BFString mName; // the letters before "_" give its kind: "d" has a door
    BFString mFirstRoom, mSecondRoom;
    BFVector3 mAt; // middle of the lower edge
    BFString mAlong;
    float mWidth = 1, mHeight = 2.4f;
    BFString mDoor; // surface of the door leaf; empty: no door
};

struct LevelBlock : DataRecord<LevelBlock> {
    static const Form<LevelBlock> kForm;

    BFBox GetBox() const { return {mFrom, mTo}; }

    BFString mRoom, mSurface;
    BFString mTop; // surface of its top, if different
    BFVector3 mFrom, mTo;
    bool mIsWalkable = false; // people may stand on it
    bool mIsSolid = true;     // false: only visible, like a beam or a door frame
    bool mIsBarrier = false;  // invisible, and stops only people
};

// A flat picture on a wall, such as a window or a sign, or on the floor, such as a puddle.
struct LevelPane : DataRecord<LevelPane> {
    static const Form<LevelPane> kForm;

    bool IsOnFloor() const { return mAlong == "floor"; }
    Panel GetPanel(const LevelRoom& room) const; // hangs just in front of the wall

    BFString mRoom, mSurface;
    BFVector3 mAt;   // middle of the lower edge
    BFString mAlong; // "x", "y" or "floor"
    float mWidth = 1, mHeight = 1;
};

// A different surface on a part of a floor.
struct LevelPatch : DataRecord<LevelPatch> {
    static const Form<LevelPatch> kForm;

    Panel GetPanel() const; // a little above the floor

    BFString mRoom, mSurface;
    BFVector3 mFrom, mTo;
};

// An object that can be placed many times: a model and its collision box, if any.
struct LevelThing : DataRecord<LevelThing> {
    static const Form<LevelThing> kForm;

    bool IsSolid() const { return mTo.z > mFrom.z; }

    BFString mName;
    std::uint16_t mMaterial = 33;
    BFVector3 mFrom, mTo;
    ModelSource mModel;
};

struct LevelPlace : DataRecord<LevelPlace> {
    static const Form<LevelPlace> kForm;

    BFVector3 Turn(const BFVector3& direction) const; // converts from the thing's own frame to the level's
    BFVector3 TurnBack(const BFVector3& direction) const;
    BFVector3 Place(const BFVector3& point) const { return mAt + Turn(point); }
    BFBox Place(const BFBox& box) const; // the bounds of the turned box

    BFString mThing, mRoom;
    BFVector3 mAt;
    float mTurn = 0; // degrees to the left
};

// A part of a prop that the game can move by its name.
struct LevelPart : DataRecord<LevelPart> {
    static const Form<LevelPart> kForm;

    BFString mName, mThing;
    BFVector3 mAt; // relative to the prop
};

struct LevelMove : DataRecord<LevelMove> {
    static const Form<LevelMove> kForm;

    float mSeconds = 0, mDegrees = 0; // time and rotation since the start
    BFVector3 mAt;                    // offset from the prop's place
};

// A thing that can be used, moved or broken: an object of its own, not a part of its room.
struct LevelProp : DataRecord<LevelProp> {
    static const Form<LevelProp> kForm;

    // The intact thing, then the broken one, if any.
    std::vector<LevelPlace> GetLooks() const;
    std::vector<LevelPlace> GetParts() const;

    BFString mName, mTag; // the tag tells the simulation what it is
    BFString mThing, mBroken, mRoom;
    BFVector3 mAt;
    float mTurn = 0;
    BFString mText;  // properties of its model, with "|" between the lines
    float mMass = 0; // 0: can't be moved
    bool mRolls = false;
    BFArray<LevelMove> mMoves; // keyframes
    BFArray<LevelPart> mParts;
};

struct LevelEffect : DataRecord<LevelEffect> { // directed upwards
    static const Form<LevelEffect> kForm;

    BFString mRoom, mName;
    BFVector3 mAt;
};

struct LevelLadder : DataRecord<LevelLadder> {
    static const Form<LevelLadder> kForm;

    BFString mRoom, mSurface;
    BFVector3 mFrom, mTo; // opposite corners: the lower one on one side, the upper one on the other
    BFVector3 mNormal;    // towards people who climb it
};

struct LevelLamp : DataRecord<LevelLamp> {
    static const Form<LevelLamp> kForm;

    BFColor GetColour() const { return {mColour.x / 255, mColour.y / 255, mColour.z / 255, 1}; }

    BFString mRoom;
    BFVector3 mAt; // for a sun, the direction that it shines from
    BFVector3 mColour = {255, 255, 255};
    float mRange = 10, mPower = 1;
    float mPulse = 0; // pulses a minute, with a halo; 0: steady light
    bool mIsSun = false;
    bool mIsLightning = false; // shines only during lightning
};

struct Level {
    bool Read(const std::filesystem::path& source); // prints the reason on failure

    const LevelSurface& GetSurface(const BFString& name) const;
    const LevelThing& GetThing(const LevelPlace& place) const;
    std::vector<LevelBlock> GetBlocks(const LevelRoom& room) const; // without barriers
    std::vector<LevelBlock> GetBarriers(const LevelRoom& room) const;
    std::vector<LevelPane> GetPanes(const LevelRoom& room) const;
    std::vector<LevelPatch> GetPatches(const LevelRoom& room) const;
    std::vector<LevelPlace> GetPlaces(const LevelRoom& room) const;
    std::vector<LevelProp> GetProps(const LevelRoom& room) const;
    std::vector<LevelOpening> GetOpenings(const LevelRoom& room) const;
    std::vector<LevelLadder> GetLadders(const LevelRoom& room) const;
    std::vector<LevelEffect> GetEffects(const LevelRoom& room) const;

    BFString mName;
    std::vector<LevelSurface> mSurfaces;
    std::vector<LevelRoom> mRooms;
    std::vector<LevelOpening> mOpenings;
    std::vector<LevelBlock> mBlocks;
    std::vector<LevelPane> mPanes;
    std::vector<LevelPatch> mPatches;
    std::vector<LevelThing> mThings;
    std::vector<LevelPlace> mPlaces;
    std::vector<LevelProp> mProps;
    std::vector<LevelLadder> mLadders;
    std::vector<LevelEffect> mEffects;
    std::vector<LevelLamp> mLights;

private:
    BFString FindFault() const; // a reference to a missing name; empty if there is none
};

// Parts of the map file. All visible models include their lighting.

class LevelLight;
class LightMap;
ModelSource MakeRoomModel(const Level& level, const LevelRoom& room, const LevelLight& light,
                          LightMap& lightMap);
BFBox GetDoorLeaf(const LevelOpening& opening); // relative to its hinge
ModelSource MakeDoorModel(const Level& level, const LevelOpening& opening, const LevelLight& light);
// Relative to its place, but already turned.
ModelSource MakePropModel(const Level& level, const LevelPlace& look, const LevelLight& light);

std::string MakeRoomCollision(const Level& level, const LevelRoom& room);
std::string MakeDoorCollision(const Level& level, const LevelOpening& opening);
std::string MakePropCollision(const Level& level, const LevelProp& prop, const LevelPlace& look);

// The floor that people can walk on: triangles whose edges match, also from room to room.
struct FloorMesh {
    BFArray<BFVector3> vertices;
    std::vector<std::uint16_t> indices;
};
FloorMesh MakeFloor(const Level& level, const LevelRoom& room);
