#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/models/ModelFile.h"
#include "tools/makedata/models/Solids.h"

namespace {

struct ModelRecipe : DataRecord<ModelRecipe> {
    static const Form<ModelRecipe> kForm;
    static constexpr std::uint16_t kWood = 33;

    BFString mFile;
    BFString mName;         // model name; empty: the file's name
    BFString mText;         // properties for the game, with "|" between lines
    float mTurn = 0;        // seconds for a full turn; 0: it stands still
    float mSway = 0;        // degrees; unless 0, it turns to and fro instead
    float mMass = 0;        // 0: it can't be moved
    bool mIsThrown = false; // has a second file for its flight, centred on the origin
    std::uint16_t mMaterial = kWood;
};
constinit const Form<ModelRecipe> ModelRecipe::kForm = {
    .fields{
        {"file", Into<&ModelRecipe::mFile>},
        {"name", Into<&ModelRecipe::mName>},
        {"text", Into<&ModelRecipe::mText>},
        {"turn", Into<&ModelRecipe::mTurn>},
        {"sway", Into<&ModelRecipe::mSway>},
        {"mass", Into<&ModelRecipe::mMass>},
        {"material", Into<&ModelRecipe::mMaterial>},
        {"thrown", Into<&ModelRecipe::mIsThrown>},
    },
    .ignored{"like"},
    .unknown = kUnknownAttributes,
};

std::string MakeModelCollision(const ModelSource& model, const ModelRecipe& recipe)
{
    return model.solids.empty()
               ? MakeNoCollision()
               : MakeBoxCollision(GetBounds(model.solids), 0, recipe.mMass, recipe.mMaterial);
}

ModelSource ReadShadedModel(const BFXMLTag& tag, const BFString& name, const BFXMLTag* models = nullptr)
{
    ModelSource model = ReadModel(tag, name, models);
    Shade(model);
    return model;
}

std::vector<Turn> MakeTurns(const ModelRecipe& recipe)
{
    if (recipe.mTurn <= 0) {
        return {};
    }
    if (recipe.mSway > 0) {
        const float side = recipe.mSway / 2;
        return {{0, -side}, {recipe.mTurn / 2, side}, {recipe.mTurn, -side}};
    }
    std::vector<Turn> turns;
    for (int quarter = 0; quarter <= 4; ++quarter) {
        turns.push_back({recipe.mTurn * float(quarter) / 4, 90 * float(quarter)});
    }
    return turns;
}

// A tree of one model, which may turn, or of several that the game shows and moves by group name.
std::string MakeTree(const BFXMLTag& tag, const ModelRecipe& recipe, const BFString& name)
{
    std::vector<ModelSource> models;
    std::vector<std::string> collisions, groups;
    const auto add = [&](const BFXMLTag& source, const BFString& model, const BFString& group) {
        models.push_back(ReadShadedModel(source, model));
        if (models.back().meshes.empty()) {
            models.pop_back();
            return;
        }
        collisions.push_back(MakeModelCollision(models.back(), recipe));
        ModelRecipe motion;
        motion.ParseXML(source);
        groups.push_back(MakeGroup(group, {}, {}, MakeTurns(motion), true, {MakeModelReference(model)}));
    };
    add(tag, name, "turning");
    for (const BFXMLTag& child : tag.Children()) {
        if (BFString group; child.GetName() == "Node" && child.GetAttribute("name", group)) {
            add(child, name + "_" + std::to_string(models.size()).c_str(), group);
        }
    }
    BFString text = recipe.mText + "|"; // ends the last line as well
    text.Replace('|', '\n');
    return MakePob(models, collisions, MakeGroup(name, text, {}, {}, false, groups));
}

// Thrown things are centred on the origin.
std::string MakeThrown(ModelSource model, const ModelRecipe& recipe)
{
    const BFVector3 middle = GetBounds(model.solids).GetCenter();
    for (Mesh& mesh : model.meshes) {
        for (Mesh::Vertex& vertex : mesh.vertices) {
            vertex.position = vertex.position - middle;
        }
    }
    for (BFBox& solid : model.solids) {
        solid = {solid.min - middle, solid.max - middle};
    }
    model.name = model.name + "_thrown";
    return MakePob({model}, {MakeModelCollision(model, recipe)},
                   MakeGroup(model.name, {}, {}, {}, false, {MakeModelReference(model.name)}));
}

} // namespace

bool MakeModels(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const models = ParseSource(folders.from / "sample-src/models.xml", "Models", document);
    if (!models) {
        return false;
    }
    for (const BFXMLTag& tag : models->Children()) {
        if (tag.GetName() == "Piece") { // only used by other models
            continue;
        }
        if (!std::ranges::all_of(Split(GetText(tag, "like"), ';'),
                                 [&](const BFString& other) { return FindModel(*models, other); })) {
            return false;
        }
        ModelRecipe recipe;
        recipe.ParseXML(tag);
        const BFString name = recipe.mName.IsEmpty() ? recipe.mFile.GetBaseName() : recipe.mName;
        const std::filesystem::path file = folders.to / recipe.mFile.GetText();
        const bool isPlain = recipe.mFile.GetExtension() == "qob";
        if (!WriteDataFile(file, isPlain ? MakeQob(ReadShadedModel(tag, name, models))
                                         : MakeTree(tag, recipe, name)) ||
            (recipe.mIsThrown && !WriteDataFile(std::filesystem::path(file).replace_extension("pob"),
                                                MakeThrown(ReadShadedModel(tag, name), recipe)))) {
            return false;
        }
    }
    return true;
}
