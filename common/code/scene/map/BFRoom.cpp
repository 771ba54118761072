#include "common/code/scene/map/BFRoom.h"

#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "common/code/scene/view/BFSceneCamera.h"

namespace {

BFXformObject* FindBelow(BFXformObject& node, std::string_view name)
{
    if (const BFModelNode* model = node.AsModel(); model && model->GetName().View() == name) {
        return &node;
    }
    if (BFGroupNode* group = node.AsGroup()) {
        if (group->GetName().View() == name) {
            return group;
        }
        for (const BFRef<BFXformObject>& child : group->GetChildren()) {
            if (BFXformObject* found = FindBelow(*child, name)) {
                return found;
            }
        }
    }
    return nullptr;
}

} // namespace

BFRoom::~BFRoom()
{
    while (!mActors.empty()) {
        mActors.back()->SetRoom(nullptr);
    }
}

void BFRoom::RemoveActor(const Actor& actor)
{
    std::erase(mActors, &actor);
}

BFXformObject* BFRoom::FindNode(std::string_view name) const
{
    if (GetName().View() == name) {
        return mModel.Get();
    }
    for (const Actor* actor : mActors) {
        if (BFXformObject* found = actor->mNode ? FindBelow(*actor->mNode, name) : nullptr) {
            return found;
        }
    }
    return nullptr;
}

void BFRoom::SetModel(BFRef<BFModelNode> model)
{
    while (!mMirrors.empty()) {
        RemoveMirror(*mMirrors.back());
    }
    mModel = std::move(model);
    if (auto* walls = dynamic_cast<BFPolygonalModelBase*>(mModel.Get())) {
        AddMirrors(*walls);
    }
}

void BFRoom::RemoveMirror(const BFMirror& mirror)
{
    mScene.RemoveMirrorFromImages(mirror);
    std::erase_if(mMirrors, [&](const std::unique_ptr<BFMirror>& each) { return each.get() == &mirror; });
}

void BFRoom::AddMirrors(BFPolygonalModelBase& model)
{
    const bool isWanted = BFMapScene::AreMirrorsOn();
    for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
        BFPolygonalGeometry& part = model.GetPart(i);
        if (std::unique_ptr<BFMirror> mirror = isWanted ? BFMirror::Build(*this, model, i) : nullptr) {
            mMirrors.push_back(std::move(mirror));
        } else if (part.mOptions & BFModelGeometry::kMirrorOnly && BFMirror::GetKind(part) != 0) {
            part.SetHidden(true);
        }
    }
}

void BFRoom::AddLightDecal(std::unique_ptr<BFLightDecal> decal)
{
    decal->Build(*this);
    mLightDecals.push_back(std::move(decal));
}

bool BFRoom::IsVisibleThisFrame() const
{
    return mScene.IsInFrame(mVisitPass);
}

bool BFRoom::IsVisibleThisFrame(const BFSphere& effect) const
{
    return IsVisibleThisFrame() || std::ranges::any_of(mPortals, [&](const BFPortal* portal) {
               return portal->mIsOpen && portal->OtherRoom(this)->IsVisibleThisFrame() &&
                      portal->SphereTouches(effect);
           });
}

bool BFRoom::IsLinkedTo(const BFRoom& other) const
{
    return std::ranges::any_of(mPortals, [&](const BFPortal* portal) {
        return portal->mIsOpen && portal->OtherRoom(this) == &other;
    });
}

void BFRoom::CollectActors(const BFSceneCamera& camera, SceneImage& image, const BFFrustumPlanes& seen) const
{
    for (Actor* actor : mActors) {
        if (mScene.IsShown(image, *actor) && !seen.Excludes(actor->GetBoundingSphere()) &&
            !camera.IsSphereCulled(actor->GetBoundingSphere())) {
            mScene.ListActor(image, *actor);
        }
    }
}

// Adds actors of other rooms that reach into this one, such as an open door or a person in the doorway.
void BFRoom::CollectNeighbourActors(const BFSceneCamera& camera, SceneImage& image,
                                    const BFFrustumPlanes& seen) const
{
    for (const BFPortal* portal : mPortals) {
        for (Actor* actor : portal->OtherRoom(this)->mActors) {
            if (mScene.IsShown(image, *actor) && !seen.Excludes(actor->GetBoundingSphere()) &&
                portal->SphereTouches(actor->GetBoundingSphere()) &&
                !camera.IsSphereCulled(actor->GetBoundingSphere())) {
                mScene.ListActor(image, *actor);
            }
        }
    }
}

void BFRoom::DrawLit(BFCamera& camera, BFModelNode& surface) const
{
    for (BFProjectorNode* light : mLightPasses) {
        camera.PushLight({light, 0});
    }
    surface.Draw(camera, kLevelCategory);
    for (std::size_t i = 0; i < mLightPasses.size(); ++i) {
        camera.PopLight();
    }
}

void BFRoom::Draw(BFCamera& camera)
{
    DrawLit(camera, *mModel);
    mDynamicChildren.Draw(camera, kLevelCategory);
    if (mScene.mDrawsLightDecals) {
        for (const std::unique_ptr<BFLightDecal>& decal : mLightDecals) {
            decal->Draw(camera, std::uint32_t(mScene.GetTime() * 1000));
        }
    }
}

void BFRoom::AddLight(BFLight& light, bool isHome)
{
    mLights.push_back(&light);
    if (!isHome) {
        return;
    }
    light.mHomeRoom = this;
    if (!light.mNode) {
        light.CreateNodes();
    }
    if (light.mFlags[BFLight::kProjectsTexture] && light.mNode) {
        light.ShineOn(*mModel);
    }
}

void BFRoom::AddProjectorLight(BFLight& light)
{
    mProjectorLights.push_back(&light);
    light.ShineOn(*mModel);
}

void BFRoom::RemoveProjectorLight(BFLight& light)
{
    std::erase(mProjectorLights, &light);
    mModel->RemovePassEntry(*light.mNode);
}

void BFRoom::ToggleLights()
{
    mLightState = 1 - mLightState;
    for (BFLight* light : mLights) {
        BFRoom* home = light->mHomeRoom;
        if (home && (home == this || home->mLightState == 0)) {
            light->SetEnabled(light->mLightStates >> mLightState & 1);
            home->mHasChangedLights = true;
        }
    }
}

void BFRoom::SetLightState(std::uint32_t state)
{
    if (state == mLightState) {
        return;
    }
    ToggleLights();
    mModel->UseVariants(state != 0);
    for (const std::unique_ptr<BFMirror>& mirror : mMirrors) {
        mirror->SetLightState(state);
    }
    for (Actor* actor : mActors) {
        if (actor->mFlags & Actor::kLitByRoom) {
            actor->SetNodeLightState(state);
        }
    }
}
