#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/HeadGear.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/Painter.h"
#include "tools/makedata/Parts.h"

#include <map>
#include <tuple>

// What hangs on people: made round the body like their clothes, but each piece follows a single bone.

namespace {

class GearMaker {
public:
    explicit GearMaker(const DataFolders& folders) : mFolder(folders.to / "model/gear") {}

    bool Make(const BFXMLTag& tag)
    {
        const BFString name = GetText(tag, "name");
        if (tag.GetName() == "Cloth") {
            HexColor::Parse(GetText(tag, "colour"), mColours[name]);
        } else if (tag.GetName() == "Group") {
            mGroups[name].Read(tag);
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
        GearGroup piece;
        for (const BFString& group : Split(GetText(tag, "groups"), ';')) {
            piece.Add(mGroups.at(group));
        }
        const int bone = std::max(FindBodyBone(GetText(tag, "bone").View()), 0);
        ModelSource model = {.name = BFString(file), .meshes = {MakeMesh(piece.Build(), bone)}};
        return WriteDataFile(mFolder / (file + ".qob"), MakeQob(model));
    }

    Mesh MakeMesh(const SkinMesh& worn, int bone) const
    {
        constexpr float kScale = 1.11f * kStature; // nobody enlarges it when it is loaded
        const BFVector3 light = BFVector3(0.3f, 0.5f, 0.8f).GetNormalized();
        const BonePlace& place = GetRestPose()[std::size_t(bone)];
        const BFQuaternion back = place.rotation.Conjugate();
        Mesh mesh;
        mesh.texture = worn.faces.front().cloth == kHair ? "hair.bfb" : "rifle.bfb";
        std::map<std::tuple<int, float, float>, std::uint16_t>
            numbers; // a corner has one for each texture place
        for (const SkinFace& face : worn.faces) {
            Mesh::Face& corners = mesh.faces.emplace_back();
            for (std::size_t i = 0; i < corners.size(); ++i) {
                const SkinCorner& corner = worn.corners[std::size_t(face.corners[i])];
                const BFVector2 texture = GetTexture(face, i, corner.position);
                const BFVector3 colour =
                    (0.85f + 0.25f * corner.normal.Dot(light)) / 255 * mColours.at(face.cloth);
                const auto [number, isNew] = numbers.try_emplace({face.corners[i], texture.x, texture.y},
                                                                 std::uint16_t(numbers.size()));
                if (isNew) {
                    mesh.Add({.position = kScale * back.Rotate(corner.position - place.translation),
                              .normal = back.Rotate(corner.normal),
                              .texture = texture,
                              .colour = {colour.x, colour.y, colour.z, 1}});
                }
                corners[i] = number->second;
            }
        }
        return mesh;
    }

    // The strands of hair run down it.
    static BFVector2 GetTexture(const SkinFace& face, std::size_t corner, const BFVector3& place)
    {
        constexpr float kGrain = 5, kStrands = 3; // repeats of the texture in a metre, and round the head
        return face.cloth == kHair ? BFVector2(kStrands * face.picture[corner].x, face.picture[corner].y)
                                   : BFVector2(kGrain * (place.x + place.y), kGrain * place.z);
    }

    static constexpr std::string_view kHair = "hair";

    std::filesystem::path mFolder;
    std::map<BFString, GearGroup> mGroups;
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
