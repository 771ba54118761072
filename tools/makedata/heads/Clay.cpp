#include "tools/makedata/heads/Clay.h"

#include "tools/makedata/Names.h"

#include <algorithm>
#include <cmath>

constinit const Form<ClayPiece> ClayPiece::kForm = {
    .fields{
        {"at", Into<&ClayPiece::mAt>},
        {"size", Into<&ClayPiece::mSize>},
        {"to", Into<&ClayPiece::mTo>},
        {"thick", Into<&ClayPiece::mThick>},
        {"end", Into<&ClayPiece::mEnd>},
        {"soft", Into<&ClayPiece::mSoft>},
        {"cut", Into<&ClayPiece::mIsCut>},
        {"pair", Into<&ClayPiece::mIsPaired>},
    },
    .unknown = kUnknownNames,
};

namespace {

// Smooth minimum of two distances.
float Melt(float a, float b, float soft)
{
    const float overlap = std::max(soft - std::abs(a - b), 0.0f);
    return std::min(a, b) - overlap * overlap / (4 * soft);
}

} // namespace

float ClayPiece::GetDistance(const BFVector3& point) const
{
    const BFVector3 way = point - mAt;
    if (mThick > 0) {
        const BFVector3 along = mTo - mAt;
        const float part = std::clamp(way.Dot(along) / along.LengthSquared(), 0.0f, 1.0f);
        return std::sqrt((way - part * along).LengthSquared()) - std::lerp(mThick, mEnd, part);
    }
    const BFVector3 scaled = {way.x / mSize.x, way.y / mSize.y, way.z / mSize.z};
    const BFVector3 steep = {scaled.x / mSize.x, scaled.y / mSize.y, scaled.z / mSize.z};
    const float distance = std::sqrt(scaled.LengthSquared());
    return distance * (distance - 1) / std::max(std::sqrt(steep.LengthSquared()), 1e-6f);
}

float Clay::GetDistance(const BFVector3& point) const
{
    float distance = 1;
    for (const ClayPiece& piece : mPieces) {
        float own = piece.GetDistance(point);
        if (piece.mIsPaired) {
            own = std::min(own, piece.GetDistance({point.x, -point.y, point.z}));
        }
        distance = piece.mIsCut ? -Melt(-distance, own, piece.mSoft) : Melt(distance, own, piece.mSoft);
    }
    return distance;
}

BFVector3 Clay::GetNormal(const BFVector3& point) const
{
    constexpr float kStep = 0.0005f;
    const auto slope = [&](const BFVector3& way) {
        return GetDistance(point + way) - GetDistance(point - way);
    };
    const BFVector3 steep = {slope({kStep, 0, 0}), slope({0, kStep, 0}), slope({0, 0, kStep})};
    return steep / std::max(std::sqrt(steep.LengthSquared()), 1e-12f);
}

BFVector3 Clay::FindSurface(const BFVector3& start, const BFVector3& end) const
{
    constexpr int kSteps = 60;
    constexpr float kCaution = 0.8f, kNear = 2e-5f; // blended distances aren't exact
    const float length = BFVector3::Distance(start, end);
    const BFVector3 way = (end - start) / length;
    float along = 0;
    for (int step = 0; step < kSteps && along < length; ++step) {
        const float distance = GetDistance(start + along * way);
        if (distance < kNear) {
            break;
        }
        along += kCaution * distance;
    }
    return start + std::min(along, length) * way;
}

float Clay::GetShade(const BFVector3& point, const BFVector3& normal, float reach) const
{
    constexpr int kSteps = 4;
    float shade = 0;
    for (int step = 1; step <= kSteps; ++step) {
        const float height = reach * float(step) / kSteps;
        shade += (1 - GetDistance(point + height * normal) / height) / kSteps;
    }
    return std::clamp(shade, 0.0f, 1.0f);
}
