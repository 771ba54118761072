#include "code/simulation/camera/ScriptedCamera.h"

#include "code/data/PathSteps.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"

#include <algorithm>
#include <cmath>

namespace {

OzeSimController* FindObject(std::int32_t id)
{
    return OzeSimulationMgr::Get()->GetSimObjectFromID(id);
}

BFVector3 GetLookAtPoint(const OzeSimController& object) // the head, for people
{
    return object.GetClassID() == SimHuman::kClassID ? object.GetEyePoint() : object.GetPosition();
}

const BFBezierPath* GetCurve(const CameraPath& path) // null for straight lines, or if its length is 0
{
    const auto* const step = dynamic_cast<const CameraPathSplineStep*>(&path);
    return step && step->GetTotalLength() > 0 ? &step->mSpline : nullptr;
}

float FindPlaceAt(const BFBezierPath& curve, float length)
{
    constexpr int kHalvings = 16;
    float from = 0, to = float(curve.mPoints.GetSize() / 3);
    for (int i = 0; i < kHalvings; ++i) {
        const float middle = (from + to) / 2;
        (curve.GetLengthBetween(0, middle) < length ? from : to) = middle;
    }
    return to;
}

// The position on the path after `time`: 1.5 is halfway between the second and the third point. Curves are
// followed at an even speed, straight lines with the time of each section.
float FindPlace(const CameraPath& path, float time)
{
    const float whole = path.TotalTransitionTime();
    const BFBezierPath* const curve = GetCurve(path);
    if (curve && time < whole) {
        return FindPlaceAt(*curve, curve->GetTotalLength() * time / whole);
    }
    std::uint32_t next = 1;
    for (; next < path.mCameraPoints.GetSize(); ++next) {
        const float length = path.mCameraPoints[next].mTransitionTime;
        if (time < length) {
            return float(next - 1) + time / length;
        }
        time -= length;
    }
    return float(next - 1);
}

SimCamera::View GetView(const CameraPath& path, float place)
{
    const std::uint32_t last = path.mCameraPoints.GetSize() - 1, index = std::min(std::uint32_t(place), last);
    const CameraPathPoint &from = path.mCameraPoints[index],
                          &to = path.mCameraPoints[std::min(index + 1, last)];
    const float share = place - float(index);
    const auto mix = [share](const auto& a, const auto& b) { return a + (b - a) * share; };
    const BFBezierPath* const curve = GetCurve(path);
    SimCamera::View view;
    view.mPosition = curve ? curve->GetPoint(place) : mix(from.mPos, to.mPos);
    view.mOrientation = BFQuaternion::Slerp(from.mOrientation, to.mOrientation, share);
    view.mOrientation.Normalize(); // files store rounded values
    view.mLookDirection = view.mOrientation.Rotate(OzeGameConstants::kForward);
    view.mFieldOfView = mix(from.mFOV, to.mFOV);
    view.mNear = mix(from.mNearPlane, to.mNearPlane);
    view.mFar = mix(from.mFarPlane, to.mFarPlane);
    return view;
}

} // namespace

void ScriptedCamera::DropUnfinished()
{
    if (mIsLeft) {
        Stop();
    }
}

void ScriptedCamera::Play(const SetupFilePlanEntry& plan)
{
    for (const PlanStepPtr& step : plan.mSteps) {
        if (const auto* const path = dynamic_cast<const CameraPath*>(step.get())) {
            const bool isCurve = dynamic_cast<const CameraPathSplineStep*>(path);
            (isCurve ? mCurve : mLine) = {&plan, path};
            return;
        }
    }
}

bool ScriptedCamera::Advance(SimCamera& camera, PathMove& move, float dt)
{
    const CameraPath& path = *move.mPath;
    move.mTime += dt;
    if (!path.mCameraPoints.IsEmpty()) {
        camera.SetView(GetView(path, FindPlace(path, move.mTime)));
    }
    if (move.mTime < path.TotalTransitionTime()) {
        return true;
    }
    if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
        script->TriggerCameraPathComplete(*move.mPlan);
    }
    return false;
}

void ScriptedCamera::Update(SimCamera& camera, float dt)
{
    if (mZoom) {
        const float now = camera.GetCurrentView().mFieldOfView, step = mZoom->mRate * dt;
        const float next = std::clamp(mZoom->mTarget, now - step, now + step);
        camera.SetFieldOfView(next);
        if (next == mZoom->mTarget) {
            mZoom.reset();
        }
    }
    for (std::optional<PathMove>* const path : {&mLine, &mCurve}) {
        if (*path && !Advance(camera, **path, dt)) {
            path->reset();
        }
    }
    if (mTurn) {
        mTurn->mTime += dt;
        const float share = mTurn->mLength > 0 ? std::min(mTurn->mTime / mTurn->mLength, 1.0f) : 1;
        camera.SetOrientation(BFQuaternion::Slerp(mTurn->mFrom, mTurn->mTo, share));
        if (share == 1) {
            mTurn.reset();
        }
    }
    if (mTracked) {
        if (const OzeSimController* const object = FindObject(*mTracked)) {
            camera.SetLookAtPoint(GetLookAtPoint(*object));
        } else {
            mTracked.reset();
        }
    }
    if (mFollowed) {
        if (const OzeSimController* const object = FindObject(mFollowed->mObject)) {
            SimCamera::View view = camera.GetCurrentView();
            view.mPosition = GetLookAtPoint(*object) + object->GetPlace().TransformVector(mFollowed->mOffset);
            camera.SetView(view);
            camera.SetLookAtPoint(GetLookAtPoint(*object));
        } else {
            mFollowed.reset();
        }
    }
}
