#include "tools/makedata/Parts.h"
#include "tools/makedata/people/CharacterFile.h"

// Ropes and flags: grids of bones, which the game moves as cloth.

namespace {

struct Cloth {
    const char *name, *texture;
    int strands, bones;      // bones in each strand
    BFVector3 along, across; // offsets to the next bone and strand
};
constexpr Cloth kRope = {"rope", "planks.bfb", 1, 24, {0, 0, -0.32f}, {}};
constexpr Cloth kFlag = {"flag", "flag.bfb", 5, 6, {-0.32f, 0, 0}, {0, 0, -0.28f}}; // starts at the pole

BFVector3 GetPlace(const Cloth& cloth, int strand, int bone)
{
    return float(strand) * cloth.across + float(bone) * cloth.along;
}

int GetBone(const Cloth& cloth, int strand, int bone) // bone 0 is the root
{
    return 1 + strand * cloth.bones + bone;
}

std::string MakeClothSkeleton(const Cloth& cloth)
{
    const std::string name = cloth.name;
    std::vector<SkeletonBone> bones = {{name, -1, {}}};
    for (int strand = 0; strand < cloth.strands; ++strand) {
        for (int bone = 0; bone < cloth.bones; ++bone) {
            const int number = GetBone(cloth, strand, bone);
            const bool isFirst = bone == 0;
            bones.push_back({name + std::to_string(number),
                             isFirst ? 0 : number - 1,
                             {isFirst ? GetPlace(cloth, strand, 0) : cloth.along, {}}});
        }
    }
    return MakeSkeleton(bones);
}

void AddQuad(CharacterSource& source, int a, int b, int c, int d)
{
    const auto face = [&](int first, int second, int third) {
        source.faces.push_back({std::uint16_t(first), std::uint16_t(second), std::uint16_t(third)});
    };
    face(a, b, c);
    face(a, c, d);
}

void AddCorner(CharacterSource& source, int bone, const BFVector3& place, const BFVector3& normal,
               const BFVector2& picture, std::uint32_t colour)
{
    source.vertices.push_back({std::uint16_t(source.corners.size()), normal, picture, colour});
    source.corners.push_back({place, normal, {bone, bone}, 1});
}

CharacterSource MakeRope()
{
    constexpr float kRadius = 0.03f;
    constexpr std::uint32_t kHemp = 0xFFC8B48C;
    constexpr std::array<BFVector3, 4> kSides = {{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}}};
    constexpr int kCount = int(kSides.size());
    CharacterSource rope;
    for (int bone = 0; bone < kRope.bones; ++bone) {
        for (int side = 0; side < kCount; ++side) {
            const BFVector3& normal = kSides[std::size_t(side)];
            AddCorner(rope, GetBone(kRope, 0, bone), GetPlace(kRope, 0, bone) + kRadius * normal, normal,
                      {0.1f * float(side), 0.2f * float(bone)}, kHemp);
            if (bone > 0) {
                const int here = bone * kCount + side, next = bone * kCount + (side + 1) % kCount;
                AddQuad(rope, here, next, next - kCount, here - kCount);
            }
        }
    }
    return rope;
}

CharacterSource MakeFlag()
{
    CharacterSource flag;
    for (int strand = 0; strand < kFlag.strands; ++strand) {
        for (int bone = 0; bone < kFlag.bones; ++bone) {
            AddCorner(flag, GetBone(kFlag, strand, bone), GetPlace(kFlag, strand, bone), {0, 1, 0},
                      {float(bone) / float(kFlag.bones - 1), float(strand) / float(kFlag.strands - 1)}, ~0u);
            if (strand > 0 && bone > 0) {
                const int here = strand * kFlag.bones + bone;
                AddQuad(flag, here, here - 1, here - 1 - kFlag.bones, here - kFlag.bones);
            }
        }
    }
    return flag;
}

// The cloth has an attachment point at both ends of its fixed edge.
bool Write(const Cloth& cloth, CharacterSource source, const DataFolders& folders)
{
    source.name = source.rootBone = cloth.name;
    source.texture = cloth.texture;
    source.points = {{"attachment1", {}, {}, std::uint8_t(GetBone(cloth, 0, 0))},
                     {"attachment2", {}, {}, std::uint8_t(GetBone(cloth, cloth.strands - 1, 0))}};
    const std::filesystem::path file = folders.to / "character" / cloth.name;
    return WriteDataFile(std::filesystem::path(file).replace_extension("chr"), MakeCharacter(source)) &&
           WriteDataFile(std::filesystem::path(file).replace_extension("skl"), MakeClothSkeleton(cloth));
}

} // namespace

bool MakeCloth(const DataFolders& folders)
{
    return Write(kRope, MakeRope(), folders) && Write(kFlag, MakeFlag(), folders);
}
