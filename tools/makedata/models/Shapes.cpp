#include "tools/makedata/models/Shapes.h"

#include <algorithm>
#include <cmath>

std::uint16_t Mesh::Add(const Vertex& vertex)
{
    vertices.push_back(vertex);
    return std::uint16_t(vertices.size() - 1);
}

void Mesh::AddFaces(const Mesh& part)
{
    const std::size_t first = vertices.size() - part.vertices.size();
    for (const auto& [a, b, c] : part.faces) {
        faces.push_back({std::uint16_t(first + a), std::uint16_t(first + b), std::uint16_t(first + c)});
    }
}

void Mesh::AddQuad(const std::array<std::uint16_t, 4>& corners)
{
    faces.push_back({corners[0], corners[2], corners[1]});
    faces.push_back({corners[0], corners[3], corners[2]});
}

namespace {

// Where panels meet, their corners must be identical, or the background shows between them.
BFVector3 Round(const BFVector3& place)
{
    constexpr float kSteps = 8192; // per unit
    return {std::round(place.x * kSteps) / kSteps, std::round(place.y * kSteps) / kSteps,
            std::round(place.z * kSteps) / kSteps};
}

} // namespace

void AddPanel(Mesh& mesh, const Panel& panel, const BFColor& colour)
{
    AddPanel(mesh, panel, {0, 1}, {0, 1}, [](const BFVector3&) { return false; }, colour);
}

void AddPanel(Mesh& mesh, const Panel& panel, const std::vector<float>& cutsAcross,
              const std::vector<float>& cutsUp, const std::function<bool(const BFVector3& middle)>& isHole,
              const BFColor& colour)
{
    const std::size_t first = mesh.vertices.size();
    const BFVector3 normal = panel.GetNormal();
    for (const float v : cutsUp) {
        for (const float u : cutsAcross) {
            const BFVector3 place = Round(panel.corner + u * panel.across + v * panel.up);
            const BFVector2 texture = {panel.textureStart.x + u * panel.textureSize.x, // v starts at the top
                                       panel.textureStart.y - v * panel.textureSize.y};
            const BFVector2 light = {panel.lightStart.x + u * panel.lightSize.x,
                                     panel.lightStart.y + v * panel.lightSize.y};
            mesh.Add({place, normal, texture, colour, light});
        }
    }
    const auto corner = [&](std::size_t row, std::size_t column) {
        return std::uint16_t(first + row * cutsAcross.size() + column);
    };
    for (std::size_t row = 0; row + 1 < cutsUp.size(); ++row) {
        for (std::size_t column = 0; column + 1 < cutsAcross.size(); ++column) {
            const std::array quad = {corner(row + 1, column), corner(row + 1, column + 1),
                                     corner(row, column + 1), corner(row, column)};
            if (!isHole((mesh.vertices[quad[0]].position + mesh.vertices[quad[2]].position) / 2)) {
                mesh.AddQuad(quad);
            }
        }
    }
}

void TidyCuts(std::vector<float>& cuts)
{
    std::ranges::sort(cuts);
    const auto isSame = [](float a, float b) { return b - a < 0.001f; };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
}

BFBox GetBounds(const std::vector<BFBox>& boxes)
{
    BFBox bounds;
    bounds.SetFromPoints(std::span<const BFVector3>());
    for (const BFBox& box : boxes) {
        bounds.AddPoint(box.min);
        bounds.AddPoint(box.max);
    }
    return bounds;
}

BFBox Widen(const BFBox& box, float by)
{
    const BFVector3 margin = {by, by, by};
    return {box.min - margin, box.max + margin};
}

std::array<Panel, 6> GetSides(const BFBox& box)
{
    const BFVector3 size = box.max - box.min;
    const BFVector3 x = {size.x, 0, 0}, y = {0, size.y, 0}, z = {0, 0, size.z};
    return {{{box.min + y, x, -y},
             {box.min, x, z},
             {box.min + x, y, z},
             {box.min + x + y, -x, z},
             {box.min + y, -y, z},
             {box.min + z, x, y}}};
}

void AddBox(Mesh& mesh, const BFBox& box, const BFColor& colour)
{
    for (const Panel& side : GetSides(box)) {
        AddPanel(mesh, side, colour);
    }
}

namespace {

// Makes an outline counter-clockwise, but keeps its first corner.
void TurnOutline(std::vector<BFVector2>& outline)
{
    float area = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const BFVector2 &from = outline[i], &to = outline[(i + 1) % outline.size()];
        area += from.x * to.y - to.x * from.y;
    }
    if (area < 0) {
        std::reverse(outline.begin() + 1, outline.end());
    }
}

// The outward normals of the edges from each corner to the next.
std::vector<BFVector3> GetEdgeNormals(const std::vector<BFVector2>& outline)
{
    std::vector<BFVector3> normals;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const BFVector2 &from = outline[i], &to = outline[(i + 1) % outline.size()];
        normals.push_back(BFVector3(to.y - from.y, 0, from.x - to.x).GetNormalized());
    }
    return normals;
}

BFColor Scale(const BFColor& colour, float by)
{
    return {by * colour.red, by * colour.green, by * colour.blue, colour.alpha};
}

} // namespace

void AddPlate(Mesh& mesh, std::vector<BFVector2> outline, float fromY, float toY, float bevel,
              const BFColor& colour)
{
    constexpr float kWorn = 1.5f, kSharpest = 0.3f; // limits how far bevels reach in at sharp corners
    TurnOutline(outline);
    const std::vector<BFVector3> normals = GetEdgeNormals(outline);
    const std::size_t count = outline.size();
    std::vector<BFVector3> rim, face;
    for (std::size_t i = 0; i < count; ++i) {
        const BFVector3 &before = normals[(i + count - 1) % count], &after = normals[i];
        rim.push_back({outline[i].x, 0, outline[i].y});
        face.push_back(rim[i] - bevel / std::max(1 + before.Dot(after), kSharpest) * (before + after));
    }
    const auto addStrip = [&](const std::vector<BFVector3>& left, float leftY,
                              const std::vector<BFVector3>& right, float rightY, float facesLeft,
                              const BFColor& ofStrip) {
        const BFVector3 toLeft = {0, leftY, 0}, toRight = {0, rightY, 0};
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t next = (i + 1) % count;
            const BFVector3 normal = (normals[i] + BFVector3(0, facesLeft, 0)).GetNormalized();
            mesh.AddQuad({mesh.Add({left[i] + toLeft, normal, {}, ofStrip}),
                          mesh.Add({right[i] + toRight, normal, {}, ofStrip}),
                          mesh.Add({right[next] + toRight, normal, {}, ofStrip}),
                          mesh.Add({left[next] + toLeft, normal, {}, ofStrip})});
        }
    };
    addStrip(rim, toY - bevel, rim, fromY + bevel, 0, colour);
    if (bevel > 0) {
        addStrip(face, toY, rim, toY - bevel, 1, Scale(colour, kWorn));
        addStrip(rim, fromY + bevel, face, fromY, -1, Scale(colour, kWorn));
    }
    const auto [lowest, highest] = std::ranges::minmax(outline, {}, &BFVector2::y);
    for (const bool isLeft : {true, false}) {
        const auto first = std::uint16_t(mesh.vertices.size());
        const BFVector3 side = {0, isLeft ? toY : fromY, 0}, normal = {0, isLeft ? 1.0f : -1.0f, 0};
        for (const BFVector3& corner : face) {
            const float light = 0.8f + 0.4f * (corner.z - lowest.y) / (highest.y - lowest.y); // lit on top
            mesh.Add({corner + side, normal, {}, Scale(colour, light)});
        }
        for (std::size_t i = 1; i + 1 < count; ++i) {
            const auto a = std::uint16_t(first + i), b = std::uint16_t(a + 1);
            mesh.faces.push_back(isLeft ? Mesh::Face{first, b, a} : Mesh::Face{first, a, b});
        }
    }
}

void AddCylinder(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float endRadius,
                 int sides, const BFColor& colour)
{
    const BFVector3 axis = to - from;
    const auto [right, ahead] = BasisFromVector(axis.GetNormalized());
    const auto out = [&](int side) {
        const auto [sin, cos] = SinCos(2 * kBFPi * float(side) / float(sides));
        return cos * right + sin * ahead;
    };
    for (int side = 0; side < sides; ++side) {
        std::array<std::uint16_t, 4> quad{};
        for (std::size_t i = 0; i < quad.size(); ++i) {
            const int turn = side + (i == 1 || i == 2);
            const bool isFar = i < 2;
            quad[i] = mesh.Add({(isFar ? to : from) + (isFar ? endRadius : radius) * out(turn),
                                out(turn),
                                {float(turn) / float(sides), isFar ? 0.0f : 1.0f},
                                colour});
        }
        mesh.AddQuad(quad);
        for (const bool isFar : {true, false}) { // the ends, as fans round their centres
            const BFVector3 middle = isFar ? to : from;
            const float reach = isFar ? endRadius : radius;
            const BFVector3 normal = (isFar ? axis : -axis).GetNormalized();
            const std::uint16_t centre = mesh.Add({middle, normal, {0.5f, 0.5f}, colour});
            const std::uint16_t a = mesh.Add({middle + reach * out(side), normal, {0, 0}, colour});
            const std::uint16_t b = mesh.Add({middle + reach * out(side + 1), normal, {1, 0}, colour});
            mesh.faces.push_back(isFar ? Mesh::Face{centre, a, b} : Mesh::Face{centre, b, a});
        }
    }
}

void AddTube(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float bore, int sides,
             const BFColor& colour)
{
    const BFVector3 axis = (to - from).GetNormalized();
    const auto [right, ahead] = BasisFromVector(axis);
    const struct {
        BFVector3 middle;
        float radius;
        BFVector3 along; // component of the next strip's normal along the axis
        float out;       // its component away from the axis
    } rings[] = {{from, radius, {}, 1}, {to, radius, axis, 0}, {to, bore, {}, -1}, {from, bore, -axis, 0}};
    for (std::size_t ring = 0; ring < std::size(rings); ++ring) {
        const auto &near = rings[ring], &far = rings[(ring + 1) % std::size(rings)];
        for (int side = 0; side < sides; ++side) {
            std::array<std::uint16_t, 4> quad{};
            for (std::size_t i = 0; i < quad.size(); ++i) {
                const int turn = side + (i == 1 || i == 2);
                const auto [sin, cos] = SinCos(2 * kBFPi * float(turn) / float(sides));
                const BFVector3 out = cos * right + sin * ahead;
                const auto& at = i < 2 ? far : near;
                quad[i] = mesh.Add({at.middle + at.radius * out,
                                    near.along + near.out * out,
                                    {float(turn) / float(sides), i < 2 ? 0.0f : 1.0f},
                                    colour});
            }
            mesh.AddQuad(quad);
        }
    }
}

namespace {

// A sphere from its top down to an angle. The texture repeats this often round it.
void AddRings(Mesh& mesh, const BFVector3& centre, float radius, int sides, int rings, float lowest,
              float repeats, bool isInside, const BFColor& colour)
{
    const std::size_t first = mesh.vertices.size();
    for (int ring = 0; ring <= rings; ++ring) {
        const auto [out, up] = SinCos(lowest * float(ring) / float(rings));
        for (int side = 0; side <= sides; ++side) {
            const float round = float(side) / float(sides);
            const auto [sin, cos] = SinCos(2 * kBFPi * round);
            const BFVector3 normal = {out * cos, out * sin, up};
            mesh.Add({centre + radius * normal,
                      isInside ? -normal : normal,
                      {repeats * round, float(ring) / float(rings)},
                      colour});
        }
    }
    for (int ring = 0; ring < rings; ++ring) {
        for (int side = 0; side < sides; ++side) {
            const auto upper = std::uint16_t(first + std::size_t(ring * (sides + 1) + side));
            const auto lower = std::uint16_t(upper + sides + 1);
            const std::uint16_t left = isInside, right = !isInside;
            mesh.AddQuad({std::uint16_t(upper + left), std::uint16_t(upper + right),
                          std::uint16_t(lower + right), std::uint16_t(lower + left)});
        }
    }
}

} // namespace

void AddSphere(Mesh& mesh, const BFVector3& centre, float radius, int sides, const BFColor& colour)
{
    AddRings(mesh, centre, radius, sides, sides / 2, kBFPi, 1, false, colour);
}

void AddDome(Mesh& mesh, float radius, int sides, const BFColor& colour)
{
    constexpr float kLowest = 100 * kBFPi / 180, kRepeats = 2;
    AddRings(mesh, {}, radius, sides, sides / 3, kLowest, kRepeats, true, colour);
}
