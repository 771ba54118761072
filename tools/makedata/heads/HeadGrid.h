#pragma once

#include "tools/makedata/heads/Clay.h"

// A fine grid over the left half of a head; the right half mirrors it. Its rows go from the crown down to the
// neck, its columns from the face round to the back. Eyes and mouth are slits: there one row turns inwards,
// between the edges of the lids or lips.

struct HeadSlit : DataRecord<HeadSlit> { // the opening of the left eye or the mouth
    static const Form<HeadSlit> kForm;

    float GetPart(float y) const { return (y - mAt.y) / (mWide / 2); } // -1 in one corner, 1 in the other
    static float GetOpening(float part); // height of the opening: 1 in the middle, 0 in the corners

    BFVector3 mAt;            // middle of the slit
    float mWide = 0.03f;      // distance between its corners
    float mUp = 0, mDown = 0; // how far it opens upwards and downwards
    float mTilt = 0;          // how much higher its outer corner is
    float mDeep = 0.01f;
};

struct HeadCorner {
    BFVector3 position, normal;
    BFVector2 picture;       // within the skin's part of the texture: from front to back, and down
    std::uint8_t crease = 0; // corners of a crease merge only with each other
    bool isSlitEnd = false;  // a corner where lids or lips meet
    bool isBelow = false;    // below the mouth's opening
};

class HeadGrid {
public:
    static constexpr int kColumns = 96; // columns on half a head

    HeadGrid(const Clay& clay, std::vector<HeadSlit> slits);

    const std::vector<HeadCorner>& GetCorners() const { return mCorners; }
    std::vector<std::array<int, 3>> GetFaces() const;
    // Normals of the grid's corners at these places, joined by these faces.
    static std::vector<BFVector3> FindNormals(const std::vector<BFVector3>& places,
                                              const std::vector<std::array<int, 3>>& faces);
    const HeadCorner& Get(int row, int column) const
    {
        return mCorners[std::size_t(row * (kColumns + 1) + column)];
    }
    static std::vector<BFVector3> Soften(std::vector<BFVector3> normals, int rounds); // averages neighbours
    static bool IsDepth(const HeadCorner& corner) { return corner.crease > 0 && corner.crease % 3 == 2; }
    int GetRows() const { return int(mRows.size()); }
    const std::vector<HeadSlit>& GetSlits() const { return mSlits; }
    // Converts texture coordinates to a grid column and row, with fractions.
    BFVector2 FindPlace(const BFVector2& picture) const;
    // The places of the corners if a slit were open this far.
    std::vector<BFVector3> Reopen(std::size_t slit, float up, float down) const;

private:
    struct Row {
        float height;            // where it crosses the front of the face
        int slit = -1, side = 0; // index of the slit; side: 1 upper edge, 0 depth, -1 lower edge
        float picture = 0;
    };
    void AddRows();
    void AddRow(float height, float weight, int slit = -1, int side = 0);
    void AlignSlits();
    BFVector3 Look(float height, int column) const; // casts a ray at the clay
    BFVector3 Place(const Row& row, int column, const std::vector<HeadSlit>& slits) const;
    std::vector<BFVector3> PlaceAll(const std::vector<HeadSlit>& slits) const;

    const Clay& mClay;
    std::vector<HeadSlit> mSlits;
    std::vector<Row> mRows;
    std::vector<std::vector<float>> mErrors; // how far rays miss their height, by slit and column
    std::vector<HeadCorner> mCorners;
};
