#include "common/code/render/BFPCMeshBuilder.h"

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/render/material/BFPCStateWords.h"
#include "common/code/scene/geometry/BFDynamicGeometry.h"
#include "common/code/scene/particles/BFParticleGeometry.h"
#include "common/code/scene/particles/BFTriParticleGeometry.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFSurface.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace {

using Corner = BFPCGeometryBatch::Corner;
using Mesh = BFPCGeometryBatch::Mesh;

// Returns up to `most` vertices as they are stored.
std::vector<Corner> GetVertices(const BFGeometry& geometry, std::size_t most = SIZE_MAX)
{
    std::vector<BFVector3> positions;
    geometry.CollectPositions(positions);
    const auto normals = geometry.Get<kNormals>();
    const auto colours = geometry.Get<kPackedColours>();
    const auto sets = geometry.Get<kTextureSets>();
    std::vector<Corner> corners(std::min(positions.size(), most));
    for (std::size_t i = 0; i < corners.size(); ++i) {
        Corner& corner = corners[i];
        corner.position = positions[i];
        corner.normal = i < normals.size() ? normals[i] : BFVector3();
        corner.colour = i < colours.size() ? colours[i] : corner.colour;
        for (std::size_t set = 0; set < std::min(sets.size(), corner.texture.size()); ++set) {
            corner.texture[set] = sets[set][i];
        }
    }
    return corners;
}

// Strips are wound clockwise, as the device expects; faces are counter-clockwise.
Mesh BuildTriangles(const BFGeometry& geometry)
{
    Mesh mesh = {GetVertices(geometry), {}};
    const auto strips = geometry.Get<kStripIndices>();
    if (strips.empty()) {
        for (const auto& [a, b, c] : geometry.Get<kFaces>()) {
            mesh.indices.insert(mesh.indices.end(), {a, c, b});
        }
        return mesh;
    }
    std::size_t start = 0;
    for (const std::uint16_t length : geometry.Get<kStripLengths>()) {
        for (std::size_t i = start; i + 2 < std::min(start + length, strips.size()); ++i) {
            const std::size_t odd = (i - start) % 2; // every other triangle is reversed
            for (const std::size_t corner : {i + odd, i + 1 - odd, i + 2}) {
                mesh.indices.push_back(std::uint16_t(strips[corner]));
            }
        }
        start += length;
    }
    return mesh;
}

void AddQuad(Mesh& mesh, const std::array<Corner, 4>& corners) // corners in order around the quad
{
    for (const std::size_t i : {0, 1, 2, 0, 2, 3}) {
        mesh.corners.push_back(corners[i]);
    }
}

// Quads are stored as two opposite corners.
Mesh BuildQuads(const BFDynamicGeometry& geometry)
{
    const std::vector<Corner> vertices = // only those in use: buffers for text are much larger
        GetVertices(geometry, 2 * std::size_t(geometry.GetQuadCount()));
    Mesh mesh;
    for (std::size_t i = 0; i < geometry.GetQuadCount() && 2 * i + 1 < vertices.size(); ++i) {
        const Corner &a = vertices[2 * i], &b = vertices[2 * i + 1];
        Corner right = a, left = b;
        right.position.x = b.position.x;
        left.position.x = a.position.x;
        for (std::size_t set = 0; set < a.texture.size(); ++set) {
            right.texture[set].x = b.texture[set].x;
            left.texture[set].x = a.texture[set].x;
        }
        AddQuad(mesh, {a, right, b, left});
    }
    return mesh;
}

struct Sprite { // half extents
    BFVector3 right, up;
};

// Aligns a sprite with its flight and turns it towards the eye.
Sprite Stretch(const BFVector3& way, const BFVector3& sight, float halfWidth, float halfLength)
{
    const BFVector3 along = way.GetNormalized();
    return {halfWidth * along.Cross(sight).GetNormalized(), halfLength * along};
}

Sprite GetSprite(const BFParticleGeometry& particles, std::size_t i, const BFView& view)
{
    const BFVector3 sight = view.eye - particles.Get<kPositions>()[i];
    if (particles.GetForm() == BFParticleGeometry::kTurnsOnScreen) {
        const BFVector3 spin = particles.Get<kParticleSpins>()[i]; // cosine, sine, size
        const float cosine = spin.x * spin.z / 2, sine = spin.y * spin.z / 2;
        return {cosine * view.side + sine * view.up, cosine * view.up - sine * view.side};
    }
    const float half = particles.Get<kParticleSizes>()[i] / 2;
    if (particles.GetForm() < BFParticleGeometry::kFollowsFlight) {
        const BFMatrix3& rotation = particles.Get<kParticleRotations>()[i];
        return {half * rotation.r0, half * rotation.r1};
    }
    return Stretch(particles.Get<kParticleVelocities>()[i], sight, half, half);
}

constexpr float kBeforeEye = 1.01f; // times the near distance: the nearest place that is surely drawn

// Smoke has volume, but its flat sprites would show a hard edge where they cut a wall or the floor. Each
// corner therefore moves along the line of sight, which is invisible, until it is on the same side as the
// centre.
BFVector3 KeepBeforeWalls(BFVector3 corner, const BFVector3& centre, std::span<const BFPlane> walls,
                          const BFView& view)
{
    constexpr float kClearance = 0.02f, kNearest = 0.25f, kFurthest = 4; // times the distance from the eye
    const BFVector3& eye = view.eye;
    // Smoke whose centre is further behind a wall is beyond a doorway and stays as it is.
    const float mostBehind = -BFVector3::Distance(centre, corner) / 4;
    for (const BFPlane& wall : walls) {
        const float height = wall.GetDistance(corner) - kClearance;
        const float eyeHeight = wall.GetDistance(eye) - kClearance;
        const float part = eyeHeight / (eyeHeight - height);
        if (height < 0 && part > 0 && wall.GetDistance(centre) > mostBehind) {
            const float depth = (corner - eye).Dot(view.forward); // what is nearer would be clipped
            const float nearest = std::clamp(kBeforeEye * view.nearDistance / depth, kNearest, 1.0f);
            corner = eye + std::clamp(part, nearest, kFurthest) * (corner - eye);
        }
    }
    return corner;
}

bool CoversWhatIsBehind(const BFParticleGeometry& particles)
{
    const BFPCPrimitive* const material = particles.GetMaterial();
    const BFSurface* const texture = material ? material->GetPrimaryTexture() : nullptr;
    return texture && texture->GetImageInfo().mDestBlend == BFPCStateWords::kInvSrcAlpha;
}

// Players who stand in smoke are surrounded by it. Particles that the eye has just passed therefore stay in
// front of it while they fade. Otherwise, the view would clear, and each of them would vanish at once.
BFVector3 GetCloudPlace(const BFParticleGeometry& particles, std::uint32_t i, const BFView& view)
{
    const BFVector3& place = particles.Get<kPositions>()[i];
    const float nearest = kBeforeEye * view.nearDistance;
    return place + std::max(nearest - (place - view.eye).Dot(view.forward), 0.0f) * view.forward;
}

float GetCloudAlpha(const BFParticleGeometry& particles, std::uint32_t i, const BFView& view)
{
    constexpr float kLongest = 0.4f, kPart = 0.12f; // of the size
    const float length = std::min(kPart * particles.Get<kParticleSpins>()[i].z, kLongest);
    const float depth = (particles.Get<kPositions>()[i] - view.eye).Dot(view.forward) - view.nearDistance;
    return float(particles.Get<kPackedColours>()[i] >> 24) / 255 * std::clamp(1 + depth / length, 0.0f, 1.0f);
}

// Returns the order of drawing, from back to front. In thick smoke only the nearest particles are visible, so
// the others are left out: in software rendering, each one that fills the screen costs milliseconds.
std::vector<std::uint32_t> OrderParticles(const BFParticleGeometry& particles, const BFView& view)
{
    constexpr float kThickPart = 0.55f; // fraction of the sprite's size, around its centre
    constexpr float kOpacity = 0.35f;   // average within kThickPart
    constexpr float kLeastSeen = 0.01f;
    const auto positions = particles.Get<kPositions>();
    std::vector<std::uint32_t> order(std::min<std::size_t>(particles.mDrawCount, positions.size()));
    std::iota(order.begin(), order.end(), 0u);
    if (particles.GetForm() != BFParticleGeometry::kTurnsOnScreen || !CoversWhatIsBehind(particles)) {
        return order;
    }
    const auto getDepth = [&](std::uint32_t i) { return (positions[i] - view.eye).Dot(view.forward); };
    std::erase_if(order, [&](std::uint32_t i) { return GetCloudAlpha(particles, i, view) <= 0; });
    std::ranges::sort(order, {}, getDepth);
    const auto fillsView = [&](std::uint32_t i) {
        const BFVector3 way = GetCloudPlace(particles, i, view) - view.eye;
        const float depth = way.Dot(view.forward),
                    reach = kThickPart / 2 * particles.Get<kParticleSpins>()[i].z;
        return std::abs(way.Dot(view.side)) + depth * std::abs(view.right - view.left) / 2 < reach &&
               std::abs(way.Dot(view.up)) + depth * std::abs(view.top - view.bottom) / 2 < reach;
    };
    float seen = 1;
    for (std::size_t i = 0; i < order.size(); ++i) {
        if (fillsView(order[i])) {
            seen *= 1 - kOpacity * GetCloudAlpha(particles, order[i], view);
        }
        if (seen < kLeastSeen) {
            order.resize(i + 1);
        }
    }
    std::ranges::reverse(order);
    return order;
}

// Returns the fraction of the view that a particle covers, regardless of its rotation.
float GetShareOfView(const BFVector3& place, float size, const BFView& view)
{
    const BFVector3 way = place - view.eye;
    const float depth = way.Dot(view.forward), half = size / 2 / depth;
    const auto getShare = [half](float middle, float from, float to) {
        return std::max(std::min(middle + half, to) - std::max(middle - half, from), 0.0f) / (to - from);
    };
    return depth > 0 ? getShare(way.Dot(view.side) / depth, view.left, view.right) *
                           getShare(way.Dot(view.up) / depth, view.bottom, view.top)
                     : 0;
}

Mesh BuildParticles(const BFParticleGeometry& particles, const BFView& view)
{
    Mesh mesh;
    const bool isCloud =
        particles.GetForm() == BFParticleGeometry::kTurnsOnScreen && CoversWhatIsBehind(particles);
    const auto positions = particles.Get<kPositions>();
    const auto colours = particles.Get<kPackedColours>();
    const auto frames = particles.Get<kParticleFrames>();
    for (const std::uint32_t i : OrderParticles(particles, view)) {
        BFVector3 center = positions[i];
        std::uint32_t colour = colours[i], endColour = colour;
        Sprite sprite;
        if (particles.GetForm() == BFParticleGeometry::kRay) {
            const float half = std::bit_cast<float>(particles.Get<kTrailWords>()[i]) / 2;
            const BFVector3 way = particles.Get<kParticleVelocities>()[i];
            center += half * way.GetNormalized();
            endColour = particles.Get<kTrailSecondWords>()[i];
            sprite = Stretch(way, view.eye - center, particles.Get<kParticleSizes>()[i] / 2, half);
        } else {
            sprite = GetSprite(particles, i, view);
        }
        if (isCloud) {
            center = GetCloudPlace(particles, i, view);
            mesh.cloud += GetShareOfView(center, particles.Get<kParticleSpins>()[i].z, view);
            colour = endColour =
                (colour & 0xFFFFFF) | BFColor{0, 0, 0, GetCloudAlpha(particles, i, view)}.ToARGB();
        }
        BFVector2 from{}, size = {1, 1};
        if (particles.mHasFrames && particles.mFramesPerRow > 0) {
            size = particles.mFrameSize;
            from = {float(frames[i] % particles.mFramesPerRow) * size.x,
                    float(frames[i] / particles.mFramesPerRow) * size.y};
        }
        const auto makeCorner = [&](float right, float up) {
            const BFVector3 place = center + right * sprite.right + up * sprite.up;
            Corner corner = {.position = KeepBeforeWalls(place, center, particles.mWalls, view)};
            corner.colour = up > 0 ? endColour : colour;
            corner.texture[0] = {from.x + (right + 1) / 2 * size.x, from.y + (1 - up) / 2 * size.y};
            return corner;
        };
        AddQuad(mesh, {makeCorner(-1, 1), makeCorner(1, 1), makeCorner(1, -1), makeCorner(-1, -1)});
    }
    return mesh;
}

Mesh BuildSplinters(const BFTriParticleGeometry& splinters)
{
    Mesh mesh = {GetVertices(splinters), {}};
    const auto centres = splinters.Get<kTriangleCentres>();
    const auto rotations = splinters.Get<kParticleRotations>();
    mesh.corners.resize(std::min(mesh.corners.size(), std::size_t(3) * splinters.mDrawCount));
    for (std::size_t i = 0; i < mesh.corners.size(); ++i) {
        Corner& corner = mesh.corners[i];
        corner.position = centres[i / 3] + rotations[i / 3].TransformVector(corner.position);
        corner.normal = rotations[i / 3].TransformVector(corner.normal);
    }
    return mesh;
}

} // namespace

Mesh BuildMesh(const BFGeometry& geometry, const BFCamera& camera)
{
    switch (geometry.GetKind()) {
    case BFGeometry::kParticles:
        return BuildParticles(static_cast<const BFParticleGeometry&>(geometry), camera.GetSceneView());
    case BFGeometry::kTriParticles:
        return BuildSplinters(static_cast<const BFTriParticleGeometry&>(geometry));
    case BFGeometry::kQuads:
        return BuildQuads(static_cast<const BFDynamicGeometry&>(geometry));
    default:
        return BuildTriangles(geometry);
    }
}

void ComputeTangents(Mesh& mesh, std::size_t textureSet)
{
    const std::size_t count = mesh.indices.empty() ? mesh.corners.size() : mesh.indices.size();
    const auto getCorner = [&mesh](std::size_t i) -> Corner& {
        return mesh.corners[mesh.indices.empty() ? i : mesh.indices[i]];
    };
    for (std::size_t i = 0; i + 2 < count; i += 3) {
        const Corner &a = getCorner(i), &b = getCorner(i + 1), &c = getCorner(i + 2);
        const BFVector3 e1 = b.position - a.position, e2 = c.position - a.position;
        const BFVector2 t1 = b.texture[textureSet] - a.texture[textureSet],
                        t2 = c.texture[textureSet] - a.texture[textureSet];
        const float side = t1.x * t2.y - t2.x * t1.y < 0 ? -1.0f : 1.0f;
        const BFVector3 tangent = side * (t2.y * e1 - t1.y * e2);
        const BFVector3 binormal = side * (t2.x * e1 - t1.x * e2); // up in the texture, while v points down
        for (std::size_t j = i; j < i + 3; ++j) {
            getCorner(j).tangent += tangent;
            getCorner(j).binormal += binormal;
        }
    }
    for (Corner& corner : mesh.corners) {
        corner.tangent.Normalize();
        corner.binormal.Normalize();
    }
}
