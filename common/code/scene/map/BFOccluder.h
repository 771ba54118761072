#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFSphere.h"
#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <vector>

// Hides what lies behind it. Before a view is drawn, each occluder is updated for the eye; the camera then
// uses the active ones for culling.
class BFOccluder {
public:
    virtual ~BFOccluder() = default;

    void SetEnabled(bool on) { mEnabled = on; }
    virtual bool UpdateForEye(const BFVector3& eye) = 0; // true if it is active
    virtual bool OccludesSphere(const BFSphere& sphere) const = 0;
    virtual bool OccludesPoints(std::span<const BFVector3> points) const = 0; // true if all are hidden
    bool OccludesBox(const std::array<BFVector3, 8>& corners) const { return OccludesPoints(corners); }
    bool OccludesQuad(const std::array<BFVector3, 4>& corners) const { return OccludesPoints(corners); }

protected:
    bool mEnabled = true;
};

// A flat occluder from the map. It hides the space behind it, bounded by planes through the eye.
class BFFlatOccluder : public BFOccluder {
public:
    virtual bool ReadChunk(std::istream& in, std::uint32_t version); // reads part of a map file
    bool UpdateForEye(const BFVector3& eye) override;
    bool OccludesSphere(const BFSphere& sphere) const override;
    bool OccludesPoints(std::span<const BFVector3> points) const override;

protected:
    virtual bool FaceEye(const BFVector3&) { return true; } // false if it hides nothing from the eye
    void BuildPlanes(const BFVector3& eye);
    bool IsWithinLimit(const BFVector3& eye) const;

    std::vector<BFVector3> mCorners;

private:
    bool mLimited = false; // only active while the eye is near, or with mInvert, far
    bool mInvert = false;
    float mLimitSquared = 0;
    std::vector<BFPlane> mPlanes; // enclose the hidden space, which lies in front of them
};
