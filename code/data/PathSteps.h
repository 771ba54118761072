#pragma once

#include "code/data/PlanSteps.h"
#include "code/data/PointEntries.h"
#include "common/code/framework/BFBezierPath.h"

class PathStep final : public StepKind<PathStep, SetupType::Path> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("PathStep");
    static const Form<Self> kForm;

    BFShortArray<PathPoint> mPoints;
    std::int32_t mAction = 0;
};

class CameraPathPoint final : public SetupKind<CameraPathPoint, SetupType::CameraPathPoint,
                                               SetupForm<CameraPathPoint, SetupFileCameraEntry>> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("CameraPathPoint");
    static const Form<Self> kForm;

    float mTransitionTime = 1; // seconds from the previous point
};

// A camera that moves from point to point, in straight lines unless a subclass overrides that.
class CameraPath : public PlanStep {
public:
    void PrependPoint(const CameraPathPoint& point) { InsertPointAt(0, point); }
    void AppendPoint(const CameraPathPoint& point) { InsertPointAt(mCameraPoints.GetSize(), point); }
    void InsertPointAfter(std::uint32_t index, const CameraPathPoint& point)
    {
        InsertPointAt(index + 1, point);
    }
    virtual void InsertPointAt(std::uint32_t index, const CameraPathPoint& point); // clamps the index
    virtual void RemovePointAt(std::uint32_t index);

    float TotalTransitionTime() const; // seconds from the first point to the last

    // Splines include their control points in these counts.
    virtual std::uint32_t GetPointCount() const { return mCameraPoints.GetSize(); }
    virtual float GetTransitionTimeUpTo(std::uint32_t count) const;
    virtual float GetLengthUpTo(std::uint32_t count) const;
    virtual float GetTotalLength() const; // 1 with fewer than two points

    BFArray<CameraPathPoint> mCameraPoints;
    bool mUseCamera = false;
};

class CameraPathStep final : public StepKind<CameraPathStep, SetupType::CameraPath, CameraPath> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("CameraPathStep");
    static const Form<Self> kForm;
};

// Follows a smooth curve through the camera points, with two control points between neighbours.
class CameraPathSplineStep final
    : public StepKind<CameraPathSplineStep, SetupType::CameraPathSpline, CameraPath> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("CameraPathSplineStep");
    static const Form<Self> kForm;

    void ParseXML(const BFXMLTag& tag) override;
    void ReadBin(std::istream& in) override;

    void InsertPointAt(std::uint32_t index, const CameraPathPoint& point) override;
    void RemovePointAt(std::uint32_t index) override;
    std::uint32_t GetPointCount() const override { return mSpline.mPoints.GetSize(); }
    float GetTransitionTimeUpTo(std::uint32_t count) const override;
    float GetLengthUpTo(std::uint32_t count) const override;
    float GetTotalLength() const override { return mSpline.GetTotalLength(); }

    BFBezierPath mSpline;

private:
    void CheckSpline();
    void AddControls(std::uint32_t index, std::uint32_t count, const BFVector3& added); // count before adding
};
