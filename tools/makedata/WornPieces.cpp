#include "tools/makedata/WornPieces.h"

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/CharacterFile.h"
#include "tools/makedata/ModelFile.h"
#include "tools/makedata/Painter.h"

namespace {

// The colour is that of one of its cloths, which the texture shows white.
Mesh MakeMesh(const SkinMesh& worn, int bone, const BFString& texture, const BFString& cloth,
              const BFVector3& colour)
{
    constexpr float kScale = 1.11f * kStature; // nobody enlarges it when it is loaded
    const BFVector3 light = BFVector3(0.3f, 0.5f, 0.8f).GetNormalized();
    const BonePlace& place = GetRestPose()[std::size_t(bone)];
    const BFQuaternion back = place.rotation.Conjugate();
    CharacterSource source; // has a vertex for each end of a tube's texture
    source.AddTubes(worn);
    Mesh mesh;
    mesh.texture = texture;
    for (const CharacterSource::Vertex& vertex : source.vertices) {
        const float bright = 0.85f + 0.25f * vertex.normal.Dot(light);
        mesh.Add(
            {.position = kScale * back.Rotate(source.corners[vertex.corner].position - place.translation),
             .normal = back.Rotate(vertex.normal),
             .texture = vertex.picture,
             .colour = {bright, bright, bright, 1}});
    }
    for (std::size_t i = 0; i < source.faces.size(); ++i) {
        mesh.faces.push_back(source.faces[i]);
        if (!cloth.IsEmpty() && worn.faces[i].cloth == cloth) {
            for (const std::uint16_t corner : source.faces[i]) {
                mesh.vertices[corner].colour = {colour.x, colour.y, colour.z, 1};
            }
        }
    }
    return mesh;
}

} // namespace

bool MakeWornPiece(const BFXMLTag& tag, const std::vector<Tube>& tubes, const BFString& texture,
                   const DataFolders& folders)
{
    const SkinMesh worn = BuildTubes(tubes, 0);
    const int bone = std::max(FindBodyBone(GetText(tag, "bone").View()), 0);
    const std::string file = GetText(tag, "file").GetText();
    int number = 0;
    return std::ranges::all_of(Split(GetText(tag, "colours", "FFFFFF"), ';'), [&](const BFString& text) {
        BFVector3 colour;
        HexColor::Parse(text, colour);
        std::string name = file;
        if (const std::size_t place = name.find('#'); place != std::string::npos) {
            name.replace(place, 1, BFString::FormatZeroPadded(++number, 2).GetText());
        }
        const ModelSource model = {
            .name = BFString(name),
            .meshes = {MakeMesh(worn, bone, texture, GetText(tag, "cloth"), colour / 255)}};
        return WriteDataFile(folders.to / "model/gear" / (name + ".qob"), MakeQob(model));
    });
}
