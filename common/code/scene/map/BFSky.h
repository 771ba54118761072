#pragma once

#include "common/code/scene/map/BFSkyLightning.h"

#include <optional>

class BFSceneCamera;

// The sky over a map: a dome around the eye, clouds, the sun or the moon, and lightning. Helper points in its
// model define where and how they appear.
class BFSky : public BFGroupNode {
public:
    enum Body { kNoBody = -1, kSun, kMoon };
    enum Plane { kAcrossX, kAcrossY, kAcrossZ }; // axis at right angles to a quad

    bool Initialize(const BFString& fileName);  // false if there is no such model, or no dome in it
    bool ReadBinary(std::istream& in) override; // reads part of a saved game
    bool WriteBinary(std::ostream& out) override;

    void Update(float frameTime);
    void DrawSky(BFSceneCamera& camera, int category);
    void DrawLensFlare(BFSceneCamera& camera, int category); // call last: covers everything else

    // How much of the sun is hidden from a player, 0 to 1. The flare follows gradually, or at once.
    void SetSunOcclusion(float occlusion, bool atOnce, std::size_t player = 0);
    float GetFlareIntensity(std::size_t player = 0) const { return mFlares[player].intensity; }
    Body GetBody() const { return mBody; }
    const BFVector3& GetSunDirection() const { return mSunDirection; }

    void SetLightning(bool on) { mHasLightning = on; } // strikes automatically every 10 seconds
    float Strike(int kind, int definition);            // returns its duration; definition -1: random
    float GetFlashBrightness() const { return mLightning.GetBrightness(); }
    const std::vector<BFSkyLightning::Definition>& GetLightningDefinitions() const { return mDefinitions; }

    static BFRef<BFModelNode> CreateQuad(const BFVector2& from, const BFVector2& to, Plane plane,
                                         const BFString& texture, const BFColor& colour);
    static BFQuaternion FaceCentre(const BFVector3& position); // turns a quad at `position` to the viewer

private:
    bool Build(const BFRef<BFGroupNode>& model); // false without a dome
    void BuildBody(const BFHelperPoint& point, const BFVector3& position);
    void AddLightning(const BFHelperPoint& point, const BFVector3& position);
    void UpdateFlare(float frameTime);

    BFRef<BFGroupNode> mModel;
    BFRef<BFXformObject> mDome, mClouds; // all but the dome may be null
    BFRef<BFModelNode> mGlow, mDisc, mFlare;

    Body mBody = kNoBody;
    BFVector3 mSunDirection = {1, 0, 0};
    BFColor mBodyColour;
    struct Flare { // lens flare seen by one player on this machine
        float occlusion = 0;
        bool jumps = false;
        float intensity = 1, target = 1;
    };
    std::array<Flare, 2> mFlares;
    float mFlareTarget = 1, mShownIntensity = 1;
    float mFlareRoll = 0; // radians

    BFSkyLightning mLightning;
    std::vector<BFSkyLightning::Definition> mDefinitions;
    bool mHasLightning = false;
    float mNextStrike = 0;
};
