#include "common/code/simcore/BFSimLadder.h"

#include "common/code/core/BFIntersect.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

BFSimLadder::~BFSimLadder()
{
    if (mBody && mBody->GetWorld()) {
        mBody->GetWorld()->Remove(mBody.Get());
    }
}

void BFSimLadder::SetPlace(const BFVector3& foot, const BFVector3& head, const BFVector3& outwards)
{
    mEnds = {foot.XY(), head.XY()};
    if (foot.x > head.x || foot.y > head.y) {
        std::swap(mEnds[0], mEnds[1]);
    }
    mBottom = foot.z;
    mTop = head.z;
    mPlane = {outwards, -outwards.Dot(foot)};
}

void BFSimLadder::CreateBody()
{
    constexpr float kAboveTop = 2, kThin = 0.025f;
    const auto getHalf = [](float size) { return size > 0 ? size / 2 : kThin; };
    const BFVector3 half = {getHalf(mEnds[1].x - mEnds[0].x), getHalf(mEnds[1].y - mEnds[0].y),
                            (mTop - mBottom + kAboveTop) / 2};
    const auto box = BFRef<PhysBox>::Take(new PhysBox(half));
    PhysBodyInfo info;
    info.filterWord = MakeFilterWord(kLadderLayer, kLadder | 7);
    info.shape = box.Get();
    info.position = BFVector3{mEnds[0].x, mEnds[0].y, mBottom} + half;
    info.motion = PhysMotion::Fixed;
    mBody = BFRef<PhysBody>::Take(new PhysBody(info));
    mBody->SetProperty(kLadderProperty, this);
    BFSimScene::Get()->AddEntity(mBody.Get());
}

bool BFSimLadder::IsNear(const BFVector3& point, float radius, float height) const
{
    const LineSegment width = {{mEnds[0].x, mEnds[0].y, 0}, {mEnds[1].x, mEnds[1].y, 0}};
    return point.z >= mBottom - height && point.z <= mTop + height &&
           PointSegmentDistanceSquared(width, {point.x, point.y, 0}) <= radius * radius;
}
