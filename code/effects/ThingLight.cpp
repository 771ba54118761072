#include "code/effects/ThingLight.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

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
        TakeParts(thing);
        mLight.ShineOn(thing);
        mThing = BFRef<BFGroupNode>(&thing);
    }
    const auto isSunlit = [&](const BFVector3& toSun) {
        if (isNew || std::abs(now - mSunTime) >= kSunTime) { // the clock of a loaded game may be behind
            mSunTime = now;
            mIsSunlit = !BFSimScene::Get()->IsSegmentBlocked(centre, centre + kFar * toSun);
        }
        return mIsSunlit;
    };
    mLight.Update(*room, centre, isSunlit);
}

// Skips glowing parts, which look the same everywhere, and shared models, which their loaders set up.
void ThingLight::TakeParts(BFGroupNode& thing)
{
    std::vector<BFModelNode*> models;
    thing.CollectModels(models, true, false);
    for (const BFModelNode* const model : models) {
        for (std::uint32_t i = 0; !model->IsShared() && i < model->GetSubMeshCount(); ++i) {
            BFGeometry& part = *model->GetSubMesh(i);
            if (part.GetDrawGroup() == BFModelNode::kPlainDrawGroup) {
                continue;
            }
            mParts.push_back(
                {BFRef<BFGeometry>(&part), std::exchange(part.mIsLitByLights, true), part.GetPassEntries()});
            for (const BFPassEntry& lamp : mParts.back().lamps) {
                part.RemovePassEntry(*lamp.light);
            }
        }
    }
}

void ThingLight::Leave()
{
    for (const auto& [part, isLit, lamps] : std::exchange(mParts, {})) {
        part->mIsLitByLights = isLit;
        for (const BFPassEntry& lamp : lamps) {
            part->AddPassEntry(*lamp.light, lamp.option);
        }
    }
    if (mThing) {
        mLight.Leave(*mThing);
        mThing = {};
    }
}
