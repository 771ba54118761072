#pragma once

#include "tools/makedata/heads/Clay.h"
#include "tools/makedata/people/SkinPainter.h"

// What people have on their heads, as assets/sample-src/gear.xml describes it: tubes, and shells over the
// scalp.

struct GearShell : DataRecord<GearShell> { // its form is that of its clay, down to a line round the head
    static const Form<GearShell> kForm;

    GearShell() = default;
    float GetBorder(float x, float y) const;          // how high it begins there
    void Cover(std::vector<BFVector3>& places) const; // moves those of a head's surface onto the shell
    void AddTo(SkinMesh& mesh) const;
    void Paint(PaintedPicture& picture, const SkinCloth& cloth) const; // its part of it

    BFString mCloth;
    std::int32_t mSides = 20, mRows = 6;
    float mFront = 0.11f, mTemple = 0.11f, mEar = 0.08f, mNape = 0.05f;
    float mRim = 0.008f;     // how thick it is there
    float mRough = 0;        // how far it strays from its clay
    std::int32_t mSeams = 0; // of the pieces that it is sewn of
    BFArray<ClayPiece> mClay;
    BFRect mPicture = {0, 1, 0, 1}; // its part of the texture, cut open behind

private:
    using Steps = std::array<std::array<int, 2>, 3>; // of a triangle's corners, down and across
    void AddFace(SkinMesh& mesh, int first, int row, int side, const Steps& steps) const;
};

struct GearGroup {
    void Read(const BFXMLTag& tag);
    void Add(const GearGroup& other);
    SkinMesh Build() const; // as it is seen from near

    std::vector<Tube> tubes;
    std::vector<GearShell> shells;
};
