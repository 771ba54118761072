#include "tools/makedata/people/SkinPainter.h"

#include "common/code/core/BFPerlinNoise.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Processors.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

constinit const Form<SkinCloth> SkinCloth::kForm = {
    .fields{
        {"name", Into<&SkinCloth::mName>},
        {"colour", Into<&SkinCloth::mColour, HexColor>},
        {"spots", Into<&SkinCloth::mSpots, HexColor>},
        {"specks", Into<&SkinCloth::mSpecks, HexColor>},
        {"spotSize", Into<&SkinCloth::mSpotSize>},
        {"checks", Into<&SkinCloth::mChecks, HexColor>},
        {"checkSize", Into<&SkinCloth::mCheckSize>},
        {"folds", Into<&SkinCloth::mFolds>},
        {"creases", Into<&SkinCloth::mCreases>},
        {"weave", Into<&SkinCloth::mWeave>},
        {"wear", Into<&SkinCloth::mWear>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<SkinSource> SkinSource::kForm = {
    .fields{
        {"file", Into<&SkinSource::mFile>},
        {"size", Into<&SkinSource::mSize>},
        {"shadows", Into<&SkinSource::mHasShadows>},
        {"dusty", Into<&SkinSource::mDusty>},
    },
    .elements{
        {"Cloth", Into<&SkinSource::mCloths, Each<std::uint32_t>>},
    },
    .ignored{"groups", "models", "women", "arms"}, // see People.cpp
    .unknown = kUnknownAttributes,
};

namespace {

float GetNoise(const BFVector3& place, float hills) // hills: per metre
{
    const BFVector3 at = hills * place;
    const BFPerlinNoise& noise = BFPerlinNoise::Get();
    return noise.PerlinNoise3D(at.x, at.y, at.z) + noise.PerlinNoise3D(2 * at.x, 2 * at.y, 2 * at.z) / 2;
}

using Pixel = SkinLayout::Pixel;

struct Surface { // the surface at one pixel
    BFVector3 colour;
    float height = 0; // above the tube, in metres
};

// Paints a patch of a tube over what lies below it.
class PatchBrush {
public:
    PatchBrush(const TubePatch& patch, const SkinCloth* cloth)
        : mPatch(patch), mCloth(cloth), mCos(std::cos(patch.mTurn * kBFPi / 180)),
          mSin(std::sin(patch.mTurn * kBFPi / 180)), mReach(std::hypot(patch.mHigh, patch.mWide) / 2)
    {
    }

    void Paint(Surface& surface, const Pixel& pixel) const
    {
        for (int i = 0; i < mPatch.mCount; ++i) {
            const float down = pixel.down - mPatch.mDown - float(i) * mPatch.mStepDown,
                        round = mPatch.mRound + float(i) * mPatch.mStepRound;
            PaintAt(surface, down, pixel.round - round, pixel.girth);
            if (mPatch.mIsPaired) {
                PaintAt(surface, down, 1 - pixel.round - round, pixel.girth);
            }
        }
    }

private:
    void PaintAt(Surface& surface, float y, float round, float girth) const
    {
        const float x = (round - std::round(round)) * girth;
        if (std::abs(y) > mReach || std::abs(x) > mReach) {
            return;
        }
        const float u = mCos * x + mSin * y, v = mCos * y - mSin * x;
        const float corner = std::min({mPatch.mCorner, mPatch.mWide / 2, mPatch.mHigh / 2});
        const float right = std::abs(u) - mPatch.mWide / 2 + corner,
                    below = std::abs(v) - mPatch.mHigh / 2 + corner;
        const float inside = corner - std::hypot(std::max(right, 0.0f), std::max(below, 0.0f)) -
                             std::min(std::max(right, below), 0.0f); // distance from the edge
        float cover = GetStep(0, mPatch.mSoft, inside);
        if (mPatch.mFrame > 0) {
            cover *= 1 - GetStep(mPatch.mFrame, mPatch.mFrame + mPatch.mSoft, inside);
        }
        if (mCloth && mCloth->mColour.x >= 0) {
            surface.colour += cover * (mCloth->mColour - surface.colour);
        }
        surface.height += cover * mPatch.mThick;
        if (mPatch.mStitch > 0) {
            Stitch(surface, std::abs(inside - mPatch.mStitch), right > below ? v : u);
        }
    }

    static void Stitch(Surface& surface, float distance, float along)
    {
        constexpr float kThread = 0.0012f, kStitch = 0.005f;
        const float part = along / kStitch, dash = std::abs(part - std::floor(part) - 0.5f);
        const float cover = (1 - GetStep(0, 1.6f * kThread, distance));
        surface.height -= cover * 0.0006f;
        surface.colour *= 1 + cover * GetStep(0.4f, 0.2f, dash) * 0.22f;
    }

    const TubePatch& mPatch;
    const SkinCloth* mCloth;
    float mCos, mSin, mReach;
};

class SkinPainter {
public:
    SkinPainter(const SkinLayout& layout, const SkinSource& source)
        : mLayout(layout), mSource(source), mSize(layout.GetSize()),
          mSurfaces(std::size_t(mSize) * std::size_t(mSize)), mHeights(mSurfaces.size()),
          mPicture{std::uint32_t(mSize), std::uint32_t(mSize), std::vector<BFPixel>(mSurfaces.size())}
    {
    }

    PaintedPicture Paint()
    {
        FindLooks();
        ForEachPixel([this](std::size_t i, const Look& look) { mSurfaces[i] = Cover(mLayout.Get(i), look); });
        Blur();
        ForEachPixel([this](std::size_t i, const Look& look) { mPicture.pixels[i] = Light(i, *look.cloth); });
        FillBackground();
        return std::move(mPicture);
    }

private:
    struct Look { // how one tube is painted
        const SkinCloth* cloth;
        std::vector<PatchBrush> patches;
    };

    const SkinCloth* FindCloth(const BFString& name) const
    {
        const auto cloth = std::ranges::find(mSource.mCloths, name, &SkinCloth::mName);
        return cloth == mSource.mCloths.end() ? nullptr : &*cloth;
    }

    void FindLooks()
    {
        for (std::size_t i = 0; i < mSurfaces.size(); ++i) {
            const Tube* const tube = mLayout.Get(i).tube;
            if (!tube || mLooks.contains(tube)) {
                continue;
            }
            Look& look = mLooks[tube];
            look.cloth = FindCloth(tube->mCloth);
            if (!look.cloth || look.cloth->mColour.x < 0) {
                EndForUnknown(look.cloth ? "colour of the cloth" : "cloth", tube->mCloth.View());
            }
            for (const TubePatch& patch : tube->mPatches.Items()) {
                const SkinCloth* const cloth = FindCloth(patch.mCloth);
                if (cloth || patch.mCloth.IsEmpty()) { // otherwise this skin doesn't have the patch
                    look.patches.emplace_back(patch, cloth);
                }
            }
        }
    }

    template <class Act> void ForEachPixel(Act act) const // skips unused pixels
    {
        ForEachAtOnce(mSize, [=, this](int row) {
            const Tube* tube = nullptr;
            const Look* look = nullptr;
            for (auto i = std::size_t(row * mSize); i < std::size_t((row + 1) * mSize); ++i) {
                if (const Tube* const next = mLayout.Get(i).tube; next != tube) {
                    tube = next;
                    look = tube ? &mLooks.at(tube) : nullptr;
                }
                if (look) {
                    act(i, *look);
                }
            }
        });
    }

    Surface Cover(const Pixel& pixel, const Look& look) const
    {
        const float creases = look.cloth->mCreases;
        Surface surface = {GetColour(*look.cloth, pixel), creases > 0 ? creases * GetCrease(pixel.place) : 0};
        for (const TubeFolds& folds : pixel.tube->mFolds.Items()) {
            surface.height += folds.GetHeight(pixel.down, pixel.round);
        }
        for (const PatchBrush& patch : look.patches) {
            patch.Paint(surface, pixel);
        }
        return surface;
    }

    static float GetCrease(const BFVector3& place)
    {
        const BFVector3 bent = place + 0.03f * BFVector3(GetNoise(place, 9), 0, GetNoise(place, 7));
        const float hill = GetNoise({bent.x, bent.y, 1.8f * bent.z}, 14);
        return 1.5f * std::sqrt(hill * hill + 0.01f);
    }

    // Depends on the place on the body: patterns continue from one tube to the next.
    BFVector3 GetColour(const SkinCloth& cloth, const Pixel& pixel) const
    {
        const BFVector3& place = pixel.place;
        BFVector3 colour = cloth.mColour;
        const auto addSpots = [&](const BFVector3& spots, float size, float least) {
            if (spots.x >= 0) {
                colour += GetStep(least, least + 0.035f,
                                  GetNoise({place.x, place.y + size, 1.4f * place.z}, 1 / size)) *
                          (spots - colour);
            }
        };
        addSpots(cloth.mSpots, cloth.mSpotSize, -0.02f);
        addSpots(cloth.mSpecks, 0.7f * cloth.mSpotSize, 0.14f);
        if (cloth.mChecks.x >= 0) {
            const auto getStripe = [&cloth](float at) {
                const float part = at / cloth.mCheckSize;
                return GetStep(0.2f, 0.24f, std::abs(part - std::floor(part) - 0.5f)) / 2;
            };
            colour +=
                (getStripe(pixel.down) + getStripe(pixel.round * pixel.girth)) * (cloth.mChecks - colour);
        }
        colour *= 1 + cloth.mFolds * std::clamp(2 * GetNoise(place, 13), -1.0f, 1.0f);
        colour *= 1 + cloth.mWeave * std::clamp(2 * GetNoise(place, 310), -1.0f, 1.0f);
        return colour;
    }

    // Averages the heights around each pixel: creases lie below the average, edges above it.
    void Blur()
    {
        constexpr int kReach = 5;
        std::vector<float> rows(mHeights.size());
        const auto blur = [this](std::vector<float>& to, int step, auto get) {
            ForEachPixel([&, step, get, this](std::size_t i, const Look&) {
                float sum = 0, count = 0;
                for (int way = -kReach; way <= kReach; ++way) {
                    const auto other =
                        std::size_t(std::clamp(int(i) + way * step, 0, int(mSurfaces.size()) - 1));
                    if (mLayout.AreOfOneTube(i, other)) {
                        sum += get(other);
                        ++count;
                    }
                }
                to[i] = sum / count;
            });
        };
        blur(rows, 1, [this](std::size_t i) { return mSurfaces[i].height; });
        blur(mHeights, mSize, [&rows](std::size_t i) { return rows[i]; });
    }

    BFPixel Light(std::size_t i, const SkinCloth& cloth) const
    {
        const Pixel& pixel = mLayout.Get(i);
        const float slope = GetSlope(i, 1) + GetSlope(i, std::size_t(mSize));
        const float over = std::clamp((mSurfaces[i].height - mHeights[i]) / 0.0015f, -1.0f, 1.0f);
        BFVector3 colour = mSurfaces[i].colour;
        colour += std::max(over, 0.0f) * cloth.mWear * (BFVector3(200, 195, 185) - colour);
        if (const float low = GetStep(0.55f, 0, pixel.place.z); low > 0) {
            const float dusty =
                mSource.mDusty * low * std::clamp(0.7f + GetNoise(pixel.place, 16), 0.0f, 1.0f);
            colour += dusty * (BFVector3(92, 82, 66) - colour);
        }
        colour *= 1 + 0.5f * slope / std::sqrt(1 + slope * slope) + 0.3f * std::min(over, 0.0f);
        const float open = mLayout.GetOpen(int(i) % mSize, int(i) / mSize);
        colour *= std::lerp(0.35f, 1.05f, std::min(1.25f * open, 1.0f));
        return MakePixel(colour);
    }

    // How much the slope to the next pixel brightens this one: light comes from above and in front.
    float GetSlope(std::size_t i, std::size_t step) const
    {
        constexpr BFVector3 kLight = {0.35f, 0, 0.94f};
        const std::size_t next = i + step;
        if (next >= mSurfaces.size() || !mLayout.AreOfOneTube(i, next)) {
            return 0;
        }
        const BFVector3 way = mLayout.Get(next).place - mLayout.Get(i).place;
        return (mSurfaces[i].height - mSurfaces[next].height) * way.Dot(kLight) /
               std::max(way.LengthSquared(), 1e-7f);
    }

    // Spreads the colours into unused pixels, so that no background shows at the edges of tubes.
    void FillBackground()
    {
        constexpr int kRounds = 24;
        std::vector<BFPixel>& pixels = mPicture.pixels;
        std::vector<int> border; // pixels that were coloured last
        for (int i = 0; i < int(pixels.size()); ++i) {
            if (pixels[std::size_t(i)].alpha != 0) {
                border.push_back(i);
            }
        }
        for (int round = 0; round < kRounds; ++round) {
            std::vector<std::pair<int, BFPixel>> next;
            for (const int way : {1, -1, mSize, -mSize}) {
                for (const int from : border) {
                    const int to = from + way;
                    if (to >= 0 && to < int(pixels.size()) && pixels[std::size_t(to)].alpha == 0) {
                        next.emplace_back(to, pixels[std::size_t(from)]);
                    }
                }
            }
            border.clear();
            for (const auto& [i, colour] : next) {
                if (std::exchange(pixels[std::size_t(i)], colour).alpha == 0) {
                    border.push_back(i);
                }
            }
        }
    }

    const SkinLayout& mLayout;
    const SkinSource& mSource;
    int mSize;
    std::map<const Tube*, Look> mLooks;
    std::vector<Surface> mSurfaces;
    std::vector<float> mHeights; // averages of the surroundings
    PaintedPicture mPicture;
};

} // namespace

PaintedPicture PaintSkin(const SkinLayout& layout, const SkinSource& source)
{
    return SkinPainter(layout, source).Paint();
}

PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source)
{
    return PaintSkin(SkinLayout(mesh, source.mSize, source.mHasShadows), source);
}
