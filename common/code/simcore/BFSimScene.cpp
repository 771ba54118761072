#include "common/code/simcore/BFSimScene.h"

#include "common/code/scene/map/BFRoom.h"

namespace {

std::unique_ptr<BFSimScene> sScene;

} // namespace

BFSimScene* BFSimScene::Get()
{
    return sScene.get();
}

BFSimScene& BFSimScene::GetInstance()
{
    if (!sScene) {
        sScene.reset(new BFSimScene);
    }
    return *sScene;
}

void BFSimScene::DestroyInstance()
{
    sScene.reset();
}

BFSimScene::BFSimScene()
{
    UpdateWorldBox();
}

BFSimScene::~BFSimScene()
{
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        room->mLadders.clear(); // removes their bodies from the world
    }
    ReleasePhysics();
}

BFSimRoom& BFSimScene::CreateRoom(BFRoom& room)
{
    if (BFSimRoom* const known = FindRoomByName(room.GetName())) {
        known->mRoom = &room;
        return *known;
    }
    mRooms.push_back(std::make_unique<BFSimRoom>(room));
    BFSimRoom& made = *mRooms.back();
    made.mIndex = std::uint16_t(mRooms.size() - 1);
    mRoomIndex.Insert(room.GetName(), &made);
    return made;
}

void BFSimScene::CreatePortal(const BFString& name, BFPortal& portal)
{
    mPortals.push_back(std::make_unique<BFSimPortal>(name, portal));
    mPortals.back()->mIndex = std::uint32_t(mPortals.size() - 1);
    mPortalIndex.Insert(name, mPortals.back().get());
}

BFSimPortal* BFSimScene::FindPortalByName(const BFString& name) const
{
    if (BFSimPortal* const known = mPortalIndex.Find(name)) {
        return known;
    }
    // The loader adds the index to a name ("0d_1", "1p_2"), but missions may use the name in the map's
    // source.
    const auto found = std::ranges::find_if(mPortals, [&name](const std::unique_ptr<BFSimPortal>& portal) {
        return portal->mName == std::to_string(portal->mIndex) + name;
    });
    return found == mPortals.end() || name.IsEmpty() ? nullptr : found->get();
}

void BFSimScene::SetupPortal(const BFString& name, std::uint32_t firstRoom, std::uint32_t secondRoom,
                             std::span<const BFVector3> corners, const BFVector3& centre)
{
    BFSimPortal* const portal = FindPortalByName(name);
    if (!portal || corners.size() < 4) {
        return;
    }
    portal->mRooms = {GetRoom(firstRoom), GetRoom(secondRoom)};
    portal->SetGeometry({corners[0], corners[1], corners[2], corners[3]}, centre);
    const auto [first, second] = portal->mRooms;
    if (first) {
        first->AttachPortal(*portal);
    }
    if (second && second != first) {
        second->AttachPortal(*portal);
    }
}

void BFSimScene::UpdateWorldBox()
{
    mWorldBox.SetFromPoints(std::span<const BFVector3>());
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        if (room->mBox.min.x <= room->mBox.max.x) { // skips rooms without a box
            mWorldBox.AddPoint(room->mBox.min);
            mWorldBox.AddPoint(room->mBox.max);
        }
    }
}

void BFSimScene::ClearRoomObjects()
{
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        room->mRoom->GetDynamicChildren().ReleaseAllChildren();
    }
}

void BFSimScene::ReleasePhysics()
{
    mWorld.reset();
}

bool BFSimScene::AddEntity(PhysBody* body)
{
    if (mWorld && body) {
        mWorld->Add(body);
    }
    return mWorld && body;
}

bool BFSimScene::RemoveEntity(PhysBody* body)
{
    if (mWorld && body) {
        mWorld->Remove(body);
    }
    return mWorld && body;
}

bool BFSimScene::AddConstraint(PhysConstraint* constraint)
{
    if (mWorld && constraint) {
        mWorld->Add(constraint);
    }
    return mWorld && constraint;
}

bool BFSimScene::RemoveConstraint(PhysConstraint* constraint)
{
    if (mWorld && constraint) {
        mWorld->Remove(constraint);
    }
    return mWorld && constraint;
}

void BFSimScene::StepWorld(float seconds)
{
    if (mWorld) {
        mWorld->Step(seconds);
    }
}
