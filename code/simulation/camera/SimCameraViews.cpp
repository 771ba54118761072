// Views that are bound to a human: from the eyes, over the shoulder, chasing, and after death.
#include "code/main/OzeStateMgr.h"
#include "code/simulation/SimPlayers.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFTurnLeft.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kRadius = 0.3f; // distance to keep from walls
constexpr std::uint32_t kSweep = 0xEFCF;

} // namespace

// Smooths the steps of stairs. Larger changes of height apply at once.
void SimCamera::SmoothHeight(float eye)
{
    constexpr float kSharpness = 4.5f, kRate = 3.6f, kJump = 2 / kSharpness;
    const float gap = eye - mHeight;
    const float step = std::clamp(gap * kSharpness, -1.0f, 1.0f) * BFClockMgr::Get()->GetFrameTime() * kRate;
    mHeight = std::abs(gap) >= kJump || std::abs(step) >= std::abs(gap) ? eye : mHeight + step;
}

// The player being spectated may have respawned as another human.
bool SimCamera::FollowSlot()
{
    if (mFollowedSlot == BFGameObject::kNoSlot) {
        return true;
    }
    const std::int32_t id = OzeStateMgr::Get()->GetPlayer(mFollowedSlot).mObjectID;
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(id);
    if (!human || !human->IsInWorld()) {
        if (!SimPlayers::SpectateNextPlayer(mSlot, mFollowedSlot, true)) {
            if (mRespawn.mZones.empty()) {
                FindInsertionZones(mFollowedSlot);
            }
            LookFromZone();
        }
        return false;
    }
    if (mHuman != id) {
        mHuman = id;
        ResetToFirstPerson();
    }
    return true;
}

void SimCamera::LookFromEyes()
{
    const SimHuman* const human = FollowSlot() ? GetHuman() : nullptr;
    BFSimRoom* const room = human ? human->FindRoomAt(human->GetViewPoint()) : nullptr;
    if (!room) {
        return;
    }
    mRoom = room;
    mView.mLookDirection = human->GetViewDirection();
    mView.mPosition = human->GetViewPoint();
    SmoothHeight(mView.mPosition.z);
    mView.mPosition.z = mHeight;
    SetFieldOfView(human->mState.mLife.mFieldOfView);
    KeepAboveFloor(*human);
}

// The head of a dead person may be below the floor.
void SimCamera::KeepAboveFloor(const SimHuman& human)
{
    constexpr float kLeastHeight = 0.15f;
    const BFVector3 feet = human.GetPosition();
    BFVector3& place = mView.mPosition;
    BFFloorQueryResult floor;
    if ((feet.z > place.z || human.IsDead()) &&
        BFSimScene::Get()->FindFloor({place.x, place.y, feet.z + human.GetHeight()}, floor)) {
        mHeight = place.z = std::max(place.z, floor.mHeight + kLeastHeight);
    }
}

// The first room of an opening lies behind its plane.
BFSimRoom* SimCamera::GetRoomBehind(const BFVector3& from, const BFVector3& to, BFSimRoom* room) const
{
    const BFVector3 way = to - from;
    const float length = way.Length();
    const BFSimPortal* const portal =
        length > 0 ? BFSimScene::Get()->FindPortalAlongRay({from, way / length}, length, kWallRay, false)
                   : nullptr;
    BFSimRoom* const beyond =
        portal ? portal->mRooms[(to - portal->mCentre).Dot(portal->mNormal) < 0 ? 0 : 1] : nullptr;
    return beyond ? beyond : room;
}

bool SimCamera::PlaceFromAnchor(const BFVector3& anchor, const BFVector3& direction, float distance)
{
    const SimHuman* const human = GetHuman();
    if (!human) {
        return false;
    }
    mView.mLookDirection = -direction;
    mView.mPosition = anchor + direction * distance;
    BFSphereCastResult hit;
    const bool isCut = BFSimScene::Get()->SphereCast(anchor, mView.mPosition, kRadius, hit, human, kSweep, 0);
    if (isCut) {
        mView.mPosition = hit.mCentre;
    }
    mRoom = GetRoomBehind(anchor, mView.mPosition, human->FindRoomAt(anchor));
    return !isCut;
}

void SimCamera::LookOverShoulder()
{
    constexpr float kBehind = 2.75f;
    if (const SimHuman* const human = GetHuman()) {
        PlaceFromAnchor(human->GetViewPoint(), -human->GetViewDirection(), kBehind);
    }
}

// Tries one of six positions around the human: in front, diagonally to each side at two heights, or above.
bool SimCamera::FindVantagePoint(const SimHuman& human, int candidate)
{
    constexpr float kDistance = 8, kLeastDistance = 1.3f, kFromWall = 0.3f, kSide = kBFPi / 4;
    constexpr int kAbove = 5;
    const BFVector3 facing = human.mState.mLife.mFacing, eye = human.GetViewPoint();
    BFVector3 look = {-facing.x, -facing.y, candidate == 3 || candidate == 4 ? 0.003f : -0.003f};
    look = candidate == kAbove                ? -OzeGameConstants::kUp
           : candidate == 1 || candidate == 3 ? TurnLeft(look, kSide)
           : candidate == 0                   ? look
                                              : TurnLeft(look, -kSide);
    look.Normalize();
    BFRayCastResult hit;
    BFVector3 place = eye - look * kDistance;
    if (BFSimScene::Get()->CastRay({eye, -look}, hit, kDistance, &human, kPastPeopleRay)) {
        if (hit.mDistance < kLeastDistance) {
            return false;
        }
        place = hit.mPoint + look * kFromWall;
    }
    mView.mPosition = place;
    mRoom = GetRoomBehind(eye, place, human.FindRoomAt(eye));
    mChase.mCandidate = candidate;
    return true;
}

void SimCamera::Chase()
{
    constexpr float kNear = 5, kFar = 15, kLeastTime = 1, kTurnRate = 2;
    constexpr int kSides = 5;
    const SimHuman* const human = GetHuman();
    if (!human) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    const BFVector3 eye = human->GetViewPoint();
    const float distance = BFVector3::Distance(eye, mView.mPosition);
    mChase.mIsLost |= distance > kFar || BFSimScene::Get()->IsSegmentBlocked(mView.mPosition, eye);
    BFVector3 target = eye;
    if (mChase.mIsLost && now - mChase.mMoveTime > kLeastTime) {
        mChase.mIsLost = false;
        mChase.mMoveTime = now;
        const int first = (mChase.mCandidate + 1) % (kSides + 1);
        for (int i = 0; i <= kSides; ++i) {
            if (FindVantagePoint(*human, i == kSides ? kSides : (first + i) % kSides)) {
                break;
            }
        }
    } else if (mChase.mTarget) { // the view follows smoothly
        const float share = std::min(kTurnRate * (now - mChase.mMoveTime), 1.0f);
        target = *mChase.mTarget + (eye - *mChase.mTarget) * share;
    }
    mChase.mTarget = target;
    SetLookAtPoint(target);
    const float farness =
        std::clamp((distance * distance - kNear * kNear) / (kFar * kFar - kNear * kNear), 0.0f, 1.0f);
    SetFieldOfView(OzeGameConstants::kChaseFieldOfView * (1 - farness / 2));
}

// Chooses the side with more free space.
float SimCamera::ChooseSide(const BFVector3& eye, const BFVector3& way, float length)
{
    constexpr float kAside = kBFPi / 2;
    const auto getRoom = [&](float side) {
        PlaceFromAnchor(eye, TurnLeft(way, side), length);
        return BFVector3::Distance(eye, mView.mPosition);
    };
    return getRoom(kAside) < getRoom(-kAside) ? -kAside : kAside;
}

void SimCamera::SwingOut()
{
    constexpr float kMostAside = kBFPi / 8;
    const SimHuman* const human = GetHuman();
    if (!human) {
        return;
    }
    const BFVector3 eye = human->GetViewPoint(), facing = human->mState.mLife.mFacing;
    BFVector3 way = -mTransition.mDistance * facing;
    way.z = mTransition.mHeight - eye.z;
    const float length = way.Length();
    way.Normalize();
    if (const float angle = AngleBetween(-way, facing); angle > kMostAside) {
        const BFVector3 axis = way.Cross(facing).GetNormalized();
        way = BFQuaternion().SetFromAxisAngle(axis, kMostAside - angle).Rotate(way);
    }
    const auto* const person = BFGameObjectMgr::Find<SimHuman>(mTransition.mUsed);
    if (person && mTransition.mSide == 0) {
        mTransition.mSide = ChooseSide(eye, way, length);
    }
    const float share = mTransition.GetShare();
    PlaceFromAnchor(eye, TurnLeft(way, mTransition.mSide), share * length);
    if (person) {
        SetLookAtPoint((eye + person->GetViewPoint()) / 2);
    }
    const BFVector3 ahead = human->GetViewDirection(); // the view turns away from this direction
    mView.mLookDirection = (ahead + (mView.mLookDirection - ahead) * share).GetNormalized();
    SetFieldOfView(OzeGameConstants::kFieldOfView);
}

// Looks at the dead person from the direction of the killer.
void SimCamera::LookAtKiller()
{
    constexpr float kAside = 0.75f, kFarthest = 3, kNearest = 0.633f;
    constexpr int kMostTries = 3;
    const SimHuman* const human = GetHuman();
    if (!human || !human->IsInWorld() || mTransition.mLength <= 0) {
        return;
    }
    const float dt = BFClockMgr::Get()->GetFrameTime();
    const BFVector3 body = human->GetBoundsCentre();
    for (int i = 0; i < kMostTries; ++i) {
        BFVector3& target = mTransition.mTarget;
        const BFVector3 anchor = body + (target - body).GetNormalized() * kAside;
        if (BFSimScene::Get()->IsSegmentBlocked(body, anchor)) { // try the other side, and steeper
            target = {body.x + (body.x - target.x) / 2, body.y + (body.y - target.y) / 2, target.z};
            continue;
        }
        const BFVector3 way = (target - anchor).GetNormalized();
        const float distance = std::min(BFVector3::Distance(target, anchor), kFarthest);
        if (PlaceFromAnchor(anchor, way, std::max(mTransition.GetShare() * distance, kNearest))) {
            break;
        }
        target += BFVector3{-way.x, -way.y, way.z} * dt; // try closer, and higher
    }
    SetFieldOfView(OzeGameConstants::kFieldOfView);
}

void SimCamera::LookThroughObject()
{
    constexpr float kFieldOfView = 1.7453293f;
    const SimHuman* const human = GetHuman();
    if (!human) {
        return;
    }
    const auto* const camera = BFGameObjectMgr::Find<SimSecurityCamera>(human->mVision.mCamera);
    mView.mPosition = camera ? camera->GetViewPoint() : human->GetViewPoint();
    mView.mLookDirection = camera ? camera->GetViewDirection() : human->GetViewDirection();
    mRoom = camera ? camera->GetRoom() : human->FindRoomAt(human->GetViewPoint());
    SetFieldOfView(camera ? kFieldOfView : human->mState.mLife.mFieldOfView);
}
