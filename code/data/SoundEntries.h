/*
 * Declares the sound objects of a mission: sounds at points, streamed sounds, and box-shaped zones
 * for reverb and for obstruction. Each class names its kind, its memory pool and the static forms
 * that tell the shared base how to read and write its members. A new member is stored only once a
 * form lists it.
 */
#pragma once

#include "code/data/PointEntries.h"
#include "code/data/ZoneEntries.h"

// Plays an event of the sound banks at its points.
class SetupFileSoundEntry : public SetupKind<SetupFileSoundEntry, SetupType::Sound> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileSoundEntry");
    static const Form<Self> kForm;
    static const Form<Self> kState;

    bool HasPoints() const { return !mPoints.IsEmpty(); }

    BFString mSoundIDName;
    std::int32_t mSoundID = 0;
    float mMinPeriod = 0, mMaxPeriod = 0; // seconds between repeats
    bool mDisableProp = false, mPlayOnStart = true, mGrounded = false;
    std::int32_t mType = 0; // 1: along the line through its points
    BFShortArray<SoundPoint> mPoints;

    // The starting values are written for objects that came from XML; those read from a binary
    // stream are kept and written again.
    std::array<float, 3> mUnused = {1, 0.01f, 1}; // stored in binary streams only
    std::int32_t mUnusedId = -1;
};

class SetupFileStreamSoundEntry final
    : public SetupKind<SetupFileStreamSoundEntry, SetupType::StreamSound,
                       SetupForm<SetupFileStreamSoundEntry, SetupFileSoundEntry>> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileStreamSoundEntry");
    static const Form<Self> kForm;
    // Hides the kState of SetupFileSoundEntry and includes it explicitly, so a change there also
    // changes the state of streams.
    static const Form<Self> kState;

    BFString mStreamName;
    bool mLooping = false;
};

// The form's mPos0 and mPos1 are inherited and not declared here.
class SetupFileSoundZoneEntry final : public SetupKind<SetupFileSoundZoneEntry, SetupType::SoundZone>,
                                      public SetupBox {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileSoundZoneEntry");
    static const Form<Self> kForm;

    std::uint16_t mReverb = 0;
    BFString mRoomTone = "<invalid>"; // never empty
    bool mIsTransitionZone = false;
};

class SetupFileSoundObstructionZoneEntry final
    : public SetupKind<SetupFileSoundObstructionZoneEntry, SetupType::SoundObstructionZone>,
      public SetupBox {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileSoundObstructionZoneEntry");
    static const Form<Self> kForm;

    std::int32_t mMaterial = 0;
};
