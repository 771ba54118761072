#include "common/code/scene/map/BFMapScene.h"

#include "common/code/scene/geometry/BFModelGeometry.h"
#include "common/code/scene/map/SceneFunctions.h"

namespace {

std::unique_ptr<BFMapScene> gScene;

template <class Item> Item& Add(std::vector<std::unique_ptr<Item>>& items, std::unique_ptr<Item> item)
{
    return *items.emplace_back(std::move(item));
}

} // namespace

BFMapScene* BFMapScene::Get()
{
    return gScene.get();
}

BFMapScene& BFMapScene::Create()
{
    if (!gScene) {
        gScene = std::make_unique<BFMapScene>();
    }
    return *gScene;
}

void BFMapScene::Destroy()
{
    gScene.reset();
}

BFRoom& BFMapScene::CreateRoom(BFRef<BFModelNode> model)
{
    return Add(mRooms, std::make_unique<BFRoom>(*this, std::uint32_t(mRooms.size()), std::move(model)));
}

BFPortal& BFMapScene::CreatePortal()
{
    return Add(mPortals, std::make_unique<BFPortal>());
}

BFLight& BFMapScene::CreateLight()
{
    return Add(mLights, std::make_unique<BFLight>());
}

Actor& BFMapScene::CreateActor()
{
    return Add(mActors, std::make_unique<Actor>());
}

void BFMapScene::DeleteActor(const Actor& actor)
{
    const auto place = std::ranges::find(mActors, &actor, &std::unique_ptr<Actor>::get);
    if (place != mActors.end()) {
        for (const std::unique_ptr<BFPortal>& portal : mPortals) {
            std::erase(portal->mAttachedActors, &actor);
        }
        for (SceneImage& image : mImages) {
            std::erase(image.actors, &actor);
        }
        std::swap(*place, mActors.back());
        mActors.pop_back();
    }
}

BFRoom* BFMapScene::FindRoomByName(std::string_view name) const
{
    const auto room =
        std::ranges::find(mRooms, name, [](const auto& each) { return each->GetName().View(); });
    return room == mRooms.end() ? nullptr : room->get();
}

bool BFMapScene::CreateSky(const BFString& fileName)
{
    const auto sky = BFRef<BFSky>::Take(new BFSky);
    mSky = sky->Initialize(fileName) ? sky : BFRef<BFSky>();
    return bool(mSky);
}

void BFMapScene::PrepareLoadedGeometry()
{
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        room->GetModel()->ComputeLocalSphere();
        room->GetModel()->RefreshNoHook();
    }
    AddMirrors();
    SpreadLightsThroughPortals();
    AssignLightsToPrimitives();
    for (const std::unique_ptr<BFLightSwitcher>& switcher : mSwitchers) {
        switcher->Start(0);
    }
}

// Adds mirrors to rooms without any, as reflections may have been off until now.
void BFMapScene::AddMirrors()
{
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        auto* model = dynamic_cast<BFPolygonalModelBase*>(room->GetModel());
        if (model && room->GetMirrors().empty()) {
            const std::uint32_t lightState = room->mLightState;
            room->SetLightState(0); // mirrors copy the colours of this state
            room->AddMirrors(*model);
            room->SetLightState(lightState);
        }
    }
}

void BFMapScene::RecomputeActorMaterialFlags()
{
    const auto isMarked = [](const BFGeometry& part) {
        const auto* ofModel = dynamic_cast<const BFModelGeometry*>(&part);
        return ofModel ? !(ofModel->mOptions & BFModelGeometry::kOrdinary) || IsSeeThrough(part)
                       : part.GetDrawGroup() != BFModelNode::kPlainDrawGroup;
    };
    std::vector<BFModelNode*> models;
    for (const std::unique_ptr<Actor>& actor : mActors) {
        actor->mFlags = (actor->mFlags & ~std::uint32_t(Actor::kMarkedMaterial)) | Actor::kLitByRoom;
        models.clear();
        if (actor->mNode) {
            CollectModels(*actor->mNode, models);
        }
        for (const BFModelNode* model : models) {
            for (std::uint32_t i = 0; i < model->GetSubMeshCount(); ++i) {
                if (isMarked(*model->GetSubMesh(i))) {
                    actor->mFlags |= Actor::kMarkedMaterial;
                }
            }
        }
    }
}
