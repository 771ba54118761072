#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/Solids.h"

namespace {

struct ModelRecipe : DataRecord<ModelRecipe> {
    static const Form<ModelRecipe> kForm;

    BFString mFile;
    BFString mName;  // of the model; without one, that of the file
    float mTurn = 0; // seconds for one round; 0: it stands still
    float mMass = 0; // of what flies about and falls
};
constinit const Form<ModelRecipe> ModelRecipe::kForm = {
    .fields{
        {"file", Into<&ModelRecipe::mFile>},
        {"name", Into<&ModelRecipe::mName>},
        {"turn", Into<&ModelRecipe::mTurn>},
        {"mass", Into<&ModelRecipe::mMass>},
    },
};

// A little light from above one shoulder, so that their forms show wherever they are.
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

std::string MakeModel(const BFXMLTag& tag, const ModelRecipe& recipe)
{
    ModelSource model = ReadModel(tag, recipe.mName.IsEmpty() ? recipe.mFile.GetBaseName() : recipe.mName);
    Shade(model);
    if (recipe.mFile.GetExtension() == "qob") {
        return MakeQob(model);
    }
    std::vector<Turn> turns;
    for (int quarter = 0; recipe.mTurn > 0 && quarter <= 4; ++quarter) {
        turns.push_back({recipe.mTurn * float(quarter) / 4, 90 * float(quarter)});
    }
    const std::string turning = MakeGroup("turning", {}, {}, turns, true, {MakeModelReference(model.name)});
    constexpr std::uint16_t kWood = 33;
    const std::string collision = model.solids.empty()
                                      ? MakeNoCollision()
                                      : MakeBoxCollision(GetBounds(model.solids), 0, recipe.mMass, kWood);
    return MakePob(model, collision, MakeGroup(model.name, {}, {}, {}, false, {turning}));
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
        ModelRecipe recipe;
        recipe.ParseXML(tag);
        if (!WriteDataFile(folders.to / recipe.mFile.GetText(), MakeModel(tag, recipe))) {
            return false;
        }
    }
    return true;
}
