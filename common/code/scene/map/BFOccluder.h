#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFSphere.h"
#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <vector>

// Hides what lies behind it. Before a view is drawn each occluder is updated for the eye; the camera then
// asks those in effect.
class BFOccluder {
public:
    virtual ~BFOccluder() = default;

    void SetEnabled(bool on) { mEnabled = on; }
    virtual bool UpdateForEye(const BFVector3& eye) = 0; // true when in effect
    virtual bool OccludesSphere(const BFSphere& sphere) const = 0;
    virtual bool OccludesPoints(std::span<const BFVector3> points) const = 0; // all of them
    bool OccludesBox(const std::array<BFVector3, 8>& corners) const { return OccludesPoints(corners); }
    bool OccludesQuad(const std::array<BFVector3, 4>& corners) const { return OccludesPoints(corners); }

protected:
    bool mEnabled = true;
};

// A flat one from the map: it shadows the space between the planes through the eye and its edges.
class BFFlatOccluder : public BFOccluder {
public:
    virtual bool ReadChunk(std::istream& in, std::uint32_t version); // of a map
    bool UpdateForEye(const BFVector3& eye) override;
    bool OccludesSphere(const BFSphere& sphere) const override;
    bool OccludesPoints(std::span<const BFVector3> points) const override;

protected:
    virtual bool FaceEye(const BFVector3&) { return true; } // false when seen from the wrong side
    void BuildPlanes(const BFVector3& eye);
    bool IsWithinLimit(const BFVector3& eye) const;

    std::vector<BFVector3> mCorners;

private:
    bool mLimited = false; // in effect only while the eye is near, or with invert, far
    bool mInvert = false;
    float mLimitSquared = 0;
    std::vector<BFPlane> mPlanes; // of the shadow; inside is in front of all
};
