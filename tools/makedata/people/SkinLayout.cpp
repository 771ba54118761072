#include "tools/makedata/people/SkinLayout.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/Processors.h"
#include "tools/makedata/people/SkinShadow.h"

namespace {

constexpr int kBlock = 4; // in pixels; shadows are so soft that one value for each block is enough
// Surfaces inside other tubes are only seen where simpler models differ from the nearest one.
constexpr float kHidden = 0.12f, kUnhidden = 0.65f;
constexpr float kUnhiddenSmall = 0.42f; // used inside collars, which are in the shade

} // namespace

SkinLayout::SkinLayout(const SkinMesh& mesh, std::uint32_t size, bool hasShadows)
    : mSize(int(size)), mPixels(size * size), mOpen(mPixels.size() / (kBlock * kBlock), 1)
{
    for (const SkinFace& face : mesh.faces) {
        if (!face.isMirrored) {
            PlaceFace(mesh, face);
        }
    }
    if (hasShadows) {
        FindShadows(mesh);
    }
}

void SkinLayout::FindShadows(const SkinMesh& mesh)
{
    const SkinShadow shadow(mesh);
    ForEachAtOnce(mSize / kBlock, [&, this](int row) {
        for (int column = 0; column < mSize / kBlock; ++column) {
            for (int i = 0; i < kBlock * kBlock; ++i) { // the first pixel in use
                const Pixel& pixel =
                    mPixels[std::size_t((row * kBlock + i / kBlock) * mSize + column * kBlock + i % kBlock)];
                if (pixel.tube) {
                    const float open = shadow.GetOpen(pixel.place, pixel.normal);
                    const float unhidden = pixel.tube->mIsSmall ? kUnhiddenSmall : kUnhidden;
                    mOpen[std::size_t(row * (mSize / kBlock) + column)] = open < kHidden ? unhidden : open;
                    break;
                }
            }
        }
    });
}

void SkinLayout::PlaceFace(const SkinMesh& mesh, const SkinFace& face)
{
    std::array<BFVector2, 3> points;
    std::ranges::transform(face.picture, points.begin(),
                           [this](const BFVector2& at) { return at * float(mSize); });
    const auto area = [](const BFVector2& a, const BFVector2& b, const BFVector2& c) {
        return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    };
    const float whole = area(points[0], points[1], points[2]);
    if (std::abs(whole) < 1e-6f) {
        return;
    }
    const auto [left, right] = std::minmax({points[0].x, points[1].x, points[2].x});
    const auto [top, bottom] = std::minmax({points[0].y, points[1].y, points[2].y});
    for (int y = std::max(0, int(top)); y <= std::min(mSize - 1, int(bottom)); ++y) {
        for (int x = std::max(0, int(left)); x <= std::min(mSize - 1, int(right)); ++x) {
            const BFVector2 middle = {float(x) + 0.5f, float(y) + 0.5f};
            const float a = area(middle, points[1], points[2]) / whole,
                        b = area(points[0], middle, points[2]) / whole, c = 1 - a - b;
            if (std::min({a, b, c}) >= 0) {
                mPixels[std::size_t(y * mSize + x)] =
                    MakePixel(mesh, face, {a, b, c}, middle.x / float(mSize));
            }
        }
    }
}

SkinLayout::Pixel SkinLayout::MakePixel(const SkinMesh& mesh, const SkinFace& face,
                                        const std::array<float, 3>& shares, float right) const
{
    Pixel pixel;
    pixel.tube = face.tube;
    for (std::size_t i = 0; i < 3; ++i) {
        const SkinCorner& corner = mesh.corners[std::size_t(face.corners[i])];
        pixel.place += shares[i] * corner.position;
        pixel.normal += shares[i] * corner.normal;
        pixel.down += shares[i] * corner.down;
        pixel.girth += shares[i] * corner.girth;
    }
    pixel.normal.Normalize();
    const BFRect& part = face.tube->mPicture;
    pixel.round = (right - part.minX) / (part.maxX - part.minX);
    return pixel;
}

float SkinLayout::GetOpen(int x, int y) const
{
    const int count = mSize / kBlock;
    const float u = (float(x) + 0.5f) / kBlock - 0.5f, v = (float(y) + 0.5f) / kBlock - 0.5f;
    return GetHills(u, v, [&](int column, int row) {
        return mOpen[std::size_t(std::clamp(row, 0, count - 1) * count + std::clamp(column, 0, count - 1))];
    });
}
