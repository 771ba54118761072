#include "code/effects/ThingLight.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// But for what glows, which does so everywhere. For models that others show too, who loads them decides.
void SetLit(BFGroupNode& thing, bool on)
{
    std::vector<BFModelNode*> models;
    thing.CollectModels(models, true, false);
    for (const BFModelNode* const model : models) {
        for (std::uint32_t i = 0; !model->IsShared() && i < model->GetSubMeshCount(); ++i) {
            BFGeometry& part = *model->GetSubMesh(i);
            part.mIsLitByLights = on && part.GetDrawGroup() != BFModelNode::kPlainDrawGroup;
            while (on && !part.GetPassEntries().empty()) { // the lamps of where the map has placed it
                part.RemovePassEntry(*part.GetPassEntries().front().light);
            }
        }
    }
}

} // namespace

void ThingLight::Update(BFGroupNode& thing, const BFRoom* room, bool isSeen)
{
    constexpr float kSunTime = 0.5f, kFar = 60;
    const bool isNew = mThing.Get() != &thing;
    if (!room || !(isSeen || isNew)) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    const BFVector3& centre = thing.GetWorldSphere().center;
    if (isNew) {
        Leave();
        SetLit(thing, true);
        mLight.ShineOn(thing);
        mThing = BFRef<BFGroupNode>(&thing);
    }
    const auto isSunlit = [&](const BFVector3& toSun) {
        if (isNew || now - mSunTime >= kSunTime) {
            mSunTime = now;
            mIsSunlit = !BFSimScene::Get()->IsSegmentBlocked(centre, centre + kFar * toSun);
        }
        return mIsSunlit;
    };
    mLight.Update(*room, centre, isSunlit);
}

void ThingLight::Leave()
{
    if (mThing) {
        SetLit(*mThing, false);
        mLight.Leave(*mThing);
        mThing = {};
    }
}
