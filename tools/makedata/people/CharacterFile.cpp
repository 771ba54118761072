#include "tools/makedata/people/CharacterFile.h"

#include "common/code/core/BFPlane.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/models/ModelFile.h"
#include "tools/makedata/people/SkinPainter.h"

#include <map>
#include <set>
#include <tuple>

namespace {

constexpr std::uint32_t kSkinned = '>', kModelVersion = 27, kNone = ~0u;
constexpr float kCharacterVersion = 6;

std::string MakeSkin(const CharacterSource& source)
{
    std::vector<std::array<std::int16_t, 3>> positions;
    std::vector<std::array<std::uint8_t, 4>> bones;
    std::vector<BFVector3> weights;
    const auto fix = [&source](float value) { return std::int16_t(value * source.scale * 4096); };
    for (const SkinCorner& corner : source.corners) {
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

std::string MakePart(const CharacterSource& source)
{
    std::vector<BFPlane> planes;
    for (const auto& face : source.faces) {
        const auto at = [&](std::size_t i) {
            return source.corners[source.vertices[face[i]].corner].position;
        };
        planes.emplace_back(at(0), at(2), at(1));
    }
    std::vector<std::uint16_t> positions;
    std::vector<BFVector3> normals;
    std::vector<BFVector2> pictures;
    std::vector<std::uint32_t> colours;
    for (const CharacterSource::Vertex& vertex : source.vertices) {
        positions.push_back(vertex.corner);
        normals.push_back(vertex.normal);
        pictures.push_back(vertex.picture);
        colours.push_back(vertex.colour);
    }
    const std::vector<std::uint32_t> otherTextures(10, kNone);
    const std::array<std::uint8_t, 3> drawing = {1, 0, 0};
    const std::uint32_t none = 0, one = 1, material = 0, flags = 0;
    return Bytes(kSkinned, drawing, material, one, material, otherTextures, flags, none /* strips */,
                 std::uint32_t(source.faces.size()), none /* their indices */, planes, source.faces,
                 std::uint32_t(positions.size()), one, positions, normals, pictures, colours);
}

std::string MakePoints(const CharacterSource& source)
{
    const std::vector<CharacterPoint>& points = source.points;
    const std::uint32_t isThere = !points.empty();
    std::string bytes = Bytes(BFString("attachments"), isThere);
    if (isThere) {
        bytes += Bytes(std::uint32_t(points.size()));
    }
    for (const CharacterPoint& point : points) {
        const auto fix = [](float value) { return std::int16_t(value * 32767); };
        const BFQuaternion& turn = point.rotation;
        bytes += Bytes(point.name, source.scale * point.offset, fix(turn.x), fix(turn.y), fix(turn.z),
                       fix(turn.w), std::uint8_t(1), point.bone, 1.0f);
    }
    return bytes;
}

std::string MakeMorphs(const CharacterSource& source)
{
    if (source.morphs.empty()) {
        return Bytes(std::uint8_t(0));
    }
    std::vector<std::string> targets;
    std::set<std::uint16_t> moved;
    for (const CharacterMorph& morph : source.morphs) {
        std::vector<std::uint16_t> corners;
        std::vector<std::array<std::int16_t, 3>> ways;
        for (std::size_t i = 0; i < morph.ways.size(); ++i) {
            const BFVector3& way = morph.ways[i];
            if (!way.IsZero()) {
                const auto fix = [&source](float value) { return std::int16_t(value * source.scale * 4096); };
                corners.push_back(std::uint16_t(i));
                ways.push_back({fix(way.x), fix(way.y), fix(way.z)});
            }
        }
        moved.insert(corners.begin(), corners.end());
        targets.push_back(Bytes(morph.name, std::uint16_t(corners.size()), corners, ways));
    }
    const std::vector<std::uint16_t> all(moved.begin(), moved.end());
    return Bytes(std::uint8_t(1), std::uint32_t(0), CountedBytes(targets), std::uint16_t(all.size()), all);
}

std::string MakeBone(const std::vector<SkeletonBone>& bones, int number)
{
    constexpr std::uint32_t kBoneTag = 37, kUnused = 0;
    const SkeletonBone& bone = bones[std::size_t(number)];
    std::vector<std::string> children;
    for (int child = number + 1; child < int(bones.size()); ++child) {
        if (bones[std::size_t(child)].parent == number) {
            children.push_back(MakeBone(bones, child));
        }
    }
    return Bytes(kBoneTag, BFString("Version"), kUnused, BFString(bone.name), bone.place.translation,
                 bone.place.rotation, CountedBytes(children));
}

} // namespace

void CharacterSource::AddTubes(const SkinMesh& mesh)
{
    // At the UV seam of a tube, a corner has two vertices.
    std::map<std::tuple<int, float, float>, std::uint16_t> numbers;
    const auto first = std::uint16_t(corners.size());
    corners.insert(corners.end(), mesh.corners.begin(), mesh.corners.end());
    for (const SkinFace& face : mesh.faces) {
        auto& made = faces.emplace_back();
        for (std::size_t i = 0; i < 3; ++i) {
            const int number = face.corners[i];
            const BFVector2& picture = face.picture[i];
            const auto [place, isNew] =
                numbers.try_emplace({number, picture.x, picture.y}, std::uint16_t(vertices.size()));
            if (isNew) {
                vertices.push_back(
                    {std::uint16_t(first + number), mesh.corners[std::size_t(number)].normal, picture});
            }
            made[i] = place->second;
        }
    }
}

std::string MakeCharacter(const CharacterSource& source)
{
    const std::array<std::uint8_t, 9> unused{};
    const std::array<std::uint8_t, 2> isShadowed = {0, 1};
    const std::uint32_t none = 0, one = 1;
    const auto model = Chunk(kModelChunk, kModelVersion, source.name,
                             Bytes(kSkinned, unused, isShadowed, MakeSkin(source), one, MakePart(source),
                                   std::uint8_t(0), none /* helper points */));
    return Bytes(kCharacterVersion, std::uint8_t(0), BFString("BeginModel"),
                 MakeMaterialList({{source.texture}}), MakeGeometryList({model}), BFString("EndModel"),
                 source.rootBone, none, MakePoints(source), none, MakeMorphs(source));
}

std::string MakeSkeleton(const std::vector<SkeletonBone>& bones)
{
    return Bytes(std::uint64_t(0), MakeBone(bones, 0));
}
