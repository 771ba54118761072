#include "tools/makedata/models/Solids.h"

#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

// A solid of a model. Each kind uses only some of the fields.
struct Solid : DataRecord<Solid> {
    static const Form<Solid> kForm;

    BFVector3 mFrom, mTo; // corners of a box, ends of a cylinder
    BFVector3 mAt;        // middle of a sphere or disc; corner of a card
    BFVector3 mAcross, mUp;
    float mRadius = 0.1f, mEndRadius = -1; // below 0: the same at both ends
    float mBore = 0;                       // radius of the hole through a cylinder
    std::int32_t mSides = 8;
    BFString mPoints; // the outline of a plate: "x,z x,z"
    float mWide = 0;  // thickness of a plate, centred on its place
    float mBevel = 0; // bevel width of plates and boxes; only in close views
    BFVector3 mColour = {255, 255, 255};
    std::int32_t mCount = 1; // copies in a row
    BFVector3 mStep;         // offset between copies
};
constinit const Form<Solid> Solid::kForm = {
    .fields{
        {"from", Into<&Solid::mFrom>},
        {"to", Into<&Solid::mTo>},
        {"at", Into<&Solid::mAt>},
        {"across", Into<&Solid::mAcross>},
        {"up", Into<&Solid::mUp>},
        {"radius", Into<&Solid::mRadius>},
        {"endRadius", Into<&Solid::mEndRadius>},
        {"bore", Into<&Solid::mBore>},
        {"sides", Into<&Solid::mSides>},
        {"points", Into<&Solid::mPoints>},
        {"wide", Into<&Solid::mWide>},
        {"bevel", Into<&Solid::mBevel>},
        {"colour", Into<&Solid::mColour>},
        {"count", Into<&Solid::mCount>},
        {"step", Into<&Solid::mStep>},
    },
    .ignored{"name"}, // only for points
    .unknown = kUnknownAttributes,
};

// Fits inside the cylinder, so that it doesn't shade the cylinder itself. Small tapered cylinders keep the
// width of their first end: otherwise, light would leak through lampshades.
BFBox GetCylinderBox(const Solid& solid)
{
    constexpr float kSmall = 1;
    const bool fitsBothEnds = solid.mEndRadius >= 0 && solid.mRadius > kSmall;
    const float radius = fitsBothEnds ? std::min(solid.mRadius, solid.mEndRadius) : solid.mRadius;
    const BFVector3 axis = (solid.mTo - solid.mFrom).GetNormalized();
    const auto reach = [&](float part) { return 0.7f * radius * std::sqrt(std::max(0.0f, 1 - part * part)); };
    const BFVector3 side = {reach(axis.x), reach(axis.y), reach(axis.z)};
    BFBox box;
    box.SetFromPoints(solid.mFrom, solid.mTo);
    return {box.min - side, box.max + side};
}

// A horizontal disc, visible from both sides. Its texture may rotate: on a card, the corners would show the
// texture's repetitions.
void AddDisc(Mesh& mesh, const Solid& solid, const BFColor& colour)
{
    for (const float facing : {1.0f, -1.0f}) {
        const auto add = [&](float x, float y) { // x and y: -1 to 1
            return mesh.Add({solid.mAt + solid.mRadius * BFVector3{x, y, 0},
                             {0, 0, facing},
                             {(1 + x) / 2, (1 - y) / 2},
                             colour});
        };
        const std::uint16_t middle = add(0, 0);
        std::uint16_t last = add(1, 0);
        for (int i = 1; i <= solid.mSides; ++i) {
            const auto [sin, cos] = SinCos(facing * 2 * kBFPi * float(i) / float(solid.mSides));
            const std::uint16_t next = add(cos, sin);
            mesh.faces.push_back({middle, last, next});
            last = next;
        }
    }
}

// Repeats the texture after "size" units.
void PlacePicture(Mesh& mesh, std::size_t first, const Solid& solid, bool isRound, float size)
{
    const float round = 2 * kBFPi * solid.mRadius / size,
                length = BFVector3::Distance(solid.mFrom, solid.mTo) / size;
    for (Mesh::Vertex& vertex : std::span(mesh.vertices).subspan(first)) {
        const BFVector3 &place = vertex.position, &normal = vertex.normal;
        if (isRound) {
            vertex.texture = {std::round(round) * vertex.texture.x, length * vertex.texture.y};
        } else if (std::abs(normal.z) > 0.5f) {
            vertex.texture = {place.x / size, -place.y / size};
        } else {
            vertex.texture = {(std::abs(normal.x) > 0.5f ? place.y : place.x) / size, -place.z / size};
        }
    }
}

std::vector<BFVector2> GetOutline(const Solid& solid)
{
    std::vector<BFVector2> outline;
    for (const BFString& point : Split(solid.mPoints, ' ')) {
        const std::vector<BFString> numbers = Split(point, ',');
        outline.push_back(
            {solid.mAt.x + ParseFloat(numbers.front()), solid.mAt.z + ParseFloat(numbers.back())});
    }
    return outline;
}

void AddSolid(const BFString& kind, const Solid& solid, Mesh& mesh, float pictureSize,
              std::vector<BFBox>& solids)
{
    const BFColor colour = {solid.mColour.x / 255, solid.mColour.y / 255, solid.mColour.z / 255, 1};
    const std::size_t first = mesh.vertices.size();
    if (kind == "Box") {
        solids.emplace_back().SetFromPoints(solid.mFrom, solid.mTo);
        const auto& [min, max] = solids.back();
        if (solid.mBevel > 0) {
            AddPlate(mesh, {{min.x, min.z}, {max.x, min.z}, {max.x, max.z}, {min.x, max.z}}, min.y, max.y,
                     solid.mBevel, colour);
        } else {
            AddBox(mesh, solids.back(), colour);
        }
    } else if (kind == "Plate") {
        const float left = solid.mAt.y + solid.mWide / 2, right = left - solid.mWide;
        AddPlate(mesh, GetOutline(solid), right, left, solid.mBevel, colour);
        std::vector<BFVector3> corners;
        for (const BFVector2& corner : GetOutline(solid)) {
            corners.insert(corners.end(), {{corner.x, left, corner.y}, {corner.x, right, corner.y}});
        }
        solids.emplace_back().SetFromPoints(corners);
    } else if (kind == "Cylinder") {
        solids.push_back(GetCylinderBox(solid));
        if (solid.mBore > 0) {
            AddTube(mesh, solid.mFrom, solid.mTo, solid.mRadius, solid.mBore, solid.mSides, colour);
        } else {
            AddCylinder(mesh, solid.mFrom, solid.mTo, solid.mRadius,
                        solid.mEndRadius < 0 ? solid.mRadius : solid.mEndRadius, solid.mSides, colour);
        }
    } else if (kind == "Sphere") {
        AddSphere(mesh, solid.mAt, solid.mRadius, solid.mSides, colour);
    } else if (kind == "Dome") { // seen from inside
        AddDome(mesh, solid.mRadius, solid.mSides, colour);
    } else if (kind == "Card") { // seen from both sides
        AddPanel(mesh, {solid.mAt, solid.mAcross, solid.mUp, {0, 1}}, colour);
        AddPanel(mesh, {solid.mAt + solid.mAcross, -solid.mAcross, solid.mUp, {1, 1}, {-1, 1}}, colour);
    } else if (kind == "Disc") {
        AddDisc(mesh, solid, colour);
    }
    if (pictureSize > 0) {
        PlacePicture(mesh, first, solid, kind == "Cylinder", pictureSize);
    }
}

struct Part : DataRecord<Part> {
    static const Form<Part> kForm;

    BFString mTexture;
    float mSize = 0; // units per repeat of the texture; 0: once on each face
    bool mGlows = false;
    bool mIsNear = false; // only in close views
};
constinit const Form<Part> Part::kForm = {
    .fields{
        {"texture", Into<&Part::mTexture>},
        {"size", Into<&Part::mSize>},
        {"glows", Into<&Part::mGlows>},
        {"near", Into<&Part::mIsNear>},
    },
    .unknown = kUnknownAttributes,
};

// Parts with the same texture share a mesh.
Mesh& FindMesh(ModelSource& model, const Part& part)
{
    const auto known = std::ranges::find_if(model.meshes, [&part](const Mesh& mesh) {
        return mesh.texture == part.mTexture && mesh.glows == part.mGlows;
    });
    if (known != model.meshes.end()) {
        return *known;
    }
    Mesh& mesh = model.meshes.emplace_back();
    mesh.texture = part.mTexture;
    mesh.glows = part.mGlows;
    return mesh;
}

void AddSolids(const BFXMLTag& tag, const Part& part, bool isNear, ModelSource& model)
{
    Solid solid;
    solid.ParseXML(tag);
    solid.mBevel = isNear ? solid.mBevel : 0;
    for (int i = 0; i < solid.mCount; ++i) {
        AddSolid(tag.GetName(), solid, FindMesh(model, part), part.mSize, model.solids);
        for (const auto place : {&Solid::mFrom, &Solid::mTo, &Solid::mAt}) {
            solid.*place += solid.mStep;
        }
    }
}

void AddParts(const BFXMLTag& tag, const BFXMLTag* models, bool isNear, ModelSource& model)
{
    for (const BFString& other : Split(GetText(tag, "like"), ';')) {
        if (const BFXMLTag* const source = models ? FindModel(*models, other) : nullptr) {
            AddParts(*source, models, isNear, model);
        }
    }
    for (const BFXMLTag& child : tag.Children()) {
        BFString text;
        if (child.GetName() == "Part") {
            Part part;
            part.ParseXML(child);
            if (part.mIsNear && !isNear) {
                continue;
            }
            for (const BFXMLTag& solid : child.Children()) {
                AddSolids(solid, part, isNear, model);
            }
        } else if (child.GetName() == "Point" && child.GetAttribute("name", text)) {
            Solid place;
            place.ParseXML(child);
            model.points.push_back({text, place.mAt});
        }
    }
}

} // namespace

const BFXMLTag* FindModel(const BFXMLTag& models, const BFString& file)
{
    const auto& all = models.Children();
    const auto model = std::ranges::find(all, file, [](const BFXMLTag& tag) { return GetText(tag, "file"); });
    if (model == all.end()) {
        std::fprintf(stderr, "models.xml has no %s\n", file.GetText());
        return nullptr;
    }
    return &*model;
}

ModelSource ReadModel(const BFXMLTag& tag, const BFString& name, const BFXMLTag* models, bool isNear)
{
    ModelSource model = {name, {}, {}};
    AddParts(tag, models, isNear, model);
    return model;
}

void Shade(ModelSource& model)
{
    const BFVector3 light = BFVector3(0.3f, 0.5f, 0.8f).GetNormalized();
    for (Mesh& mesh : model.meshes) {
        for (Mesh::Vertex& vertex : mesh.vertices) {
            const float strength = mesh.glows ? 1 : 0.8f + 0.3f * vertex.normal.Dot(light);
            vertex.colour = {strength * vertex.colour.red, strength * vertex.colour.green,
                             strength * vertex.colour.blue, vertex.colour.alpha};
        }
    }
}
