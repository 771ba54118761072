/*
 * Declares the entries that describe things placed in a mission's world, from effects and notes to
 * rooms and wind. Each class passes itself and its SetupType to SetupKind and names its own memory
 * pool. Most also declare a form, a table that ties attribute names to the public members; the two
 * editor markers have none and name SetupFileEntry as their base instead. The initial values given
 * here are what a new entry holds before anything is read into it.
 */
#pragma once

#include "code/data/ItemData.h"
#include "code/data/SetupKind.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFVector4.h"

class SetupFileEffectEntry final : public SetupKind<SetupFileEffectEntry, SetupType::Effect> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileEffectEntry");
    // Only declared here, because the table refers to members and needs the complete class.
    static const Form<Self> kForm;

    BFString mType; // the effect's name
    BFVector3 mPos;
    // Converted with three decimals, while the facing of SetupFileObjectEntry has two.
    float mFacing = 0;
    bool mStartup = false; // starts with the mission
    BFString mRoom;
};

// A new note that is read from text keeps mFlag at false, since no attribute sets it.
class SetupFileNoteEntry final : public SetupKind<SetupFileNoteEntry, SetupType::Note> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileNoteEntry");
    static const Form<Self> kForm;

    BFString mText;
    BFVector4 mColor = {1, 1, 1, 1}; // red, green, blue, alpha
    BFVector3 mPos;
    bool mFlag = false; // stored in binary streams only
};

class SetupFileObjectEntry final : public SetupKind<SetupFileObjectEntry, SetupType::Object> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileObjectEntry");
    static const Form<Self> kForm;

    BFString mFile;
    BFVector3 mPos;
    // Zero is also the text that the form gives for this field, so the two have to change
    // together.
    std::int32_t mLvl = 0;
    float mFacing = 0;
};

// Room properties that the map doesn't have.
class SetupFileRoomEntry final : public SetupKind<SetupFileRoomEntry, SetupType::Room> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileRoomEntry");
    static const Form<Self> kForm;
    // A second table for binary data only, which contains kForm as a whole.
    static const Form<Self> kState;

    BFString mRoom, mAvatarRain;
    // Sixteen bits limit the height to whole numbers from -32768 to 32767.
    std::int16_t mRoofHeight = 0;
    bool mCold = false, mHot = false;
};

// Markers for the mission editor.
class SetupFileMapObjectTagEntry final
    : public SetupKind<SetupFileMapObjectTagEntry, SetupType::MapObjectTag, SetupFileEntry> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileMapObjectTagEntry");

    BFVector4 mColor = {1, 1, 1, 1};
};
// Has the same content as the map object tag. It differs in its SetupType and in starting as
// opaque red instead of white.
class SetupFileErrorObjectEntry final
    : public SetupKind<SetupFileErrorObjectEntry, SetupType::ErrorObject, SetupFileEntry> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileErrorObjectEntry");

    BFVector4 mColor = {1, 0, 0, 1};
};

class SetupFileForceGeneratorEntry final
    : public SetupKind<SetupFileForceGeneratorEntry, SetupType::ForceGenerator> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileForceGeneratorEntry");
    static const Form<Self> kForm;

    BFVector3 mPos;
    // Starts as a unit vector along x, so that a new generator has a direction even before one is
    // read.
    BFVector3 mNormal = {1, 0, 0};
    float mRange = 1, mForce = 1;
};

class SetupFileMissionObjectEntry final
    : public SetupKind<SetupFileMissionObjectEntry, SetupType::MissionObject> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileMissionObjectEntry");
    static const Form<Self> kForm;

    // The form uses this as the condition for the explosion fields below. Adding a type here
    // therefore also changes which attributes belong to it.
    bool Explodes() const { return mType == 4 || mType == 9; } // bombs and burning objects

    std::int32_t mType = 0;
    BFString mModelFile;
    BFVector3 mPos;
    // Held as a quaternion, but converted to and from text by Rotation, unlike the plain float
    // facings above.
    BFQuaternion mFacing;
    std::int32_t mManipulationTime = 0;
    // The form's text for this field is also -1; both must stay equal.
    std::int32_t mAssociatedObject = -1;

    ExplosionVisual mVisualType = ExplosionVisual::None;
    float mExplosionDelay = 0, mKillRange = 0, mMaxRange = 0, mBlastForce = 0;
    // Eight signed bits hold no more than 127, so larger damage needs a wider type here and in
    // binary data.
    std::int8_t mBaseDamageMin = 0, mBaseDamageMax = 0;
};

// How the wind moves the map's cloth and plants of this name.
class SetupFileSoftBodyObjectEntry final
    : public SetupKind<SetupFileSoftBodyObjectEntry, SetupType::SoftBodyObject> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileSoftBodyObjectEntry");
    static const Form<Self> kForm;

    // The form has no row for the color, so reading the attributes leaves it white.
    BFVector4 mColor = {1, 1, 1, 1};
    bool mUsingWind = false, mUsingEnvWind = false;
    // The form writes these six numbers with PointKept, which keeps six significant digits; finer
    // differences are lost on saving.
    float mMinForce = 0, mMaxForce = 0;
    float mMinDir = 0, mMaxDir = 0;
    float mForcePeriod = 0, mDirPeriod = 0;
};

// Shares the conversions for model and facing with SetupFileMissionObjectEntry, so a change to
// either conversion affects both.
class SetupFileAdvertisementEntry final
    : public SetupKind<SetupFileAdvertisementEntry, SetupType::AdvertisementObject> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileAdvertisementEntry");
    static const Form<Self> kForm;

    BFString mModelFile;
    BFVector3 mPos;
    BFQuaternion mFacing;
    BFString mInventoryElement, mTexture;
};
