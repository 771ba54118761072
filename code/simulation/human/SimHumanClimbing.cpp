// Climbing. Motions move the person; this code decides when one step of the climb ends and the next begins.
// Only the owner's machine decides: the others follow its motion requests.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

// Distances covered by the motions at either end of a ladder, in metres.
constexpr float kFootRise = 0.96187055f, kFootAhead = 0.466f;
constexpr float kHeadRise = 1.5672534f, kHeadAhead = 1.265f;
constexpr float kAboveFloor = 0.244f; // how far ladders rise above the upper floor

// Replaces the motions for people who lack them.
struct PlainStep {
    HumanClimbStep step;
    float time, ahead, up;
};
constexpr PlainStep kPlainSteps[] = {{kMountFoot, 0.8f, kFootAhead, kFootRise},
                                     {kMountHead, 1.2f, kHeadAhead, -kHeadRise},
                                     {kReachHead, 1.2f, kHeadAhead, kHeadRise},
                                     {kReachFoot, 0.8f, -kFootAhead, -kFootRise},
                                     {kLetGo, 0, 0, 0}};
constexpr float kPlainSpeed = 1;

const PlainStep* FindPlainStep(std::uint32_t step)
{
    const auto row = std::ranges::find(kPlainSteps, step, &PlainStep::step);
    return row == std::end(kPlainSteps) ? nullptr : &*row;
}

bool HasClimbMotions(const SimHuman& human)
{
    constexpr std::uint16_t kClimb = 92;
    return human.mMixer && human.mMixer->GetManager().GetMotionLastFrame(kClimb) > 0;
}

// On a short ladder, the end is nearer than the last motion expects. Scaling its rise makes the person arrive
// on the floor.
float GetShareOfLastRise(const HumanClimb& climb, std::uint32_t step)
{
    const bool isAtHead = step == kReachHead;
    const float rise = isAtHead ? climb.mTop - kAboveFloor - climb.mStart.z : climb.mStart.z - climb.mBottom;
    const float most = isAtHead ? kHeadRise : kFootRise;
    return rise > 0 && rise < most ? rise / most : 1;
}

void MoveCamera(SimHuman& human, bool isOutside, const auto&... place)
{
    constexpr float kTime = 0.5f;
    if (human.IsLocalPlayerControlled()) {
        human.Request(kMsgThirdPersonTransition, isOutside, kTime, place...);
    }
}

void HandleActionEvent(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t event = 0;
    std::uint16_t keys = 0;
    if (human.IsDead() || !human.IsInWorld() || !message.Get(1, event)) {
        return;
    }
    if (event == kEventMotionRequest) {
        human.mClimb.mTime = 0;
    }
    if ((event != kEventKeysSet && event != kEventKeysCleared) || !message.Get(2, keys) ||
        (keys & kKeyClimb) == 0) {
        return;
    }
    if (event == kEventKeysSet && human.mState.mControls.mIsOnRope) {
        human.GrabRope();
    } else if (event == kEventKeysSet) {
        human.StartClimb();
    } else {
        human.mClimb = {};
        human.mStride.mFallSpeed = 0;
        human.mUseSound.Release(); // the slide down a rope may end in mid-air
        MoveCamera(human, false);
    }
}

constexpr HumanMessageRow kRows[] = {{kMsgActionEvent, HandleActionEvent}};

} // namespace

std::span<const HumanMessageRow> GetHumanClimbMessages()
{
    return kRows;
}

void SimHuman::MeasureClimb(const BFSimLadder& ladder, const BFVector3& start)
{
    constexpr float kBeforeLadder = 0.1f, kHighestFoot = 0.75f;
    const BFVector2 middle = ladder.GetMiddle();
    const BFVector3 foot =
        BFVector3{middle.x, middle.y, start.z + kRoomRaise} + ladder.mPlane.normal * kBeforeLadder;
    BFFloorQueryResult floor;
    const bool endsAtFloor = FindFloorUnder(foot, floor) && floor.mHeight >= ladder.mBottom &&
                             floor.mHeight < ladder.mBottom + kHighestFoot;
    mClimb = {.mTop = ladder.mTop, .mBottom = endsAtFloor ? floor.mHeight : ladder.mBottom};
    mClimb.mStart = {start.x, start.y, mClimb.mBottom};
}

void SimHuman::StartClimb()
{
    constexpr float kBeforeFoot = 0.825f, kBehindHead = 0.905f;
    if (!IsLocallyOwned()) {
        return;
    }
    if (!mUse.mLadder) {
        Request(kMsgRequestClimb, false);
        return;
    }
    const BFSimLadder& ladder = *mUse.mLadder;
    const BFVector3 place = GetPosition(), outwards = ladder.mPlane.normal;
    const BFVector2 middle = ladder.GetMiddle();
    const BFVector3 centre = {middle.x, middle.y, place.z};
    const bool isAtFoot = place.z < (ladder.mBottom + ladder.mTop) / 2;
    const float distance = isAtFoot ? kBeforeFoot : kBehindHead;

    LeaveZoomAndScope();
    if (GetStance() != kStanding) {
        Tell(kMsgSetStance, std::uint32_t(kStanding));
    }
    MeasureClimb(ladder, centre + outwards * distance);
    SendActionRequest(isAtFoot ? kMountFoot : kMountHead);
    PlaceAt(centre + outwards * (isAtFoot ? distance : -distance));
    const BFVector3 facing = isAtFoot ? -outwards : outwards;
    SendOrientation(facing);
    SendViewRestore(facing);
    WatchClimb();
}

// Shows the player from behind.
void SimHuman::WatchClimb()
{
    constexpr float kCameraDistance = 2.5f;
    if (mState.mControls.IsClimbing() && !mState.mControls.mIsOnRope) {
        MoveCamera(*this, true, kCameraDistance, (mClimb.mBottom + mClimb.mTop) / 2);
    }
}

void SimHuman::GrabRope()
{
    if (!IsLocallyOwned() || mClimb.IsRope()) { // the host's correction after a teleport repeats the event
        return;
    }
    const BFVector3 place = mState.mControls.mPosition;
    SimSoftBody* const rope = SimSoftBody::FindRope(place);
    BFFloorQueryResult floor;
    if (!rope || !FindFloorUnder(place + OzeGameConstants::kUp * kStandingHeight, floor)) {
        Request(kMsgSetRopeState, false);
        return;
    }
    LeaveZoomAndScope();
    StopInput();
    rope->AttachSlider(*this);
    mClimb = {.mRope = rope->GetObjectID()};
    mClimb.SetFloor(place, floor.mHeight);
    SendActionRequest(kSlideDown);
    FollowRope();
}

// Keeps the right hand at the sliding point of the rope.
void SimHuman::FollowRope()
{
    constexpr float kLanded = 0.333f;
    const auto* const rope = BFGameObjectMgr::Find<SimSoftBody>(mClimb.mRope);
    const RopeSlide* const slide = rope ? rope->FindSlide(*this) : nullptr;
    if (!slide) { // the rope is gone: the person drops to the floor
        mClimb.mRope = -1;
        mStride.mFallSpeed = 0;
        return;
    }
    BFVector3 place = GetPosition() + slide->mPoint - GetBonePoint(HumanBone::RightHand);
    const bool hasLanded = slide->mHasArrived || place.z - mClimb.mBottom <= kLanded;
    if (hasLanded) {
        place.z = mClimb.mBottom;
    }
    Tell(kMsgSetPosition, place, GetRoom()->GetID(), true);
    if (hasLanded) {
        SendActionRequest(kLetGo);
    }
}

void SimHuman::SlideDown()
{
    const std::uint32_t now = mState.mControls.mMotionRequest;
    if (IsLocallyOwned() && (now == kHangOn || now == kClimbUp || now == kClimbDown || now == kOnlyDown)) {
        SendActionRequest(kSlideDown);
    }
}

void SimHuman::RequestClimbDirection()
{
    const HumanControls& controls = mState.mControls;
    if (!controls.IsClimbing() || !IsLocallyOwned()) {
        return;
    }
    const HumanClimbStep wanted = (controls.mKeys & kKeyForward) != 0    ? kClimbUp
                                  : (controls.mKeys & kKeyBackward) != 0 ? kClimbDown
                                                                         : kHangOn;
    const std::uint32_t now = controls.mMotionRequest;
    const bool isFree = now == kHangOn || now == kClimbUp || now == kClimbDown;
    const bool isAllowed =
        isFree || (now == kOnlyDown && wanted == kClimbDown) || (now == kOnlyUp && wanted == kClimbUp);
    if (isAllowed && wanted != now) {
        SendActionRequest(wanted);
    }
}

// People on the same ladder block each other. Those on a rope step aside after landing.
void SimHuman::HeedOtherClimbers()
{
    const HumanControls& controls = mState.mControls;
    if (!controls.IsClimbing() || controls.mIsOnRope || !IsLocallyOwned()) {
        return;
    }
    const auto isDoing = [&controls](const auto... steps) {
        return ((controls.mMotionRequest == std::uint32_t(steps)) || ...);
    };
    for (const std::int32_t id : mBody.mTouchedPeople) {
        const OzeSimController* const other = BFGameObjectMgr::Find<OzeSimController>(id);
        if (!other) {
            continue;
        }
        const bool isBelow = other->GetPosition().z < GetPosition().z;
        if (isBelow ? isDoing(kHangOn, kClimbDown, kSlideDown) : isDoing(kHangOn, kClimbUp)) {
            SendActionRequest(isBelow ? kOnlyUp : kOnlyDown);
        }
    }
    if (mBody.mTouchedPeople.empty() && isDoing(kOnlyDown, kOnlyUp)) {
        SendActionRequest(kHangOn);
    }
}

BFVector3 SimHuman::GetClimbVelocity(std::uint32_t step) const
{
    if (step == kHangOn) { // a replica may still be getting on
        return {};
    }
    if (step == kSlideDown) {
        // Replicas on a rope only follow the received places, as they don't know where the floor is.
        const bool falls = IsLocallyOwned() ? !mClimb.IsRope() : !mState.mControls.mIsOnRope;
        return {0, 0, falls ? -mStride.mFallSpeed : 0};
    }
    if (HasClimbMotions(*this)) {
        BFVector3 velocity = IsDoing(HumanMotionSlot::kClimb) ? mMixer->GetRootVelocity() : BFVector3{};
        velocity.z *= step == kReachHead || step == kReachFoot ? GetShareOfLastRise(mClimb, step) : 1;
        return step == kClimbUp || step == kClimbDown ? BFVector3{0, 0, velocity.z} : velocity;
    }
    if (const PlainStep* const plain = FindPlainStep(step); plain && plain->time > 0) {
        return BFVector3{plain->ahead, 0, plain->up} / plain->time;
    }
    return {0, 0, step == kClimbUp ? kPlainSpeed : step == kClimbDown ? -kPlainSpeed : 0};
}

void SimHuman::EndClimbStep()
{
    const std::uint32_t step = mState.mControls.mMotionRequest;
    const PlainStep* const plain = FindPlainStep(step);
    const bool isMoved = HasClimbMotions(*this) || (plain && mClimb.mTime >= plain->time);
    if (!IsLocallyOwned() || !plain || !isMoved) {
        return;
    }
    if (step == kMountHead && !HasClimbMotions(*this)) { // people climb down backwards
        SendOrientation(-mState.mLife.mFacing);
        SendViewRestore(mState.mLife.mFacing);
    }
    if (step == kMountFoot || step == kMountHead) {
        SendActionRequest(kHangOn);
    } else {
        Request(kMsgRequestClimb, false);
    }
}

void SimHuman::UpdateClimbMovement(float dt)
{
    constexpr float kLanded = 0.0111f;
    const std::uint32_t step = mState.mControls.mMotionRequest;
    mStride.mFallSpeed = step == kSlideDown ? mStride.mFallSpeed - OzeGameConstants::kGravity * dt : 0;
    if (!IsLocallyOwned() || !GetRoom()) {
        return;
    }
    if (mClimb.IsRope() && step != kSlideDown && step != kLetGo) {
        SendActionRequest(kSlideDown); // the host's correction after a teleport has stopped the slide
        return;
    }
    const float height = GetPosition().z;
    const auto goBack = [this] { Tell(kMsgSetPosition, mClimb.mStart, GetRoom()->GetID(), true); };
    BFFloorQueryResult floor;
    if (step != kReachHead && !FindFloorUnder(GetBonePoint(HumanBone::Pelvis), floor)) {
        SendActionRequest(kLetGo);
        goBack();
        BFErrorRecord("SimHuman::UpdateClimbMovement")
            << "FindFloor failed in UpdateClimbMovement.  Setting Location to: " << GetPosition() << '\n';
    } else if (step == kClimbUp && mClimb.mTop - kAboveFloor - height <= kHeadRise) {
        mClimb.mStart.z = height; // from here, a failed climb no longer returns to the floor
        SendActionRequest(kReachHead);
    } else if (step == kClimbDown && height - mClimb.mBottom <= kFootRise) {
        mClimb.mStart.z = height;
        SendActionRequest(kReachFoot);
    } else if (step == kSlideDown && mClimb.IsRope()) {
        mClimb.SetFloor(GetPosition(), floor.mHeight); // a helicopter may carry the rope elsewhere
        FollowRope();
    } else if (step == kSlideDown && height - mClimb.mBottom <= kLanded) {
        SendActionRequest(kLetGo);
        if (height < mClimb.mBottom) {
            goBack();
        }
    }
    mClimb.mTime += dt;
    if (!HasClimbMotions(*this)) {
        EndClimbStep();
    }
}
