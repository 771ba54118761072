#include "code/data/DataRecord.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/Parts.h"

#include <cstdio>
#include <fstream>

namespace {

// One solid of a model. Each kind uses what it needs.
struct Solid : DataRecord<Solid> {
    static const Form<Solid> kForm;

    BFVector3 mFrom, mTo; // corners of a box, ends of a cylinder
    BFVector3 mAt;        // middle of a sphere; corner of a card
    BFVector3 mAcross, mUp;
    float mRadius = 0.1f;
    std::int32_t mSides = 8;
    BFVector3 mColour = {255, 255, 255};
};
constinit const Form<Solid> Solid::kForm = {
    .fields{
        {"from", Into<&Solid::mFrom>},
        {"to", Into<&Solid::mTo>},
        {"at", Into<&Solid::mAt>},
        {"across", Into<&Solid::mAcross>},
        {"up", Into<&Solid::mUp>},
        {"radius", Into<&Solid::mRadius>},
        {"sides", Into<&Solid::mSides>},
        {"colour", Into<&Solid::mColour>},
    },
};

void AddSolid(const BFXMLTag& tag, Mesh& mesh)
{
    Solid solid;
    solid.ParseXML(tag);
    const BFColor colour = {solid.mColour.x / 255, solid.mColour.y / 255, solid.mColour.z / 255, 1};
    if (tag.GetName() == "Box") {
        BFBox box;
        box.SetFromPoints(solid.mFrom, solid.mTo);
        AddBox(mesh, box, colour);
    } else if (tag.GetName() == "Cylinder") {
        AddCylinder(mesh, solid.mFrom, solid.mTo, solid.mRadius, solid.mSides, colour);
    } else if (tag.GetName() == "Sphere") {
        AddSphere(mesh, solid.mAt, solid.mRadius, solid.mSides, colour);
    } else if (tag.GetName() == "Card") { // seen from both sides
        AddPanel(mesh, {solid.mAt, solid.mAcross, solid.mUp, {0, 1}}, colour);
        AddPanel(mesh, {solid.mAt + solid.mAcross, -solid.mAcross, solid.mUp, {1, 1}, {-1, 1}}, colour);
    }
}

struct ModelRecipe : DataRecord<ModelRecipe> {
    static const Form<ModelRecipe> kForm;

    BFString mFile;
    float mTurn = 0; // seconds for one round; 0: it stands still
};
constinit const Form<ModelRecipe> ModelRecipe::kForm = {
    .fields{
        {"file", Into<&ModelRecipe::mFile>},
        {"turn", Into<&ModelRecipe::mTurn>},
    },
};

ModelSource ReadModel(const BFXMLTag& tag, const BFString& name)
{
    ModelSource model = {name, {}, {}};
    for (const BFXMLTag& child : tag.Children()) {
        BFString text;
        if (child.GetName() == "Part" && child.GetAttribute("texture", text)) {
            Mesh& mesh = model.meshes.emplace_back();
            mesh.texture = text;
            for (const BFXMLTag& solid : child.Children()) {
                AddSolid(solid, mesh);
            }
        } else if (child.GetName() == "Point" && child.GetAttribute("name", text)) {
            Solid place;
            place.ParseXML(child);
            model.points.push_back({text, place.mAt});
        }
    }
    return model;
}

std::string MakeModel(const BFXMLTag& tag, const ModelRecipe& recipe)
{
    const ModelSource model = ReadModel(tag, recipe.mFile.GetBaseName());
    if (recipe.mFile.GetExtension() == "qob") {
        return MakeQob(model);
    }
    std::vector<Turn> turns;
    for (int quarter = 0; recipe.mTurn > 0 && quarter <= 4; ++quarter) {
        turns.push_back({recipe.mTurn * float(quarter) / 4, 90 * float(quarter)});
    }
    const std::string turning = MakeGroup("turning", {}, {}, turns, true, {MakeModelReference(model.name)});
    return MakePob({model}, MakeGroup(model.name, {}, {}, {}, false, {turning}));
}

} // namespace

bool MakeModels(const DataFolders& folders)
{
    const std::filesystem::path source = folders.from / "sample-src/models.xml";
    std::ifstream file(source);
    BFXMLDocument document;
    const BFXMLTag* models = document.Parse(file) ? document.GetRootTag("Models") : nullptr;
    if (!models) {
        std::fprintf(stderr, "%s: %s\n", source.c_str(), document.GetErrorText().GetText());
        return false;
    }
    for (const BFXMLTag& tag : models->Children()) {
        ModelRecipe recipe;
        recipe.ParseXML(tag);
        if (!WriteDataFile(folders.to / recipe.mFile.GetText(), MakeModel(tag, recipe))) {
            return false;
        }
    }
    return true;
}
