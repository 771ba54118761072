#include "common/code/framework/BFBezierPath.h"

#include "common/code/core/BFBinaryStream.h"

#include <cmath>
#include <numeric>

namespace {

constexpr int kMostHalvings = 12; // enough for segments of many kilometres; limits the cost of bad points

BFVector3 Mix(const BFVector3& a, const BFVector3& b, float t)
{
    return a * (1 - t) + b * t; // exact at both ends
}

} // namespace

void BFBezierPath::ReadBin(std::istream& in)
{
    mPoints.SetSize(ReadCount(in, 12));
    for (BFVector3& point : mPoints) {
        ReadBytes(in, point);
        if (!std::isfinite(point.LengthSquared())) {
            in.setstate(std::ios::failbit);
        }
    }
    ReadBytes(in, mUserValue);
    if (!in) {
        mPoints.SetSize(0);
    }
    RebuildLengths();
}

void BFBezierPath::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mPoints.GetSize());
    for (const BFVector3& point : mPoints) {
        WriteBytes(out, point);
    }
    WriteBytes(out, mUserValue);
}

BFVector3 BFBezierPath::GetPoint(float t) const
{
    if (!IsValid()) {
        return {};
    }
    const auto [curve, u] = FindPlace(t);
    return Split(curve, u).second[0];
}

BFVector3 BFBezierPath::GetTangent(float t) const
{
    if (!IsValid()) {
        return {};
    }
    const auto [p, u] = FindPlace(t);
    return 3 * Mix(Mix(p[1] - p[0], p[2] - p[1], u), Mix(p[2] - p[1], p[3] - p[2], u), u);
}

float BFBezierPath::GetSegmentLength(std::uint32_t segment, float t0, float t1) const
{
    t0 = std::max(t0, 0.0f);
    t1 = std::min(t1, 1.0f);
    if (!(t0 < t1) || segment >= GetSegmentCount()) {
        return 0;
    }
    const Curve start = Split(GetSegment(segment), t1).first;
    return Measure(Split(start, t0 / t1).second, kMostHalvings);
}

float BFBezierPath::GetLengthBetween(float t0, float t1) const
{
    const std::uint32_t count = GetSegmentCount();
    if (!(t0 < t1) || count == 0) {
        return 0;
    }
    t0 = std::clamp(t0, 0.0f, float(count));
    t1 = std::clamp(t1, 0.0f, float(count));
    const std::uint32_t first = std::min(std::uint32_t(t0), count - 1);
    const std::uint32_t last = std::min(std::uint32_t(t1), count - 1);
    const float from = t0 - float(first);
    const float to = t1 - float(last);
    if (first == last) {
        return GetSegmentLength(first, from, to);
    }
    const auto lengths = mSegmentLengths.begin();
    return std::accumulate(lengths + first + 1, lengths + last,
                           GetSegmentLength(first, from, 1) + GetSegmentLength(last, 0, to));
}

void BFBezierPath::SetPoint(std::uint32_t index, const BFVector3& point)
{
    if (index < mPoints.GetSize()) {
        mPoints[index] = point;
    } else {
        mPoints.Append(point);
    }
    RebuildLengths();
}

void BFBezierPath::RebuildLengths()
{
    mSegmentLengths.SetSize(GetSegmentCount());
    for (std::uint32_t i = 0; i < mSegmentLengths.GetSize(); ++i) {
        mSegmentLengths[i] = GetSegmentLength(i, 0, 1);
    }
    mTotalLength = std::accumulate(mSegmentLengths.begin(), mSegmentLengths.end(), 0.0f);
}

BFBezierPath::Curve BFBezierPath::GetSegment(std::uint32_t segment) const
{
    const std::uint32_t i = segment * 3;
    return {mPoints[i], mPoints[i + 1], mPoints[i + 2], mPoints[i + 3]};
}

std::pair<BFBezierPath::Curve, float> BFBezierPath::FindPlace(float t) const
{
    const std::uint32_t count = GetSegmentCount();
    t = t > 0 ? std::min(t, float(count)) : 0;
    const std::uint32_t segment = std::min(std::uint32_t(t), count - 1);
    return {GetSegment(segment), t - float(segment)};
}

std::pair<BFBezierPath::Curve, BFBezierPath::Curve> BFBezierPath::Split(const Curve& curve, float t)
{
    const auto& [a, b, c, d] = curve;
    const BFVector3 ab = Mix(a, b, t), bc = Mix(b, c, t), cd = Mix(c, d, t);
    const BFVector3 abc = Mix(ab, bc, t), bcd = Mix(bc, cd, t);
    const BFVector3 middle = Mix(abc, bcd, t);
    return {{a, ab, abc, middle}, {middle, bcd, cd, d}};
}

// A curve's length lies between those of its chord and its control polygon.
float BFBezierPath::Measure(const Curve& curve, int halvings)
{
    const auto& [a, b, c, d] = curve;
    const float shortest = BFVector3::Distance(a, d);
    const float longest = BFVector3::Distance(a, b) + BFVector3::Distance(b, c) + BFVector3::Distance(c, d);
    const float difference = longest - shortest;
    if (halvings == 0 || difference * difference < 0.001f) {
        return (shortest + longest) / 2;
    }
    const auto [first, second] = Split(curve, 0.5f);
    return Measure(first, halvings - 1) + Measure(second, halvings - 1);
}
