#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/CharacterFile.h"
#include "tools/makedata/Interface.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/SkinPainter.h"

#include <map>

namespace {

using TubeGroups = std::map<std::string, std::vector<Tube>>; // by name

std::vector<Tube> CollectTubes(const BFXMLTag& tag, const TubeGroups& groups)
{
    std::vector<Tube> tubes;
    for (const BFString& name : Split(GetText(tag, "groups"), ';')) {
        if (const auto group = groups.find(name.GetText()); group != groups.end()) {
            tubes.insert(tubes.end(), group->second.begin(), group->second.end());
        }
    }
    return tubes;
}

// A texture; also the models that wear it, if it names one. Others may take it in place of their own.
bool MakeSkinFile(const BFXMLTag& tag, const TubeGroups& groups, const DataFolders& folders)
{
    SkinSource source;
    source.ParseXML(tag);
    const std::vector<Tube> tubes = CollectTubes(tag, groups);
    const SkinMesh whole = BuildTubes(tubes, 0);
    if (!WriteDataFile(folders.to / source.mFile.GetText(),
                       MakeTexture(PaintSkin(whole, source), false, true))) {
        return false;
    }
    const BFString model = GetText(tag, "model");
    if (model.IsEmpty()) {
        return true;
    }
    const BFBox box = GetSkinBox(whole);
    for (int level = 0; level < kDetailLevels; ++level) {
        const std::string ending = level == 0 ? "" : std::string("_") + char('a' + level - 1);
        const std::string name = model.GetText() + ending;
        const std::string file =
            MakeCharacter(BFString(name), BuildTubes(tubes, level), source.mFile.GetFileName(), box, {});
        if (!WriteDataFile(folders.to / "character" / (name + ".chr"), file)) {
            return false;
        }
    }
    return true;
}

} // namespace

bool MakePeople(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const people = ParseSource(folders.from / "sample-src/body.xml", "People", document);
    if (!people || !WriteDataFile(folders.to / "character/character.skl", MakeSkeleton())) {
        return false;
    }
    TubeGroups groups;
    for (const BFXMLTag& tag : people->Children()) {
        if (tag.GetName() == "Skin") {
            if (!MakeSkinFile(tag, groups, folders)) {
                return false;
            }
            continue;
        }
        std::vector<Tube>& group = groups[GetText(tag, "name").GetText()];
        for (const BFXMLTag& child : tag.Children()) {
            group.emplace_back().ParseXML(child);
        }
    }
    return true;
}
