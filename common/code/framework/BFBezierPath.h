#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFVector3.h"

#include <array>

// A smooth path for things and cameras: a chain of cubic curves. Places on it are numbers: 2.5 is in the
// middle of the third curve. That is not half of its length, so whoever moves at a given speed measures.
class BFBezierPath final : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 54;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFVector3 GetPoint(float t) const;   // the origin when the number of points doesn't fit
    BFVector3 GetTangent(float t) const; // before and beyond the path, that of its nearest end

    float GetTotalLength() const { return mTotalLength; }
    float GetLengthBetween(float t0, float t1) const;
    float GetSegmentLength(std::uint32_t segment, float t0, float t1) const; // from 0 to 1 within the segment

    int FindPoint(const BFVector3& point) const { return mPoints.Find(point); } // -1 when there is none
    void SetPoint(std::uint32_t index, const BFVector3& point); // appends it when there is no such index yet
    void RebuildLengths();                                      // after every other change of the points

    // Three a segment and one more: its start, two that pull the curve towards them, and its end, where the
    // next one starts.
    BFArray<BFVector3> mPoints{1};
    std::uint32_t mUserValue = 25; // travels with the path, which doesn't use it

private:
    using Curve = std::array<BFVector3, 4>;

    std::uint32_t GetSegmentCount() const { return mPoints.IsEmpty() ? 0 : (mPoints.GetSize() - 1) / 3; }
    bool IsValid() const { return GetSegmentCount() > 0 && mPoints.GetSize() % 3 == 1; }
    Curve GetSegment(std::uint32_t segment) const;
    std::pair<Curve, float> FindPlace(float t) const; // its segment, and where in it; needs a valid path
    static std::pair<Curve, Curve> Split(const Curve& curve, float t);
    static float Measure(const Curve& curve, int halvings);

    BFArray<float> mSegmentLengths{4};
    float mTotalLength = 0;
};
