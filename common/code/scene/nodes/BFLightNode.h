#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFXformObject.h"

// A light. It only affects nodes that list it in a BFPassEntry.
class BFLightNode : public BFXformObject {
public:
    enum Kind : std::uint32_t {
        kAmbient = 0,
        kDirectional = 1,
        kPoint = 3,
        kSpot = 6,
        kProjected = 8, // a BFProjectorNode
        kSun = 9        // also directional
    };
    struct Sample {
        BFColor colour = {0, 0, 0, 1};
        BFVector3 direction; // towards the light; for directional lights, away from it
    };

    BFLightNode() : BFLightNode(kPoint) {}
    BFLightNode* AsLight() override { return this; }

    Kind mKind;
    BFString mName;
    bool mEnabled = true;
    float mIntensity = 1, mAmbientScale = 1, mDiffuseScale = 1;
    BFColor mAmbient, mDiffuse, mSpecular;
    float mRange = 1000;
    float mConeAngle = 45;  // full angle, degrees
    bool mIsSquare = false; // a spot with a rectangular cone: mWidth x mHeight at distance 1
    float mWidth = 1, mHeight = 1;
    BFVector3 mLocalDirection = {1, 0, 0};

    const BFVector3& GetDirection() const { return mDirection; } // in world space
    void ComputeWorldTransform() override;

    // The light's contribution at a point, for colours that aren't computed every frame. With `soft`, it
    // fades out smoothly, up to a distance of 1 beyond the range.
    virtual float AttenuationAt(const BFVector3& point) const;
    BFColor ColourAt(const BFVector3& point) const;
    Sample LightPoint(const BFVector3& point) const;
    void AddPointContribution(BFColor& sum, const BFVector3& point, bool soft) const;

protected:
    explicit BFLightNode(Kind kind) : BFXformObject(kLightNode), mKind(kind) {}

private:
    BFVector3 mDirection = {1, 0, 0};
};
