#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <array>

struct BFBProperties;

// How particles spawn, look and die. Times are in seconds of particle time; a variation is the largest random
// deviation either way. The values of the enumerations are stored in files.
class BFParticleSettings {
public:
    enum GeometryKind : std::uint32_t { kSprites, kModels, kTriangles, kNoGeometry };
    enum Shape : std::uint32_t { kDownwards, kDirected, kAllRound };
    enum Curve : std::uint32_t {
        kConstant,    // main colour throughout; alpha fades out in the second half of the life
        kStayBetween, // main colour from the first key to the second
        kPassThrough, // birth colour until the first key, main at the second, death from the third
    };
    enum FrameMode : std::uint32_t { kLoop, kPingPong, kOnce };
    static constexpr std::uint32_t kFromAngles = 3; // the only source type with an effect
    static constexpr std::uint32_t kTrails = 4;     // the only mode with an effect

    void SetEmissionDirection(const BFVector3& direction);
    void TintColours(const BFColor& factor);
    void ReadProperties(); // parses the property text
    void UseImage(const BFBProperties& image, std::uint32_t width, std::uint32_t height); // texture size

    BFColor EvaluateColour(float age, float lifetime) const;
    float EvaluateAlpha(float age, float lifetime) const;
    float EvaluateSize(float age, float lifetime, float size) const; // grows first, shrinks at the end
    std::uint8_t EvaluateFrame(float age) const;
    bool HasColourCurves() const { return mColourCurve != kConstant || mAlphaCurve != kConstant; }
    bool HasTrails() const { return mMode == kTrails; }
    bool UsesAngles() const { return mSourceType == kFromAngles; }

    GeometryKind mGeometryKind = kNoGeometry;
    std::uint32_t mSourceType = 6;
    std::uint32_t mMode = 0;
    BFString mPropertyText;

    bool mIsSelfLit = false; // unaffected by the light of the room

    // Birth. The box is centred on the emitter.
    BFVector3 mSpawnBox;
    float mSpeed = 0, mSpeedVariation = 0;
    Shape mShape = kDownwards;
    BFVector3 mDirection, mSpreadU, mSpreadV;
    float mDirectionJitter = 0; // if not 0, particles stray slightly along the spread axes
    float mPolarAngle = 0, mPolarVariation = 0, mAzimuth = 0, mAzimuthVariation = 0;

    // Life.
    float mLifetime = 0, mLifetimeVariation = 0;
    float mSize = 0, mSizeVariation = 0, mGrowTime = 0, mShrinkTime = 0;
    std::uint32_t mFixedOrientation = 0; // 0: each particle spins about a random axis
    BFVector3 mFixedAxis;
    float mSpinPeriod = 0, mSpinPeriodVariation = 0; // the variation is a fraction of the period
    BFColor mMainColour, mBirthColour, mDeathColour;
    Curve mColourCurve = kConstant, mAlphaCurve = kConstant;
    struct Key { // as fractions of the lifetime
        float colour = 0, alpha = 0;
    };
    std::array<Key, 3> mKeys;

    // Emission. As many particles are born between its start and end as the emitter has room for.
    float mTimeSpanStart = 0, mTimeSpanEnd = 0; // particle time that passes during the animation
    float mEmissionStart = 0, mEmissionEnd = 0;
    std::uint32_t mEmissionEnabled = 1; // only affects models
    float mTrailRate = 0;               // in units of 15 particles a second
    float mTrailInheritance = 0;  // random fraction of a trail particle's velocity; the rest is the head's
    bool mIsTrailDetached = true; // otherwise, trail particles fly off backwards
    float mCollisionInterval = 0; // in seconds of game time
    float mBoundsScale = 1;

    // Texture. Several frames are arranged in rows.
    BFString mTextureName;
    bool mAnimatesFrames = false;
    FrameMode mFrameMode = kLoop;
    float mFramePeriod = 1; // time for all frames together
    std::uint8_t mFrameCount = 0, mFramesPerRow = 0;
    std::uint8_t mFixedFrame = 0; // counted from 1; 0: none
    float mFrameAspect = 1;
    BFVector2 mFrameSize{1, 1}; // as a fraction of the texture

    std::array<std::uint32_t, 8> mSpare{0, 0, 0, 0, 0, 1, 0, 1}; // unused, but preserved in files
};

// Clamps a count computed from file data, which may be anything, even NaN.
inline std::uint32_t ToParticleCount(float count, std::uint32_t most)
{
    return count > 0 ? std::uint32_t(std::min(count, float(most))) : 0;
}
