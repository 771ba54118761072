#pragma once

#include "tools/makedata/Chance.h"
#include "tools/makedata/pictures/Mask.h"

// A row of old industrial buildings against the sky. Each building is drawn in its own coordinates: x goes to
// the right from its left corner, y goes up. size is the scale of the whole row.
class Buildings {
public:
    Buildings(Chance& chance, int width, int height, float ground, float size, float lampShare);
    void FillRow(); // adds random buildings until the row is full

    Mask walls, windows, lamps;   // lamps are lit windows
    std::vector<BFVector2> smoke; // tops of the smoking chimneys

private:
    void AddHall(float width, float height);
    void AddStore(float width, float height);
    void AddChimney(float height);
    void AddGasHolder();
    void AddWaterTower(float height);
    void AddCrane(float height);
    void AddWindows(float left, float bottom, float right, float top);

    BFVector2 Place(BFVector2 point) const { return {mLeft + point.x * mSize, mGround - point.y * mSize}; }
    void Fill(BFVector2 a, BFVector2 b, BFVector2 c, BFVector2 d) // adds to the walls
    {
        walls.Fill({Place(a), Place(b), Place(c), Place(d)});
    }
    void Box(float left, float bottom, float right, float top)
    {
        Fill({left, bottom}, {left, top}, {right, top}, {right, bottom});
        mRight = std::max(mRight, Place({right, 0}).x);
    }
    void Gable(float left, float right, float bottom, float top)
    {
        const float middle = (left + right) / 2;
        Fill({left, bottom}, {middle, top}, {middle, top}, {right, bottom});
    }
    void Line(BFVector2 a, BFVector2 b, float thickness);

    Chance& mChance;
    float mGround, mSize, mLampShare;
    float mLeft = 0, mRight = 0; // edges of the current building
    float mEnd;                  // right end of the row
};
