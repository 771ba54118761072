#include "tools/makedata/CharacterFile.h"

#include "common/code/core/BFPlane.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/SkinPainter.h"

#include <map>

namespace {

constexpr std::uint32_t kSkinned = '>', kModelVersion = 27, kNone = ~0u;
constexpr float kCharacterVersion = 6;

// A corner of the body has a vertex for each half of the texture in which it is seen.
struct Vertices {
    std::uint16_t Find(int corner, bool isBehind)
    {
        const auto [place, isNew] = numbers.try_emplace({corner, isBehind}, std::uint16_t(corners.size()));
        if (isNew) {
            corners.push_back(place->first);
        }
        return place->second;
    }

    std::map<std::pair<int, bool>, std::uint16_t> numbers;
    std::vector<std::pair<int, bool>> corners;
};

std::string MakeSkin(const SkinMesh& mesh)
{
    std::vector<std::array<std::int16_t, 3>> positions;
    std::vector<std::array<std::uint8_t, 4>> bones;
    std::vector<BFVector3> weights;
    const auto fix = [](float value) { return std::int16_t(value * 4096); };
    for (const SkinCorner& corner : mesh.corners) {
        const BFVector3& place = corner.position;
        positions.push_back({fix(place.x), fix(place.y), fix(place.z)});
        const bool isSoft = corner.share < 1;
        bones.push_back({std::uint8_t(isSoft ? 2 : 1), std::uint8_t(corner.bones[0]),
                         std::uint8_t(isSoft ? corner.bones[1] : 0), 0});
        weights.push_back({corner.share, 1 - corner.share, 0});
    }
    const std::uint32_t form = 0;
    return Bytes(CountedBytes(positions), BFString("skin"), form, BFString("weights"),
                 std::uint32_t(bones.size()), bones, weights);
}

std::string MakePart(const SkinMesh& mesh, const BFBox& skinBox)
{
    Vertices vertices;
    std::vector<std::array<std::uint16_t, 3>> faces;
    std::vector<BFPlane> planes;
    for (const SkinFace& face : mesh.faces) {
        const std::array<BFVector3, 3> places = mesh.GetPlaces(face);
        const bool isBehind = IsSeenFromBehind(places);
        auto& corners = faces.emplace_back();
        for (std::size_t i = 0; i < 3; ++i) {
            corners[i] = vertices.Find(face.corners[i], isBehind);
        }
        planes.emplace_back(places[0], places[2], places[1]);
    }
    std::vector<std::uint16_t> positions;
    std::vector<BFVector3> normals;
    std::vector<BFVector2> pictures;
    for (const auto& [number, isBehind] : vertices.corners) {
        const SkinCorner& corner = mesh.corners[std::size_t(number)];
        positions.push_back(std::uint16_t(number));
        normals.push_back(corner.normal);
        pictures.push_back(GetSkinPlace(skinBox, corner.position, isBehind));
    }
    const std::vector<std::uint32_t> colours(positions.size(), ~0u);
    const std::vector<std::uint32_t> otherTextures(10, kNone);
    const std::array<std::uint8_t, 3> drawing = {1, 0, 0};
    const std::uint32_t none = 0, one = 1, material = 0, flags = 0;
    return Bytes(kSkinned, drawing, material, one, material, otherTextures, flags, none /* strips */,
                 std::uint32_t(faces.size()), none /* their indices */, planes, faces,
                 std::uint32_t(positions.size()), one, positions, normals, pictures, colours);
}

std::string MakePoints(const std::vector<CharacterPoint>& points)
{
    const std::uint32_t isThere = !points.empty();
    std::string bytes = Bytes(BFString("attachments"), isThere);
    if (isThere) {
        bytes += Bytes(std::uint32_t(points.size()));
    }
    for (const CharacterPoint& point : points) {
        const auto fix = [](float value) { return std::int16_t(value * 32767); };
        const BFQuaternion& turn = point.rotation;
        bytes += Bytes(point.name, point.offset, fix(turn.x), fix(turn.y), fix(turn.z), fix(turn.w),
                       std::uint8_t(1), point.bone, 1.0f);
    }
    return bytes;
}

std::string MakeBone(int bone)
{
    constexpr std::uint32_t kBoneTag = 37, kUnused = 0;
    const BonePlace place = GetAgainstParent(GetRestPose(), bone);
    std::vector<std::string> children;
    for (int child = bone + 1; child < kBodyBoneCount; ++child) {
        if (kBodyJoints[std::size_t(child)].parent == bone) {
            children.push_back(MakeBone(child));
        }
    }
    return Bytes(kBoneTag, BFString("Version"), kUnused, BFString(kBodyJoints[std::size_t(bone)].name),
                 place.translation, place.rotation, CountedBytes(children));
}

} // namespace

std::string MakeCharacter(const BFString& name, const SkinMesh& mesh, const BFString& texture,
                          const BFBox& skinBox, const std::vector<CharacterPoint>& points)
{
    const std::array<std::uint8_t, 9> unused{};
    const std::array<std::uint8_t, 2> isShadowed = {0, 1};
    const std::uint32_t none = 0, one = 1;
    const auto model = Chunk(kModelChunk, kModelVersion, name,
                             Bytes(kSkinned, unused, isShadowed, MakeSkin(mesh), one, MakePart(mesh, skinBox),
                                   std::uint8_t(0), none /* helper points */));
    const std::uint8_t noMorphs = 0;
    return Bytes(kCharacterVersion, std::uint8_t(0), BFString("BeginModel"), MakeMaterialList({{texture}}),
                 MakeGeometryList({model}), BFString("EndModel"), BFString(kBodyJoints[kPelvis].name), none,
                 MakePoints(points), none, noMorphs);
}

std::string MakeSkeleton()
{
    return Bytes(std::uint64_t(0), MakeBone(kPelvis));
}
