#pragma once

#include "tools/makedata/heads/HeadGear.h"
#include "tools/makedata/heads/HeadModel.h"
#include "tools/makedata/heads/MeshThinner.h"
#include "tools/makedata/people/CharacterFile.h"

#include <map>

using GearGroups = std::map<BFString, GearGroup>; // by name

// What the texture of a head shows. Others of the same person may differ in some of it.
struct HeadLook {
    void ParseXML(const BFXMLTag& tag);
    const SkinCloth& GetCloth(const BFString& name) const;

    std::uint32_t size = 0; // pixels, each way
    Face face;
    std::vector<SkinCloth> cloths; // of his gear
};

// A person's own head, with what he wears there.
class PersonHead {
public:
    PersonHead(const HeadModel& model, const BFXMLTag& tag, const GearGroups& groups);

    const HeadLook& GetLook() const { return mLook; }
    PaintedPicture Paint(const HeadLook& look) const;
    CharacterSource Make(int level) const; // of detail

private:
    struct Shape { // of the grid, as this person has it
        std::vector<BFVector3> places, normals;
    };
    struct Source { // of a corner: one of the grid, and the side on which it is
        int corner;
        float side;
    };

    std::vector<BFVector3> FindPlaces(const Face& face) const;
    std::vector<BFVector3> FillSlits(std::vector<BFVector3> places) const;
    std::vector<BFVector3> FindNormals(const std::vector<BFVector3>& places) const;
    bool IsKept(int corner, int level) const;
    bool IsBelowShell(const BFVector3& place) const;
    TriangleList ThinHalf(std::size_t most, int level) const;
    TriangleList PickHalf(int level) const;
    std::vector<Source> AddSkin(SkinMesh& mesh, const Shape& shape, const TriangleList& half) const;
    BFVector2 GetPicture(const std::array<int, 3>& triangle, std::size_t corner, float side) const;

    // PersonHeadGear.cpp: eyes and what he wears, in the mesh and in the picture
    void ReadGear(const BFXMLTag& tag, const GearGroups& groups);
    Face CoverScalp(const HeadLook& look) const;
    SkinMesh BuildGear(int level) const;
    void AddEye(SkinMesh& mesh, float side) const;
    void AddTeeth(SkinMesh& mesh) const;
    void PaintGear(PaintedPicture& picture, const HeadLook& look) const;

    const HeadModel& mModel;
    const HeadGrid& mGrid;
    HeadLook mLook;
    HeadPushes mPushes;
    GearGroup mGear;
    Shape mNear, mFar;
};
