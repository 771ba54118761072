#include "tools/makedata/heads/HeadModel.h"

#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLTag.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/heads/HeadSurface.h"

constinit const Form<HeadPush> HeadPush::kForm = {
    .fields{
        {"at", Into<&HeadPush::mAt>},
        {"size", Into<&HeadPush::mSize>},
        {"by", Into<&HeadPush::mBy>},
        {"pair", Into<&HeadPush::mIsPaired>},
        {"below", Into<&HeadPush::mIsBelow>},
    },
    .unknown = kUnknownNames,
};

BFVector3 HeadPush::Get(const BFVector3& point) const
{
    const auto get = [&](float side) {
        const BFVector3 gap = BFVector3(point.x, side * point.y, point.z) - mAt;
        return GetStep(1, 0, GetReach(gap, mSize)) * BFVector3(mBy.x, side * mBy.y, mBy.z);
    };
    return mIsPaired ? get(1) + get(-1) : get(1);
}

HeadPushes ReadPushes(const BFXMLTag& tag)
{
    HeadPushes pushes;
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Push") {
            pushes.emplace_back().ParseXML(child);
        }
    }
    return pushes;
}

BFVector3 Push(const HeadPushes& pushes, const HeadCorner& corner)
{
    BFVector3 way;
    for (const HeadPush& push : pushes) {
        way += !push.mIsBelow || corner.isBelow ? push.Get(corner.position) : BFVector3();
    }
    return way;
}

HeadModel::HeadModel(const BFXMLTag& tag)
{
    std::vector<HeadSlit> slits;
    mFace.ParseXML(tag);
    CheckElements<Face>(tag, {"Clay", "Slit", "Morph"});
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Clay") {
            mClay.Add().ParseXML(child);
        } else if (child.GetName() == "Slit") {
            slits.emplace_back().ParseXML(child);
        } else if (child.GetName() == "Morph") {
            CheckElements<HeadPush>(child, {"Push"});
            mMorphs.push_back({GetText(child, "name"), ParseFloat(GetText(child, "left", "0").View()),
                               ParseFloat(GetText(child, "right", "0").View()), ReadPushes(child)});
        }
    }
    if (slits.size() < 2) {
        EndForUnknown("slit of", slits.empty() ? "eyes" : "mouth");
    }
    ByType::Parse(GetText(tag, "eye"), mEye);
    mGrid.emplace(mClay, slits);
    mLight = FindLight(*mGrid, mClay);
    constexpr float kOver = 0.0006f; // overlap of the upper lid over the lower one
    const HeadSlit& eye = slits.front();
    mClosed = mGrid->Reopen(0, -eye.mDown - kOver, eye.mDown);
}

const HeadMorph& HeadModel::GetMorph(const BFString& name) const
{
    const auto morph = std::ranges::find(mMorphs, name, &HeadMorph::name);
    if (morph == mMorphs.end()) {
        EndForUnknown("shape", name.View());
    }
    return *morph;
}

BFVector3 HeadModel::GetWay(const HeadMorph& morph, std::size_t number, float side) const
{
    HeadCorner corner = mGrid->GetCorners()[number];
    BFVector3 way = (side > 0 ? morph.left : morph.right) * (mClosed[number] - corner.position);
    way.y *= side;
    corner.position.y *= side;
    return way + Push(morph.pushes, corner);
}
