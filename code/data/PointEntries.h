/*
 * Declares the entries that mark places: plain points, waypoints with links to others, cameras and
 * cover points. Members hold the values as the program uses them, and the forms in
 * PointEntries.cpp adapt them to XML and binary streams. Waypoints also have a second form,
 * kState, beside kForm.
 */
#pragma once

#include "code/data/SetupKind.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFShortArray.h"

class SetupPoint : public SetupForm<SetupPoint, SetupObject> {
public:
    static const Form<Self> kForm;

    BFVector3 mPos;
};

// Stores the same position as SoundPoint; the two differ in type and pool.
class PathPoint final : public SetupKind<PathPoint, SetupType::PathPoint, SetupPoint> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("PathPoint");
};

class SoundPoint final : public SetupKind<SoundPoint, SetupType::SoundPoint, SetupPoint> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SoundPoint");
};

struct WaypointLink : DataRecord<WaypointLink> {
    static const Form<WaypointLink> kForm;

    std::int32_t mId = 0; // the VeskId of the other waypoint
    BFShortArray<BFVector3> mRoute;
};

// The first mCount slots are in use. mCount must not exceed 8, since it is used to index mSlots.
struct WaypointLinks {
    std::uint32_t mCount = 0;
    std::array<WaypointLink, 8> mSlots;
};

class SetupFileWaypointEntry final : public SetupKind<SetupFileWaypointEntry, SetupType::Waypoint> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileWaypointEntry");
    static const Form<Self> kForm;
    static const Form<Self> kState;

    void WriteXML(BFXMLTag& tag) const override;

    BFVector3 mPos;
    std::int32_t mAction = 0; // 0: none
    BFString mText;
    std::int32_t mTextId = -1; // -1: use mText
    WaypointLinks mLinks;

private:
    bool HasAction() const { return mAction != 0; }
    // Text without an action isn't written to XML, so it is lost when the file is saved.
    bool HasText() const { return HasAction() && !mText.IsEmpty(); }
    bool HasTextId() const { return HasAction() && mTextId != -1; }
    bool HasLinks() const { return mLinks.mCount > 0; }
};

// Not final, because CameraPathPoint extends it with a transition time.
class SetupFileCameraEntry : public SetupKind<SetupFileCameraEntry, SetupType::Camera> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileCameraEntry");
    static const Form<Self> kForm;

    BFVector3 mPos = {0, 0, 1};
    BFQuaternion mOrientation;
    // A quarter of a full turn, or 90 degrees.
    float mFOV = 1.5707964f; // in radians
    float mNearPlane = 0.1f, mFarPlane = 300;
};

class SetupFileCoverPointEntry final : public SetupKind<SetupFileCoverPointEntry, SetupType::CoverPoint> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileCoverPointEntry");
    static const Form<Self> kForm;

    void ParseXML(const BFXMLTag& tag) override;

    BFVector3 mPos;
    float mFacing = 0, mHalfArc = 0.7f;
    std::int32_t mCoverType = 0;
    std::int16_t mRoom = 0;
    std::int32_t mPeekDir = 0;
    // Takes effect when XML is parsed; setting it later doesn't change mPeekDir.
    std::int32_t mPeekDirOverride = 0; // replaces mPeekDir unless 0
    BFVector2 mLeftBoundry, mRightBoundry;
};
