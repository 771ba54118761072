#include "common/code/render/BFPCGeometryBatch.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/render/BFPCMeshBuilder.h"
#include "common/code/render/BFPCVertexFormat.h"
#include "common/code/scene/geometry/BFPolygonalGeometry.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

bool IsOfModel(const BFGeometry& geometry)
{
    return geometry.GetKind() == BFGeometry::kTriangles || geometry.GetKind() == BFGeometry::kStrips;
}

bool TurnsToCamera(const BFGeometry& geometry)
{
    return geometry.GetKind() == BFGeometry::kParticles || geometry.GetKind() == BFGeometry::kTriParticles;
}

const void* FindPart(const BFPCGeometryBatch::Corner& corner, const gfx::Element& element)
{
    switch (element.semantic) {
    case gfx::Semantic::Position:
        return &corner.position;
    case gfx::Semantic::Normal:
        return &corner.normal;
    case gfx::Semantic::Tangent:
        return &corner.tangent;
    case gfx::Semantic::Binormal:
        return &corner.binormal;
    case gfx::Semantic::Color:
        return &corner.colour;
    default:
        return &corner.texture[element.index];
    }
}

std::uint32_t Fade(std::uint32_t argb, float fade)
{
    return (argb & 0xFFFFFF) | std::uint32_t(std::lround(float(argb >> 24) * fade)) << 24;
}

} // namespace

BFPCGeometryBatch::~BFPCGeometryBatch()
{
    if (BFDirect3DRenderer* renderer = BFDirect3DRenderer::Get()) {
        renderer->SubVideoBufferBytes(mBytes);
    }
}

int BFPCGeometryBatch::ChooseFormat() const
{
    constexpr int kWithNormals = 4, kWithTangents = 11, kMostSets = 4, kMostTangentSets = 2;
    const BFGeometry& geometry = GetGeometry();
    const auto* material = dynamic_cast<const BFPCMaterial*>(geometry.GetMaterial());
    const int sets = std::clamp(int(geometry.GetTextureSetCount()), 1, kMostSets) - 1;
    const bool hasNormals = geometry.HasChannel(kNormals);
    if (material && material->NeedsTangents()) {
        return kWithTangents + (hasNormals ? kMostTangentSets : 0) + std::min(sets, kMostTangentSets - 1);
    }
    return (hasNormals ? kWithNormals : 0) + sets;
}

BFPCGeometryBatch::State BFPCGeometryBatch::GetState() const
{
    const BFGeometry& geometry = GetGeometry();
    State state = {.fade = BFRenderer::Get()->GetDrawFade()};
    for (const BFChannelType type :
         {kPositions, kSecondPositions, kPoolIndices, kNormals, kPackedColours, kTextureSets, kFaces}) {
        state.revisions += geometry.GetRevision(type); // they only grow, so the sum reveals any change
    }
    if (IsOfModel(geometry)) {
        const BFVertexPool* pool = static_cast<const BFPolygonalGeometry&>(geometry).GetVertexPool();
        state.revisions += pool ? pool->revision.GetNumber() : 0;
    }
    return state;
}

bool BFPCGeometryBatch::Update(const BFCamera& camera)
{
    const State state = GetState();
    if (state != mState || TurnsToCamera(GetGeometry())) {
        mState = state;
        mFormat = ChooseFormat();
        Mesh mesh = BuildMesh(GetGeometry(), camera);
        for (Corner& corner : mesh.corners) {
            corner.colour = Fade(corner.colour, state.fade);
        }
        if (GetVertexSize(mFormat, 1) > 0) {
            ComputeTangents(mesh, GetGeometry().GetMaterial()->HasDarkmap() ? 1 : 0);
        }
        Upload(mesh);
        constexpr float kLargeCloud = 3;
        mIsCloud = mesh.cloud > kLargeCloud;
    }
    return mTriangles > 0;
}

void BFPCGeometryBatch::Upload(const Mesh& mesh)
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.SubVideoBufferBytes(mBytes);
    mBytes = 0;
    mIsIndexed = !mesh.indices.empty();
    mTriangles = int((mIsIndexed ? mesh.indices.size() : mesh.corners.size()) / 3);
    if (mTriangles == 0) {
        return;
    }
    const std::vector<gfx::Element> elements = GetVertexElements(mFormat);
    std::vector<std::uint8_t> bytes;
    for (int stream = 0; stream < 2; ++stream) {
        const auto size = std::size_t(GetVertexSize(mFormat, stream));
        bytes.resize(size * mesh.corners.size());
        for (const gfx::Element& element : elements) {
            if (element.stream != stream) {
                continue;
            }
            std::uint8_t* to = bytes.data() + element.offset;
            for (const Corner& corner : mesh.corners) {
                std::memcpy(to, FindPart(corner, element), std::size_t(GetElementSize(element.type)));
                to += size;
            }
        }
        Fill(mVertices[std::size_t(stream)], bytes);
    }
    Fill(mIndices, {reinterpret_cast<const std::uint8_t*>(mesh.indices.data()), mesh.indices.size() * 2});
    if (!mVertices[0] || (mIsIndexed && !mIndices)) {
        mTriangles = 0;
    }
    renderer.AddVideoBufferBytes(mBytes);
}

void BFPCGeometryBatch::Fill(std::unique_ptr<gfx::Buffer>& buffer, std::span<const std::uint8_t> bytes)
{
    const bool isDynamic = GetGeometry().mIsDynamic || !IsOfModel(GetGeometry());
    if (bytes.empty()) {
        buffer.reset();
        return;
    }
    if (!buffer || buffer->bytes < bytes.size() || !isDynamic) {
        buffer = BFDirect3DRenderer::Get()->CreateVertexBuffer(bytes.size(), isDynamic);
    }
    if (!buffer) {
        return;
    }
    mBytes += std::uint32_t(buffer->bytes);
    if (void* memory =
            buffer->Lock(0, bytes.size(), isDynamic ? gfx::LockMode::Discard : gfx::LockMode::Whole)) {
        std::ranges::copy(bytes, static_cast<std::uint8_t*>(memory));
        buffer->Unlock();
    }
}

void BFPCGeometryBatch::DrawTriangles()
{
    gfx::Device& device = BFDirect3DRenderer::Get()->GetDevice();
    for (int stream = 0; stream < 2; ++stream) {
        const std::unique_ptr<gfx::Buffer>& buffer = mVertices[std::size_t(stream)];
        if (buffer) {
            device.SetStream(stream, buffer.get(), 0, std::size_t(GetVertexSize(mFormat, stream)));
        }
    }
    if (mIsIndexed) {
        device.SetIndices(mIndices.get());
        device.DrawIndexed(gfx::Primitive::Triangles, 0, 0, mTriangles);
    } else if (mIsCloud) {
        device.DrawSoftly(gfx::Primitive::Triangles, 0, mTriangles);
    } else {
        device.Draw(gfx::Primitive::Triangles, 0, mTriangles);
    }
}
