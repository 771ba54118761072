#include "tools/makedata/people/WornPieces.h"

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/models/ModelFile.h"
#include "tools/makedata/people/CharacterFile.h"
#include "tools/makedata/pictures/Painter.h"

BFColor MakeWornColour(const BFVector3& colour)
{
    return {colour.x / 255, colour.y / 255, colour.z / 255, 1};
}

Mesh::Vertex MakeWornVertex(const SkinCorner& corner, int bone, const BFVector2& texture)
{
    constexpr float kScale = 1.11f * kStature; // the game doesn't scale these models when loading them
    const BonePlace& place = GetRestPose()[std::size_t(bone)];
    const BFQuaternion back = place.rotation.Conjugate();
    return {.position = kScale * back.Rotate(corner.position - place.translation),
            .normal = back.Rotate(corner.normal),
            .texture = texture,
            .colour = MakeWornColour({255, 255, 255})};
}

bool WriteWornPiece(const BFXMLTag& tag, const MakeWornMesh& make, const DataFolders& folders)
{
    const int bone = FindBodyBone(GetText(tag, "bone").View());
    int number = 0;
    return std::ranges::all_of(Split(GetText(tag, "colours", "FFFFFF"), ';'), [&](const BFString& text) {
        BFVector3 colour;
        HexColor::Parse(text, colour);
        std::string name = GetText(tag, "file").GetText();
        if (const std::size_t place = name.find('#'); place != std::string::npos) {
            name.replace(place, 1, BFString::FormatZeroPadded(++number, 2).GetText());
        }
        const ModelSource model = {.name = BFString(name), .meshes = {make(bone, colour)}};
        return WriteDataFile(folders.to / "model/gear" / (name + ".qob"), MakeQob(model));
    });
}

bool MakeWornPiece(const BFXMLTag& tag, const std::vector<Tube>& tubes, const BFString& texture,
                   const DataFolders& folders)
{
    const SkinMesh worn = BuildTubes(tubes, 0);
    CharacterSource source; // splits vertices at UV seams
    source.AddTubes(worn);
    const BFString cloth = GetText(tag, "cloth");
    if (!cloth.IsEmpty() && std::ranges::find(worn.faces, cloth, &SkinFace::cloth) == worn.faces.end()) {
        EndForUnknown("cloth", cloth.View());
    }
    const auto make = [&](int bone, const BFVector3& colour) {
        Mesh mesh;
        mesh.texture = texture;
        mesh.faces = source.faces;
        for (const CharacterSource::Vertex& vertex : source.vertices) {
            SkinCorner corner = source.corners[vertex.corner];
            corner.normal = vertex.normal;
            mesh.Add(MakeWornVertex(corner, bone, vertex.picture));
        }
        for (std::size_t i = 0; i < worn.faces.size(); ++i) {
            if (!cloth.IsEmpty() && worn.faces[i].cloth == cloth) {
                for (const std::uint16_t corner : mesh.faces[i]) {
                    mesh.vertices[corner].colour = MakeWornColour(colour);
                }
            }
        }
        return mesh;
    };
    return WriteWornPiece(tag, make, folders);
}
