#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "common/code/scene/view/BFSurface.h"

#include <bitset>

class BFPortal;
class BFRoom;

// A light of the map. It shines on the geometry that lists its node.
class BFLight {
public:
    enum Kind : std::uint32_t { // stored in files
        kAmbient,
        kAttenuatedPoint,
        kDirectional,
        kPoint,
        kSpot,
        kSquareSpot,
        kSun,
        kProjected,
        kHemispherical,
        kKindCount
    };
    enum Flag { // bits of mFlags; the others have no effect
        kEnabled = 0,
        kForNode = 1, // no effect; older files store kLightsGeometry here
        kLightsGeometry = 2,
        kLightsStanding = 3,
        kLightsMoving = 4,
        kProjectsTexture = 11,
        kHasTwoNodes = 12,
        kIsCube = 18 // the texture is a cube map
    };
    struct Animation {
        enum Kind : std::uint32_t { kSteady, kBlinks, kFades };
        std::uint32_t kind = kSteady;
        float minimum = 0;
        float onTime = 1, onRandom = 0, offTime = 1, offRandom = 0; // seconds; random: largest extra time
    };
    struct Motion {
        float speed = 0;
        BFVector3 axis = {0, 0, 1};
        std::array<BFString, 2> names;
        std::uint32_t mode = 0;
        float amount = 1;
    };

    bool ReadRecord(std::istream& in); // reads part of a map file
    bool ReadOldRecord(std::istream& in);
    const char* GetPrefix() const; // begins the light's name, such as "Spot_"

    void CreateNodes();
    void UpdateNodes(); // call after a change
    void SetEnabled(bool on);
    void Enable() { SetEnabled(true); }
    void Disable() { SetEnabled(false); }
    void SetRange(float range) { mRange = range; }
    void Animate(float frameTime);         // seconds
    void ShineOn(BFSceneNode& node) const; // no effect if it does already

    bool ReachesPortal(const BFPortal& portal) const;
    bool ReachesPrimitive(BFGeometry& geometry) const;
    void AccumulateAt(BFColor& sum, const BFVector3& point) const;

    BFString mName;
    Kind mKind = kPoint;
    float mConeAngle = 45; // degrees
    float mRange = 100;
    BFVector3 mDirection = {1, 0, 0};
    BFQuaternion mOrientation;
    BFVector3 mPosition;
    BFColor mColour, mSpecularColour;
    float mBrightness = 1;
    float mSquareHalfWidth = 0.5f, mSquareHalfHeight = 0.5f;
    std::bitset<19> mFlags = 0x4FF;
    std::uint32_t mLightStates = 0; // one bit for each light state of the room in which it is on
    BFString mTextureName;
    Animation mAnimation;
    Motion mMotion;

    BFRoom* mHomeRoom = nullptr;
    BFRef<BFLightNode> mNode;       // null until CreateNodes
    BFRef<BFLightNode> mSecondNode; // a duplicate, for kHasTwoNodes

private:
    using SquareVolume = std::array<BFPlane, 5>; // four sides and the near end; the inside is in front

    float GetConeRadians() const { return mConeAngle * kBFPi / 180; }
    SquareVolume GetSquareVolume() const;
    void ConfigureNode(BFLightNode& node) const;
    void ConfigureProjector(BFProjectorNode& node) const;
    BFRef<BFSurface> LoadTexture() const;
    bool ReachesSphere(const BFSphere& sphere) const;

    void ReadFlag(std::istream& in, std::size_t flag);
    void ReadPlace(std::istream& in);
    void ReadLaterFields(std::istream& in, std::uint32_t version);

    BFRef<BFSurface> mTexture; // projected by the light
    bool mIsLit = false;       // current phase of the animation
    float mTimeLeft = 0;       // seconds left of the current phase
};
