#include "tools/makedata/ModelFile.h"

#include "common/code/animation/AnimationController.h"
#include "common/code/animation/AnimationKey.h"
#include "common/code/core/BFArray.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "tools/makedata/Bytes.h"

#include <algorithm>

namespace {

// Of the records in the files.
constexpr std::uint32_t kMaterialListVersion = 2, kMaterialVersion = 11, kTextureVersion = 6,
                        kModelVersion = 24;
constexpr std::uint32_t kRecordVersion = 26; // the first whose collision data name materials
constexpr std::uint32_t kTreeVersion = 5, kNodeVersion = 2;

constexpr std::uint32_t kNone = ~0u;
constexpr std::uint32_t kIndexed = '<'; // plain triangles
constexpr std::uint32_t kIsLit = 0x20;  // colours go up to twice that of the texture

constexpr std::uint32_t kModelReference = 46, kGroup = 47, kAnimatedGroup = 50;

std::string MakeMaterial(const BFString& texture)
{
    constexpr BFColor kWhite, kBlack = {0, 0, 0, 1};
    const std::uint32_t none = 0;
    const auto body = Bytes(none, none, none, kWhite, kWhite, kBlack, none, std::uint8_t(0), none, 1.0f,
                            std::uint8_t(100), std::uint8_t(100), kBlack, std::uint16_t(0), 0.0f, none);
    return Chunk(kMaterialChunk, kMaterialVersion, texture, body);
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

// All parts choose their positions from the same list.
std::string MakeMesh(const Mesh& mesh, const std::vector<BFString>& textures, BFArray<BFVector3>& pool)
{
    const auto find = [&](const BFString& texture) {
        return texture.IsEmpty() ? kNone
                                 : std::uint32_t(std::ranges::find(textures, texture) - textures.begin());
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
    if (mesh.lightMap.IsEmpty()) {
        lights.clear();
    }
    const std::array<std::uint8_t, 3> drawing = {1, 0, 0};
    return Bytes(kIndexed, drawing, material, std::uint32_t(1), material, otherTextures, kIsLit,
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

std::string MakeTurns(const std::vector<Turn>& turns, bool loops)
{
    std::ostringstream out;
    struct Settings : AnimationController {
        void Update(float) override {}
    } settings;
    settings.mTiming.loop = loops ? LoopMode::Loop : LoopMode::Once;
    settings.SetRange(turns.front().seconds, turns.back().seconds);
    settings.WriteSettings(out);
    WriteBytes(out, std::uint32_t(1)); // clip
    WriteBytes(out, std::uint32_t(0)); // it does not move
    WriteBytes(out, std::uint32_t(turns.size()));
    for (const Turn& turn : turns) {
        AnimationKey key = {.type = AnimationKey::kTurn, .time = turn.seconds};
        key.value.position = {0, 0, 1}; // the axis
        key.value.rotation.SetFromAxisAngle({0, 0, 1}, turn.degrees * kBFPi / 180);
        key.WriteBin(out);
    }
    return std::move(out).str();
}

std::string MakeModel(const ModelSource& model, const std::vector<BFString>& textures)
{
    BFArray<BFVector3> pool;
    std::string meshes = Bytes(std::uint32_t(model.meshes.size()));
    for (const Mesh& mesh : model.meshes) {
        meshes += MakeMesh(mesh, textures, pool);
    }
    const std::array<std::uint8_t, 9> unused{};
    const std::array<std::uint8_t, 2> isShadowed = {0, 1};
    const auto body = Bytes(kIndexed, unused, isShadowed, CountedBytes(pool.Items()), meshes, std::uint8_t(0),
                            MakePoints(model.points));
    return Chunk(kModelChunk, kModelVersion, model.name, body);
}

} // namespace

std::string MakeMaterialList(const std::vector<BFString>& textures)
{
    const auto count = std::uint32_t(textures.size());
    std::string materials = Bytes(count), list = Bytes(count);
    for (const BFString& texture : textures) {
        materials += MakeMaterial(texture);
        list += MakeTexture(texture);
    }
    return Chunk(kMaterialListChunk, kMaterialListVersion, "materials", materials + list);
}

std::string MakeModelRecord(const ModelSource& model, const std::vector<BFString>& textures,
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
    const std::vector<BFString> textures = CollectTextures({model});
    return Bytes(BFString("BeginModel"), MakeMaterialList(textures),
                 MakeGeometryList({MakeModel(model, textures)}), BFString("EndModel"));
}

std::string MakePob(const std::vector<ModelSource>& models, const std::string& rootNode)
{
    const std::vector<BFString> textures = CollectTextures(models);
    std::vector<std::string> records;
    for (const ModelSource& model : models) {
        records.push_back(MakeModelRecord(model, textures));
    }
    const std::string tree = Bytes(std::uint32_t(1), Chunk(kNodeTreeChunk, 1, "nodes", {}), rootNode);
    return Bytes(BFString("BeginPOB"), std::uint64_t(0), BFString("BeginModel"), MakeMaterialList(textures),
                 MakeGeometryList(records), BFString("EndModel"),
                 Chunk(kNodeTreeChunk, kTreeVersion, "tree", tree));
}

std::vector<BFString> CollectTextures(const std::vector<ModelSource>& models)
{
    BFArray<BFString> textures;
    for (const ModelSource& model : models) {
        for (const Mesh& mesh : model.meshes) {
            for (const BFString& texture : {mesh.texture, mesh.lightMap}) {
                if (!texture.IsEmpty()) {
                    textures.AddUnique(texture);
                }
            }
        }
    }
    return textures.Items();
}

std::string MakeModelReference(const BFString& model)
{
    return Chunk(kModelReference, kNodeVersion, model, Bytes(std::uint8_t(0), std::uint32_t(0)));
}

std::string MakeGroup(const BFString& name, const BFString& properties, const BFVector3& place,
                      const std::vector<Turn>& turns, bool loops, const std::vector<std::string>& children)
{
    std::string body = Bytes(properties, BFMatrix43{{}, place});
    if (!turns.empty()) {
        body += MakeTurns(turns, loops);
    }
    body += CountedBytes(children);
    return Chunk(turns.empty() ? kGroup : kAnimatedGroup, kNodeVersion, name, body);
}
