#pragma once

#include "common/code/core/BFIntersect.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// A rope or piece of cloth, simulated as points joined by links in time steps of equal length. It has no
// access to the world.
class SoftBodyCloth {
public:
    static constexpr float kStep = 1 / 60.0f;
    static constexpr float kRopeRadius = 0.1f; // generous, as ropes sway differently on each machine
    struct Link {
        std::size_t first, second;
        float length;
    };
    struct Capsule { // an obstacle
        BFVector3 start, end;
        float radius;
    };

    // The points come in strands of equal length, each from the top down. Neighbouring points are linked.
    void Build(std::vector<BFVector3> points, std::size_t strandLength);
    void AddPin(const BFVector3& point); // holds the nearest point
    void Clear() { *this = {}; }

    void Step(const BFVector3& push, std::span<const Capsule> capsules); // `push`: acceleration by the wind
    void PushOutOfSphere(const BFVector3& centre, float radius);
    void HoldTogether(); // a few passes over all links

    bool IsEmpty() const { return mPoints.empty(); }
    bool IsStrand() const { return !IsEmpty() && mStrandLength >= mFreeCount; } // a rope
    std::span<const BFVector3> GetPoints() const { return mPoints; }            // pins last
    std::span<const Link> GetLinks() const { return mLinks; }
    std::size_t GetFreeCount() const { return mFreeCount; }
    std::size_t GetPinCount() const { return mPoints.size() - mFreeCount; }
    std::size_t FindNearest(const BFVector3& point) const;
    std::optional<BFVector3> FindHit(const LineSegment& way) const; // where a bullet meets the cloth
    float GetMotion() const; // average change of velocity in the last step

    void SetPoint(std::size_t index, const BFVector3& point); // also stops the point
    void ShiftPoint(std::size_t index, const BFVector3& way); // keeps the point's velocity; pins stay
    void MoveAll(const BFVector3& way);
    void AddForce(std::size_t index, const BFVector3& force) { mForces[index] += force; }

    float mGravityScale = 1;
    // A person hanging on a rope keeps this point of the rope directly above their own position.
    struct Load {
        std::size_t point = ~std::size_t(0);
        BFVector3 place;
    } mLoad;

private:
    bool IsFree(std::size_t index) const { return index < mFreeCount; }
    void LinkPoints(std::size_t first, std::size_t second);
    void MovePoint(std::size_t index, const BFVector3& way); // also changes the point's velocity
    void Accelerate(const BFVector3& push);
    void PullLoad();
    void PushOut(const Capsule& capsule);
    void PushOut(std::size_t index, const BFVector3& from, float distance);

    std::vector<BFVector3> mPoints, mBefore; // current and previous positions
    std::vector<BFVector3> mForces, mGains;
    std::vector<Link> mLinks;
    std::size_t mFreeCount = 0; // the others are pins
    std::size_t mStrandLength = 0;
};
