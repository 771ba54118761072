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

// The light of a tripmine. It lies along the x axis of the mine and always faces who looks.
struct LaserBeam {
    BFRef<BFXformObject> owner;
    float length = 0;
};

// Shadows of people and things, and the beams of mines.
class GroundEffects {
public:
    // For the next picture: a shadow from where somebody stands to each of his feet.
    void AddBlobShadow(const BFVector3& ground, const BFVector3& normal, const BFVector3& firstFoot,
                       const BFVector3& secondFoot);
    // A real shadow in its place, where the player's options and the lights of the room give one.
    bool AddShadowCaster(Actor& actor, BFRoom& room, bool isInSun, bool shadesItself);

    // The beam is only seen in special vision, the dot where it ends by everybody.
    LaserBeam* AddLaserBeam(BFXformObject& owner);
    static void AddLaserContactHalo(const LaserBeam& beam);
    void RemoveLaserBeam(const LaserBeam* beam); // with its dot; gone already, or null: nothing happens
    static void SetLaserBeamLength(LaserBeam& beam, float length) { beam.length = length; }

protected:
    void SetUpShadows();                            // for each mission
    void UpdateShadows(const BFCamera& camera);     // of moving things, before the picture
    void DrawGroundShadows(const BFCamera& camera); // in each image
    void DrawLaserBeams(const BFCamera& camera);
    void EndGroundView();
    void ClearGround(); // with the mission

private:
    void FitRealShadows(); // to the player's options
    void DrawBlobShadows();

    struct Shadow {
        BFVector3 ground, normal;
        std::array<BFVector3, 2> feet; // from the ground point
    };
    std::vector<Shadow> mShadows;
    std::vector<std::unique_ptr<LaserBeam>> mBeams;
    WorldTriangles mTriangles;
    BFRef<BFSurface> mBlobPicture, mBeamPicture; // of the mission
    std::unique_ptr<ProjectedShadowManager> mThingShadows;
    std::unique_ptr<BFShadowMapManager> mRealShadows; // null where the options want none
    std::uint32_t mShadowMapSize = 0;
};
