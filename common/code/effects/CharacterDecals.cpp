#include "common/code/effects/CharacterDecals.h"

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

constexpr std::uint32_t kOwnData =
    1u << kFaces | 1u << kTextureSets | 1u << kStripLengths | 1u << kStripIndices;

// Projects a mark onto the model in its bind pose.
struct Stamp {
    BFVector3 middle;
    BFMatrix3 frame; // the first axis points into the body
    float size;

    BFVector3 Project(const BFVector3& point) const // u, v and depth
    {
        const BFVector3 way = point - middle;
        return {0.5f + way.Dot(frame.r1) / size, 0.5f - way.Dot(frame.r2) / size, way.Dot(frame.r0)};
    }
};

Stamp PlaceAtRest(const BFTransform& world, const SkeletonInstance& skeleton,
                  const CharacterDecals::Mark& mark)
{
    const BFMatrix43 skin = skeleton.GetSkinMatrix(mark.bone);
    const BFTransform bone = {skin.translation, skin.rotation};
    const BFVector3 into = bone.ToLocalVector(world.ToLocalVector(mark.direction)).GetNormalized();
    return {bone.ToLocalPoint(world.ToLocalPoint(mark.point)),
            BFCamera::LookRotation(into, {0, 0, 1}).ToMatrix3(), mark.size / world.scale};
}

bool IsCovered(const std::array<BFVector3, 3>& places)
{
    constexpr float kDeep = 0.15f;
    const auto isApart = [&](float BFVector3::* axis, float from, float to) {
        return std::ranges::all_of(places, [&](const BFVector3& p) { return p.*axis < from; }) ||
               std::ranges::all_of(places, [&](const BFVector3& p) { return p.*axis > to; });
    };
    return !isApart(&BFVector3::x, 0, 1) && !isApart(&BFVector3::y, 0, 1) &&
           !isApart(&BFVector3::z, -kDeep, kDeep);
}

BFRef<BFPCPrimitive> MakeMaterial(const BFRef<BFSurface>& texture)
{
    using Words = BFPCStateWords;
    constexpr float kInFront = -0.0001f;
    BFRenderer* const renderer = BFRenderer::Get();
    if (!renderer) {
        return {};
    }
    BFPCMaterialDescEx look;
    look.mExtFlags |= BFPCMaterialDescEx::kSkinned;
    look.SetPrimaryTexture(texture, 1, Words::kClamp, Words::kLinear);
    look.SetBlend(texture->GetImageInfo().mSourceBlend, texture->GetImageInfo().mDestBlend);
    look.SetAlphaTest(true, Words::kGreaterEqual, 2);
    look.SetDepthState(true, Words::kDepthLessEqual, false, kInFront);
    return renderer->FindOrCreateMaterial(look);
}

// Null when the mark misses the part.
BFRef<BFGeometry> MakePart(const BFSkinnedGeometry& source, const BFSkin& skin, const Stamp& stamp)
{
    constexpr float kFacing = 0.3f; // keeps the mark from reaching round the body
    const auto pool = source.Get<kPoolIndices>();
    const auto normals = source.Get<kNormals>();
    std::vector<BFVector3> places(pool.size());
    std::ranges::transform(pool, places.begin(), [&](std::uint16_t place) {
        return stamp.Project(ToVector(skin.positions[place]));
    });
    std::vector<BFIndexedFace> faces;
    for (const BFIndexedFace& face : source.Get<kFaces>()) {
        if (normals[face[0]].Dot(stamp.frame.r0) < kFacing &&
            IsCovered({places[face[0]], places[face[1]], places[face[2]]})) {
            faces.push_back(face);
        }
    }
    if (faces.empty()) {
        return {};
    }
    const BFRef<BFGeometry> part = source.Copy(~kOwnData);
    part->RemoveChannel(kFacePlanes); // shared with the source, which has more faces
    part->SetStripCount(0);
    part->SetStripIndexCount(0);
    part->SetFaceCount(std::uint32_t(faces.size()));
    std::ranges::copy(faces, part->Get<kFaces>().begin());
    for (std::uint32_t i = 0; i < places.size(); ++i) {
        part->SetVertexUV(i, {places[i].x, places[i].y});
    }
    part->MarkChanged(kFaces);
    part->MarkChanged(kTextureSets);
    return part;
}

} // namespace

void CharacterDecals::Trim(const BFSkinnedModel& model, const BFGeometry& source, std::size_t most)
{
    constexpr std::size_t kMostOfAll = 400;
    const auto isOfPart = [&](const Decal& decal) {
        return decal.model.Get() == &model && decal.source == &source;
    };
    if (std::size_t(std::ranges::count_if(mDecals, isOfPart)) >= most) {
        Remove(std::ranges::find_if(mDecals, isOfPart));
    }
    if (mDecals.size() >= kMostOfAll) {
        Remove(mDecals.begin());
    }
}

void CharacterDecals::Remove(std::vector<Decal>::iterator decal)
{
    decal->model->RemoveSubMesh(*decal->part);
    mDecals.erase(decal);
}

void CharacterDecals::Add(const BFXformObject& node, const BFRef<BFSkinnedModel>& model, const Mark& mark,
                          const BFRef<BFSurface>& texture)
{
    constexpr std::size_t kMostOnFirst = 4, kMostOnOthers = 2;
    SkeletonInstance* const skeleton = model->GetSkeleton();
    if (!skeleton || !texture || mark.bone >= skeleton->GetBones().size()) {
        return;
    }
    const auto isDecal = [this](const BFGeometry& part) {
        return std::ranges::any_of(mDecals, [&](const Decal& decal) { return decal.part.Get() == &part; });
    };
    const Stamp stamp = PlaceAtRest(node.GetWorld(), *skeleton, mark);
    std::vector<BFGeometry*> parts;
    for (std::uint32_t i = 0; i < model->GetSubMeshCount(); ++i) {
        if (!isDecal(*model->GetSubMesh(i))) {
            parts.push_back(model->GetSubMesh(i));
        }
    }
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const auto& source = static_cast<const BFSkinnedGeometry&>(*parts[i]);
        if (const BFRef<BFGeometry> part = MakePart(source, model->GetSkin(), stamp)) {
            Trim(*model, source, i == 0 ? kMostOnFirst : kMostOnOthers);
            part->SetMaterial(MakeMaterial(texture).Get());
            model->AddSubMesh(part);
            mDecals.push_back({&node, model, &source, part});
        }
    }
}

void CharacterDecals::Remove(const BFXformObject& node)
{
    std::erase_if(mDecals, [&node](const Decal& decal) {
        if (decal.node != &node) {
            return false;
        }
        decal.model->RemoveSubMesh(*decal.part);
        return true;
    });
}

void CharacterDecals::Clear()
{
    while (!mDecals.empty()) {
        Remove(mDecals.begin());
    }
}
