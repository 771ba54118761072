#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <memory>
#include <optional>

class ParticleEffect;

// The space through which an effect's particles fly. They land on the lens of a camera inside it.
class ScreenTriggerVolume {
public:
    virtual ~ScreenTriggerVolume() = default;
    // The particles' direction of flight at a point, or nothing if the point lies outside.
    std::optional<BFVector3> Contains(const BFVector3& point) const
    {
        return mBounds.Contains(point) ? FindWay(point) : std::nullopt;
    }

    float mDensity = 0; // particles per second

protected:
    virtual std::optional<BFVector3> FindWay(const BFVector3& point) const = 0;
    BFBox mBounds;
};

class TriggerCone : public ScreenTriggerVolume {
public:
    TriggerCone(const BFVector3& apex, const BFVector3& axis, float halfAngle, float length);

private:
    std::optional<BFVector3> FindWay(const BFVector3& point) const override;
    BFVector3 mApex, mAxis;
    float mHalfAngle, mLength;
};

class TriggerCapsule : public ScreenTriggerVolume {
public:
    TriggerCapsule(const BFVector3& start, const BFVector3& end, float radius);

private:
    std::optional<BFVector3> FindWay(const BFVector3& point) const override;
    BFVector3 mStart, mEnd;
    float mRadius;
};

class TriggerBox : public ScreenTriggerVolume {
public:
    TriggerBox(const BFTransform& frame, const BFBox& box, const BFVector3& way);

private:
    std::optional<BFVector3> FindWay(const BFVector3& point) const override;
    BFTransform mFrame;
    BFBox mBox;
    BFVector3 mWay;
};

std::unique_ptr<ScreenTriggerVolume> BuildTriggerVolume(const ParticleEffect& effect);
