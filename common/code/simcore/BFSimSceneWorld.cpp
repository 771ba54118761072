// Fills the physics world with everything that never moves.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFMeshShape.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFPortalPhantom.h"
#include "common/code/simcore/BFSimCollisionFilter.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/BFSimSettings.h"

#include <map>

namespace {

constexpr std::uint8_t kClassMask = 0x3F, kPeopleOnlyClass = 64;

// One mesh per class, with the parts of all rooms: this makes raycasts fastest.
using ClassMeshes = std::map<std::uint8_t, BFRef<BFMeshShape>>;

void AddRoom(const BFSimRoom& room, ClassMeshes& meshes)
{
    const auto* const collision = dynamic_cast<const BFNodeCollision*>(room.mRoom->GetModel()->GetNodeData());
    if (!collision) {
        return;
    }
    for (const auto& shape : collision->mShapes) {
        for (const BFCollisionPart& part : shape->parts) {
            const std::size_t words = 2, smallest = 3;
            const std::span<const BFVector3> vertices = collision->GetVertices(part);
            if (part.indices.size() < smallest + words || vertices.empty()) {
                BFErrorRecord("BFSimScene::InitializeHavokWorld", 2353)
                    << "Subpart doesn't have any triangles.\n";
                continue;
            }
            std::vector<std::uint16_t> indices = part.indices;
            indices.back() = std::uint16_t(room.mIndex << 8 | (part.material & 0xFF));
            const bool isPeopleOnly = part.kind & BFCollisionPart::kPeopleOnly;
            const std::uint8_t kind = isPeopleOnly ? kPeopleOnlyClass : part.GetClass() & kClassMask;
            BFRef<BFMeshShape>& mesh = meshes[kind];
            if (!mesh) {
                mesh = BFRef<BFMeshShape>::Take(new BFMeshShape);
            }
            mesh->AddSubpart({&vertices[0].x, int(vertices.size()), indices, shape->isStrip});
        }
    }
}

BFRef<PhysBody> MakeFixedBody(PhysShape& shape, std::uint32_t filterWord, const PhysTransform& at = {})
{
    PhysBodyInfo info;
    info.filterWord = filterWord;
    info.shape = &shape;
    info.position = at.position;
    info.rotation = at.rotation;
    info.motion = PhysMotion::Fixed;
    return BFRef<PhysBody>::Take(new PhysBody(info));
}

} // namespace

void BFSimScene::InitializeHavokWorld()
{
    constexpr float kMargin = 10;
    const BFVector3 margin = {kMargin, kMargin, kMargin};
    const BFBox bounds = {mWorldBox.min - margin, mWorldBox.max + margin};
    mWorld = std::make_unique<PhysWorld>(PhysWorldInfo{{0, 0, BFSimSettings::kGravity}, bounds});
    mWorld->SetFilter(BFRef<BFSimCollisionFilter>::Take(new BFSimCollisionFilter).Get());

    AddRoomGeometry();
    const auto openings = BFRef<BFMeshShape>::Take(new BFMeshShape);
    for (const std::unique_ptr<BFSimPortal>& portal : mPortals) {
        AddPortalGeometry(*portal, *openings);
    }
    if (openings->GetTriangleCount() > 0) {
        openings->Build();
        mWorld->Add(MakeFixedBody(*openings, MakeFilterWord(kOpeningLayer, kOpening)).Get());
    }
    for (const std::unique_ptr<Actor>& actor : BFMapScene::Get()->GetActors()) {
        if (actor->mFlags & Actor::kNotSimulated && actor->mNode) { // static furniture
            CreateObjectBodies(*actor->mNode, actor->GetRoom() ? actor->GetRoom()->mSimRoom : nullptr);
        }
    }
}

void BFSimScene::AddRoomGeometry()
{
    ClassMeshes meshes;
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        AddRoom(*room, meshes);
        for (BFSimLadder& ladder : room->mLadders) {
            ladder.CreateBody();
        }
    }
    for (const auto& [kind, mesh] : meshes) {
        if (mesh->GetTriangleCount() > 0) {
            mesh->Build();
            const std::uint32_t word = kind == kPeopleOnlyClass ? MakeFilterWord(kPeopleOnlyLayer, 7)
                                                                : MakeFilterWord(kRoomLayer, kind);
            mWorld->Add(MakeFixedBody(*mesh, word).Get());
        }
    }
}

void BFSimScene::AddPortalGeometry(BFSimPortal& portal, BFMeshShape& mesh)
{
    const std::array<std::uint16_t, 8> indices = {0, 1, 2, 0, 2, 3, std::uint16_t(portal.mIndex), 0};
    mesh.AddSubpart({&portal.mCorners[0].x, int(portal.mCorners.size()), indices, false});
    if (portal.mHasPhantom) {
        mWorld->Add(BFRef<BFPortalPhantom>::Take(new BFPortalPhantom(portal)).Get());
    }
}

void BFSimScene::CreateObjectBodies(BFXformObject& node, BFSimRoom* room)
{
    if (BFGeometryNode* const model = node.AsGeometryNode()) {
        AddObjectShapes(*model, room);
    }
    if (const BFGroupNode* const group = node.AsGroup()) {
        for (const BFRef<BFXformObject>& child : group->GetChildren()) {
            if (child->IsShared()) {
                child->PlaceShared(*group);
            }
            CreateObjectBodies(*child, room);
        }
    }
}

void BFSimScene::AddObjectShapes(BFGeometryNode& node, BFSimRoom* room)
{
    const auto* const collision = dynamic_cast<const BFNodeCollision*>(node.GetNodeData());
    if (!collision) {
        return;
    }
    const BFTransform& world = node.GetWorld();
    const BFQuaternion turn = BFQuaternion::FromMatrix(world.rotation);
    for (const auto& shape : collision->mShapes) {
        if (shape->shape) {
            const PhysTransform at = {world.TransformPoint(shape->place.position),
                                      turn * shape->place.rotation};
            const BFRef<PhysBody> body =
                MakeFixedBody(*shape->shape, MakeFilterWord(kRoomLayer, shape->kind), at);
            body->SetProperty(kRoomProperty, room);
            mWorld->Add(body.Get());
        }
    }
}
