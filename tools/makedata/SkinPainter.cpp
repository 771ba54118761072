#include "tools/makedata/SkinPainter.h"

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
        : mMesh(mesh), mSource(source), mBox(GetSkinBox(mesh)), mSize(int(source.mSize)),
          mPixels(source.mSize * source.mSize)
    {
    }

    PaintedPicture Paint()
    {
        for (const SkinFace& face : mMesh.faces) {
            AddFace(face);
        }
        PaintedPicture picture = {mSource.mSize, mSource.mSize, std::vector<BFPixel>(mPixels.size())};
        const PaintedPicture spots = PaintNoise(14, 0.48f, 0.53f, 3), folds = PaintNoise(24, 0.2f, 0.8f, 7);
        for (std::size_t i = 0; i < mPixels.size(); ++i) {
            if (mPixels[i].cloth) {
                picture.pixels[i] =
                    GetColour(i, float(spots.pixels[i].red) / 255, float(folds.pixels[i].red) / 255);
            }
        }
        FillBackground(picture);
        return picture;
    }

private:
    struct Pixel {
        const SkinCloth* cloth = nullptr; // null: nobody
        float depth = 0;                  // greater is nearer
        BFVector3 place{};
    };

    PaintedPicture PaintNoise(float hills, float from, float to, int seed) const
    {
        PictureLayer ground, noise;
        ground.mColor = {};
        noise.mShape = PictureLayer::Shape::Noise;
        noise.mColor = {255, 255, 255};
        noise.mColumns = noise.mRows = hills;
        noise.mFrom = from;
        noise.mTo = to;
        noise.mSeed = seed;
        return ::Paint({ground, noise}, mSource.mSize, mSource.mSize);
    }

    void AddFace(const SkinFace& face)
    {
        const auto cloth = std::ranges::find(mSource.mCloths, face.cloth, &SkinCloth::mName);
        const std::array<BFVector3, 3> places = mMesh.GetPlaces(face);
        const bool isBehind = IsSeenFromBehind(places);
        std::array<BFVector2, 3> points;
        for (std::size_t i = 0; i < 3; ++i) {
            points[i] = GetSkinPlace(mBox, places[i], isBehind) * float(mSize);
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
                if (std::min({a, b, c}) < 0) {
                    continue;
                }
                const BFVector3 place = a * places[0] + b * places[1] + c * places[2];
                const float depth = isBehind ? -place.x : place.x;
                Pixel& pixel = mPixels[std::size_t(y * mSize + x)];
                if (!pixel.cloth || depth > pixel.depth) {
                    pixel = {&*cloth, depth, place};
                }
            }
        }
    }

    BFPixel GetColour(std::size_t index, float spots, float folds) const
    {
        const Pixel& pixel = mPixels[index];
        const SkinCloth& cloth = *pixel.cloth;
        BFVector3 colour = cloth.mColour;
        if (cloth.mSpots.x >= 0) {
            colour += spots * (cloth.mSpots - colour);
        }
        colour *= 1 + cloth.mFolds * (2 * folds - 1);
        for (const SkinMark& mark : mSource.mMarks) {
            const BFVector3 way = pixel.place - mark.mAt;
            const BFVector3 part = {way.x / mark.mSize.x, way.y / mark.mSize.y, way.z / mark.mSize.z};
            if (part.LengthSquared() < 0.25f) {
                colour = mark.mColour;
            }
        }
        if (IsInCorner(int(index))) {
            colour *= 0.75f;
        }
        const auto part = [](float value) { return std::uint8_t(std::clamp(value, 0.0f, 255.0f)); };
        return {255, part(colour.z), part(colour.y), part(colour.x)};
    }

    // Beside something that stands out, which keeps the light away.
    bool IsInCorner(int index) const
    {
        constexpr float kStep = 0.007f, kFar = 0.08f;
        for (const int way : {-1, 1, -mSize, mSize}) {
            const int other = index + way;
            if (other < 0 || other >= int(mPixels.size()) || !mPixels[std::size_t(other)].cloth) {
                continue;
            }
            const float step = mPixels[std::size_t(other)].depth - mPixels[std::size_t(index)].depth;
            if (step > kStep && step < kFar) {
                return true;
            }
        }
        return false;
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
    BFBox mBox;
    int mSize;
    std::vector<Pixel> mPixels;
};

} // namespace

BFBox GetSkinBox(const SkinMesh& mesh)
{
    constexpr float kRim = 0.02f; // simpler models are a little wider
    BFBox box;
    box.SetFromPoints({});
    for (const SkinCorner& corner : mesh.corners) {
        box.AddPoint(corner.position);
    }
    return {box.min - BFVector3(kRim, kRim, kRim), box.max + BFVector3(kRim, kRim, kRim)};
}

bool IsSeenFromBehind(const std::array<BFVector3, 3>& face)
{
    return (face[1] - face[0]).Cross(face[2] - face[0]).x < 0;
}

BFVector2 GetSkinPlace(const BFBox& box, const BFVector3& position, bool isBehind)
{
    const float fromRight = (position.y - box.min.y) / (box.max.y - box.min.y);
    const float across = std::clamp(isBehind ? 1 - fromRight : fromRight, 0.0f, 1.0f);
    const float down = (box.max.z - position.z) / (box.max.z - box.min.z);
    return {(across + (isBehind ? 1.0f : 0.0f)) / 2, std::clamp(down, 0.0f, 1.0f)};
}

PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source)
{
    return SkinPainter(mesh, source).Paint();
}
