#include "tools/makedata/Bytes.h"
#include "tools/makedata/maps/LevelPanels.h"
#include "tools/makedata/models/ModelFile.h"

namespace {

// Collision classes. People stand only on floors.
constexpr std::uint16_t kSolid = 0, kFloor = 32; // other solids have the class of their surface
constexpr std::uint16_t kOwnVertices = 0x400, kPeopleOnly = 0x800;
constexpr std::uint16_t kCountsForSounds = 0x1000; // footsteps depend on it

// Triangles that share a material and a class.
struct Part {
    std::uint16_t kind;
    std::uint16_t material;
    std::vector<std::uint16_t> indices;
};

// Adds the visible shape of a thing: on a plain box, bullet marks would float in the air.
void AddLook(Mesh& mesh, const LevelThing& thing, const LevelPlace& place)
{
    for (const Mesh& part : thing.mModel.meshes) {
        for (const Mesh::Vertex& vertex : part.vertices) {
            mesh.Add({place.Place(vertex.position), {}, {}, {}});
        }
        mesh.AddFaces(part);
    }
}

} // namespace

std::string MakeRoomCollision(const Level& level, const LevelRoom& room)
{
    Mesh mesh;
    std::vector<Part> parts;
    const auto addPart = [&](std::size_t firstFace, std::uint16_t kind, std::uint16_t material) {
        auto part = std::ranges::find_if(
            parts, [&](const Part& known) { return known.kind == kind && known.material == material; });
        if (part == parts.end()) {
            part = parts.insert(part, {kind, material, {}});
        }
        for (std::size_t i = firstFace; i < mesh.faces.size(); ++i) {
            part->indices.insert(part->indices.end(), mesh.faces[i].begin(), mesh.faces[i].end());
        }
    };
    for (const RoomPanel& each : GetPanels(level, room)) {
        if (each.isSolid) {
            const std::size_t first = mesh.faces.size();
            each.AddTo(mesh);
            addPart(first, each.isWalkable ? kFloor | kCountsForSounds : each.surface->mClass,
                    each.surface->mMaterial);
        }
    }
    for (const LevelPane& pane : level.GetPanes(room)) { // otherwise bullet marks would be hidden behind them
        const LevelSurface& surface = level.GetSurface(pane.mSurface);
        const std::size_t first = mesh.faces.size();
        AddPanel(mesh, pane.GetPanel(room), BFColor());
        addPart(first, pane.IsOnFloor() ? kFloor | kCountsForSounds : surface.mClass, surface.mMaterial);
    }
    for (const LevelPlace& place : level.GetPlaces(room)) {
        const LevelThing& thing = level.GetThing(place);
        if (thing.IsSolid()) {
            std::size_t first = mesh.faces.size();
            for (const Panel& side : GetSides({thing.mFrom, thing.mTo})) {
                AddPanel(mesh, {place.Place(side.corner), place.Turn(side.across), place.Turn(side.up)},
                         BFColor());
            }
            addPart(first, kPeopleOnly, 0);
            first = mesh.faces.size();
            AddLook(mesh, thing, place);
            addPart(first, kSolid, thing.mMaterial);
        }
    }
    for (const LevelBlock& barrier : level.GetBarriers(room)) {
        const std::size_t first = mesh.faces.size();
        AddBox(mesh, barrier.GetBox(), BFColor());
        addPart(first, kPeopleOnly, 0);
    }
    std::vector<BFVector3> vertices;
    std::ranges::transform(mesh.vertices, std::back_inserter(vertices), &Mesh::Vertex::position);
    const std::array<std::uint8_t, 3> version = {255, 2, 0}; // the last byte means no flags
    std::string description =
        Bytes(version, parts.front().material, std::uint8_t(0), std::uint32_t(parts.size()));
    for (const Part& part : parts) {
        description += Bytes(std::uint16_t(part.kind | kOwnVertices), std::uint16_t(0), part.material,
                             CountedBytes(part.indices));
    }
    return MakeCollision(vertices, {}, {1, 1, 1}, 0, CollisionShape::Triangles, description);
}

std::string MakeDoorCollision(const Level& level, const LevelOpening& opening)
{
    return MakeBoxCollision(GetDoorLeaf(opening), 0, 0, level.GetSurface(opening.mDoor).mMaterial);
}

std::string MakePropCollision(const Level& level, const LevelProp& prop, const LevelPlace& look)
{
    const LevelThing& thing = level.GetThing(look);
    const BFBox box = {thing.mFrom, thing.mTo};
    return prop.mRolls ? MakeRoundCollision(box, prop.mMass, thing.mMaterial)
                       : MakeBoxCollision(box, look.mTurn, prop.mMass, thing.mMaterial);
}
