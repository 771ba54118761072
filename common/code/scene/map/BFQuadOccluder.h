#pragma once

#include "common/code/scene/map/BFOccluder.h"

// A rectangle or trapezoid that turns about its axis to face the eye. Approximates round objects such as
// trees.
class BFQuadOccluder : public BFFlatOccluder {
public:
    enum Shape { kRectangle = 1, kTrapezoid = 2 };

    explicit BFQuadOccluder(Shape shape) : mShape(shape) {}
    bool ReadChunk(std::istream& in, std::uint32_t version) override;

protected:
    bool FaceEye(const BFVector3& eye) override;

private:
    Shape mShape;
    BFVector3 mBase, mAxis;
    float mHeight = 0, mTopHalfWidth = 0, mBottomHalfWidth = 0;
};
