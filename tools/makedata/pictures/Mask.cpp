#include "tools/makedata/pictures/Mask.h"

Mask::Mask(int width, int height)
    : mWidth(width), mHeight(height), mCover(std::size_t(width) * std::size_t(height))
{
}

void Mask::Fill(std::initializer_list<BFVector2> corners)
{
    constexpr int kParts = 4; // subdivisions of a row
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &BFVector2::y);
    const int first = std::max(int(top.y), 0), last = std::min(int(bottom.y), mHeight - 1);
    for (int part = first * kParts; part < (last + 1) * kParts; ++part) {
        const float y = (float(part) + 0.5f) / kParts;
        float left = float(mWidth), right = 0;
        for (auto a = corners.end() - 1, b = corners.begin(); b != corners.end(); a = b++) {
            if ((a->y > y) != (b->y > y)) {
                const float x = a->x + (y - a->y) / (b->y - a->y) * (b->x - a->x);
                left = std::min(left, x);
                right = std::max(right, x);
            }
        }
        AddSpan(part / kParts, std::max(left, 0.0f), right, 1.0f / kParts);
    }
}

void Mask::AddSpan(int row, float left, float right, float part)
{
    const std::size_t start = std::size_t(row) * std::size_t(mWidth);
    for (int x = int(left); x < mWidth && float(x) < right; ++x) {
        const float width = std::min(right, float(x + 1)) - std::max(left, float(x));
        mCover[start + std::size_t(x)] += width * part;
    }
}

void Mask::Box(float left, float top, float right, float bottom)
{
    Fill({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}
