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

BFVector3 GetLookAtPoint(const OzeSimController& object) // of people the head
{
    return object.GetClassID() == SimHuman::kClassID ? object.GetEyePoint() : object.GetPosition();
}

// Along a spline at an even speed, along straight lines as fast as each one asks.
float Advance(const CameraPath& path, float place, float dt)
{
    const std::uint32_t next = std::uint32_t(place) + 1;
    const auto* const curve = dynamic_cast<const CameraPathSplineStep*>(&path);
    if (!curve) {
        const float time = path.mCameraPoints[next].mTransitionTime;
        return time > 0 ? std::min(place + dt / time, float(next)) : float(next);
    }
    const float speed = path.GetTotalLength() / std::max(path.TotalTransitionTime(), dt);
    const float steepness = curve->mSpline.GetTangent(place).Length();
    return steepness > 0 ? place + dt * speed / steepness : float(next);
}

SimCamera::View GetView(const CameraPath& path, float place)
{
    const auto index = std::min(std::uint32_t(place), path.mCameraPoints.GetSize() - 2);
    const CameraPathPoint &from = path.mCameraPoints[index], &to = path.mCameraPoints[index + 1];
    const float share = std::min(place - float(index), 1.0f);
    const auto mix = [share](const auto& a, const auto& b) { return a + (b - a) * share; };
    const auto* const curve = dynamic_cast<const CameraPathSplineStep*>(&path);
    SimCamera::View view;
    view.mPosition = curve ? curve->mSpline.GetPoint(place) : mix(from.mPos, to.mPos);
    view.mOrientation = BFQuaternion::Slerp(from.mOrientation, to.mOrientation, share);
    view.mOrientation.Normalize(); // files round it
    view.mLookDirection = view.mOrientation.Rotate(OzeGameConstants::kForward);
    view.mFieldOfView = mix(from.mFOV, to.mFOV);
    view.mNear = mix(from.mNearPlane, to.mNearPlane);
    view.mFar = mix(from.mFarPlane, to.mFarPlane);
    return view;
}

} // namespace

void ScriptedCamera::Play(const SetupFilePlanEntry& plan)
{
    const auto* const path =
        plan.mSteps.IsEmpty() ? nullptr : dynamic_cast<const CameraPath*>(plan.mSteps[0].get());
    if (path && path->mCameraPoints.GetSize() > 1) {
        mPath = {&plan, path};
    }
}

void ScriptedCamera::UpdatePath(SimCamera& camera, float dt)
{
    const CameraPath& path = *mPath->mPath;
    mPath->mPlace = Advance(path, mPath->mPlace, dt);
    camera.SetView(GetView(path, mPath->mPlace));
    if (mPath->mPlace >= float(path.mCameraPoints.GetSize() - 1)) {
        const SetupFilePlanEntry& plan = *mPath->mPlan;
        mPath.reset(); // the script may start the next one at once
        if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
            script->TriggerCameraPathComplete(plan);
        }
    }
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
    if (mPath) {
        UpdatePath(camera, dt);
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
