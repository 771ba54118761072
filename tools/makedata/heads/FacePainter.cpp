#include "tools/makedata/heads/FacePainter.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/heads/HeadSurface.h"

#include <algorithm>
#include <cmath>

namespace {

BFVector3 Mix(const BFVector3& from, const BFVector3& to, float part)
{
    return from + part * (to - from);
}
BFVector3 Tint(const BFVector3& colour, const BFVector3& by)
{
    return {colour.x * by.x, colour.y * by.y, colour.z * by.z};
}

// Hair from close up: strands that run down from the crown.
float GetStrands(const BFVector3& point)
{
    const float angle = std::atan2(point.y, point.x + 0.02f), height = point.z;
    return GetGrain({14 * angle, 25 * height, 3}) * 0.5f + GetGrain({55 * angle, 40 * height, 7}) * 0.5f;
}

} // namespace

HeadLight FindLight(const HeadGrid& grid, const Clay& clay)
{
    constexpr float kNear = 0.008f, kFar = 0.045f;
    HeadLight light;
    for (const HeadCorner& corner : grid.GetCorners()) {
        light.near.push_back(1 - clay.GetShade(corner.position, corner.normal, kNear));
        light.far.push_back(1 - clay.GetShade(corner.position, corner.normal, kFar));
    }
    return light;
}

BFVector3 GetEyeColour(const Face& face, float aside, float above)
{
    constexpr float kIris = 0.0059f, kPupil = 0.0023f, kSoft = 0.0005f;
    const float out = std::hypot(aside, above), angle = std::atan2(above, aside);
    BFVector3 colour = {156, 149, 142};
    colour = Mix(colour, {150, 112, 102}, GetStep(0.007f, 0.014f, std::abs(aside))); // redder in the corners
    const float rays = 0.85f + 0.3f * GetGrain({4 * std::cos(angle), 4 * std::sin(angle), 200 * out});
    const BFVector3 iris = face.mEyes * (rays * std::lerp(1.0f, 0.35f, GetStep(kPupil, kIris, out)));
    colour = Mix(iris, colour, GetStep(kIris - kSoft, kIris + kSoft, out));
    colour = Mix({10, 8, 8}, colour, GetStep(kPupil - kSoft, kPupil + kSoft, out));
    colour *= std::lerp(1.0f, 0.35f, GetStep(-0.0005f, 0.0055f, above)); // shaded by the upper lid
    const float glint = std::hypot(aside + 0.0021f, above - 0.0021f);
    return Mix({230, 230, 230}, colour, GetStep(0.0004f, 0.0011f, glint));
}

namespace {

class FacePainter {
public:
    FacePainter(PaintedPicture& picture, const HeadGrid& grid, const HeadLight& light, const Face& face)
        : mPicture(picture), mGrid(grid), mLight(light), mFace(face), mEye(grid.GetSlits().front()),
          mMouth(grid.GetSlits().back())
    {
    }

    void Paint()
    {
        const int wide = int(mPicture.width), high = int(kSkinEnd * float(mPicture.height));
        for (int y = 0; y < high; ++y) {
            for (int x = 0; x < wide; ++x) {
                const float across = 2 * (float(x) + 0.5f) / float(wide) - 1;
                const BFVector3 colour =
                    GetColour({std::abs(across), (float(y) + 0.5f) / float(high)}, across < 0 ? -1.0f : 1.0f);
                mPicture.pixels[std::size_t(y * wide + x)] = MakePixel(colour);
            }
        }
    }

private:
    struct Spot {
        BFVector3 place, normal;
        float near, far; // ambient light, dimmed by near and by farther parts of the head
        int slit = -1;   // the slit that contains the spot; -1: none
        float depth = 0; // within the slit: 0 at the upper edge, 1 at the lower one
    };

    Spot FindSpot(const BFVector2& picture, float side) const
    {
        const BFVector2 at = mGrid.FindPlace(picture);
        const int row = std::min(int(at.y), mGrid.GetRows() - 2),
                  column = std::min(int(at.x), HeadGrid::kColumns - 1);
        const float down = at.y - float(row), across = at.x - float(column);
        const auto mix = [&](auto get) {
            const auto edge = [&](int r) {
                return get(r, column) * (1 - across) + get(r, column + 1) * across;
            };
            return edge(row) * (1 - down) + edge(row + 1) * down;
        };
        const auto number = [](int r, int c) { return std::size_t(r * (HeadGrid::kColumns + 1) + c); };
        Spot spot;
        spot.place = mix([&](int r, int c) { return mGrid.Get(r, c).position; });
        spot.normal = mix([&](int r, int c) { return mGrid.Get(r, c).normal; });
        spot.near = mix([&](int r, int c) { return mLight.near[number(r, c)]; });
        spot.far = mix([&](int r, int c) { return mLight.far[number(r, c)]; });
        spot.place.y *= side;
        const int nearest = column + (across > 0.5f);
        const int upper = mGrid.Get(row, nearest).crease, lower = mGrid.Get(row + 1, nearest).crease;
        if (upper > 0 && lower > 0) {
            spot.slit = (upper - 1) / 3;
            spot.depth = (down + (upper % 3 == 2 ? 1 : 0)) / 2;
        }
        return spot;
    }

    BFVector3 GetColour(const BFVector2& picture, float side) const
    {
        const Spot spot = FindSpot(picture, side);
        const BFVector3 colour = GetLitSkin(spot);
        if (spot.slit < 0) {
            return colour;
        }
        const bool isEye = spot.slit == 0;
        const HeadSlit& slit = isEye ? mEye : mMouth;
        const float part = slit.GetPart(std::abs(spot.place.y));
        BFVector3 inside = {38, 14, 12};
        if (isEye) { // distant models have no eyeballs, only this paint
            const float above = std::lerp(mEye.mUp, -mEye.mDown, spot.depth);
            inside = GetEyeColour(mFace, std::abs(spot.place.y) - mEye.mAt.y, above) *
                     (GetStep(0, 0.25f, spot.depth) * GetStep(1.1f, 0.8f, spot.depth));
        }
        return Mix(colour, inside, GetStep(0.98f, 0.85f, std::abs(part)));
    }

    BFVector3 GetLitSkin(const Spot& spot) const
    {
        BFVector3 colour;
        float bare = 1;
        std::vector<std::pair<const FaceCover*, float>> covers; // the visible ones, with their shares
        for (const FaceCover& cover : mFace.mCovers.Items()) {
            if (const float share = mFace.GetCover(cover, spot.place, true); share > 0) {
                covers.emplace_back(&cover, share);
                bare *= 1 - share;
            }
        }
        if (bare > 0) {
            colour = GetSkin(spot);
        }
        for (const auto& [cover, share] : covers) {
            colour = Mix(colour, GetCover(*cover, spot), share);
        }
        const float form = 0.74f + 0.14f * spot.normal.z; // the sun adds the rest
        colour *= form * std::lerp(0.35f, 1.0f, spot.near) * std::lerp(0.62f, 1.05f, spot.far);
        if (bare <= 0) {
            return colour;
        }
        // Sheen on forehead, nose and cheeks.
        constexpr float kSheen = 34, kSharp = 14;
        const float glance = 0.75f * spot.normal.x + 0.66f * spot.normal.z;
        const float grain = 0.8f + 0.5f * GetGrain(700 * spot.place);
        return colour +
               bare * grain * kSheen * std::pow(std::max(glance, 0.0f), kSharp) * BFVector3(1, 0.95f, 0.9f);
    }

    BFVector3 GetSkin(const Spot& spot) const
    {
        const BFVector3& place = spot.place;
        BFVector3 colour = mFace.mSkin * (1 + 0.05f * GetGrain(45 * place) + 0.045f * GetGrain(600 * place) +
                                          0.035f * GetGrain(1500 * place));
        colour =
            Tint(colour, Mix({1, 1, 1}, {1.05f, 0.95f, 0.93f}, std::clamp(GetGrain(70 * place), 0.0f, 1.0f)));
        for (const FaceBall& mark : mFace.mMarks.Items()) {
            colour = Mix(colour, Tint(colour, mark.mColour / 128), mark.Get(place));
        }
        const float lips = GetLips(place);
        if (lips > 0) {
            colour =
                Mix(colour, mFace.mLips * (1 + 0.1f * GetGrain({500 * place.y, 0, 120 * place.z})), lips);
        }
        colour = Mix(colour, mFace.mHair, (1 - lips) * GetBeard(place));
        for (const FaceLine& line : mFace.mLines.Items()) {
            colour *= 1 - mFace.mAge * line.Get(place);
        }
        colour = Mix(colour, mFace.mHair, 0.88f * GetBrow(place));
        return colour * (1 - GetLashes(place));
    }

    float GetBeard(const BFVector3& place) const
    {
        constexpr float kWide = 0.036f, kSoft = 0.014f, kLow = 0.003f; // shape of a moustache
        const bool isAbove = place.z > mMouth.mAt.z + kLow;
        const float growth =
            std::max(mFace.mStubble,
                     isAbove ? mFace.mMoustache * GetStep(kWide, kWide - kSoft, std::abs(place.y)) : 0);
        float beard = 0;
        for (const FaceBall& part : mFace.mBeards.Items()) {
            beard += growth > 0 ? part.Get(place) : 0;
        }
        return beard > 0 ? std::min(growth * GetStep(0.1f, 1, beard) *
                                        std::clamp(0.75f + 0.6f * GetGrain(900 * place), 0.0f, 1.0f),
                                    1.0f)
                         : 0;
    }

    float GetLips(const BFVector3& place) const
    {
        const float part = mMouth.GetPart(place.y), above = place.z - mMouth.mAt.z;
        const float open = std::max(1 - part * part, 0.0f);
        const float bow = 1 - 0.22f * std::exp(-part * part / 0.02f);
        const float reach =
            mFace.mFull * (above > 0 ? 0.0085f * bow * std::pow(open, 0.8f) : 0.0105f * std::pow(open, 0.6f));
        return place.x > 0 && reach > 0 ? 0.75f * GetStep(1.1f, 0.75f, std::abs(above) / reach) : 0;
    }

    // The eyebrow: single hairs that lean outwards.
    float GetBrow(const BFVector3& place) const
    {
        constexpr float kInner = 0.011f, kOuter = 0.053f, kHeight = 0.0985f, kArch = 0.0055f;
        const float part = (std::abs(place.y) - kInner) / (kOuter - kInner);
        if (part < 0 || part > 1 || place.x < 0 || mFace.mBrow <= 0) {
            return 0;
        }
        const float above =
            place.z - kHeight - kArch * std::sin(kBFPi * std::pow(part, 1.4f)) + 0.003f * part;
        const float thick = mFace.mBrow * std::lerp(1.15f, 0.5f, part) * GetStep(-0.08f, 0.12f, part);
        const float cover = GetStep(1.2f, 0.5f, std::abs(above) / thick);
        if (cover <= 0) {
            return 0;
        }
        const float hairs =
            GetGrain({800 * std::abs(place.y) + 500 * place.z, 160 * place.z, place.y < 0 ? 5.0f : 0.0f});
        return cover * std::clamp(0.8f + 0.7f * hairs, 0.0f, 1.0f);
    }

    // Darkens the edges of the lids, mainly of the upper one, and the fold above it.
    float GetLashes(const BFVector3& place) const
    {
        const float part = mEye.GetPart(std::abs(place.y));
        if (std::abs(part) > 1.15f || place.x < 0) {
            return 0;
        }
        const float open = HeadSlit::GetOpening(part);
        const float above = place.z - mEye.mAt.z - mEye.mTilt * part / 2;
        const float upper = std::abs(above - open * mEye.mUp), lower = std::abs(above + open * mEye.mDown);
        const float fold = std::abs(above - open * mEye.mUp - 0.0045f);
        return GetStep(1.1f, 0.9f, std::abs(part)) *
               std::max({0.75f * GetStep(0.002f, 0.0004f, upper), 0.4f * GetStep(0.0015f, 0.0002f, lower),
                         0.25f * GetStep(0.0016f, 0, fold)});
    }

    static BFVector3 GetCover(const FaceCover& cover, const Spot& spot)
    {
        const BFVector3& place = spot.place;
        if (cover.mKind == FaceCover::Kind::Hair) {
            const float gloss = std::max(0.5f * spot.normal.x + 0.85f * spot.normal.z, 0.0f);
            return cover.mColour * (0.95f + 0.6f * GetStrands(place) + 0.6f * gloss * gloss * gloss * gloss);
        }
        const float angle = std::atan2(place.y, place.x);
        const float weave = cover.mKind == FaceCover::Kind::Wool
                                ? 0.1f * std::sin(130 * angle) * (1 + GetGrain(300 * place))
                                : 0.04f * GetGrain(900 * place);
        return cover.mColour * (1 + weave + 0.1f * GetGrain(60 * place));
    }

    PaintedPicture& mPicture;
    const HeadGrid& mGrid;
    const HeadLight& mLight;
    const Face& mFace;
    const HeadSlit &mEye, &mMouth;
};

} // namespace

void PaintFace(PaintedPicture& picture, const HeadGrid& grid, const HeadLight& light, const Face& face)
{
    FacePainter(picture, grid, light, face).Paint();
}
