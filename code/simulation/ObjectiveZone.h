#pragma once

#include "common/code/core/BFBox.h"

#include <cstdint>

// An area of the map used by an objective, such as one to defend or to lead hostages to.
class ObjectiveZone {
public:
    enum Shape : std::uint32_t { kCircle, kSphere, kRectangle, kBox }; // circle, rectangle: at any height

    bool Contains(const BFVector3& point) const
    {
        switch (mShape) {
        case kCircle:
            return (point - mCentre).XY().LengthSquared() < mRadius * mRadius;
        case kSphere:
            return BFVector3::DistanceSquared(point, mCentre) < mRadius * mRadius;
        case kRectangle:
            return mBox.Contains2D(point);
        case kBox:
            return mBox.Contains(point);
        }
        return false;
    }

    Shape mShape = kCircle;
    BFVector3 mCentre;
    float mRadius = 0;
    BFBox mBox;
};
