#include "tools/makedata/models/ModelFile.h"

#include "common/code/animation/AnimationController.h"
#include "common/code/animation/AnimationKey.h"
#include "common/code/core/BFArray.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFPlane.h"
#include "common/code/core/BFVector4.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "tools/makedata/Bytes.h"

#include <algorithm>
#include <span>

namespace {

constexpr std::uint32_t kMaterialListVersion = 2, kMaterialVersion = 11, kTextureVersion = 6,
                        kModelVersion = 24;
constexpr std::uint32_t kRecordVersion = 26; // the first version whose collision data names materials
constexpr std::uint32_t kTreeVersion = 5, kNodeVersion = 2;

constexpr std::uint32_t kNone = ~0u;
constexpr std::uint32_t kIndexed = '<'; // plain triangles
constexpr std::uint32_t kIsLit = 0x20;  // vertex colours can double the brightness of the texture
constexpr std::uint32_t kGlows = 2;
constexpr std::uint32_t kIsDrawnFirst = 0xF0000; // the highest priority among transparent parts

constexpr std::uint32_t kModelReference = 46, kGroup = 47, kAnimatedGroup = 50;

// Specular highlights: the higher the power, the smaller the spot. Each light needs a further pass, so only
// surfaces that visibly shine are listed.
struct Shine {
    std::string_view texture; // a part of its name
    std::uint16_t power = 0, percent = 0;
};
constexpr Shine kShines[] = {{"rifle", 20, 35}, {"head", 12, 12}, {"tiles", 60, 60}, {"wet", 80, 100}};

Shine GetShine(const BFString& texture)
{
    const auto shine = std::ranges::find_if(kShines, [&texture](const Shine& each) {
        return texture.View().find(each.texture) != std::string_view::npos;
    });
    return shine != std::end(kShines) ? *shine : Shine();
}

std::string MakeMaterial(const ModelTexture& texture)
{
    constexpr BFColor kWhite, kBlack = {0, 0, 0, 1}, kHighlight = {0.5f, 0.5f, 0.5f, 1};
    const Shine shine = GetShine(texture.name);
    const std::uint32_t none = 0, mirrorKind = texture.reflects > 0;
    const float ownPicture = 1 - float(texture.reflects) / 100;
    const auto body = Bytes(none, none, none, kWhite, kWhite, kHighlight, shine.power, shine.percent,
                            std::uint8_t(0), mirrorKind, ownPicture, texture.reflects, std::uint8_t(100),
                            kBlack, std::uint16_t(0), 0.0f, none);
    return Chunk(kMaterialChunk, kMaterialVersion, texture.name, body);
}

std::string MakeTexture(const BFString& texture)
{
    constexpr std::uint32_t kUsesColours = 1, kRepeats = 0;
    const auto body = Bytes(std::uint8_t(0), texture, kUsesColours, kRepeats, 0.0f, 1.0f, std::uint16_t(0));
    return Chunk(kTextureChunk, kTextureVersion, texture, body);
}

std::uint32_t Pack(const BFColor& colour) // see kIsLit
{
    return BFColor{colour.red / 2, colour.green / 2, colour.blue / 2, colour.alpha}.ToARGB();
}

// All meshes of a model share a pool of positions.
std::string MakeMesh(const Mesh& mesh, const ModelTextures& textures, BFArray<BFVector3>& pool)
{
    const auto find = [&](const BFString& texture) {
        return texture.IsEmpty() ? kNone
                                 : std::uint32_t(std::ranges::find(textures, texture, &ModelTexture::name) -
                                                 textures.begin());
    };
    std::vector<BFPlane> planes;
    for (const auto& [a, b, c] : mesh.faces) {
        planes.emplace_back(mesh.vertices[a].position, mesh.vertices[c].position, mesh.vertices[b].position);
    }
    std::vector<std::uint16_t> positions;
    std::vector<BFVector3> normals;
    std::vector<BFVector2> pictures, lights;
    std::vector<std::uint32_t> colours;
    for (const Mesh::Vertex& vertex : mesh.vertices) {
        positions.push_back(std::uint16_t(pool.AddUnique(vertex.position)));
        normals.push_back(vertex.normal);
        pictures.push_back(vertex.texture);
        lights.push_back(vertex.light);
        colours.push_back(Pack(vertex.colour));
    }
    const std::uint32_t material = find(mesh.texture);
    std::vector<std::uint32_t> otherTextures(10, kNone);
    otherTextures[1] = find(mesh.lightMap);
    if (mesh.reflects > 0 || GetShine(mesh.texture).power > 0) {
        otherTextures[7] = material; // shines where it is opaque
    }
    if (mesh.lightMap.IsEmpty()) {
        lights.clear();
    }
    const std::array<std::uint8_t, 3> drawing = {1, 0, 0};
    const std::uint32_t flags = kIsLit | (mesh.glows ? kGlows : 0) | (mesh.isDrawnFirst ? kIsDrawnFirst : 0);
    return Bytes(kIndexed, drawing, material, std::uint32_t(1), material, otherTextures, flags,
                 std::uint32_t(0), std::uint32_t(mesh.faces.size()), planes, mesh.faces,
                 std::uint32_t(mesh.vertices.size()), std::uint32_t(lights.empty() ? 1 : 2), positions,
                 normals, lights, pictures, colours);
}

std::string MakePoints(const std::vector<NamedPoint>& points)
{
    std::string body = Bytes(std::uint32_t(points.size()));
    for (const NamedPoint& point : points) {
        body += Bytes(point.name, BFMatrix43{{}, point.position});
    }
    return body;
}

std::string MakeTurns(const std::vector<Turn>& turns, bool loops, const BFVector3& place)
{
    std::ostringstream out;
    struct Settings : AnimationController {
        void Update(float) override {}
    } settings;
    settings.mTiming.loop = loops ? LoopMode::Loop : LoopMode::Once;
    settings.SetRange(turns.front().seconds, turns.back().seconds);
    settings.WriteSettings(out);
    WriteBytes(out, std::uint32_t(1)); // clip
    const bool moves = std::ranges::any_of(turns, [](const Turn& turn) { return !turn.at.IsZero(); });
    WriteBytes(out, std::uint32_t(moves ? turns.size() : 0));
    for (const Turn& turn : std::span(turns).first(moves ? turns.size() : 0)) {
        AnimationKey key = {.type = AnimationKey::kSpline, .time = turn.seconds};
        key.value.position = place + turn.at;
        key.WriteBin(out);
    }
    WriteBytes(out, std::uint32_t(turns.size()));
    for (const Turn& turn : turns) {
        AnimationKey key = {.type = AnimationKey::kTurn, .time = turn.seconds};
        key.value.position = {0, 0, 1}; // the axis
        key.value.rotation.SetFromAxisAngle({0, 0, 1}, turn.degrees * kBFPi / 180);
        key.WriteBin(out);
    }
    return std::move(out).str();
}

// Variants for the other lighting state of the room: only the light maps differ.
std::string MakeVariants(const ModelSource& model, const ModelTextures& textures)
{
    constexpr std::uint8_t kSame = 0, kHasLightMap = 4;
    if (std::ranges::all_of(model.meshes, [](const Mesh& mesh) { return mesh.otherLightMap.IsEmpty(); })) {
        return Bytes(kSame);
    }
    std::string variants = Bytes(std::uint8_t(1), std::uint16_t(model.meshes.size()));
    for (const Mesh& mesh : model.meshes) {
        const auto lightMap = std::ranges::find(textures, mesh.otherLightMap, &ModelTexture::name);
        variants += mesh.otherLightMap.IsEmpty()
                        ? Bytes(kSame)
                        : Bytes(kHasLightMap, std::uint16_t(lightMap - textures.begin()));
    }
    return variants;
}

std::string MakeModel(const ModelSource& model, const ModelTextures& textures)
{
    BFArray<BFVector3> pool;
    std::string meshes = Bytes(std::uint32_t(model.meshes.size()));
    for (const Mesh& mesh : model.meshes) {
        meshes += MakeMesh(mesh, textures, pool);
    }
    const std::array<std::uint8_t, 9> unused{};
    const std::array<std::uint8_t, 2> isShadowed = {0, 1};
    const auto body = Bytes(kIndexed, unused, isShadowed, CountedBytes(pool.Items()), meshes,
                            MakeVariants(model, textures), MakePoints(model.points));
    return Chunk(kModelChunk, kModelVersion, model.name, body);
}

BFVector3 GetInertia(const BFBox& box, float mass)
{
    const BFVector3 size = box.max - box.min;
    const BFVector3 squared = {size.x * size.x, size.y * size.y, size.z * size.z};
    return mass > 0
               ? mass / 12 * BFVector3{squared.y + squared.z, squared.x + squared.z, squared.x + squared.y}
               : BFVector3(1, 1, 1);
}

} // namespace

std::string MakeMaterialList(const ModelTextures& textures)
{
    const auto count = std::uint32_t(textures.size());
    std::string materials = Bytes(count), list = Bytes(count);
    for (const ModelTexture& texture : textures) {
        materials += MakeMaterial(texture);
        list += MakeTexture(texture.name);
    }
    return Chunk(kMaterialListChunk, kMaterialListVersion, "materials", materials + list);
}

std::string MakeModelRecord(const ModelSource& model, const ModelTextures& textures,
                            const std::string& collision)
{
    return Chunk(kModelRecordChunk, kRecordVersion, model.name, MakeModel(model, textures) + collision);
}

std::string MakeGeometryList(const std::vector<std::string>& records)
{
    return Chunk(kGeometryListChunk, 1, "geometry", CountedBytes(records));
}

std::string MakeQob(const ModelSource& model)
{
    const ModelTextures textures = CollectTextures({model});
    return Bytes(BFString("BeginModel"), MakeMaterialList(textures),
                 MakeGeometryList({MakeModel(model, textures)}), BFString("EndModel"));
}

std::string MakeCollision(const std::vector<BFVector3>& vertices, const BFVector3& centreOfMass,
                          const BFVector3& inertia, float mass, CollisionShape shape,
                          const std::string& description)
{
    const std::array<BFVector4, 3> rows = {
        {{inertia.x, 0, 0, 0}, {0, 0, inertia.z, 0}, {0, inertia.y, 0, 0}}};
    return Bytes(CountedBytes(vertices), 0.0f, mass, centreOfMass, rows, std::uint8_t(1), shape, description);
}

std::string MakeNoCollision()
{
    const std::array<BFVector4, 3> inertia{};
    return Bytes(std::uint32_t(0), 0.0f, 0.0f, BFVector3(), inertia, std::uint8_t(0));
}

std::string MakeBoxCollision(const BFBox& box, float turn, float mass, std::uint16_t material)
{
    BFQuaternion rotation;
    rotation.SetFromAxisAngle({0, 0, 1}, turn * kBFPi / 180);
    return MakeCollision({}, {}, GetInertia(box, mass), mass, CollisionShape::Box,
                         Bytes(std::uint8_t(0), material, (box.max - box.min) / 2,
                               rotation.Rotate(box.GetCenter()), rotation));
}

std::string MakeRoundCollision(const BFBox& box, float mass, std::uint16_t material)
{
    constexpr int kSides = 12;
    const BFVector3 centre = box.GetCenter(), half = (box.max - box.min) / 2;
    std::vector<BFVector4> points;
    for (int i = 0; i < kSides; ++i) {
        const auto [sin, cos] = SinCos(2 * kBFPi * float(i) / kSides);
        for (const float height : {box.min.z, box.max.z}) {
            points.push_back({centre.x + half.x * cos, centre.y + half.y * sin, height, 0});
        }
    }
    return MakeCollision({}, centre, GetInertia(box, mass), mass, CollisionShape::Hull,
                         Bytes(std::uint8_t(0), material, CountedBytes(points), std::uint32_t(0)));
}

std::string MakePob(const std::vector<ModelSource>& models, const std::vector<std::string>& collisions,
                    const std::string& rootNode)
{
    const ModelTextures textures = CollectTextures(models);
    std::vector<std::string> records;
    for (std::size_t i = 0; i < models.size(); ++i) {
        records.push_back(MakeModelRecord(models[i], textures, collisions[i]));
    }
    const std::string tree = Bytes(std::uint32_t(1), Chunk(kNodeTreeChunk, 1, "nodes", {}), rootNode);
    return Bytes(BFString("BeginPOB"), std::uint64_t(0), BFString("BeginModel"), MakeMaterialList(textures),
                 MakeGeometryList(records), BFString("EndModel"),
                 Chunk(kNodeTreeChunk, kTreeVersion, "tree", tree));
}

ModelTextures CollectTextures(const std::vector<ModelSource>& models)
{
    ModelTextures textures;
    const auto add = [&textures](const ModelTexture& texture) {
        if (!texture.name.IsEmpty() &&
            std::ranges::find(textures, texture.name, &ModelTexture::name) == textures.end()) {
            textures.push_back(texture);
        }
    };
    for (const ModelSource& model : models) {
        for (const Mesh& mesh : model.meshes) {
            add({mesh.texture, mesh.reflects});
            add({mesh.lightMap});
            add({mesh.otherLightMap});
        }
    }
    return textures;
}

std::string MakeModelReference(const BFString& model)
{
    return Chunk(kModelReference, kNodeVersion, model, Bytes(std::uint8_t(0), std::uint32_t(0)));
}

std::string MakeGroup(const BFString& name, const BFString& properties, const BFVector3& place,
                      const std::vector<Turn>& turns, bool loops, const std::vector<std::string>& children,
                      const std::string& rest)
{
    std::string body = Bytes(properties, BFMatrix43{{}, place});
    if (!turns.empty()) {
        body += MakeTurns(turns, loops, place);
    }
    body += CountedBytes(children) + rest;
    return Chunk(turns.empty() ? kGroup : kAnimatedGroup, kNodeVersion, name, body);
}
