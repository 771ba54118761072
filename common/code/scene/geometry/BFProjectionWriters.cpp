/*
 * Copies the pieces in gProjection to their destination: appended to a mesh, unrolled into a
 * vertex buffer, or written over the single part of a model. These functions only read
 * gProjection, so they use whatever the latest projection left there. Vertex colours are worked
 * out here, from the projector's diffuse colour and the fade of each vertex.
 */
#include "common/code/scene/geometry/BFProjection.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"

BFProjection gProjection;

namespace {

using Vertex = BFProjectedMesh::Vertex;

constexpr std::size_t kMostIndexed = 0x10000;

Vertex MakeVertex(const BFProjection::Vertex& vertex, const BFProjectorNode& projector)
{
    const float strength = projector.GetIntensity() * vertex.intensity;
    return {vertex.position, projector.mDiffuse.Scale(strength).ToARGB(), vertex.texture};
}

// Computes the directions of the texture's axes for the triangles from `firstIndex` on.
void AddBases(BFProjectedMesh& mesh, std::size_t firstIndex)
{
    // Bases of earlier vertices are finished, so only those from here on are summed up and
    // normalised.
    const std::size_t first = mesh.bases.size();
    mesh.bases.resize(mesh.vertices.size());
    for (std::size_t i = firstIndex; i < mesh.indices.size(); i += 3) {
        const Vertex& a = mesh.vertices[mesh.indices[i]];
        const Vertex& b = mesh.vertices[mesh.indices[i + 1]];
        const Vertex& c = mesh.vertices[mesh.indices[i + 2]];
        const BFVector3 p = b.position - a.position, q = c.position - a.position;
        const BFVector2 s = b.texture - a.texture, t = c.texture - a.texture;
        const float determinant = s.Cross(t);
        // Texture coordinates that span no area would lead to a division by nearly 0.
        if (IsNearlyZero(determinant)) {
            continue;
        }
        // Solves p = s.x * tangent + s.y * binormal, and likewise q with t. For p = (1, 0, 0), s =
        // (0.5, 0) and t = (0, 0.5), the determinant is 0.25 and the tangent 0.5 * p / 0.25 = (2,
        // 0, 0). Vertices shared by several triangles add up their directions.
        for (std::size_t j = i; j < i + 3; ++j) {
            BFProjectedMesh::Basis& basis = mesh.bases[mesh.indices[j]];
            basis.tangent += (t.y * p - s.y * q) / determinant;
            basis.binormal += (s.x * q - t.x * p) / determinant;
        }
    }
    for (std::size_t i = first; i < mesh.bases.size(); ++i) {
        mesh.bases[i].tangent.Normalize();
        mesh.bases[i].binormal.Normalize();
    }
}

// Adds back faces for the triangles from `firstIndex` on.
void AddBackSides(BFProjectedMesh& mesh, std::size_t firstVertex, std::size_t firstIndex)
{
    std::size_t shift = 0;
    if (mesh.hasBases) { // back faces need vertices with other bases
        const std::size_t end = mesh.vertices.size();
        shift = end - firstVertex;
        for (std::size_t i = firstVertex; i < end; ++i) {
            mesh.vertices.push_back(Vertex(mesh.vertices[i]));
            // Swapping the axes reverses their cross product, which then points to the back.
            mesh.bases.push_back({mesh.bases[i].binormal, mesh.bases[i].tangent});
        }
    }
    for (std::size_t i = firstIndex, end = mesh.indices.size(); i < end; i += 3) {
        // The order a, c, b reverses the winding. With 4 vertices from 100 on and bases, the shift
        // is 4, and face 100 101 102 gets the back face 104 106 105.
        for (const std::size_t corner : {i, i + 2, i + 1}) {
            mesh.indices.push_back(std::uint16_t(mesh.indices[corner] + shift));
        }
    }
}

} // namespace

bool BFProjectionClipper::WriteToMesh(bool twoSided, const BFTransform* world, BFProjectedMesh& mesh) const
{
    const std::size_t firstVertex = mesh.vertices.size(), firstIndex = mesh.indices.size();
    // Back faces with bases need each vertex twice. On top of 45000 vertices, 12000 new ones make
    // 57000 and fit, but 24000 make 69000 and are refused before the mesh changes.
    const std::size_t copies = twoSided && mesh.hasBases ? 2 : 1;
    if (gProjection.faces.empty() || firstVertex + copies * gProjection.vertices.size() > kMostIndexed) {
        return false;
    }
    for (const BFProjection::Vertex& vertex : gProjection.vertices) {
        mesh.vertices.push_back(MakeVertex(vertex, mProjector));
        if (world) {
            mesh.vertices.back().position = world->TransformPoint(vertex.position);
        }
    }
    for (const BFIndexedFace& face : gProjection.faces) {
        for (const std::uint16_t vertex : face) {
            mesh.indices.push_back(std::uint16_t(firstVertex + vertex));
        }
    }
    // The bases must come before the back sides, which copy them.
    if (mesh.hasBases) {
        AddBases(mesh, firstIndex);
    }
    if (twoSided) {
        AddBackSides(mesh, firstVertex, firstIndex);
    }
    mesh.revision.MarkChanged();
    return true;
}

// The buffer needs room for three vertices per face, the number that CountProjectedVertices
// returns. Positions stay in the space of the model.
void BFProjectionClipper::WriteToVertexBuffer(std::span<BFProjectedMesh::Vertex> buffer) const
{
    std::size_t next = 0;
    for (const BFIndexedFace& face : gProjection.faces) {
        for (const std::uint16_t vertex : face) {
            buffer[next++] = MakeVertex(gProjection.vertices[vertex], mProjector);
        }
    }
}

// Faces that the projection doesn't fill become degenerate.
void BFProjectionClipper::WriteToModel(BFPolygonalModelBase& model) const
{
    BFPolygonalGeometry& part = model.GetPart(0);
    const std::size_t room = std::min<std::size_t>(part.GetVertexCount(), model.GetPositions().size());
    const float brightness = mProjector.mIntensity * mProjector.mDiffuseScale;
    const std::span<BFColor> colours = part.Get<kColours>();
    for (std::uint32_t i = 0; i < room; ++i) {
        const bool isFilled = i < gProjection.vertices.size();
        // Unused vertices collapse onto the first one, so they don't enlarge the model's bounds.
        // Callers make sure that there is a first one by checking for faces.
        const BFProjection::Vertex& vertex = gProjection.vertices[isFilled ? i : 0];
        model.GetPositions()[i] = vertex.position;
        part.Get<kPoolIndices>()[i] = std::uint16_t(i);
        part.SetVertexUV(i, isFilled ? vertex.texture : BFVector2());
        if (!colours.empty()) {
            colours[i] =
                isFilled ? mProjector.mDiffuse.Scale(brightness * vertex.intensity) : BFColor{0, 0, 0, 0};
        }
    }
    const std::span<BFIndexedFace> faces = part.Get<kFaces>();
    for (std::size_t i = 0; i < faces.size(); ++i) {
        // With room for 4 vertices, a face 0 3 4 is left out as a whole.
        const bool fits =
            i < gProjection.faces.size() &&
            std::ranges::all_of(gProjection.faces[i], [=](std::uint16_t v) { return v < room; });
        faces[i] = fits ? gProjection.faces[i] : BFIndexedFace{};
    }
    model.GetVertexPool()->revision.MarkChanged();
    for (const BFChannelType type : {kPoolIndices, kTextureSets, kFaces}) {
        part.MarkChanged(type);
    }
    // Planes and bounds depend on the positions and faces written above, so they are computed
    // last.
    part.UpdateVertexColours();
    part.ComputeFacePlanes();
    model.ComputeLocalSphere();
    model.UpdateTransform();
}
