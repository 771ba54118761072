#pragma once

#include "common/code/core/BFVector2.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

// How much of each pixel is covered by shapes, with smooth borders.
class Mask {
public:
    Mask(int width, int height);
    void Fill(std::initializer_list<BFVector2> corners); // the shape must be convex
    void Box(float left, float top, float right, float bottom);
    float Get(float x, float y) const
    {
        return std::min(mCover[std::size_t(y) * std::size_t(mWidth) + std::size_t(x)], 1.0f);
    }

private:
    void AddSpan(int row, float left, float right, float part);

    int mWidth, mHeight;
    std::vector<float> mCover;
};
