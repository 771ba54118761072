#pragma once

#include "tools/makedata/heads/HeadGear.h"
#include "tools/makedata/heads/HeadModel.h"
#include "tools/makedata/heads/MeshThinner.h"
#include "tools/makedata/people/CharacterFile.h"

#include <map>

using GearGroups = std::map<BFString, GearGroup>; // by name

// What the texture of a head shows. Further textures of the same person can differ in any of it.
struct HeadLook {
    void ParseXML(const BFXMLTag& tag);
    const SkinCloth& GetCloth(const BFString& name) const;

    std::uint32_t size = 0; // width and height in pixels
    Face face;
    std::vector<SkinCloth> cloths; // used by the headgear
};

// A person's own head, with headgear.
class PersonHead {
public:
    PersonHead(const HeadModel& model, const BFXMLTag& tag, const GearGroups& groups);

    const HeadLook& GetLook() const { return mLook; }
    PaintedPicture Paint(const HeadLook& look) const;
    CharacterSource Make(int level) const; // 0 has the most detail

private:
    struct Shape { // the grid, shaped for this person
        std::vector<BFVector3> places, normals;
    };
    struct Source { // where a mesh corner comes from: a corner of the grid, and the side of the head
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

    // PersonHeadGear.cpp: eyes, teeth and headgear, in the mesh and in the texture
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
