#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFVector3.h"
#include "common/code/effects/WorldTriangles.h"

class Actor;
class BFPCPrimitive;

// Soft shadows below moving things: each is drawn from above into a small picture, which darkens the ground.
class ProjectedShadowManager {
public:
    explicit ProjectedShadowManager(float shade); // what it leaves of the light, from 0 to 1
    ~ProjectedShadowManager();

    // For the next picture: the thing, and what lies below its middle.
    void Request(Actor& actor, const BFVector3& ground, const BFVector3& normal);
    void DrawPictures(float time); // of those that have none yet, or an old one; in seconds
    void RenderProjectedShadows();
    void EndFrame() { mCasters.clear(); }

private:
    struct Caster {
        Actor* actor;
        BFVector3 ground, normal;
        std::size_t slot;
    };
    struct Slot {
        BFRef<BFSurface> picture;
        const Actor* actor = nullptr;
        float time = 0; // when it was drawn
    };
    void DrawPicture(Actor& actor, Slot& slot);

    std::vector<Caster> mCasters;
    std::vector<Slot> mSlots;
    BFRef<BFPCPrimitive> mMaterial;
    WorldTriangles mTriangles;
};
