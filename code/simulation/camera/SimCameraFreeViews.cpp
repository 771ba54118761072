// Views that aren't bound to a human: respawn zones and free cameras.
#include "code/data/MissionFile.h"
#include "code/data/PointEntries.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kFlySpeed = 3, kTurnRate = kBFPi / 6; // per second

float GetStep()
{
    return kFlySpeed * BFClockMgr::Get()->GetFrameTime();
}

} // namespace

OzeSimController* SimCamera::GetRidden() const
{
    return OzeSimulationMgr::Get()->GetSimObjectFromID(mRide.mObject);
}

BFVector3 SimCamera::GetKeyMovement(const BFQuaternion& orientation) const
{
    const auto get = [this](Key more, Key less) {
        return float((mKeys & more) != 0) - float((mKeys & less) != 0);
    };
    const BFVector3 way = OzeGameConstants::kForward * get(kForward, kBack) +
                          OzeGameConstants::kRight * get(kRight, kLeft) +
                          OzeGameConstants::kUp * get(kUp, kDown);
    return orientation.Rotate(way) * GetStep();
}

void SimCamera::MoveFreely(const BFVector3& way)
{
    constexpr float kRaise = 0.1f;
    const BFVector3 from = mView.mPosition;
    mView.mPosition += way;
    if (mRoom && !way.IsZero()) {
        mRoom = GetRoomBehind(from, mView.mPosition, mRoom);
    }
    if (!mRoom || !mRoom->IsPointInBox(mView.mPosition)) {
        BFSimRoom* const below = BFSimScene::Get()->FindRoomBelow(mView.mPosition, false, kRaise);
        mRoom = below ? below : mRoom;
    }
}

void SimCamera::Fly()
{
    const OzeSimController* const ridden = GetRidden();
    if (!ridden) {
        SetOrientation(mView.mOrientation);
        MoveFreely(GetKeyMovement(mView.mOrientation));
        return;
    }
    mRide.mOffset += GetKeyMovement(mRide.mOrientation);
    SetOrientation(ridden->GetOrientation() * mRide.mOrientation);
    MoveFreely(ridden->GetPlace().TransformPoint(mRide.mOffset) - mView.mPosition);
}

void SimCamera::Orbit()
{
    const OzeSimController* const ridden = GetRidden();
    if (!ridden) {
        Fly();
        return;
    }
    const BFVector3 centre = ridden->GetPlace().TransformPoint(mRide.mOffset);
    SetLookAtPoint(centre);
    const auto turnAbout = [&](const BFVector3& axis, Key more, Key less) {
        const float angle = kTurnRate * BFClockMgr::Get()->GetFrameTime() *
                            (float((mKeys & more) != 0) - float((mKeys & less) != 0));
        const BFQuaternion turn = BFQuaternion().SetFromAxisAngle(axis, angle);
        return centre + turn.Rotate(mView.mPosition - centre) - mView.mPosition;
    };
    const float nearer = GetStep() * (float((mKeys & kUp) != 0) - float((mKeys & kDown) != 0));
    MoveFreely(mView.mLookDirection * nearer);
    MoveFreely(turnAbout(mView.mOrientation.Rotate(OzeGameConstants::kRight), kBack, kForward));
    MoveFreely(turnAbout(OzeGameConstants::kUp, kRight, kLeft));
    SetLookAtPoint(centre);
    const BFVector3 look = mView.mLookDirection;
    const BFVector3 level = BFVector3{look.x, look.y, 0}.GetNormalized();
    if (!level.IsZero()) {
        mView.mOrientation = BFQuaternion().SetFromTwoVectors(level, look) *
                             BFQuaternion().SetFromTwoVectors(OzeGameConstants::kForward, level);
    }
}

// Shows the chosen respawn zone, through its camera if it has one. Without a zone, the last view stays.
void SimCamera::LookFromZone()
{
    const SetupFileZoneEntry* const zone = mRespawn.GetZone();
    if (!zone) {
        return;
    }
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    if (const auto* const camera = lists.Find<SetupFileCameraEntry>(zone->mSpawnCamera)) {
        mScript.Stop();
        SetView({.mPosition = camera->mPos,
                 .mOrientation = camera->mOrientation,
                 .mLookDirection = camera->mOrientation.Rotate(OzeGameConstants::kForward),
                 .mFieldOfView = camera->mFOV,
                 .mNear = camera->mNearPlane,
                 .mFar = camera->mFarPlane});
    } else {
        SetView({.mPosition = zone->GetCenter() + OzeGameConstants::kUp,
                 .mLookDirection = DirectionFromAngles(zone->mFacing)});
    }
    if (mRespawn.mIsPending) {
        mRespawn.mDelay -= BFClockMgr::Get()->GetFrameTime();
        if (mRespawn.mDelay <= 0) {
            if (BFContainer* const menu = FindOpenMenu()) {
                ShellRoot::Get()->CloseChild(*menu, true);
            }
            RequestRespawn();
        }
    }
}
