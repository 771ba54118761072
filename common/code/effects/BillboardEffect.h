#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"

struct BillboardEffectData;

struct BillboardRequest {
    BillboardRequest() = default;
    explicit BillboardRequest(const BillboardEffectData& definition);

    int mType = -1;
    EffectPlace mPlace;
    float mScale = 1;
    float mDelay = 0; // milliseconds
};

// A model that plays all frames of its texture once.
class BillboardEffect : public BaseEffect {
public:
    explicit BillboardEffect(BFRef<BFModelNode> model);
    void Begin(const BillboardRequest& request, const EffectFrames& frames);
    void Reset();
    bool Update(const BFCamera* camera, float now);
    void Draw(BFCamera& camera);

private:
    BFRef<BFModelNode> mModel;
    BFRef<BFGroupNode> mHolder = CreateSceneNode();
    EffectFrames mFrames;
    bool mIsStarted = false;
};
