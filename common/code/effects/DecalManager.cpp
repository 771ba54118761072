#include "common/code/effects/DecalManager.h"

#include "common/code/core/BFRandom.h"
#include "common/code/effects/DecalTables.h"
#include "common/code/effects/EffectData.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr const char* kName = "managed_decal"; // name of all decal nodes
constexpr std::size_t kMostMaterials = 4;      // surface materials collected around a hit

std::vector<BFTriangle> Join(const std::vector<BFSimScene::Surface>& surfaces, bool (*takes)(std::uint32_t))
{
    std::vector<BFTriangle> triangles;
    for (const BFSimScene::Surface& surface : surfaces) {
        if (takes(surface.material)) {
            triangles.insert(triangles.end(), surface.triangles.begin(), surface.triangles.end());
        }
    }
    return triangles;
}

// Collects the visible triangles of an object near a point. Those too steep for the direction are left out,
// as they would stretch the mark.
std::vector<BFTriangle> CollectSeen(BFGroupNode& thing, const BFSphere& sphere, const BFVector3& direction)
{
    constexpr float kSteepest = 0.5f;
    std::vector<BFTriangle> triangles;
    std::vector<BFModelNode*> models;
    thing.CollectModels(models, true, false);
    for (BFModelNode* const each : models) {
        auto* const model = dynamic_cast<BFPolygonalModelBase*>(each);
        const bool isMark = each->GetParent() && each->GetParent()->AsGroup()->GetName() == kName;
        if (!model || isMark || !model->GetWorldSphere().Intersects(sphere)) {
            continue;
        }
        for (std::uint32_t i = 0; i < model->GetSubMeshCount(); ++i) {
            const BFPolygonalGeometry& part = model->GetPart(i);
            const auto corner = [&](std::uint16_t vertex) {
                return model->GetWorld().TransformPoint(part.GetPosition(vertex));
            };
            for (const BFIndexedFace& face : part.Get<kFaces>()) {
                const BFTriangle triangle = {corner(face[0]), corner(face[1]), corner(face[2])};
                const BFVector3 normal = (triangle.b - triangle.a).Cross(triangle.c - triangle.a);
                if (std::abs(normal.Dot(direction)) > kSteepest * normal.Length()) {
                    triangles.push_back(triangle);
                }
            }
        }
    }
    return triangles;
}

// The room behind the first portal that the mark reaches, or null.
const BFSimRoom* FindNeighbour(const BFSimRoom& room, const BFSphere& mark)
{
    const auto reached = std::ranges::find_if(room.mPortals, [&](const BFSimPortal* portal) {
        return portal->mPortal.SphereTouches(mark).has_value();
    });
    return reached == room.mPortals.end() ? nullptr : (*reached)->GetOtherRoom(&room);
}

BFRef<BFPCPrimitive> MakeReliefLook()
{
    using Words = BFPCStateWords;
    constexpr std::uint32_t kTooSimple = 0xFFFF0200; // pixel shader version
    constexpr int kBulletHole = 7;
    constexpr float kInFront = -0.0001f;
    const auto* const renderer = dynamic_cast<const BFDirect3DRenderer*>(BFRenderer::Get());
    if (!renderer || renderer->GetPixelShaderVersion() <= kTooSimple) {
        return {};
    }
    const auto load = [&](const char* name) {
        return renderer->GetSurfaceManager().GetTexture(name, BFPerformanceType::Effect);
    };
    const BFRef<BFSurface> colours = load("bulletholes_pc_parallax.bfb"),
                           normals = load("bulletholes_nm_pc.bfb"), heights = load("bulletholes_hm_pc.bfb");
    if (!colours || !normals || !heights) {
        return {};
    }
    BFPCMaterialDescEx look;
    look.mSpecialKind = kBulletHole;
    look.SetPrimaryTexture(colours, 1, Words::kClamp, Words::kLinear);
    look.SetNormalTexture(normals, Words::kLinear);
    look.SetPrimaryBlendTexture(0, heights, 1, Words::kClamp, Words::kLinear);
    look.mMaterial.mSpecularPower = 10;
    look.mMaterial.mSpecularScale = 100;
    look.SetBlend(Words::kSrcAlpha, Words::kInvSrcAlpha);
    look.SetAlphaTest(true, Words::kGreaterEqual, 2);
    look.SetDepthState(true, Words::kDepthLessEqual, false, kInFront);
    return BFRenderer::Get()->FindOrCreateMaterial(look);
}

} // namespace

DecalManager::DecalManager(std::uint32_t mostHoles)
    : mHoleLook("bulletholes_pc.bfb", EffectFrames::kOnSurface), mReliefLook(MakeReliefLook()),
      mHoles(mostHoles), mMarks(10)
{
}

DecalManager::~DecalManager()
{
    Clear();
}

void DecalManager::PlaceProjector(const BFVector3& position, const BFVector3& direction, float angle)
{
    const BFQuaternion turn = BFQuaternion().SetFromAxisAngle({1, 0, 0}, angle);
    mProjector.SetPosition(position);
    mProjector.SetOrientation(BFQuaternion().SetFromTwoVectors({1, 0, 0}, direction) * turn);
    mProjector.UpdateTransform();
}

void DecalManager::PrepareHole(const Hit& hit)
{
    constexpr float kAbove = 0.1f;
    BFRandom& random = BFRandom::GetShared();
    const std::span<const HoleVariant> variants = GetHoleVariants(hit.material);
    int left = random.GetIntInRange(1, 100);
    const auto chosen = std::ranges::find_if(
        variants, [&left](const HoleVariant& variant) { return (left -= variant.weight) <= 0; });
    const HoleVariant& variant = chosen == variants.end() ? variants.front() : *chosen;
    mCellOrigin = variant.origin;
    mCellSize = kHoleCell;
    mProjector.mProjection = BFProjectorNode::kOrthographic;
    mProjector.mClips = true;
    mProjector.mTestsBackFaces = true;
    mProjector.mNear = 0.05f;
    mProjector.mFar = 0.2f;
    mProjector.mWidth = mProjector.mHeight = variant.sizes[random.GetIntInRange(0, 1)];
    mProjector.mDiffuse = mReliefLook ? BFColor() : hit.light; // relief is lit by lamps instead
    PlaceProjector(hit.point - kAbove * hit.direction, hit.direction, random.GetFloatInRange(0, kBFPi));
}

bool DecalManager::IsHoleThere(const BFGroupNode& parent, const Hit& hit) const
{
    constexpr float kSameWay = kBFPi / 6;
    const BFSphere middle = {hit.point, 0.375f * mProjector.mWidth};
    return std::ranges::any_of(mHoles, [&](const Decal& hole) {
        return hole.node && hole.node->GetParent() == &parent &&
               hole.node->GetWorldSphere().Intersects(middle) &&
               parent.GetWorld().TransformVector(hole.direction).Dot(hit.direction) > kSameWay;
    });
}

void DecalManager::Take(Decal& decal)
{
    if (decal.node && decal.node->GetParent()) {
        const BFRef<BFGroupNode> node = decal.node;
        node->GetParent()->AsGroup()->RemoveChild(*node);
    }
    decal.node = {};
}

bool DecalManager::Hang(Decal& decal, BFGroupNode& parent, const Triangles& triangles,
                        BFPCPrimitive* material)
{
    constexpr std::uint32_t kFirst = 4; // drawn before all smoke
    const BFRef<BFPolygonalModelBase> model = mClipper.ProjectTriangles(triangles, {}, 0);
    if (!model) {
        return false;
    }
    BFPolygonalGeometry& part = model->GetPart(0);
    for (BFVector2& uv : part.Get<kTextureSets>()[0]) {
        uv = {mCellOrigin.x + mCellSize.x * uv.x, mCellOrigin.y + mCellSize.y * uv.y};
    }
    for (BFVector3& position : model->GetPositions()) {
        position = parent.GetWorld().ToLocalPoint(position);
    }
    part.SetMaterial(material);
    model->SetSortedDraw(true, true);
    part.SetQueuePriority(kFirst);
    model->ComputeLocalSphere();
    model->RefreshNoHook();
    Take(decal);
    decal.node = CreateSceneNode();
    decal.node->SetName(kName);
    decal.node->AddChild(model);
    decal.direction = parent.GetWorld().ToLocalVector(mProjector.GetWorld().rotation.r0);
    parent.AddChild(decal.node);
    decal.node->UpdateTransform();
    parent.PropagateBounds();
    return true;
}

void DecalManager::AddHole(BFGroupNode& parent, const Hit& hit, const Triangles& triangles)
{
    constexpr float kBefore = 0.02f; // lighting is computed this far in front of the surface
    Decal& hole = mHoles[mNextHole];
    if (triangles.empty() || IsHoleThere(parent, hit) ||
        !Hang(hole, parent, triangles, mReliefLook ? mReliefLook.Get() : mHoleLook.GetAt(0))) {
        return;
    }
    if (mReliefLook && mLighting && hit.room) {
        mLighting(*hit.room, *hole.node->FindFirstModel(true), hit.point - kBefore * hit.direction);
    }
    mNextHole = (mNextHole + 1) % mHoles.size();
}

void DecalManager::AddWorldHole(const BFSimRoom& room, const Hit& hit)
{
    if (mHoles.empty() || !TakesHoles(hit.material)) {
        return;
    }
    PrepareHole(hit);
    const BFSphere sphere = {hit.point, mProjector.mWidth / 2};
    const BFSimScene& scene = *BFSimScene::Get();
    const BFSimRoom* const neighbour = FindNeighbour(room, sphere);
    for (const BFSimRoom* const each : {&room, neighbour}) {
        if (each) {
            AddHole(each->mRoom->GetDynamicChildren(), hit,
                    Join(scene.CollectSurfacesInSphere(each, sphere, kMostMaterials), TakesHoles));
        }
    }
}

void DecalManager::AddObjectHole(BFGroupNode& node, std::span<PhysBody* const> bodies, const Hit& hit)
{
    constexpr float kDeepest = 0.3f;
    if (mHoles.empty() || !TakesHoles(hit.material)) {
        return;
    }
    PrepareHole(hit);
    const BFSphere sphere = {hit.point, mProjector.mWidth / 2};
    Triangles triangles =
        Join(BFSimScene::Get()->CollectSurfacesOfBodies(bodies, sphere, kMostMaterials), TakesHoles);
    if (triangles.empty()) { // the bullet hit a collision box, which may be larger than the visible object
        mProjector.mFar = kDeepest;
        triangles = CollectSeen(node, {hit.point, kDeepest}, hit.direction);
    }
    AddHole(node, hit, triangles);
}

void DecalManager::AddDefinitionDecal(const BFSimRoom& room, const Hit& hit,
                                      const DecalEffectData& definition, const EffectFrames& look)
{
    mCellOrigin = {};
    mCellSize = {1, 1};
    mProjector.mProjection = BFProjectorNode::Projection(std::clamp(definition.mSettings[0], 0, 2));
    mProjector.mClips = definition.mSettings[1] != 0;
    mProjector.mTestsBackFaces = definition.mSettings[2] != 0;
    mProjector.mNear = definition.mNearPlane;
    mProjector.mFar = definition.mFarPlane;
    mProjector.mWidth = definition.mWidth;
    mProjector.mHeight = definition.mHeight;
    mProjector.mDiffuse = hit.light;
    PlaceProjector(hit.point, hit.direction, 0);
    const BFSphere sphere = {hit.point, definition.mWidth / 2};
    const BFSimRoom* const neighbour = FindNeighbour(room, sphere);
    for (const BFSimRoom* const each : {&room, neighbour}) {
        if (!each) {
            continue;
        }
        const Triangles triangles =
            Join(BFSimScene::Get()->CollectSurfacesInSphere(each, sphere, kMostMaterials), TakesMarks);
        if (!triangles.empty() &&
            Hang(mMarks[mNextMark], each->mRoom->GetDynamicChildren(), triangles, look.GetAt(0))) {
            mNextMark = (mNextMark + 1) % mMarks.size();
        }
    }
}

void DecalManager::RemoveNodeDecals(BFGroupNode& node)
{
    std::vector<BFGroupNode*> found;
    node.CollectGroupsNamed(kName, found, true);
    for (std::vector<Decal>* const ring : {&mHoles, &mMarks}) {
        for (Decal& decal : *ring) {
            if (std::ranges::count(found, decal.node.Get()) > 0) {
                Take(decal);
            }
        }
    }
}

void DecalManager::MoveNodeDecals(BFGroupNode& from, BFGroupNode& to)
{
    std::vector<BFGroupNode*> found;
    from.CollectGroupsNamed(kName, found, false);
    for (BFGroupNode* const node : found) {
        to.AddChild(from.RemoveChild(*node));
    }
}

void DecalManager::Clear()
{
    for (std::vector<Decal>* const ring : {&mHoles, &mMarks}) {
        std::ranges::for_each(*ring, Take);
    }
    mNextHole = mNextMark = 0;
}
