#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <array>

struct BFBProperties;

// How particles are born, look and die. Times are in seconds of the particles; a variation is the most that
// chance adds or takes away. Files hold the numbers of the enumerations.
class BFParticleSettings {
public:
    enum GeometryKind : std::uint32_t { kSprites, kModels, kTriangles, kNoGeometry };
    enum Shape : std::uint32_t { kDownwards, kDirected, kAllRound };
    enum Curve : std::uint32_t {
        kConstant,    // as in the middle of the life; such particles fade in its second half
        kStayBetween, // in the middle of the life from the first key to the second
        kPassThrough, // born until the first key, in the middle at the second, dead from the third on
    };
    enum FrameMode : std::uint32_t { kLoop, kPingPong, kOnce };
    static constexpr std::uint32_t kFromAngles = 3; // the only source type that matters
    static constexpr std::uint32_t kTrails = 4;     // the only mode that does

    void SetEmissionDirection(const BFVector3& direction);
    void TintColours(const BFColor& factor);
    void ReadProperties(); // from the property text
    void UseImage(const BFBProperties& image, std::uint32_t width, std::uint32_t height); // of the texture

    BFColor EvaluateColour(float age, float lifetime) const;
    float EvaluateAlpha(float age, float lifetime) const;
    float EvaluateSize(float age, float lifetime, float size) const; // grows at first and shrinks at last
    std::uint8_t EvaluateFrame(float age) const;
    bool HasColourCurves() const { return mColourCurve != kConstant || mAlphaCurve != kConstant; }
    bool HasTrails() const { return mMode == kTrails; }
    bool UsesAngles() const { return mSourceType == kFromAngles; }

    GeometryKind mGeometryKind = kNoGeometry;
    std::uint32_t mSourceType = 6;
    std::uint32_t mMode = 0;
    BFString mPropertyText;

    bool mIsSelfLit = false; // the light of the room makes no difference

    // Birth. The box stands round the emitter.
    BFVector3 mSpawnBox;
    float mSpeed = 0, mSpeedVariation = 0;
    Shape mShape = kDownwards;
    BFVector3 mDirection, mSpreadU, mSpreadV;
    float mDirectionJitter = 0; // not 0: particles stray a little along the other two
    float mPolarAngle = 0, mPolarVariation = 0, mAzimuth = 0, mAzimuthVariation = 0;

    // Life.
    float mLifetime = 0, mLifetimeVariation = 0;
    float mSize = 0, mSizeVariation = 0, mGrowTime = 0, mShrinkTime = 0;
    std::uint32_t mFixedOrientation = 0; // else they turn about an axis of their own
    BFVector3 mFixedAxis;
    float mSpinPeriod = 0, mSpinPeriodVariation = 0; // the variation is a part of the period
    BFColor mMainColour, mBirthColour, mDeathColour;
    Curve mColourCurve = kConstant, mAlphaCurve = kConstant;
    struct Key { // parts of the life
        float colour = 0, alpha = 0;
    };
    std::array<Key, 3> mKeys;

    // Emission. Between its start and its end there are as many births as the emitter has room for.
    float mTimeSpanStart = 0, mTimeSpanEnd = 0; // so long do the particles think that the animation lasts
    float mEmissionStart = 0, mEmissionEnd = 0;
    std::uint32_t mEmissionEnabled = 1; // of models
    float mTrailRate = 0;               // a trail has 15 times as many particles a second
    float mTrailInheritance = 0;        // the part of their velocity that is their own
    bool mIsTrailDetached = true;       // else they fly back from what leaves them
    float mCollisionInterval = 0;       // in seconds of the world
    float mBoundsScale = 1;

    // Texture. One with several frames holds them in rows.
    BFString mTextureName;
    bool mAnimatesFrames = false;
    FrameMode mFrameMode = kLoop;
    float mFramePeriod = 1; // of all frames
    std::uint8_t mFrameCount = 0, mFramesPerRow = 0;
    std::uint8_t mFixedFrame = 0; // counted from 1; 0: none
    float mFrameAspect = 1;
    BFVector2 mFrameSize{1, 1}; // as a part of the texture

    std::array<std::uint32_t, 8> mSpare{0, 0, 0, 0, 0, 1, 0, 1}; // from file to file
};

// A count that somebody's numbers lead to: between 0 and the most, whatever they are.
inline std::uint32_t ToParticleCount(float count, std::uint32_t most)
{
    return count > 0 ? std::uint32_t(std::min(count, float(most))) : 0;
}
