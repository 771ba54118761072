#include "code/simulation/objects/SoftBodyCloth.h"

#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeGameConstants.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kLinkPasses = 4;
constexpr float kJitter = 0.0005f; // keeps points from balancing on each other
constexpr float kDamping = 5;

BFVector3 GetJitter()
{
    BFRandom& random = BFRandom::GetShared();
    const float y = random.GetFloat() - 0.5f, x = random.GetFloat() - 0.5f;
    return {kJitter * x, kJitter * y, 0};
}

std::optional<BFVector3> FindCrossing(const LineSegment& way, const BFTriangle& face)
{
    const BFRay ray = {way.start, way.end - way.start};
    const BFPlane plane(face.a, face.b, face.c);
    const std::optional<float> t = RayPlaneIntersect(ray, plane);
    if (!t || *t < 0 || *t > 1 || !PointInTriangle(ray.At(*t), face, plane.normal)) {
        return std::nullopt;
    }
    return ray.At(*t);
}

} // namespace

void SoftBodyCloth::Build(std::vector<BFVector3> points, std::size_t strandLength)
{
    Clear();
    mFreeCount = points.size();
    mStrandLength = strandLength;
    mPoints = mBefore = std::move(points);
    mForces.resize(mFreeCount);
    mGains.resize(mFreeCount);
    for (std::size_t i = 0; i + 1 < mFreeCount; ++i) {
        if ((i + 1) % strandLength != 0) {
            LinkPoints(i, i + 1);
        }
    }
    for (std::size_t i = 0; i + strandLength < mFreeCount; ++i) {
        LinkPoints(i, i + strandLength);
    }
}

void SoftBodyCloth::LinkPoints(std::size_t first, std::size_t second)
{
    mLinks.push_back({first, second, BFVector3::Distance(mPoints[first], mPoints[second])});
}

void SoftBodyCloth::AddPin(const BFVector3& point)
{
    const std::size_t nearest = FindNearest(point);
    mPoints.push_back(point);
    mBefore.push_back(point);
    mForces.emplace_back();
    mGains.emplace_back();
    LinkPoints(nearest, mPoints.size() - 1);
}

std::size_t SoftBodyCloth::FindNearest(const BFVector3& point) const
{
    const auto getDistance = [&point](const BFVector3& each) {
        return BFVector3::DistanceSquared(each, point);
    };
    return std::size_t(std::ranges::min_element(mPoints, {}, getDistance) - mPoints.begin());
}

std::optional<BFVector3> SoftBodyCloth::FindHit(const LineSegment& way) const
{
    if (IsStrand()) {
        const auto isHit = [&](const Link& link) {
            return SegmentDistance({mPoints[link.first], mPoints[link.second]}, way) < kRopeRadius;
        };
        const auto link = std::ranges::find_if(mLinks, isHit);
        return link == mLinks.end() ? std::nullopt : std::optional(mPoints[link->first]);
    }
    for (std::size_t i = 0; i + mStrandLength + 1 < mFreeCount; ++i) {
        if ((i + 1) % mStrandLength == 0) {
            continue; // the lower end of a strand
        }
        const BFVector3 &a = mPoints[i], &b = mPoints[i + 1], &c = mPoints[i + mStrandLength],
                        &d = mPoints[i + mStrandLength + 1];
        for (const BFTriangle& face : {BFTriangle{a, b, d}, BFTriangle{a, c, d}}) {
            if (const std::optional<BFVector3> hit = FindCrossing(way, face)) {
                return hit;
            }
        }
    }
    return std::nullopt;
}

void SoftBodyCloth::SetPoint(std::size_t index, const BFVector3& point)
{
    mPoints[index] = mBefore[index] = point;
    mForces[index] = mGains[index] = {};
}

void SoftBodyCloth::ShiftPoint(std::size_t index, const BFVector3& way)
{
    if (IsFree(index)) {
        mPoints[index] += way;
        mBefore[index] += way;
    }
}

void SoftBodyCloth::MovePoint(std::size_t index, const BFVector3& way)
{
    if (IsFree(index)) {
        mPoints[index] += way;
    }
}

void SoftBodyCloth::MoveAll(const BFVector3& way)
{
    for (std::size_t i = 0; i < mPoints.size(); ++i) {
        SetPoint(i, mPoints[i] + way);
    }
}

void SoftBodyCloth::Accelerate(const BFVector3& push)
{
    const BFVector3 fall = {0, 0, OzeGameConstants::kGravity * mGravityScale};
    for (std::size_t i = 0; i < mFreeCount; ++i) {
        mPoints[i] += GetJitter();
        BFVector3 force = mForces[i] + kDamping * (mBefore[i] - mPoints[i]);
        if (i == mLoad.point) { // pulls the loaded point to below the pin
            const BFVector3 end = mPoints.back() - mPoints[i], pull = mForces[i] + push;
            force = {end.x / kStep - pull.x, end.y / kStep - pull.y, 100 * pull.z};
        }
        mGains[i] = kStep * (fall + push + force);
        mForces[i] = {};
        const BFVector3 next = 2 * mPoints[i] - mBefore[i] + kStep * mGains[i];
        mBefore[i] = mPoints[i];
        mPoints[i] = next;
    }
}

void SoftBodyCloth::Step(const BFVector3& push, std::span<const Capsule> capsules)
{
    Accelerate(push);
    for (const Capsule& capsule : capsules) {
        PushOut(capsule);
    }
    HoldTogether();
}

void SoftBodyCloth::PullLoad()
{
    constexpr float kSlack = 0.25f;
    if (mLoad.point < mFreeCount && mLoad.point + 2 < mFreeCount &&
        BFVector3::Distance(mPoints[mLoad.point], mLoad.place) > kSlack) {
        mPoints[mLoad.point].x = mLoad.place.x;
        mPoints[mLoad.point].y = mLoad.place.y;
    }
}

void SoftBodyCloth::HoldTogether()
{
    for (int pass = 0; pass < kLinkPasses; ++pass) {
        PullLoad();
        for (const auto& [first, second, wanted] : mLinks) {
            const BFVector3 way = mPoints[second] - mPoints[first];
            const float length = way.Length();
            const bool isFirstFree = IsFree(first), isSecondFree = IsFree(second);
            if (length <= 0) {
                MovePoint(isFirstFree ? first : second, GetJitter());
                continue;
            }
            const BFVector3 error = (length - wanted) / length * way;
            const float share = isFirstFree && isSecondFree ? 0.5f : 1;
            MovePoint(first, share * error);
            MovePoint(second, -share * error);
        }
    }
}

// Moves a point to this distance from `from`. A point exactly there stays.
void SoftBodyCloth::PushOut(std::size_t index, const BFVector3& from, float distance)
{
    const BFVector3 way = mPoints[index] - from;
    MovePoint(index, (distance - way.Length()) * way.GetNormalized());
}

void SoftBodyCloth::PushOut(const Capsule& capsule)
{
    const LineSegment core = {capsule.start, capsule.end};
    for (const auto& [first, second, length] : mLinks) {
        const float distance = SegmentDistance({mPoints[first], mPoints[second]}, core);
        if (distance > capsule.radius) {
            continue;
        }
        bool isPushed = false;
        for (const std::size_t end : {first, second}) {
            const BFVector3 nearest = ClosestPointOnSegment(core, mPoints[end]);
            if (IsFree(end) && BFVector3::Distance(mPoints[end], nearest) < capsule.radius) {
                PushOut(end, nearest, capsule.radius);
                isPushed = true;
            }
        }
        for (const std::size_t end : {first, second}) { // only the link between them touches it
            if (!isPushed) {
                const BFVector3 way = mPoints[end] - ClosestPointOnSegment(core, mPoints[end]);
                MovePoint(end, (capsule.radius - distance) * way.GetNormalized());
            }
        }
    }
}

void SoftBodyCloth::PushOutOfSphere(const BFVector3& centre, float radius)
{
    PushOut({centre, centre, radius});
}

float SoftBodyCloth::GetMotion() const
{
    BFVector3 sum;
    for (std::size_t i = 0; i < mFreeCount; ++i) {
        sum += mGains[i];
    }
    return mFreeCount > 0 ? sum.Length() / float(mFreeCount) : 0;
}
