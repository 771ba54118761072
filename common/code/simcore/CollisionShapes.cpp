#include "common/code/simcore/CollisionShapes.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/simcore/BFMeshShape.h"

#include <algorithm>
#include <cmath>

namespace {

using Shape = BFCollisionShape;
using Reading = BFCollisionReading;

struct Head {
    std::uint8_t flags = 0, version = 1;
};
constexpr std::uint8_t kHasTree = 8;
constexpr std::uint8_t kStripVersion = 2; // since this version, files say whether triangles are strips

bool IsTurned(const BFQuaternion& q)
{
    constexpr float kTolerance = 1e-6f;
    return std::max({std::abs(q.x), std::abs(q.y), std::abs(q.z), std::abs(q.w - 1)}) > kTolerance;
}

bool ReadBox(std::istream& in, const Reading&, Head, Shape& shape)
{
    auto half = ReadBytes<BFVector3>(in);
    for (float* const side : {&half.x, &half.y, &half.z}) {
        *side = *side > 0 ? *side : 0.001f;
    }
    ReadBytes(in, shape.place.position);
    ReadBytes(in, shape.place.rotation);
    shape.shape = BFRef<PhysShape>::Take(new PhysBox(half));
    return bool(in);
}

bool ReadCapsule(std::istream& in, const Reading&, Head, Shape& shape)
{
    const auto a = ReadBytes<BFVector3>(in), b = ReadBytes<BFVector3>(in);
    shape.shape = BFRef<PhysShape>::Take(new PhysCapsule(a, b, ReadBytes<float>(in)));
    return bool(in);
}

bool ReadSphere(std::istream& in, const Reading&, Head, Shape& shape)
{
    ReadBytes(in, shape.place.position);
    shape.shape = BFRef<PhysShape>::Take(new PhysSphere(ReadBytes<float>(in)));
    return bool(in);
}

// Reads indices and appends the two surface words that the physics expects behind them.
std::vector<std::uint16_t> ReadIndices(std::istream& in, std::uint16_t surface, std::uint16_t material)
{
    std::vector<std::uint16_t> indices(ReadCount(in, sizeof(std::uint16_t)));
    ReadItems(in, std::span(indices));
    indices.insert(indices.end(), {surface, std::uint16_t(material & 0xFF)});
    return indices;
}

void AddPart(PhysMesh& mesh, const Reading& reading, const BFCollisionPart& part, bool isStrip)
{
    const std::span<const BFVector3> vertices = reading.node.GetVertices(part);
    if (!vertices.empty()) {
        mesh.AddSubpart({&vertices[0].x, int(vertices.size()), part.indices, isStrip});
    }
}

bool ReadMesh(std::istream& in, const Reading& reading, Head head, Shape& shape)
{
    constexpr std::uint32_t kSmallestPart = 8;
    shape.isStrip = head.version < kStripVersion || ReadBytes<std::uint8_t>(in) == 1;
    ReadBytes(in, shape.kind);
    const auto mesh = BFRef<BFMeshShape>::Take(new BFMeshShape);
    const std::uint32_t count = ReadCount(in, kSmallestPart);
    for (std::uint32_t i = 0; i < count && in; ++i) {
        BFCollisionPart part;
        const auto flags = ReadBytes<std::uint16_t>(in);
        part.kind = flags & 4 ? BFCollisionPart::kOwnVertices : 0;
        part.material = ReadBytes<std::uint16_t>(in);
        part.indices = ReadIndices(in, flags, part.material);
        AddPart(*mesh, reading, part, shape.isStrip);
    }
    if (head.flags & kHasTree) { // skipped, as mesh->Build creates a new tree
        SkipBytes(in, 20);
        SkipBytes(in, ReadBytes<std::uint32_t>(in));
    }
    if (mesh->GetTriangleCount() > 0) { // the smallest ones are left out
        mesh->Build();
        shape.shape = BFRef<PhysShape>(mesh);
    }
    return bool(in);
}

bool ReadHull(std::istream& in, const Reading&, Head, Shape& shape)
{
    std::vector<BFVector4> points(ReadCount(in, sizeof(BFVector4)));
    ReadItems(in, std::span(points));
    const std::uint32_t planes = ReadCount(in, sizeof(BFVector4));
    SkipBytes(in, planes * sizeof(BFVector4));
    shape.shape = BFRef<PhysShape>::Take(new PhysHull(points));
    return in && !points.empty();
}

std::shared_ptr<Shape> ReadNested(std::istream& in, const Reading& reading, std::uint32_t type,
                                  std::initializer_list<std::uint32_t> allowed);

bool ReadList(std::istream& in, const Reading& reading, Head, Shape& shape)
{
    const auto list = BFRef<PhysList>::Take(new PhysList);
    const std::uint32_t count = ReadCount(in, sizeof(std::uint32_t));
    for (std::uint32_t i = 0; i < count; ++i) {
        const auto type = ReadBytes<std::uint32_t>(in);
        const auto child = ReadNested(
            in, reading, type, {Shape::kBox, Shape::kCapsule, Shape::kSphere, Shape::kMesh, Shape::kHull});
        if (!child) {
            return false;
        }
        if (!child->shape) {
            continue;
        }
        const bool isMoved = !child->place.position.IsZero() || IsTurned(child->place.rotation);
        list->Add(isMoved ? BFRef<PhysShape>::Take(new PhysPlaced(child->shape.Get(), child->place)).Get()
                          : child->shape.Get(),
                  0);
    }
    if (!list->GetChildren().empty()) {
        shape.shape = BFRef<PhysShape>(list);
    }
    return in && count > 0;
}

// Bodies collide with the main shape, rays with the meshes.
bool ReadWithMeshes(std::istream& in, const Reading& reading, Head, Shape& shape)
{
    std::vector<PhysShape::RayChild> meshes;
    const std::uint32_t count = ReadCount(in, sizeof(std::uint32_t));
    for (std::uint32_t i = 0; i < count; ++i) {
        ReadBytes<std::uint32_t>(in); // the type, which is always a mesh
        const auto mesh = ReadNested(in, reading, Shape::kMesh, {Shape::kMesh});
        if (!mesh) {
            return false;
        }
        if (i == 0) {
            shape.material = mesh->material;
        }
        if (mesh->shape) {
            meshes.push_back({mesh->shape, mesh->kind});
        }
    }
    const auto type = ReadBytes<std::uint32_t>(in);
    const auto main = ReadNested(in, reading, type,
                                 {Shape::kBox, Shape::kCapsule, Shape::kSphere, Shape::kHull, Shape::kList});
    if (!main || !main->shape) {
        return false;
    }
    shape.place = main->place;
    shape.shape = main->shape;
    shape.material = count > 0 ? shape.material : main->material;
    // The meshes are relative to the node, the main shape to its own place.
    const BFVector3 offset = type == Shape::kBox ? main->place.position : BFVector3();
    shape.shape->SetRayChildren(-offset, std::move(meshes));
    return true;
}

bool ReadRoomTriangles(std::istream& in, const Reading&, Head head, Shape& shape)
{
    constexpr std::uint32_t kSmallestPart = 10;
    shape.isStrip = head.version < kStripVersion || ReadBytes<std::uint8_t>(in) == 1;
    shape.parts.resize(ReadCount(in, kSmallestPart));
    for (BFCollisionPart& part : shape.parts) {
        ReadBytes(in, part.kind);
        ReadBytes(in, part.surface);
        part.material = ReadBytes<std::uint16_t>(in);
        part.indices = ReadIndices(in, part.surface, part.material);
    }
    return bool(in);
}

constexpr bool (*kReaders[])(std::istream& in, const Reading& reading, Head head, Shape& shape) = {
    ReadBox, ReadCapsule, ReadSphere, ReadMesh, ReadHull, ReadList, ReadWithMeshes, ReadRoomTriangles};

std::shared_ptr<Shape> ReadBody(std::istream& in, const Reading& reading, std::uint32_t type)
{
    constexpr std::uint8_t kVersionFollows = 255;
    auto shape = std::make_shared<Shape>();
    shape->type = Shape::Type(type);
    Head head;
    ReadBytes(in, head.flags);
    if (head.flags == kVersionFollows) {
        ReadBytes(in, head.version);
        ReadBytes(in, head.flags);
    }
    if (reading.hasMaterials) {
        shape->material = ReadBytes<std::uint16_t>(in);
    }
    if (!in || type >= std::size(kReaders) || !kReaders[type](in, reading, head, *shape)) {
        return nullptr;
    }
    if (shape->shape) {
        shape->shape->SetUserValue(shape->material);
    }
    return shape;
}

std::shared_ptr<Shape> ReadNested(std::istream& in, const Reading& reading, std::uint32_t type,
                                  std::initializer_list<std::uint32_t> allowed)
{
    return std::ranges::count(allowed, type) > 0 ? ReadBody(in, reading, type) : nullptr;
}

} // namespace

std::shared_ptr<BFCollisionShape> ReadCollisionShape(std::istream& in, const BFCollisionReading& reading)
{
    return ReadBody(in, reading, ReadBytes<std::uint32_t>(in));
}
