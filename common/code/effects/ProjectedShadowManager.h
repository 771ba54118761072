#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/effects/WorldTriangles.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"

class Actor;
class BFPCPrimitive;
class BFRoom;

// Soft shadows below moving objects. Each object is drawn from above into a small texture, which darkens
// everything below it.
class ProjectedShadowManager {
public:
    explicit ProjectedShadowManager(float shade); // remaining light, from 0 to 1
    ~ProjectedShadowManager();

    void Request(Actor& actor); // draws the actor's shadow in the next frame
    void Update(float time);    // redraws missing and old shadows; time in seconds
    void RenderProjectedShadows();
    void EndFrame() { mCasters.clear(); }

private:
    struct Caster {
        Actor* actor;
        std::size_t slot;
    };
    struct Slot {
        BFRef<BFSurface> picture;
        const Actor* actor = nullptr;
        float time = 0;                  // when the picture was drawn
        std::optional<BFVector3> places; // sum of positions when the ground was cut out
        BFProjectedMesh ground;
    };
    void FindGround(const Actor& actor, BFProjectedMesh& ground);
    void ProjectOn(const BFRoom& room, const Actor& caster, BFProjectedMesh& ground);
    void DrawPicture(Actor& actor, Slot& slot);

    std::vector<Caster> mCasters;
    std::vector<Slot> mSlots;
    std::size_t mTurn = 0; // the slot whose ground is refreshed
    BFRef<BFPCPrimitive> mMaterial;
    BFProjectorNode mProjector;
    WorldTriangles mTriangles;
};
