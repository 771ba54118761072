#include "tools/makedata/pictures/Icons.h"

#include "tools/makedata/models/Shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace {

constexpr int kParts = 8; // subpixels, in both directions

// A model seen from its right side, in subpixels.
class SideView {
public:
    SideView(const ModelSource& model, int width, int height)
        : mWidth(width * kParts), mHeight(height * kParts),
          mPoints(std::size_t(mWidth) * std::size_t(mHeight))
    {
        Fit(model);
        for (const Mesh& mesh : model.meshes) {
            for (const Mesh::Face& face : mesh.faces) {
                Draw(mesh.vertices[face[0]], mesh.vertices[face[1]], mesh.vertices[face[2]]);
            }
        }
    }

    bool IsCovered(int x, int y) const { return Get(x, y).distance < kNothing; }

    float GetTone(int x, int y) const // from 0 to 1
    {
        constexpr float kLine = 0.25f;
        for (const auto& [right, down] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
            if (IsBehind(x, y, right, down)) {
                return kLine;
            }
        }
        return Get(x, y).tone;
    }

private:
    static constexpr float kNothing = std::numeric_limits<float>::max();
    struct Point {
        float distance = kNothing, tone = 0;
    };

    const Point& Get(int x, int y) const
    {
        static constexpr Point kOutside;
        return x < 0 || y < 0 || x >= mWidth || y >= mHeight
                   ? kOutside
                   : mPoints[std::size_t(y) * std::size_t(mWidth) + std::size_t(x)];
    }

    // Whether something close by in this direction is clearly in front of the point.
    bool IsBehind(int x, int y, int right, int down) const
    {
        constexpr float kLeast = 0.0018f; // in world units
        constexpr int kReach = 3;
        for (int i = 0; i < kReach; ++i, x += right, y += down) {
            const float next = Get(x + right, y + down).distance;
            if (next < kNothing && Get(x, y).distance - next > kLeast) {
                return true;
            }
        }
        return false;
    }

    void Fit(const ModelSource& model)
    {
        constexpr float kRim = 2.5f * kParts;
        std::vector<BFVector3> places;
        for (const Mesh& mesh : model.meshes) {
            for (const Mesh::Vertex& vertex : mesh.vertices) {
                places.push_back(vertex.position);
            }
        }
        BFBox box;
        box.SetFromPoints(places);
        const BFVector3 size = box.max - box.min;
        mScale = std::min((float(mWidth) - 2 * kRim) / size.x, (float(mHeight) - 2 * kRim) / size.z);
        mMiddle = box.GetCenter();
    }

    BFVector3 Project(const BFVector3& place) const // z is the distance
    {
        return {float(mWidth) / 2 + (place.x - mMiddle.x) * mScale,
                float(mHeight) / 2 - (place.z - mMiddle.z) * mScale, place.y};
    }

    void Draw(const Mesh::Vertex& a, const Mesh::Vertex& b, const Mesh::Vertex& c)
    {
        const BFVector3 from = Project(a.position), toB = Project(b.position) - from,
                        toC = Project(c.position) - from;
        const float area = toB.x * toC.y - toB.y * toC.x;
        if (area == 0) {
            return; // the triangle is seen edge-on
        }
        const auto [left, right] = std::minmax({0.0f, toB.x, toC.x});
        const auto [top, bottom] = std::minmax({0.0f, toB.y, toC.y});
        const float tone = GetTone(a);
        for (int y = int(from.y + top); y <= int(from.y + bottom); ++y) {
            for (int x = int(from.x + left); x <= int(from.x + right); ++x) {
                const float alongX = float(x) + 0.5f - from.x, alongY = float(y) + 0.5f - from.y;
                const float partB = (alongX * toC.y - alongY * toC.x) / area,
                            partC = (alongY * toB.x - alongX * toB.y) / area;
                Point& point = mPoints[std::size_t(y) * std::size_t(mWidth) + std::size_t(x)];
                const float distance = from.z + partB * toB.z + partC * toC.z;
                if (partB >= 0 && partC >= 0 && partB + partC <= 1 && distance < point.distance) {
                    point = {distance, tone};
                }
            }
        }
    }

    static float GetTone(const Mesh::Vertex& vertex)
    {
        const float bright = (vertex.colour.red + vertex.colour.green + vertex.colour.blue) / 3;
        return std::clamp(0.55f + 1.2f * bright + 0.15f * vertex.normal.z, 0.5f, 1.0f);
    }

    int mWidth, mHeight;
    std::vector<Point> mPoints;
    BFVector3 mMiddle;
    float mScale = 1;
};

struct Cover {
    float part = 0, tone = 0; // covered share of the pixel, and its brightness
};

Cover GetCover(const SideView& view, int column, int row)
{
    Cover cover;
    for (int i = 0; i < kParts * kParts; ++i) {
        const int x = column * kParts + i % kParts, y = row * kParts + i / kParts;
        if (view.IsCovered(x, y)) {
            cover.part += 1;
            cover.tone += view.GetTone(x, y);
        }
    }
    cover.tone /= std::max(cover.part, 1.0f);
    cover.part /= kParts * kParts;
    return cover;
}

// How much of a pixel is covered by the rim round the model.
float GetRim(const std::vector<Cover>& covers, int columns, int column, int row)
{
    constexpr float kWidth = 1.8f;
    constexpr int kReach = 3;
    const int rows = int(covers.size()) / columns;
    float rim = 0;
    for (int y = std::max(row - kReach, 0); y <= std::min(row + kReach, rows - 1); ++y) {
        for (int x = std::max(column - kReach, 0); x <= std::min(column + kReach, columns - 1); ++x) {
            const float distance = std::hypot(float(x - column), float(y - row));
            rim = std::max(rim, covers[std::size_t(y * columns + x)].part *
                                    std::clamp(kWidth + 1 - distance, 0.0f, 1.0f));
        }
    }
    return rim;
}

BFPixel GetPixel(const Cover& cover, float rim) // the white model over its dark rim
{
    constexpr float kRimAlpha = 0.7f;
    constexpr std::array kRim = {10.0f, 14.0f, 18.0f};
    const float alpha = std::lerp(kRimAlpha * rim, 1.0f, cover.part);
    const auto mix = [&](float dark) {
        const float part = alpha > 0 ? cover.part / alpha : 0;
        return std::uint8_t(std::lround(std::lerp(dark, 255 * cover.tone, part)));
    };
    return {std::uint8_t(std::lround(255 * alpha)), mix(kRim[2]), mix(kRim[1]), mix(kRim[0])};
}

} // namespace

PaintedPicture DrawIcon(const ModelSource& model, std::uint32_t width, std::uint32_t height)
{
    const int columns = int(width), rows = int(height);
    const SideView view(model, columns, rows);
    std::vector<Cover> covers;
    for (int i = 0; i < columns * rows; ++i) {
        covers.push_back(GetCover(view, i % columns, i / columns));
    }
    PaintedPicture picture = {width, height, {}};
    for (int i = 0; i < columns * rows; ++i) {
        picture.pixels.push_back(
            GetPixel(covers[std::size_t(i)], GetRim(covers, columns, i % columns, i / columns)));
    }
    return picture;
}
