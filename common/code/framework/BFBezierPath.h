#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFVector3.h"

#include <array>

// A smooth path of cubic Bezier curves, for objects and cameras. Positions are curve parameters: 2.5 is in
// the third curve, but not at half its length. Use the length functions to move at a given speed.
class BFBezierPath final : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 54;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFVector3 GetPoint(float t) const;   // the origin if the number of points is invalid
    BFVector3 GetTangent(float t) const; // beyond the path's ends, the tangent at the nearest end

    float GetTotalLength() const { return mTotalLength; }
    float GetLengthBetween(float t0, float t1) const;
    float GetSegmentLength(std::uint32_t segment, float t0, float t1) const; // from 0 to 1 within the segment

    int FindPoint(const BFVector3& point) const { return mPoints.Find(point); } // -1 if there is none
    void SetPoint(std::uint32_t index, const BFVector3& point); // an index out of range appends the point
    void RebuildLengths();                                      // needed after changing mPoints directly

    // Three points per segment and a final one: each segment has a start and two control points, and ends
    // where the next one starts.
    BFArray<BFVector3> mPoints{1};
    std::uint32_t mUserValue = 25; // stored with the path, but not used by it

private:
    using Curve = std::array<BFVector3, 4>;

    std::uint32_t GetSegmentCount() const { return mPoints.IsEmpty() ? 0 : (mPoints.GetSize() - 1) / 3; }
    bool IsValid() const { return GetSegmentCount() > 0 && mPoints.GetSize() % 3 == 1; }
    Curve GetSegment(std::uint32_t segment) const;
    std::pair<Curve, float> FindPlace(float t) const; // segment and parameter within it; needs a valid path
    static std::pair<Curve, Curve> Split(const Curve& curve, float t);
    static float Measure(const Curve& curve, int halvings);

    BFArray<float> mSegmentLengths{4};
    float mTotalLength = 0;
};
