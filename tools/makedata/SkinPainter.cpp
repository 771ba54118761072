#include "tools/makedata/SkinPainter.h"

#include "common/code/core/BFPerlinNoise.h"
#include "tools/makedata/Hills.h"

#include <algorithm>
#include <cmath>

constinit const Form<SkinCloth> SkinCloth::kForm = {
    .fields{
        {"name", Into<&SkinCloth::mName>},
        {"colour", Into<&SkinCloth::mColour, HexColor>},
        {"spots", Into<&SkinCloth::mSpots, HexColor>},
        {"folds", Into<&SkinCloth::mFolds>},
    },
};

constinit const Form<SkinMark> SkinMark::kForm = {
    .fields{
        {"at", Into<&SkinMark::mAt>},
        {"size", Into<&SkinMark::mSize>},
        {"colour", Into<&SkinMark::mColour, HexColor>},
    },
};

constinit const Form<SkinSource> SkinSource::kForm = {
    .fields{{"file", Into<&SkinSource::mFile>}, {"size", Into<&SkinSource::mSize>}},
    .elements{
        {"Cloth", Into<&SkinSource::mCloths, Each<std::uint32_t>>},
        {"Mark", Into<&SkinSource::mMarks, Each<std::uint32_t>>},
    },
};

namespace {

class SkinPainter {
public:
    SkinPainter(const SkinMesh& mesh, const SkinSource& source)
        : mMesh(mesh), mSource(source),
          mSize(int(source.mSize)), mPicture{source.mSize, source.mSize,
                                             std::vector<BFPixel>(source.mSize * source.mSize)}
    {
    }

    PaintedPicture Paint()
    {
        for (const SkinFace& face : mMesh.faces) {
            PaintFace(face);
        }
        FillBackground(mPicture);
        return mPicture;
    }

private:
    void PaintFace(const SkinFace& face)
    {
        const auto cloth = std::ranges::find(mSource.mCloths, face.cloth, &SkinCloth::mName);
        std::array<BFVector3, 3> places;
        std::array<BFVector2, 3> points;
        for (std::size_t i = 0; i < 3; ++i) {
            const SkinCorner& corner = mMesh.corners[std::size_t(face.corners[i])];
            places[i] = corner.position + corner.paint;
            points[i] = face.picture[i] * float(mSize);
        }
        const auto area = [](const BFVector2& a, const BFVector2& b, const BFVector2& c) {
            return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        };
        const float whole = area(points[0], points[1], points[2]);
        if (cloth == mSource.mCloths.end() || std::abs(whole) < 1e-6f) {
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
                    mPicture.pixels[std::size_t(y * mSize + x)] =
                        GetColour(*cloth, a * places[0] + b * places[1] + c * places[2]);
                }
            }
        }
    }

    // By the place on the body: patterns go on from one tube to the next.
    BFPixel GetColour(const SkinCloth& cloth, const BFVector3& place) const
    {
        const auto getNoise = [&place](float hills) { // in a metre
            const BFVector3 at = hills * place;
            const BFPerlinNoise& noise = BFPerlinNoise::Get();
            return noise.PerlinNoise3D(at.x, at.y, at.z) +
                   noise.PerlinNoise3D(2 * at.x, 2 * at.y, 2 * at.z) / 2;
        };
        BFVector3 colour = cloth.mColour;
        if (cloth.mSpots.x >= 0) {
            colour += GetStep(-0.04f, 0.06f, getNoise(8)) * (cloth.mSpots - colour);
        }
        colour *= 1 + cloth.mFolds * std::clamp(2 * getNoise(13), -1.0f, 1.0f);
        for (const SkinMark& mark : mSource.mMarks) {
            const BFVector3 way = place - mark.mAt;
            const BFVector3 part = {way.x / mark.mSize.x, way.y / mark.mSize.y, way.z / mark.mSize.z};
            colour += GetStep(0.3f, 0.2f, part.LengthSquared()) * (mark.mColour - colour);
        }
        const auto part = [](float value) { return std::uint8_t(std::clamp(value, 0.0f, 255.0f)); };
        return {255, part(colour.z), part(colour.y), part(colour.x)};
    }

    // What is next to somebody gets his colour, so that no background shows at his rims.
    void FillBackground(PaintedPicture& picture) const
    {
        constexpr int kRounds = 24;
        for (int round = 0; round < kRounds; ++round) {
            const std::vector<BFPixel> before = picture.pixels;
            for (int i = 0; i < int(before.size()); ++i) {
                for (const int way : {-1, 1, -mSize, mSize}) {
                    const int other = i + way;
                    if (before[std::size_t(i)].alpha == 0 && other >= 0 && other < int(before.size()) &&
                        before[std::size_t(other)].alpha != 0) {
                        picture.pixels[std::size_t(i)] = before[std::size_t(other)];
                    }
                }
            }
        }
    }

    const SkinMesh& mMesh;
    const SkinSource& mSource;
    int mSize;
    PaintedPicture mPicture;
};

} // namespace

PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source)
{
    return SkinPainter(mesh, source).Paint();
}
