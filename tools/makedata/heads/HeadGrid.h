#pragma once

#include "tools/makedata/heads/Clay.h"

// A fine grid over the left half of a head; the right one mirrors it. Its rows go from the crown down to the
// neck, its columns from the face round to the back. At eyes and mouth it is slit: there one row turns
// inwards, between the edges of two lids or lips.

struct HeadSlit : DataRecord<HeadSlit> { // of the left eye, or the mouth
    static const Form<HeadSlit> kForm;

    float GetPart(float y) const { return (y - mAt.y) / (mWide / 2); } // from -1 in one corner to 1
    static float GetOpening(float part); // there, as a part of what it is in the middle

    BFVector3 mAt;            // of its middle
    float mWide = 0.03f;      // from corner to corner
    float mUp = 0, mDown = 0; // how far it is open
    float mTilt = 0;          // how much higher its outer corner is
    float mDeep = 0.01f;
};

struct HeadCorner {
    BFVector3 position, normal;
    BFVector2 picture; // its place in the skin's part of the texture: from the front to the back, and down
    std::uint8_t crease = 0; // corners of a crease only melt into their own kind
    bool isSlitEnd = false;  // where two lids or lips meet
    bool isBelow = false;    // the mouth's opening
};

class HeadGrid {
public:
    static constexpr int kColumns = 96; // of half a head

    HeadGrid(const Clay& clay, std::vector<HeadSlit> slits);

    const std::vector<HeadCorner>& GetCorners() const { return mCorners; }
    std::vector<std::array<int, 3>> GetFaces() const;
    // Of its corners, were they there and joined by these faces.
    static std::vector<BFVector3> FindNormals(const std::vector<BFVector3>& places,
                                              const std::vector<std::array<int, 3>>& faces);
    const HeadCorner& Get(int row, int column) const
    {
        return mCorners[std::size_t(row * (kColumns + 1) + column)];
    }
    static std::vector<BFVector3> Soften(std::vector<BFVector3> normals, int rounds); // with those beside
    static bool IsDepth(const HeadCorner& corner) { return corner.crease > 0 && corner.crease % 3 == 2; }
    int GetRows() const { return int(mRows.size()); }
    const std::vector<HeadSlit>& GetSlits() const { return mSlits; }
    // The place in the grid that belongs to one in the picture: row and column, with their fractions.
    BFVector2 FindPlace(const BFVector2& picture) const;
    // Where the corners are while a slit is open by so much instead.
    std::vector<BFVector3> Reopen(std::size_t slit, float up, float down) const;

private:
    struct Row {
        float height;            // where it crosses the front of the face
        int slit = -1, side = 0; // that it belongs to: 1 its upper edge, 0 its depth, -1 the lower edge
        float picture = 0;
    };
    void AddRows();
    void AddRow(float height, float weight, int slit = -1, int side = 0);
    void AlignSlits();
    BFVector3 Look(float height, int column) const; // for the surface
    BFVector3 Place(const Row& row, int column, const std::vector<HeadSlit>& slits) const;
    std::vector<BFVector3> PlaceAll(const std::vector<HeadSlit>& slits) const;

    const Clay& mClay;
    std::vector<HeadSlit> mSlits;
    std::vector<Row> mRows;
    std::vector<std::vector<float>> mErrors; // of each slit in each column
    std::vector<HeadCorner> mCorners;
};
