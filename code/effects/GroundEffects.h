#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFVector3.h"
#include "common/code/effects/BFShadowMapManager.h"
#include "common/code/effects/ProjectedShadowManager.h"

#include <memory>

class BFCamera;
class BFRoom;
class BFSurface;
class BFXformObject;

// The laser beam of a tripmine, along the mine's x axis. It always faces the camera.
struct LaserBeam {
    BFRef<BFXformObject> owner;
    float length = 0;
};

// Shadows of people and objects, and laser beams.
class GroundEffects {
public:
    // Adds a simple shadow to the next view, from the ground point to each of a person's feet.
    void AddBlobShadow(const BFVector3& ground, const BFVector3& normal, const BFVector3& firstFoot,
                       const BFVector3& secondFoot, float strength);
    // Adds a caster to the shadow map. Returns the strength of its shadow, from 0 to 1, which depends on the
    // player's options and on the light. sunlight: how much of the sun reaches the caster, also from 0 to 1.
    float AddShadowCaster(Actor& actor, BFRoom& room, float sunlight, bool shadesItself);

    // The beam is only visible with night vision, the dot at its end always.
    LaserBeam* AddLaserBeam(BFXformObject& owner);
    static void AddLaserContactHalo(const LaserBeam& beam);
    void RemoveLaserBeam(const LaserBeam* beam); // also removes its dot; ignores null and removed beams
    static void SetLaserBeamLength(LaserBeam& beam, float length) { beam.length = length; }

protected:
    void SetUpShadows();                            // once per mission
    void UpdateShadows(const BFCamera& camera);     // moving objects only; call before drawing the view
    void DrawGroundShadows(const BFCamera& camera); // also for reflections
    void DrawLaserBeams(const BFCamera& camera);
    void EndGroundView();
    void ClearGround(); // when the mission ends

private:
    void FitRealShadows(); // applies the player's options
    void DrawBlobShadows();

    struct Shadow {
        BFVector3 ground, normal;
        std::array<BFVector3, 2> feet; // relative to the ground point
        float strength;
    };
    std::vector<Shadow> mShadows;
    std::vector<std::unique_ptr<LaserBeam>> mBeams;
    WorldTriangles mTriangles;
    BFRef<BFSurface> mBlobPicture, mBeamPicture; // loaded for each mission
    std::unique_ptr<ProjectedShadowManager> mThingShadows;
    std::unique_ptr<BFShadowMapManager> mRealShadows; // null if the options turn them off
    std::uint32_t mShadowMapSize = 0;
};
