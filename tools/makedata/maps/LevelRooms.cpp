#include "tools/makedata/maps/LevelPanels.h"
#include "tools/makedata/maps/LightMap.h"

#include <cmath>

namespace {

Mesh& GetMesh(ModelSource& model, const BFString& texture, const BFString& lightMap = {})
{
    const auto known = std::ranges::find_if(
        model.meshes, [&](const Mesh& mesh) { return mesh.texture == texture && mesh.lightMap == lightMap; });
    if (known != model.meshes.end()) {
        return *known;
    }
    Mesh& mesh = model.meshes.emplace_back();
    mesh.texture = texture;
    mesh.lightMap = lightMap;
    return mesh;
}

void AddLadder(Mesh& mesh, const LevelLadder& ladder)
{
    constexpr float kBar = 0.04f, kStep = 0.3f, kHandrail = 0.9f; // the handrail's height above the top
    constexpr BFColor kColour = {0.9f, 0.9f, 0.9f, 1};
    const BFVector3 away = ladder.mNormal * 0.12f; // distance from the wall
    const auto add = [&](BFVector3 from, BFVector3 to) {
        BFBox box;
        box.SetFromPoints(from + away, to + away);
        AddBox(mesh, Widen(box, kBar / 2), kColour);
    };
    const BFVector3 from = ladder.mFrom, to = ladder.mTo;
    add(from, {from.x, from.y, to.z + kHandrail});
    add({to.x, to.y, from.z}, {to.x, to.y, to.z + kHandrail});
    for (float height = from.z + kStep; height < to.z; height += kStep) {
        add({from.x, from.y, height}, {to.x, to.y, height});
    }
}

// Where the light on each corner is measured. Points inside solids move towards the middle of the face.
std::vector<BFVector3> GetOpenPoints(const Mesh& mesh, const std::vector<BFBox>& solids)
{
    constexpr float kBefore = 0.03f;
    std::vector<BFVector3> sums(mesh.vertices.size());
    std::vector<float> counts(mesh.vertices.size());
    for (const Mesh::Face& face : mesh.faces) {
        for (const std::uint16_t corner : face) {
            for (const std::uint16_t other : face) {
                sums[corner] += mesh.vertices[other].position;
            }
            counts[corner] += 3;
        }
    }
    for (std::size_t i = 0; i < sums.size(); ++i) {
        const BFVector3 start = mesh.vertices[i].position + kBefore * mesh.vertices[i].normal;
        const BFVector3 toMiddle = sums[i] / std::max(counts[i], 1.0f) - mesh.vertices[i].position;
        for (const float part : {0.03f, 0.1f, 0.2f, 0.4f}) {
            sums[i] = start + part * toMiddle;
            if (std::ranges::none_of(solids, [&](const BFBox& box) { return box.Contains(sums[i]); })) {
                break;
            }
        }
    }
    return sums;
}

void AddPlace(ModelSource& model, const LevelPlace& place, const LevelThing& thing, const LevelRoom& room,
              const LevelLight& light)
{
    for (const Mesh& part : thing.mModel.meshes) {
        Mesh& mesh = GetMesh(model, part.texture);
        const std::vector<BFVector3> points = GetOpenPoints(part, thing.mModel.solids);
        for (std::size_t i = 0; i < points.size(); ++i) {
            Mesh::Vertex vertex = part.vertices[i];
            vertex.position = place.Place(vertex.position);
            vertex.normal = place.Turn(vertex.normal);
            const BFColor shine =
                part.glows ? BFColor() : light.GetAt(room, place.Place(points[i]), vertex.normal);
            vertex.colour = {vertex.colour.red * shine.red, vertex.colour.green * shine.green,
                             vertex.colour.blue * shine.blue, 1};
            mesh.Add(vertex);
        }
        mesh.AddFaces(part);
    }
}

// A light shaft, as dust in the air shows it: thin parallel sheets from the window to the floor or a wall.
void AddLightShaft(Mesh& mesh, const Panel& pane, const LevelRoom& room, const BFVector3& sun)
{
    // People walk through the sheets: the edges of fewer, brighter ones would show. With more, fainter ones,
    // rounding errors would add up and tint the ground.
    constexpr int kSheets = 5;
    if (pane.GetNormal().Dot(sun) > -0.1f) { // the sun is on the other side
        return;
    }
    const BFBox box = room.GetBox();
    const BFVector3 start = pane.corner + pane.across / 2 + pane.up;
    const auto getLength = [](float from, float way, float low, float high) {
        return way > 0 ? (high - from) / way : way < 0 ? (low - from) / way : 1000;
    };
    const BFVector3 way = -std::min({getLength(start.x, -sun.x, box.min.x, box.max.x),
                                     getLength(start.y, -sun.y, box.min.y, box.max.y),
                                     getLength(start.z, -sun.z, box.min.z, box.max.z)}) *
                          sun;
    for (int i = 0; i < kSheets; ++i) {
        const BFVector3 corner = pane.corner + pane.across * ((float(i) + 0.5f) / kSheets);
        AddPanel(mesh, {corner, way, pane.up, {0, 1}}, BFColor());
        AddPanel(mesh, {corner + way, -way, pane.up, {1, 1}, {-1, 1}}, BFColor());
    }
}

} // namespace

ModelSource MakeRoomModel(const Level& level, const LevelRoom& room, const LevelLight& light,
                          LightMap& lightMap)
{
    ModelSource model = {room.mName, {}, {}};
    for (RoomPanel& each : GetPanels(level, room)) {
        lightMap.Paint(room, each.panel);
        each.AddTo(GetMesh(model, each.surface->mTexture, lightMap.GetTexture()));
    }
    for (const LevelPane& pane : level.GetPanes(room)) {
        const LevelSurface& surface = level.GetSurface(pane.mSurface);
        Panel panel = pane.GetPanel(room);
        if (surface.mReflects > 0) {
            const BFVector3 middle = panel.corner + (panel.across + panel.up) / 2;
            Mesh& mesh = GetMesh(model, surface.mTexture);
            mesh.reflects = std::uint8_t(surface.mReflects);
            AddPanel(mesh, panel, light.GetAt(room, middle, panel.GetNormal()));
        } else if (surface.mGlows) {
            AddPanel(GetMesh(model, surface.mTexture), panel, BFColor());
            Mesh& shafts = GetMesh(model, "lightshaft.bfb");
            shafts.isDrawnFirst = true; // they are too long to be sorted, and would shine through smoke
            AddLightShaft(shafts, panel, room, light.GetSun());
        } else {
            lightMap.Paint(room, panel);
            AddPanel(GetMesh(model, surface.mTexture, lightMap.GetTexture()), panel, BFColor());
        }
    }
    for (const LevelPlace& place : level.GetPlaces(room)) {
        AddPlace(model, place, level.GetThing(place), room, light);
    }
    for (const LevelLadder& ladder : level.GetLadders(room)) {
        AddLadder(GetMesh(model, level.GetSurface(ladder.mSurface).mTexture), ladder);
    }
    std::erase_if(model.meshes, [](const Mesh& mesh) { return mesh.faces.empty(); });
    for (Mesh& mesh : model.meshes) {
        if (light.HasLightning(room) && !mesh.lightMap.IsEmpty()) {
            mesh.otherLightMap = lightMap.GetLightningTexture();
        }
    }
    for (const LevelEffect& effect : level.GetEffects(room)) {
        model.points.push_back({effect.mName, effect.mAt});
    }
    return model;
}

ModelSource MakePropModel(const Level& level, const LevelPlace& look, const LevelLight& light)
{
    ModelSource model = {look.mThing, {}, level.GetThing(look).mModel.points};
    const auto room = std::ranges::find(level.mRooms, look.mRoom, &LevelRoom::mName);
    AddPlace(model, look, level.GetThing(look), *room, light);
    for (Mesh& mesh : model.meshes) {
        for (Mesh::Vertex& vertex : mesh.vertices) {
            vertex.position -= look.mAt;
        }
    }
    return model;
}

BFBox GetDoorLeaf(const LevelOpening& opening)
{
    constexpr float kHalfThickness = 0.04f;
    const BFVector3 along = opening.GetAlong();
    const BFVector3 across = BFVector3(along.y, along.x, 0) * kHalfThickness;
    return {-across, across + along * opening.mWidth + BFVector3(0, 0, opening.mHeight)};
}

// Each side is lit like the room that it faces while the door is closed.
ModelSource MakeDoorModel(const Level& level, const LevelOpening& opening, const LevelLight& light)
{
    ModelSource model = {"door_" + opening.mName, {}, {}};
    Mesh& mesh = GetMesh(model, level.GetSurface(opening.mDoor).mTexture);
    const BFVector3 front = {opening.GetAlong().y, opening.GetAlong().x, 0};
    for (Panel side : GetSides(GetDoorLeaf(opening))) {
        side.textureStart = {0, 1};
        if (side.across.Dot(opening.GetAlong()) < 0) { // the handle is on the same edge from both sides
            side.textureStart.x = 1;
            side.textureSize.x = -1;
        }
        const BFVector3 normal = side.GetNormal();
        const bool isEdge = normal.Dot(front) == 0; // the wall hides it until the door is open
        const BFVector3 middle = opening.GetStart() + side.corner + (side.across + side.up) / 2 +
                                 normal * 0.1f + front * (isEdge ? 0.4f : 0.0f);
        const auto room = std::ranges::find_if(
            level.mRooms, [&](const LevelRoom& each) { return each.GetBox().Contains(middle); });
        AddPanel(mesh, side, room == level.mRooms.end() ? BFColor() : light.GetAt(*room, middle, normal));
    }
    return model;
}
