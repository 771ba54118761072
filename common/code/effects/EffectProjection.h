#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

class BFPolygonalModelBase;
struct EffectProjectionData;

struct ProjectionRequest {
    ProjectionRequest() = default;
    explicit ProjectionRequest(const EffectProjectionData& definition);

    int mType = -1;
    EffectPlace mPlace; // projects along its direction
    float mWidth = 1, mHeight = 1, mNear = 0.1f, mFar = 10;
    BFProjectorNode::Projection mProjection = BFProjectorNode::kOrthographic;
    bool mClips = true;
    bool mFallsOnThings = false; // covers objects in the room, too, not only its walls
    float mDelay = 0;            // milliseconds, like mLifetime
    float mLifetime = -1;        // 0: until it is stopped; negative: one run of its frames
};

// A light texture that is projected onto a room for a moment, such as that of a flashbang.
class EffectProjection : public BaseEffect {
public:
    EffectProjection() = default;
    ~EffectProjection() override;
    void Begin(const ProjectionRequest& request, const EffectFrames& frames);
    void Reset() { Follow(nullptr); }
    bool Update(const BFCamera* camera, float now);
    void Draw(BFCamera& camera);
    void DetachFromNode(BFXformObject& node) override;

private:
    void PlaceProjector();
    void Project();
    void ProjectOn(BFPolygonalModelBase& model);

    EffectFrames mFrames;
    ProjectionRequest mRequest;
    BFProjectorNode mProjector;
    std::vector<BFRef<BFPolygonalModelBase>> mLitParts; // cut out of the lit surfaces
    bool mIsProjected = false;
    float mAge = 0;
};
