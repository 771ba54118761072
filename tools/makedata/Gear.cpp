#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/Painter.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/Tubes.h"

#include <map>

// What hangs on people: made round the body like their clothes, but each piece follows a single bone.

namespace {

using Tubes = std::vector<Tube>;

class GearMaker {
public:
    explicit GearMaker(const DataFolders& folders) : mFolder(folders.to / "model/gear") {}

    bool Make(const BFXMLTag& tag)
    {
        const BFString name = GetText(tag, "name");
        if (tag.GetName() == "Cloth") {
            HexColor::Parse(GetText(tag, "colour"), mColours[name]);
        } else if (tag.GetName() == "Group") {
            for (const BFXMLTag& child : tag.Children()) {
                mGroups[name].emplace_back().ParseXML(child);
            }
        } else {
            return MakePieces(tag);
        }
        return true;
    }

private:
    // One file, or one for each colour of a cloth: "#" stands for its number.
    bool MakePieces(const BFXMLTag& tag)
    {
        std::string file = GetText(tag, "file").GetText();
        const BFString colours = GetText(tag, "colours");
        if (colours.IsEmpty()) {
            return Write(tag, file);
        }
        int number = 0;
        for (const BFString& colour : Split(colours, ';')) {
            HexColor::Parse(colour, mColours[GetText(tag, "cloth")]);
            std::string numbered = file;
            numbered.replace(numbered.find('#'), 1, BFString::FormatZeroPadded(++number, 2).GetText());
            if (!Write(tag, numbered)) {
                return false;
            }
        }
        return true;
    }

    bool Write(const BFXMLTag& tag, const std::string& file) const
    {
        Tubes tubes;
        for (const BFString& group : Split(GetText(tag, "groups"), ';')) {
            const Tubes& part = mGroups.at(group);
            tubes.insert(tubes.end(), part.begin(), part.end());
        }
        const int bone = std::max(FindBodyBone(GetText(tag, "bone").View()), 0);
        ModelSource model = {.name = BFString(file), .meshes = {MakeMesh(BuildTubes(tubes, 0), bone)}};
        return WriteDataFile(mFolder / (file + ".qob"), MakeQob(model));
    }

    Mesh MakeMesh(const SkinMesh& worn, int bone) const
    {
        constexpr float kScale = 1.11f * kStature; // nobody enlarges it when it is loaded
        constexpr float kGrain = 5;                // repeats of the texture in a metre
        const BFVector3 light = BFVector3(0.3f, 0.5f, 0.8f).GetNormalized();
        const BonePlace& place = GetRestPose()[std::size_t(bone)];
        Mesh mesh;
        mesh.texture = "rifle.bfb";
        for (const SkinCorner& corner : worn.corners) {
            const BFQuaternion back = place.rotation.Conjugate();
            mesh.Add(
                {.position = kScale * back.Rotate(corner.position - place.translation),
                 .normal = back.Rotate(corner.normal),
                 .texture = {kGrain * (corner.position.x + corner.position.y), kGrain * corner.position.z},
                 .colour = {}});
        }
        for (const SkinFace& face : worn.faces) {
            Mesh::Face& corners = mesh.faces.emplace_back();
            for (std::size_t i = 0; i < corners.size(); ++i) {
                const auto corner = std::size_t(face.corners[i]);
                const BFVector3 colour =
                    (0.85f + 0.25f * worn.corners[corner].normal.Dot(light)) / 255 * mColours.at(face.cloth);
                mesh.vertices[corner].colour = {colour.x, colour.y, colour.z, 1};
                corners[i] = std::uint16_t(corner);
            }
        }
        return mesh;
    }

    std::filesystem::path mFolder;
    std::map<BFString, Tubes> mGroups;
    std::map<BFString, BFVector3> mColours; // of cloths; a later one counts for what comes after it
};

} // namespace

bool MakeGear(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const gear = ParseSource(folders.from / "sample-src/gear.xml", "Gear", document);
    GearMaker maker(folders);
    return gear &&
           std::ranges::all_of(gear->Children(), [&](const BFXMLTag& tag) { return maker.Make(tag); });
}
