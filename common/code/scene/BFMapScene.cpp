/*
 * Owns the one scene of the program and everything made in it. Each object lives on the heap
 * behind a unique_ptr, so the reference a Create function returns stays valid while the vectors
 * grow. Create must come before the loader fills the scene, and Get gives null again after
 * Destroy.
 */
#include "common/code/scene/BFMapScene.h"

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
    // A second call returns the scene as it stands, with its content; call Destroy first to start
    // with an empty one.
    if (!gScene) {
        gScene = std::make_unique<BFMapScene>();
    }
    return *gScene;
}

void BFMapScene::Destroy()
{
    // reset empties the pointer before it deletes, so Get already returns null while the rooms and
    // actors are being destroyed.
    gScene.reset();
}

BFRoom& BFMapScene::CreateRoom(BFRef<BFModelNode> model)
{
    // The size before the addition is the index, so the first room gets 0 and the index matches
    // the place in GetRooms.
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
    // The actor is found by address, not by content; one that is not in the scene is ignored.
    const auto place = std::ranges::find(mActors, &actor, &std::unique_ptr<Actor>::get);
    if (place != mActors.end()) {
        // Saves moving the rest but changes the order: deleting B from A, B, C, D leaves A, D, C.
        std::swap(*place, mActors.back());
        mActors.pop_back();
    }
}

BFRoom* BFMapScene::FindRoomByName(std::string_view name) const
{
    // With equal names the room created first wins.
    const auto room =
        std::ranges::find(mRooms, name, [](const auto& each) { return each->GetName().View(); });
    return room == mRooms.end() ? nullptr : room->get();
}

void BFMapScene::PrepareLoadedGeometry()
{
    // Every room needs its model by now, as the pointer is used without a test.
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        room->GetModel()->ComputeLocalSphere();
        room->GetModel()->RefreshNoHook();
    }
}
