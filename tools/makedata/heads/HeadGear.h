#pragma once

#include "tools/makedata/heads/Clay.h"
#include "tools/makedata/people/SkinPainter.h"

// Headgear, as assets/sample-src/gear.xml describes it: tubes, and shells over the scalp.

struct GearShell : DataRecord<GearShell> { // the surface of its clay, down to a line round the head
    static const Form<GearShell> kForm;

    GearShell() = default;
    float GetBorder(float x, float y) const;          // height of the line round the head
    void Cover(std::vector<BFVector3>& places) const; // moves covered points of the head onto the shell
    void AddTo(SkinMesh& mesh) const;
    void Paint(PaintedPicture& picture, const SkinCloth& cloth) const; // only the shell's part

    BFString mCloth;
    std::int32_t mSides = 20, mRows = 6;
    float mFront = 0.11f, mTemple = 0.11f, mEar = 0.08f, mNape = 0.05f;
    float mRim = 0.008f;     // thickness of the rim
    float mRough = 0;        // unevenness of the surface
    std::int32_t mSeams = 0; // evenly spaced round the head
    BFArray<ClayPiece> mClay;
    BFRect mPicture = {0, 1, 0, 1}; // the shell's part of the texture; UV seam at the back

private:
    using Steps = std::array<std::array<int, 2>, 3>; // offsets from a face's row and side to its corners
    void AddFace(SkinMesh& mesh, int first, int row, int side, const Steps& steps) const;
};

struct GearGroup {
    void Read(const BFXMLTag& tag);
    void Add(const GearGroup& other);
    SkinMesh Build() const; // full detail

    std::vector<Tube> tubes;
    std::vector<GearShell> shells;
};
