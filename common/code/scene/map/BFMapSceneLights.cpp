#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/map/SceneFunctions.h"

namespace {

constexpr std::size_t kMostLights = 4; // per piece of geometry

// Ambient lights reach everything, and the renderer itself applies those that project a texture.
bool IsAssigned(const BFLight& light)
{
    return light.mFlags[BFLight::kLightsGeometry] && !light.mFlags[BFLight::kProjectsTexture] &&
           light.mKind != BFLight::kAmbient && light.mKind != BFLight::kHemispherical;
}

void Assign(const BFLight& light, BFGeometry& part)
{
    if (light.ReachesPrimitive(part)) {
        light.ShineOn(part);
    }
}

void AssignLights(const std::vector<BFLight*>& lights, const BFLight* sun, BFModelNode& model)
{
    for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
        BFGeometry& part = *model.GetSubMesh(i);
        if (part.GetDrawGroup() == BFModelNode::kPlainDrawGroup || part.IsUnlit()) {
            continue;
        }
        if (sun) { // outshines the others
            Assign(*sun, part);
            continue;
        }
        for (const BFLight* light : lights) {
            if (IsAssigned(*light) && part.GetPassEntries().size() < kMostLights) {
                Assign(*light, part);
            }
        }
    }
}

} // namespace

void BFMapScene::SpreadLightsThroughPortals()
{
    for (const std::unique_ptr<BFLight>& light : mLights) {
        const bool isLocal = light->mKind == BFLight::kAttenuatedPoint || light->mKind == BFLight::kPoint ||
                             light->mKind == BFLight::kSpot || light->mKind == BFLight::kSquareSpot;
        if (!isLocal || !light->mHomeRoom) {
            continue;
        }
        for (const BFPortal* portal : light->mHomeRoom->GetPortals()) {
            BFRoom& other = *portal->OtherRoom(light->mHomeRoom);
            if (std::ranges::find(other.GetLights(), light.get()) == other.GetLights().end() &&
                light->ReachesPortal(*portal)) {
                other.AddLight(*light, false);
            }
        }
    }
}

void BFMapScene::AssignLightsToPrimitives()
{
    std::vector<BFModelNode*> models;
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        const std::vector<BFLight*>& lights = room->GetLights();
        const auto sun = std::ranges::find_if(lights, [](const BFLight* light) {
            return light->mKind == BFLight::kSun && light->mFlags[BFLight::kLightsGeometry];
        });
        models.clear();
        if (!mHasLightLists) {
            models.push_back(room->GetModel());
        }
        for (const Actor* actor : room->GetActors()) {
            if (actor->mNode) {
                CollectModels(*actor->mNode, models);
            }
        }
        for (BFModelNode* model : models) {
            AssignLights(lights, sun == lights.end() ? nullptr : *sun, *model);
        }
    }
}

void BFMapScene::UpdateLights(float frameTime, float now)
{
    mTime = now;
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        room->mHasChangedLights = false;
    }
    for (const std::unique_ptr<BFLight>& light : mLights) {
        if (light->mFlags[BFLight::kProjectsTexture]) {
            light->Animate(frameTime);
        }
    }
    for (const std::unique_ptr<BFLightSwitcher>& switcher : mSwitchers) {
        switcher->Update(now);
    }
}
