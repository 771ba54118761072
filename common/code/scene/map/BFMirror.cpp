#include "common/code/scene/map/BFMirror.h"

#include "common/code/core/BFBox.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <utility>

namespace {

// Indexed by the kind of mirror.
constexpr std::array<std::uint32_t, 6> kKindFlags = {
    0,
    BFMirror::kReflects,
    BFMirror::kSeesThrough,
    BFMirror::kReflects | BFMirror::kSeesThrough,
    BFMirror::kReflects,
    BFMirror::kReflects | BFMirror::kHidesRooms,
};

// The bounding box of points after a rotation.
struct TurnedBox {
    BFQuaternion turn;
    BFBox box;

    TurnedBox(const std::vector<BFVector3>& points, const BFQuaternion& rotation) : turn(rotation)
    {
        box.SetFromPoints({});
        for (const BFVector3& point : points) {
            box.AddPoint(turn.Rotate(point));
        }
    }
    float GetArea() const { return (box.max.x - box.min.x) * (box.max.y - box.min.y); }
};

} // namespace

std::uint32_t BFMirror::GetKind(const BFGeometry& part)
{
    const BFPCPrimitive* material = part.GetMaterial();
    const std::uint32_t kind = material ? material->GetProperties().mMirrorKind : 0;
    return kind < kKindFlags.size() ? kind : 0;
}

std::unique_ptr<BFMirror> BFMirror::Build(BFRoom& room, BFPolygonalModelBase& model, std::uint32_t part)
{
    const BFPolygonalGeometry& source = model.GetPart(part);
    const std::uint32_t kind = GetKind(source);
    if (kind == 0 || source.GetFaceCount() == 0) {
        return nullptr;
    }
    std::unique_ptr<BFMirror> mirror(new BFMirror(room, model, part));
    mirror->mFlags =
        kKindFlags[kind] | (source.mOptions & BFModelGeometry::kNestedMirror ? std::uint32_t(kNested) : 0);
    mirror->CopyGeometry();
    mirror->FitRectangle();
    mirror->CreateMaterials(*source.GetMaterial());
    if (model.HasVariants()) {
        mirror->CopyVariant();
    }
    return mirror;
}

// Copies only the positions that the part uses, in order of use.
void BFMirror::CopyGeometry()
{
    const BFPolygonalGeometry& part = GetSource();
    mMesh = part.GetKind() == BFGeometry::kStrips
                ? BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModel)
                : BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    const BFRef<BFGeometry> copy = part.Copy(~(1u << kPoolIndices));
    mMesh->AddSubMesh(copy);
    mMesh->SetBatchedDraw(false, true); // must be drawn at once
    std::vector<BFVector3>& positions = mMesh->GetPositions();
    std::vector<std::uint32_t> used;
    for (auto& index : copy->Get<kPoolIndices>()) {
        const auto place = std::size_t(std::ranges::find(used, index) - used.begin());
        if (place == used.size()) {
            used.push_back(index);
            positions.push_back(mModel.GetVertexPool()->positions[index]);
        }
        index = std::uint16_t(place);
    }
    mMesh->SetLocal(mModel.GetWorld());
    mMesh->ComputeLocalSphere();
    mMesh->RefreshNoHook();

    const std::span normals = part.Get<kNormals>();
    const BFTriangle first = part.GetTriangle(0);
    const BFVector3 normal = normals.empty() ? (first.b - first.a).Cross(first.c - first.b) : normals[0];
    mPlane.normal = mModel.GetWorld().TransformVector(normal).GetNormalized();
    mPlane.d = -mPlane.normal.Dot(mModel.GetWorld().TransformPoint(first.a));
}

// Copies the colours that the part has in the second light state of the room.
void BFMirror::CopyVariant()
{
    mMesh->BuildVariants();
    BFGeometry* own = mMesh->GetVariant(0);
    const BFGeometry* source = mModel.GetVariant(mPart);
    if (own && source) {
        std::ranges::copy(source->Get<kPackedColours>(), own->Get<kPackedColours>().begin());
        std::ranges::copy(source->Get<kColours>(), own->Get<kColours>().begin());
    }
}

void BFMirror::SetLightState(std::uint32_t state)
{
    mMesh->UseVariants(state != 0);
}

void BFMirror::FitRectangle()
{
    std::vector<BFVector3> points;
    for (const BFVector3& position : mMesh->GetPositions()) {
        points.push_back(mMesh->GetWorld().TransformPoint(position));
    }
    const TurnedBox flat(points, BFQuaternion().SetFromTwoVectors(mPlane.normal, {0, 0, 1}));
    BFVector3 toCorner = flat.box.min - flat.box.GetCenter();
    toCorner.z = 0;
    const BFQuaternion turn = BFQuaternion().SetFromTwoVectors(toCorner.GetNormalized(), {0, -1, 0});
    const TurnedBox turned(points, turn * flat.turn);
    const auto& [rotation, box] = turned.GetArea() < flat.GetArea() ? turned : flat;
    const float z = box.min.z;
    mCorners = {{{box.min.x, box.min.y, z},
                 {box.max.x, box.min.y, z},
                 {box.max.x, box.max.y, z},
                 {box.min.x, box.max.y, z}}};
    for (BFVector3& corner : mCorners) {
        corner = rotation.Conjugate().Rotate(corner);
    }
}

void BFMirror::CreateMaterials(const BFPCPrimitive& material)
{
    using Desc = BFPCMaterialDescEx;
    BFRenderer& renderer = *BFRenderer::Get();
    const BFRef<BFSurface> picture = renderer.GetMirrorPicture();
    if (!picture) {
        return;
    }
    Desc plain;
    material.WriteToDesc(plain);
    Desc surface = plain;
    mFlags |= plain.Has(Desc::kBlends) ? std::uint32_t(kBlends) : 0;
    const bool reflects = mFlags & kReflects;
    const std::uint8_t percent = material.GetProperties().mPercent[reflects ? 0 : 1];
    surface.SetAuxTexture(0, picture, float(percent) * 0.01f, reflects ? 0 : 1);
    if (!surface.Has(Desc::kDistortion) && !surface.Has(Desc::kSpecMask)) {
        surface.SetSpecMaskTexture(renderer.GetSurfaceManager().GetDefaultTexture(), Desc::kLinear);
    }
    mMesh->GetSubMesh(0)->SetMaterial(renderer.FindOrCreateMaterial(surface).Get());
    if (plain.Has(Desc::kDistortion)) {
        plain.ClearDistortionTexture();
        plain.ClearAuxTexture(0);
    }
    GetSource().SetMaterial(renderer.FindOrCreateMaterial(plain).Get()); // used while reflections are off

    Desc mask;
    mask.SetDepthState(true, Desc::kDepthLessEqual, false, 0);
    mask.SetBlend(Desc::kZero, Desc::kOne);
    mMaskMaterial = renderer.FindOrCreateMaterial(mask);
}

void BFMirror::DrawMask(BFCamera& camera)
{
    BFRenderer& renderer = *BFRenderer::Get();
    const BFRef<BFPCPrimitive> previous = renderer.GetMaterialOverride();
    const bool sorts = std::exchange(camera.mSortedDraw, false); // the mask is needed at once
    renderer.SetMaterialOverride(mMaskMaterial);
    mMesh->Draw(camera, kLevelCategory);
    renderer.SetMaterialOverride(previous);
    camera.mSortedDraw = sorts;
}

void BFMirror::DrawSurface(BFCamera& camera)
{
    mModel.PushLights(camera);
    mRoom.DrawLit(camera, *mMesh);
    mModel.PopLights(camera);
}

BFMatrix BFMirror::GetReflection() const
{
    const BFVector3& n = mPlane.normal;
    const auto makeRow = [&](const BFVector3& axis, float a) {
        const BFVector3 row = axis - 2 * a * n;
        return BFVector4{row.x, row.y, row.z, 0};
    };
    const BFVector3 move = -2 * mPlane.d * n;
    return {makeRow({1, 0, 0}, n.x),
            makeRow({0, 1, 0}, n.y),
            makeRow({0, 0, 1}, n.z),
            {move.x, move.y, move.z, 1}};
}

bool BFMirror::ComputeScreenRect(const BFSceneCamera& camera)
{
    const std::optional<BFRect> rect = camera.GetScreenRect(mCorners);
    mIsVisible = rect && mPlane.GetDistance(camera.mEye) >= 0;
    mScreenRect = rect.value_or(BFRect());
    return mIsVisible;
}
