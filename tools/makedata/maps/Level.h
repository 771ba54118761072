#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/models/Shapes.h"

#include <filesystem>

// A map as assets/sample-src/level.xml describes it.

struct LevelSurface : DataRecord<LevelSurface> {
    static const Form<LevelSurface> kForm;

    BFString mName, mTexture;
    float mSize = 2;              // of the picture
    std::uint16_t mMaterial = 42; // for sounds and bullets
    std::uint16_t mClass = 0;     // who passes it: 1 bullets, 2 what is thrown, 4 looks
    bool mGlows = false;          // by itself, as a window does from inside
    std::uint16_t mReflects = 0;  // percent; only flat pictures can, in one plane in each room
};

struct LevelRoom : DataRecord<LevelRoom> {
    static const Form<LevelRoom> kForm;

    BFBox GetBox() const { return {mFrom, mTo}; }

    BFString mName;
    BFVector3 mFrom, mTo;
    bool mIsOutdoor = false; // has no ceiling
    BFString mFloor, mWall, mCeiling;
};

// Between two rooms. It stands upright on the floor, in their common wall.
struct LevelOpening : DataRecord<LevelOpening> {
    static const Form<LevelOpening> kForm;

    bool IsAlongY() const { return mAlong == "y"; }
    BFVector3 GetAlong() const { return IsAlongY() ? BFVector3(0, 1, 0) : BFVector3(1, 0, 0); }
    BFVector3 GetStart() const { return mAt - GetAlong() * (mWidth / 2); }
    std::array<BFVector3, 4> GetCorners() const; // clockwise from its lower start

    BFString mName; // the letters before "_" say what it is: d has a door
    BFString mFirstRoom, mSecondRoom;
    BFVector3 mAt; // the middle of its threshold
    BFString mAlong;
    float mWidth = 1, mHeight = 2.4f;
    BFString mDoor; // the surface of its leaf; without one there is no door
};

struct LevelBlock : DataRecord<LevelBlock> {
    static const Form<LevelBlock> kForm;

    BFBox GetBox() const { return {mFrom, mTo}; }

    BFString mRoom, mSurface;
    BFString mTop; // its surface there, when it is another one
    BFVector3 mFrom, mTo;
    bool mIsWalkable = false; // people may stand on it
    bool mIsSolid = true;     // else it is only seen, like a beam or a door frame
    bool mIsBarrier = false;  // for people alone, and not seen
};

// A flat picture on a wall, such as a window or a sign, or on the floor, such as a puddle.
struct LevelPane : DataRecord<LevelPane> {
    static const Form<LevelPane> kForm;

    bool IsOnFloor() const { return mAlong == "floor"; }
    Panel GetPanel(const LevelRoom& room) const; // in front of the wall

    BFString mRoom, mSurface;
    BFVector3 mAt;   // the middle of its lower edge
    BFString mAlong; // "x", "y" or "floor"
    float mWidth = 1, mHeight = 1;
};

// Another ground on a part of a floor.
struct LevelPatch : DataRecord<LevelPatch> {
    static const Form<LevelPatch> kForm;

    Panel GetPanel() const; // a little above the floor

    BFString mRoom, mSurface;
    BFVector3 mFrom, mTo;
};

// A thing that may stand in many places: a model and the box that one runs into, if any.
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

    BFVector3 Turn(const BFVector3& direction) const; // from the thing's own frame
    BFVector3 TurnBack(const BFVector3& direction) const;
    BFVector3 Place(const BFVector3& point) const { return mAt + Turn(point); }
    BFBox Place(const BFBox& box) const; // and all that its corners touch

    BFString mThing, mRoom;
    BFVector3 mAt;
    float mTurn = 0; // degrees to the left
};

// A group of its own below a prop, with the name by which the game moves it.
struct LevelPart : DataRecord<LevelPart> {
    static const Form<LevelPart> kForm;

    BFString mName, mThing;
    BFVector3 mAt; // against the prop
};

struct LevelMove : DataRecord<LevelMove> {
    static const Form<LevelMove> kForm;

    float mSeconds = 0, mDegrees = 0; // since the start
    BFVector3 mAt;                    // against where it stands
};

// A thing to which something can be done: an object of its own, not a part of its room.
struct LevelProp : DataRecord<LevelProp> {
    static const Form<LevelProp> kForm;

    // Whole, then broken, if anything is left of it.
    std::vector<LevelPlace> GetLooks() const;
    std::vector<LevelPlace> GetParts() const;

    BFString mName, mTag; // the tag says what it is for the simulation
    BFString mThing, mBroken, mRoom;
    BFVector3 mAt;
    float mTurn = 0;
    BFString mText;  // of its model, with "|" between the lines
    float mMass = 0; // of what can be moved
    bool mRolls = false;
    BFArray<LevelMove> mMoves; // its animation
    BFArray<LevelPart> mParts;
};

struct LevelEffect : DataRecord<LevelEffect> { // that goes up from there
    static const Form<LevelEffect> kForm;

    BFString mRoom, mName;
    BFVector3 mAt;
};

struct LevelLadder : DataRecord<LevelLadder> {
    static const Form<LevelLadder> kForm;

    BFString mRoom, mSurface;
    BFVector3 mFrom, mTo; // its lower corner on one side, its upper one on the other
    BFVector3 mNormal;    // to where one climbs it from
};

struct LevelLamp : DataRecord<LevelLamp> {
    static const Form<LevelLamp> kForm;

    BFColor GetColour() const { return {mColour.x / 255, mColour.y / 255, mColour.z / 255, 1}; }

    BFString mRoom;
    BFVector3 mAt; // of a sun: from where it shines
    BFVector3 mColour = {255, 255, 255};
    float mRange = 10, mPower = 1;
    float mPulse = 0; // times a minute; one sees such a lamp itself, too
    bool mIsSun = false;
    bool mIsLightning = false; // shines in only while there is some
};

struct Level {
    bool Read(const std::filesystem::path& source); // false, with the reason on the error output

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
    BFString FindFault() const; // a name that nothing has; or nothing
};

// What the level consists of. All that is drawn has the light on it.

class LevelLight;
class LightMap;
ModelSource MakeRoomModel(const Level& level, const LevelRoom& room, const LevelLight& light,
                          LightMap& lightMap);
BFBox GetDoorLeaf(const LevelOpening& opening); // as seen from its hinge
ModelSource MakeDoorModel(const Level& level, const LevelOpening& opening, const LevelLight& light);
// In the frame of its place, and turned like it.
ModelSource MakePropModel(const Level& level, const LevelPlace& look, const LevelLight& light);

std::string MakeRoomCollision(const Level& level, const LevelRoom& room);
std::string MakeDoorCollision(const Level& level, const LevelOpening& opening);
std::string MakePropCollision(const Level& level, const LevelProp& prop, const LevelPlace& look);

// Where people can walk: triangles whose edges match, also from room to room.
struct FloorMesh {
    BFArray<BFVector3> vertices;
    std::vector<std::uint16_t> indices;
};
FloorMesh MakeFloor(const Level& level, const LevelRoom& room);
