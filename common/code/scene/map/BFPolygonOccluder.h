#pragma once

#include "common/code/scene/map/BFOccluder.h"

// A polygon with any number of corners.
class BFPolygonOccluder : public BFFlatOccluder {
public:
    bool ReadChunk(std::istream& in, std::uint32_t version) override;

protected:
    bool FaceEye(const BFVector3& eye) override;

private:
    bool mOneSided = false;
    BFPlane mPlane;
};
