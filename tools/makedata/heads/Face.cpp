#include "tools/makedata/heads/Face.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/heads/HeadSurface.h"
#include "tools/makedata/pictures/Painter.h"

#include <algorithm>
#include <cmath>

constinit const Form<FaceBall> FaceBall::kForm = {
    .fields{
        {"at", Into<&FaceBall::mAt>},
        {"size", Into<&FaceBall::mSize>},
        {"colour", Into<&FaceBall::mColour, HexColor>},
        {"amount", Into<&FaceBall::mAmount>},
        {"pair", Into<&FaceBall::mIsPaired>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<FaceLine> FaceLine::kForm = {
    .fields{
        {"at", Into<&FaceLine::mAt>},
        {"to", Into<&FaceLine::mTo>},
        {"wide", Into<&FaceLine::mWide>},
        {"amount", Into<&FaceLine::mAmount>},
        {"bend", Into<&FaceLine::mBend>},
        {"pair", Into<&FaceLine::mIsPaired>},
    },
    .unknown = kUnknownNames,
};

template <> inline constexpr Vocabulary kVocabulary<FaceCover::Kind> = {{"hair", "wool", "cloth"}};
constinit const Form<FaceCover> FaceCover::kForm = {
    .fields{
        {"kind", Into<&FaceCover::mKind>},
        {"colour", Into<&FaceCover::mColour, HexColor>},
        {"front", Into<&FaceCover::mFront>},
        {"temple", Into<&FaceCover::mTemple>},
        {"ear", Into<&FaceCover::mEar>},
        {"nape", Into<&FaceCover::mNape>},
        {"thick", Into<&FaceCover::mThick>},
        {"soft", Into<&FaceCover::mSoft>},
        {"rough", Into<&FaceCover::mRough>},
        {"below", Into<&FaceCover::mIsBelow>},
    },
    .elements{{"Hole", Into<&FaceCover::mHoles, Each<std::uint32_t>>}},
    .unknown = kUnknownNames,
};

constinit const Form<Face> Face::kForm = {
    .fields{
        {"skin", Into<&Face::mSkin, HexColor>},
        {"lips", Into<&Face::mLips, HexColor>},
        {"eyes", Into<&Face::mEyes, HexColor>},
        {"hair", Into<&Face::mHair, HexColor>},
        {"brow", Into<&Face::mBrow>},
        {"stubble", Into<&Face::mStubble>},
        {"moustache", Into<&Face::mMoustache>},
        {"age", Into<&Face::mAge>},
        {"full", Into<&Face::mFull>},
    },
    .elements{
        {"Mark", Into<&Face::mMarks, Each<std::uint32_t>>},
        {"Bare", Into<&Face::mBare, Each<std::uint32_t>>},
        {"Beard", Into<&Face::mBeards, Each<std::uint32_t>>},
        {"Line", Into<&Face::mLines, Each<std::uint32_t>>},
        {"Cover", Into<&Face::mCovers, Each<std::uint32_t>>},
    },
    .ignored{"file", "models", "size", "wears", "shape", "eye", "start", "count", "skins", "hairs", "irises",
             "beards", "ages"}, // see Heads.cpp
    .unknown = kUnknownAttributes,
};

float FaceBall::Get(const BFVector3& point) const
{
    const auto get = [this](const BFVector3& way) {
        const bool isFar =
            std::abs(way.x) > mSize.x || std::abs(way.y) > mSize.y || std::abs(way.z) > mSize.z;
        return isFar ? 0 : GetStep(1, 0.2f, GetReach(way, mSize));
    };
    const float other = mIsPaired ? get(BFVector3(point.x, -point.y, point.z) - mAt) : 0;
    return mAmount * std::max(get(point - mAt), other);
}

float FaceLine::Get(const BFVector3& point) const
{
    const auto get = [this](float y, float z) {
        const BFVector2 along = {mTo.y - mAt.y, mTo.z - mAt.z}, way = {y - mAt.y, z - mAt.z};
        const float part = std::clamp(way.Dot(along) / along.LengthSquared(), 0.0f, 1.0f);
        BFVector2 gap = way - along * part;
        gap.y -= 4 * mBend * part * (1 - part);
        const float thin = 0.35f + 0.65f * std::sqrt(std::max(4 * part * (1 - part), 0.0f));
        return thin * GetStep(mWide, 0, std::sqrt(gap.LengthSquared()));
    };
    if (point.x < 0.02f) {
        return 0;
    }
    return mAmount * std::max(get(point.y, point.z), mIsPaired ? get(-point.y, point.z) : 0);
}

float FaceCover::Get(const BFVector3& point, bool strays) const
{
    const float line = GetBorder({mFront, mTemple, mEar, mNape}, point.x, point.y);
    float above = point.z - line;
    above += strays ? mRough * (GetGrain(160 * point) + GetGrain(520 * point)) : 0;
    above = mIsBelow ? -above : above;
    float cover = GetStep(-mSoft, mSoft, above);
    for (const FaceBall& hole : mHoles.Items()) {
        cover *= GetStep(0.3f, 0.15f, hole.Get(point));
    }
    return cover;
}

float Face::GetCover(const FaceCover& cover, const BFVector3& point, bool strays) const
{
    float share = cover.Get(point, strays);
    for (const FaceBall& bare : mBare.Items()) {
        share *= cover.mKind == FaceCover::Kind::Hair ? std::max(1 - bare.Get(point), 0.0f) : 1;
    }
    return share;
}
