#include "common/code/render/BFPCSkinnedBatch.h"

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/render/BFPCMeshBuilder.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

constexpr int kFirstBoneRegister = 24;
constexpr std::size_t kMostBones = 23;

struct Corner { // matches vertex format 8
    BFVector3 position, normal;
    std::uint32_t bones = 0; // indices, the first in the lowest byte
    BFVector3 weights;
    std::uint32_t colour = ~0u;
    BFVector2 texture;
};

// With `matrices`, the bones are applied here and the shader leaves the vertices unchanged.
std::vector<Corner> GetCorners(const BFSkinnedGeometry& geometry, const BFSkin& skin,
                               std::span<const MorphDelta> morph, std::span<const BFMatrix43> matrices = {})
{
    const auto places = geometry.Get<kPoolIndices>();
    const auto normals = geometry.Get<kNormals>();
    const auto colours = geometry.Get<kPackedColours>();
    const std::vector<BFVector2>& texture = geometry.Get<kTextureSets>()[0];
    std::vector<Corner> corners(places.size());
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const std::size_t place = places[i];
        const BFSkin::Bones& bones = skin.bones[place];
        Corner& corner = corners[i];
        corner.position = ToVector(skin.positions[place]);
        if (place < morph.size()) {
            corner.position += ToVector(morph[place]);
        }
        corner.normal = normals[i];
        corner.colour = colours[i];
        corner.texture = texture[i];
        float* const weights = &corner.weights.x;
        for (std::size_t k = 0; k < bones.count; ++k) {
            corner.bones |= std::uint32_t(bones.bones[k]) << (8 * k);
            weights[k] = (&skin.weights[place].x)[k];
        }
        if (matrices.empty()) {
            continue;
        }
        BFMatrix43 moved = matrices[0] * 0;
        for (std::size_t k = 0; k < bones.count; ++k) {
            moved += matrices[bones.bones[k]] * weights[k];
        }
        corner.position = moved.TransformPoint(corner.position);
        corner.normal = moved.rotation.TransformVector(corner.normal);
        corner.bones = 0;
        corner.weights = {1, 0, 0};
    }
    return corners;
}

std::vector<std::uint16_t> GetIndices(const BFSkinnedGeometry& geometry)
{
    std::vector<std::uint16_t> indices;
    for (const auto& [a, b, c] : geometry.Get<kFaces>()) {
        indices.insert(indices.end(), {a, c, b}); // the device expects the opposite winding
    }
    return indices;
}

// Returns a tangent and a binormal for each corner.
std::vector<BFVector3> GetTangents(const std::vector<Corner>& corners, const BFSkinnedGeometry& geometry)
{
    BFPCGeometryBatch::Mesh mesh = {{}, GetIndices(geometry)};
    for (const Corner& corner : corners) {
        mesh.corners.push_back({.position = corner.position, .texture = {corner.texture}});
    }
    ComputeTangents(mesh, 0);
    std::vector<BFVector3> tangents;
    for (const BFPCGeometryBatch::Corner& corner : mesh.corners) {
        tangents.insert(tangents.end(), {corner.tangent, corner.binormal});
    }
    return tangents;
}

template <class T> void Fill(gfx::Buffer& buffer, const std::vector<T>& items)
{
    const std::size_t bytes = items.size() * sizeof(T);
    if (void* const memory = buffer.Lock(0, bytes, gfx::LockMode::Whole)) {
        std::memcpy(memory, items.data(), bytes);
        buffer.Unlock();
    }
}

template <class T> std::unique_ptr<gfx::Buffer> MakeBuffer(const std::vector<T>& items)
{
    std::unique_ptr<gfx::Buffer> buffer =
        BFDirect3DRenderer::Get()->CreateVertexBuffer(items.size() * sizeof(T), false);
    if (buffer) {
        Fill(*buffer, items);
    }
    return buffer;
}

} // namespace

struct BFPCSkinnedBatch::Buffers {
    Buffers(const BFSkinnedGeometry& geometry, const BFSkin& skin, std::span<const MorphDelta> morph = {},
            bool hasTangents = false)
        : corners(MakeBuffer(GetCorners(geometry, skin, morph))), indices(MakeBuffer(GetIndices(geometry))),
          triangles(int(geometry.GetFaceCount()))
    {
        if (hasTangents) {
            tangents = MakeBuffer(std::vector<BFVector3>(2 * geometry.Get<kPoolIndices>().size()));
        }
        BFRenderer::Get()->AddVideoBufferBytes(GetBytes());
    }
    ~Buffers()
    {
        if (BFRenderer* const renderer = BFRenderer::Get()) {
            renderer->SubVideoBufferBytes(GetBytes());
        }
    }
    std::uint32_t GetBytes() const
    {
        return std::uint32_t((corners ? corners->bytes : 0) + (indices ? indices->bytes : 0) +
                             (tangents ? tangents->bytes : 0));
    }

    std::unique_ptr<gfx::Buffer> corners, indices;
    std::unique_ptr<gfx::Buffer> tangents; // only for normal maps
    int triangles;
};

BFPCSkinnedBatch::BFPCSkinnedBatch(BFSkinnedGeometry& geometry) : BFPCBatch(geometry) {}

BFPCSkinnedBatch::~BFPCSkinnedBatch() = default;

int BFPCSkinnedBatch::GetVertexFormat() const
{
    return mBuffers && mBuffers->tangents ? 15 : 8;
}

std::shared_ptr<const BFPCSkinnedBatch::Buffers>
BFPCSkinnedBatch::FindBuffers(const BFSkinnedModel& model) const
{
    // Copies of a model share its data, with the same revision numbers.
    const auto& geometry = static_cast<const BFSkinnedGeometry&>(GetGeometry());
    using Key = std::pair<const BFSkin*, Revisions>;
    static std::map<Key, std::weak_ptr<const Buffers>> known;
    std::weak_ptr<const Buffers>& place = known[{&model.GetSkin(), mRevisions}];
    std::shared_ptr<const Buffers> buffers = place.lock();
    if (!buffers) {
        buffers = std::make_shared<const Buffers>(geometry, model.GetSkin());
        place = buffers;
        std::erase_if(known, [](const auto& one) { return one.second.expired(); });
    }
    return buffers;
}

bool BFPCSkinnedBatch::Update(const BFCamera&)
{
    const auto& model = static_cast<const BFSkinnedModel&>(*GetGeometry().GetOwner());
    SkeletonInstance* const skeleton = model.GetSkeleton();
    if (!skeleton || GetGeometry().GetFaceCount() == 0 || GetGeometry().GetTextureSetCount() == 0) {
        return false;
    }
    const BFGeometry& geometry = GetGeometry();
    const std::span<const BFMatrix43> matrices = skeleton->GetSkinMatrices();
    // Only the shaders of ordinary clothes apply bones, and at most kMostBones; flags have more.
    const auto& material = static_cast<const BFPCMaterial&>(*geometry.GetMaterial());
    const bool isPosedHere = matrices.size() > kMostBones || !material.IsSkinned();
    const auto& part = static_cast<const BFSkinnedGeometry&>(geometry);
    const Revisions revisions = {geometry.GetRevision(kPoolIndices), geometry.GetRevision(kNormals),
                                 geometry.GetRevision(kPackedColours), geometry.GetRevision(kTextureSets),
                                 geometry.GetRevision(kFaces)};
    if (!mBuffers || revisions != mRevisions || mMorphRevision != model.GetMorphRevision() ||
        mIsPosedHere != isPosedHere || bool(mBuffers->tangents) != material.NeedsTangents()) {
        mRevisions = revisions;
        mMorphRevision = model.GetMorphRevision();
        mIsPosedHere = isPosedHere;
        mBuffers = model.GetMorph().empty() && !isPosedHere
                       ? FindBuffers(model)
                       : std::make_shared<const Buffers>(part, model.GetSkin(), model.GetMorph(),
                                                         material.NeedsTangents());
    }
    if (!mBuffers->corners || !mBuffers->indices) {
        return false;
    }
    if (isPosedHere) {
        const std::vector<Corner> corners = GetCorners(part, model.GetSkin(), model.GetMorph(), matrices);
        Fill(*mBuffers->corners, corners);
        if (mBuffers->tangents) {
            Fill(*mBuffers->tangents, GetTangents(corners, part));
        }
    }
    static constexpr BFMatrix43 kInPlace;
    const std::span<const BFMatrix43> used = isPosedHere ? std::span(&kInPlace, 1) : matrices;
    std::array<BFVector4, 3 * kMostBones> registers;
    for (std::size_t i = 0; i < used.size(); ++i) {
        const auto& [rotation, place] = used[i];
        registers[3 * i] = {rotation.r0.x, rotation.r1.x, rotation.r2.x, place.x};
        registers[3 * i + 1] = {rotation.r0.y, rotation.r1.y, rotation.r2.y, place.y};
        registers[3 * i + 2] = {rotation.r0.z, rotation.r1.z, rotation.r2.z, place.z};
    }
    BFDirect3DRenderer::Get()->GetPCDevice().SetVSVectors(kFirstBoneRegister,
                                                          std::span(registers).first(3 * used.size()));
    return true;
}

void BFPCSkinnedBatch::DrawTriangles()
{
    gfx::Device& device = BFDirect3DRenderer::Get()->GetDevice();
    device.SetStream(0, mBuffers->corners.get(), 0, sizeof(Corner));
    if (mBuffers->tangents) {
        device.SetStream(1, mBuffers->tangents.get(), 0, 2 * sizeof(BFVector3));
    }
    device.SetIndices(mBuffers->indices.get());
    device.DrawIndexed(gfx::Primitive::Triangles, 0, 0, mBuffers->triangles);
}
