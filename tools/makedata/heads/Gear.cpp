#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/heads/HeadGear.h"
#include "tools/makedata/people/WornPieces.h"
#include "tools/makedata/pictures/Painter.h"

#include <map>
#include <tuple>

// Makes hair, hats and glasses for players' own characters. For other people they are part of the head.

namespace {

class GearMaker {
public:
    explicit GearMaker(const DataFolders& folders) : mFolders(folders) {}

    bool Make(const BFXMLTag& tag)
    {
        const BFString name = GetText(tag, "name");
        if (tag.GetName() == "Cloth") {
            HexColor::Parse(GetText(tag, "colour"), mColours[name]);
        } else if (tag.GetName() == "Group") {
            mGroups[name].Read(tag);
        } else {
            return MakePiece(tag);
        }
        return true;
    }

private:
    bool MakePiece(const BFXMLTag& tag)
    {
        GearGroup piece;
        for (const BFString& group : Split(GetText(tag, "groups"), ';')) {
            piece.Add(Find("group", mGroups, group));
        }
        const SkinMesh worn = piece.Build();
        const BFString cloth = GetText(tag, "cloth"); // cloth that comes in several colours
        const auto make = [&](int bone, const BFVector3& colour) {
            if (!cloth.IsEmpty()) {
                mColours[cloth] = colour;
            }
            return MakeMesh(worn, bone);
        };
        return WriteWornPiece(tag, make, mFolders);
    }

    Mesh MakeMesh(const SkinMesh& worn, int bone) const
    {
        Mesh mesh;
        mesh.texture = worn.faces.front().cloth == kHair ? "hair.bfb" : "rifle.bfb";
        // A corner has a vertex for each of its texture coordinates.
        std::map<std::tuple<int, float, float>, std::uint16_t> numbers;
        for (const SkinFace& face : worn.faces) {
            const BFVector3& colour = Find("cloth", mColours, face.cloth);
            Mesh::Face& corners = mesh.faces.emplace_back();
            for (std::size_t i = 0; i < corners.size(); ++i) {
                const SkinCorner& corner = worn.corners[std::size_t(face.corners[i])];
                const BFVector2 texture = GetTexture(face, i, corner.position);
                const auto [number, isNew] = numbers.try_emplace({face.corners[i], texture.x, texture.y},
                                                                 std::uint16_t(numbers.size()));
                if (isNew) {
                    Mesh::Vertex vertex = MakeWornVertex(corner, bone, texture);
                    vertex.colour = MakeWornColour(colour);
                    mesh.Add(vertex);
                }
                corners[i] = number->second;
            }
        }
        return mesh;
    }

    // Strands of hair run down the head.
    static BFVector2 GetTexture(const SkinFace& face, std::size_t corner, const BFVector3& place)
    {
        constexpr float kGrain = 5, kStrands = 3; // repeats of the texture per metre, and round the head
        return face.cloth == kHair ? BFVector2(kStrands * face.picture[corner].x, face.picture[corner].y)
                                   : BFVector2(kGrain * (place.x + place.y), kGrain * place.z);
    }

    static constexpr std::string_view kHair = "hair";

    const DataFolders& mFolders;
    std::map<BFString, GearGroup> mGroups;
    std::map<BFString, BFVector3> mColours; // current colour of each cloth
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
