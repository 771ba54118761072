#include "code/simulation/motion/HumanMotionControlMixer.h"

#include "code/data/ActorData.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/simulation/motion/MotionStyle.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <algorithm>
#include <cmath>

namespace {

using enum HumanMotionSlot;

enum ModelEntry { kBody, kHead };

// Whether a fatal bullet here starts the ragdoll at once, rather than a falling motion.
bool IsFelledAtOnce(std::uint32_t bone)
{
    constexpr float kOfTrunk = 0.4f, kOfLimbs = 0.5f;
    const float chance = BFRandom::GetShared().GetFloatInRange(0, 1);
    switch (HumanBone(bone)) {
    case HumanBone::Head:
        return true;
    case HumanBone::Stomach:
        return chance <= kOfTrunk;
    case HumanBone::LeftThigh:
    case HumanBone::LeftCalf:
    case HumanBone::RightThigh:
    case HumanBone::RightCalf:
    case HumanBone::LeftUpperarm:
    case HumanBone::LeftForearm:
    case HumanBone::RightUpperarm:
    case HumanBone::RightForearm:
        return chance < kOfLimbs;
    default:
        return false;
    }
}

} // namespace

HumanMotionControlMixer::HumanMotionControlMixer(SimHuman& human)
    : MotionControlMixer(kHumanMotionLayerCount, kHumanScale, 1, kHumanMotionSlotCount), mHuman(human),
      mRagdoll(human)
{
    if (const OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        mManager.SetMotionTable(&data->GetHumanMotions());
    }
    for (std::size_t slot = 0; slot < kHumanMotionSlotCount; ++slot) {
        SetController(MakeHumanMotionController(*this, HumanMotionSlot(slot)), slot);
    }
    mBlinkTime = BFRandom::GetShared().GetFloatInRange(2, 8);
    mFire = static_cast<FireMotionController*>(&GetController(std::size_t(kFire)));
    mHolster = static_cast<HolsterMotionController*>(&GetController(std::size_t(kHolster)));
}

const char* HumanMotionControlMixer::GetControllerName(std::size_t slot) const
{
    switch (HumanMotionSlot(slot)) {
    case kDamage:
        return "Human Damage Controller";
    case kFire:
        return "Human Fire Controller";
    case kHolster:
        return "Human Holster Controller";
    case kDraw:
        return "Human Draw Controller";
    case kReload:
        return "Human Magazine Controller";
    case kManipulate:
        return "Human Manipulate Controller";
    case kWalk:
        return "Human Lineal Controller";
    case kStrafe:
        return "Human Lateral Controller";
    case kIdle:
        return "Human Idle Controller";
    case kArms:
        return "Human Arms Idle Controller";
    default:
        return "Unknown Human Controller";
    }
}

bool HumanMotionControlMixer::HasModelsOf(const ActorData& actor) const
{
    return (actor.mBodyModel.IsEmpty() || mManager.GetCharacter(0, kBody)) &&
           (actor.mHeadModel.IsEmpty() || mManager.GetCharacter(0, kHead));
}

bool HumanMotionControlMixer::LoadMotions(const ActorData& actor, BFGroupNode& node)
{
    const auto load = [&](ModelEntry entry, const BFString& file) {
        if (!mManager.LoadCharacter(file, 0, entry, &actor.mTextures)) {
            BFErrorRecord("MotionControlMixer::LoadCharacter", 103)
                << "Could not load character: " << file << '\n';
        }
    };
    for (int level = 0; level < actor.GetSecondModelLODCount(); ++level) {
        load(kBody, actor.GetSecondModelLODName(level));
    }
    if (!mManager.GetCharacter(0, kBody)) {
        return false;
    }
    for (int level = 0; level < actor.GetModelLODCount(); ++level) {
        load(kHead, actor.GetModelLODName(level));
    }
    mNode = &node;
    if (const OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        mFace.SetMotions(data->GetMorphMotions());
    }
    mFace.SetModels(mManager.GetLevels(0, kHead));
    for (const ActorData::Morph& morph : actor.mMorphs) {
        mFace.SetChannel(mFace.FindTarget(morph.mTarget.View()), morph.mWeight);
    }
    ShowModels();
    mLight.ShineOn(node);
    ArrangeLayers();
    mHeldItem.FindPoints(mManager);
    mRagdoll.Build(*mManager.GetSkeleton());
    return true;
}

void HumanMotionControlMixer::SetLevelOfDetail(std::size_t level)
{
    if (mNode && mManager.SetLevelOfDetail(level)) {
        mFace.SetLOD(level);
        ShowModels();
    }
}

void HumanMotionControlMixer::ShowModels()
{
    for (const BFRef<BFXformObject>& model : mShown) {
        mNode->RemoveChild(*model);
    }
    mShown.clear();
    for (const ModelEntry entry : {kBody, kHead}) {
        if (BFSkinnedModel* const model = mManager.GetCharacter(0, entry)) {
            mShown.emplace_back(model);
            mNode->AddChild(mShown.back());
        }
    }
    mNode->UpdateTransform(); // corpses don't move, so nothing else updates new models
    mManager.UpdateModelBounds();
}

bool HumanMotionControlMixer::HasMotions() const
{
    return OzeUIDataMgr::Get() && mManager.GetSkeleton();
}

const BonePlace* HumanMotionControlMixer::GetBonePlace(std::size_t bone) const
{
    const SkeletonInstance* const skeleton = HasMotions() ? mManager.GetSkeleton() : nullptr;
    return skeleton && bone < skeleton->GetBones().size() ? &skeleton->GetBones()[bone].world : nullptr;
}

void HumanMotionControlMixer::ArrangeLayers()
{
    static constexpr const char* kArmRoots[] = {"l_clavicle", "r_clavicle"};
    mManager.LinkLayers(kWalkLayer, kStrafeLayer);
    mManager.SetLayerBones(kArmsLayer, kArmRoots);
    for (const HumanMotionLayer layer : {kBodyLayer, kArmsLayer, kHarmLayer, kScriptLayer}) {
        mManager.GetLayer(layer).mIsExclusive = true;
    }
}

void HumanMotionControlMixer::Reset()
{
    StopAll();
    SetWeaponRaised(false);
    mIsWatched = mIsHeld = false;
    mHeldItem.Reset();
    mGlide = {};
    mRagdoll.Reset();
    mFace.StopMorphs();
    mFace.RemoveChannel(mFace.FindTarget("Blink"));
}

void HumanMotionControlMixer::ChangeStyle()
{
    ReadFacts();
    for (const HumanMotionSlot slot : {kWalk, kStrafe, kIdle, kArms}) { // other actions end in the old style
        RefreshController(std::size_t(slot));
    }
}

MotionController::Handlers HumanMotionControlMixer::AssignMotionStates(std::size_t slot) const
{
    return ChooseMotionHandlers(HumanMotionSlot(slot), mFacts);
}

bool HumanMotionControlMixer::Blocks(int blocks) const
{
    if (IsControllerActive(kHolster) && mHolster->mNext == HolsterMotionController::Next::Work) {
        return true; // the work has begun
    }
    if (mIsHeld && blocks != MotionStateHandler::kShowsHim) {
        return true;
    }
    for (std::size_t slot = 0; slot < kHumanMotionSlotCount; ++slot) {
        const MotionStateHandler* const handler = IsControllerActive(slot) ? GetHandler(slot) : nullptr;
        if (handler && (handler->more.blocks & blocks) != 0) {
            return true;
        }
    }
    return false;
}

void HumanMotionControlMixer::ReadFacts()
{
    mFacts = ReadMotionFacts(mHuman);
    mFacts.mIsNearWall = mIsNearWall;
    mFacts.mIsWeaponRaised = mIsWeaponRaised;
    mFacts.mIsAiming |= mIsWeaponRaised;
    mFacts.mChange = mChange;
    mFacts.mLastAlertness = mLastAlertness;
}

void HumanMotionControlMixer::Update(float seconds)
{
    if (!HasMotions()) {
        return;
    }
    if (mHuman.IsDead() && IsTurningRound()) {
        GoLimp(0); // falling motions begin straight ahead
    }
    if (mRagdoll.IsLocked()) {
        if (!mWasDead) { // the fatal hit has started the ragdoll at once
            ReadFacts();
            BeginWhatIsDue();
        }
        UpdateFallen(seconds);
        UpdateFace(seconds); // also on the dead: each level of detail has its own head
        return;
    }
    if (++mFrame >= kHeavyTestPeriod) {
        mFrame = 0;
        mIsNearWall = IsObstacleAhead();
    }
    ReadFacts();
    BeginWhatIsDue();
    UpdateControllers();
    if (!mFacts.mIsDead) {
        StandAndHold();
        WatchWork();
    }
    WeighWalks();
    mManager.Update(seconds, true, this);
    mManager.EvaluatePose();
    if (!mFacts.mIsDead) {
        TurnLegs(seconds);
        TurnToView(seconds);
    }
    mManager.ApplyBoneOverrides();
    UpdateGlide(seconds);
    mRagdoll.BlendThrown(*mManager.GetSkeleton(), seconds);
    mRagdoll.FollowBones(*mManager.GetSkeleton(), seconds);
    if (mFacts.mIsDead) {
        if (const auto contact = mRagdoll.FindContact(*mManager.GetSkeleton())) {
            GoLimp(*contact);
        }
    }
    mManager.UpdateModelBounds();
    mHeldItem.Place(mHuman, mManager, seconds);
    UpdateFace(seconds);
}

void HumanMotionControlMixer::GlideToLadder()
{
    mGlide.Begin(*mManager.GetSkeleton());
    mHeldItem.LetGo();
}

void HumanMotionControlMixer::UpdateGlide(float seconds)
{
    const float heading = mHuman.mState.mControls.mBodyYaw; // the person's node turns later in the frame
    const BFQuaternion turn = BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, heading);
    mGlide.Update(*mManager.GetSkeleton(), {mHuman.GetPosition(), turn}, seconds);
}

void HumanMotionControlMixer::UpdateFace(float seconds)
{
    constexpr float kMostOften = 0.6f;
    enum { kBlink = 1, kBreathe };
    const float now = BFClockMgr::Get()->GetTime();
    mBlinkTime -= seconds;
    if (mBlinkTime < 0 && !mFacts.mIsDead) {
        BFRandom& random = BFRandom::GetShared();
        const std::uint16_t motion = random.GetFloatInRange(0, 1) <= kMostOften ? kBlink : kBreathe;
        mFace.PlayMorphMotionById(motion, now, std::uint8_t(motion + 1), 0);
        mBlinkTime = random.GetFloatInRange(2, 3);
    }
    mFace.Update(now);
}

void HumanMotionControlMixer::ShowAim(bool on)
{
    static constexpr const char* kShapes[] = {"Aim_Rifle",   "Aim_SubmachineGun", "Aim_Rifle",
                                              "Aim_Shotgun", "Aim_Shotgun",       "Aim_Pistol",
                                              "Aim_Pistol",  "Aim_Rifle",         "Aim_RPG"};
    if (const char* const last = std::exchange(mAimShape, nullptr)) { // may belong to another weapon
        mFace.RemoveChannel(mFace.FindTarget(last));
    }
    if (on && mFacts.mWeapon != WeaponClass::None) {
        mAimShape = mFacts.mGrip == GripType::ForeGrip ? "Aim_SMGVert" : kShapes[std::size_t(mFacts.mWeapon)];
        mFace.SetChannel(mFace.FindTarget(mAimShape), 1);
    }
}

void HumanMotionControlMixer::SetWeaponRaised(bool on)
{
    mIsWeaponRaised = on;
    ShowAim(on);
}

// Updates a ragdoll, which the motion only leads during the initial blend.
void HumanMotionControlMixer::UpdateFallen(float seconds)
{
    if (!mRagdoll.IsActive()) {
        return;
    }
    mManager.Update(seconds, false, nullptr);
    mManager.EvaluatePose();
    mManager.ApplyBoneOverrides();
    if (mRagdoll.IsLimp()) { // until then, the motion needs the place of death as its origin
        mHuman.FollowRagdoll(mRagdoll.GetBodyPosition(std::uint32_t(HumanBone::Pelvis)));
    }
    mRagdoll.PoseBones(*mManager.GetSkeleton(), seconds);
    mManager.UpdateModelBounds();
    mHeldItem.Place(mHuman, mManager, seconds);
}

void HumanMotionControlMixer::GoLimp(float seconds)
{
    if (!mHuman.mSeat.IsTaken()) { // a seat belt holds the body
        mRagdoll.GoLimp(*mManager.GetSkeleton(), seconds);
    }
}

void HumanMotionControlMixer::ApplyHit(const ImpulseInfo& push)
{
    constexpr float kStrength = 40, kOfFallen = 0.25f;
    if (!HasMotions()) {
        return;
    }
    if (!mHuman.IsDead()) {
        PushLiving(push);
        return;
    }
    const std::uint32_t bone = push.mPart & kBoneMask;
    const std::uint16_t kind = mHuman.mState.mLife.mKillKind;
    const bool isBlown = (kind & (kBlastDamage | kPelletDamage)) != 0;
    float strength = push.mForce * (mRagdoll.IsLocked() ? kOfFallen : 1);
    strength *= (kind & kBlastDamage) != 0 ? 1 : kStrength;
    strength *= isBlown ? mRagdoll.GetSurface(bone) : 1;
    if (isBlown || IsFelledAtOnce(bone)) {
        GoLimp(0);
    }
    mRagdoll.ApplyImpulse(bone, push.mPoint, strength * push.mDirection);
}

// Starts and stops the slots that follow from the person's state: death, stun and walking.
void HumanMotionControlMixer::BeginWhatIsDue()
{
    if (mFacts.mIsDead) {
        for (std::size_t slot = std::size_t(kTurn); slot < kHumanMotionSlotCount; ++slot) {
            SetControllerActive(slot, false);
        }
        if (GetHandler(std::size_t(kDamage)) && !mWasDead) {
            SetControllerActive(std::size_t(kDamage), false); // ends the reaction to an earlier hit
        }
        if (!std::exchange(mWasDead, true)) {
            mFace.SetChannel(mFace.FindTarget("Blink"), 1);
        }
        SetControllerActive(std::size_t(kDamage), true);
        return;
    }
    mWasDead = false;
    if (mFacts.mIsStunned && MayReel()) {
        Begin(kDamage);
    }
    const bool mayWalk = !Blocks(MotionStateHandler::kStopsWalking) && !mFacts.Has(kKeyClimb);
    const bool stoodOrWalked = mHuman.IsDoing({kWalk, kStrafe, kIdle});
    for (const auto& [slot, keys] :
         {std::pair{kWalk, kKeyForward | kKeyBackward}, std::pair{kStrafe, kKeyLeft | kKeyRight}}) {
        if (mayWalk && mFacts.Has(keys)) {
            if (!IsControllerActive(slot) && Begin(slot) && !stoodOrWalked) {
                StopStanding();
            }
        } else {
            SetControllerActive(std::size_t(slot), false);
        }
    }
}

// Starts standing and holding the weapon unless another slot forbids it. The controllers are updated at once:
// otherwise the arms would drop for a frame whenever an action ends.
void HumanMotionControlMixer::StandAndHold()
{
    for (const HumanMotionSlot slot : {kIdle, kArms}) {
        const auto number = std::size_t(slot);
        if (!IsControllerActive(slot) && SetControllerActive(number, true) == kAllowed) {
            GetController(number).Update();
        }
    }
}

// Hits and stuns must not disturb a player's aim or movement.
bool HumanMotionControlMixer::MayReel() const
{
    return !mFacts.mIsPlayer && !IsControllerActive(kClimb) && !IsControllerActive(kDamage);
}

// While both hands are busy, players see themselves from outside.
void HumanMotionControlMixer::WatchWork()
{
    constexpr float kTime = 0.3f, kDistance = 2, kAboveFeet = 3;
    const bool works = Blocks(MotionStateHandler::kShowsHim);
    if (std::exchange(mIsWatched, works) != works && mHuman.IsLocalPlayerControlled()) {
        mHuman.Request(kMsgThirdPersonTransition, works, kTime, kDistance,
                       mHuman.GetPosition().z + kAboveFeet);
    }
}

// A quick turn ends in a standing motion, which normally stops with kIdle. If the person walks on at once,
// kIdle has never started, and the motion must be stopped here.
void HumanMotionControlMixer::StopStanding()
{
    constexpr std::uint16_t kStands[] = {7, 12, 14, 293, 296}; // see the turns in HumanMotionHandlers.cpp
    for (const std::uint16_t stand : kStands) {
        mManager.StopMotion(kBodyLayer, stand, true, true);
    }
}

// Whether an obstacle is where a raised weapon would be, or soon will be. The longer ray stops just short of
// the room's bounds, so that its walls don't count from afar.
bool HumanMotionControlMixer::IsObstacleAhead() const
{
    constexpr float kMuzzle = 1.1f, kReach = 2.5f, kShortly = 0.05f;
    const BFSimRoom* const room = mHuman.GetRoom();
    if (!room || mFacts.mIsDead || mHuman.mSeat.IsTaken()) {
        return false;
    }
    const BFVector3 chest = mHuman.GetTargetPoint(), place = mHuman.GetPosition(); // the chest sways
    const BFVector3 from = mFacts.IsLeaning() ? chest : BFVector3{place.x, place.y, chest.z};
    const BFVector3 facing = mHuman.mState.mLife.mFacing, to = from + kReach * facing;
    const BFBox& box = room->mBox;
    const BFVector3 bound = {std::clamp(to.x, box.min.x, box.max.x), std::clamp(to.y, box.min.y, box.max.y),
                             to.z};
    const BFVector3 way = (bound - from).GetNormalized();
    const float length = BFVector3::Distance(from, bound);
    const BFSimScene& scene = *BFSimScene::Get();
    BFRayCastResult thing; // such as a door; people can aim through panes
    return scene.IsSegmentBlocked(from, from + kMuzzle * facing) ||
           scene.IsSegmentBlocked(from, bound - kShortly * way) ||
           (length > 0 &&
            scene.CastRay({from, way}, thing, length, &mHuman,
                          std::uint32_t(kPastPeopleRay) | kLetsLooksThrough) &&
            thing.mOwner);
}

// Weights walking and strafing so that diagonal movement follows the controls, even if their speeds differ.
void HumanMotionControlMixer::WeighWalks()
{
    constexpr float kLeast = 0.001f, kRightAngle = kBFPi / 2;
    const HumanControls& controls = mHuman.mState.mControls;
    const float ahead = std::abs(controls.mForwardAxis), aside = std::abs(controls.mSideAxis);
    float &walkShare = mManager.GetLayer(kWalkLayer).mPriority,
          &strafeShare = mManager.GetLayer(kStrafeLayer).mPriority;
    if (controls.IsMoving() && IsNearlyZero(ahead) && IsNearlyZero(aside)) {
        walkShare = strafeShare = 1; // moved by keys alone; a scene may have left other weights
    }
    if (IsNearlyZero(ahead) || IsNearlyZero(aside)) {
        return;
    }
    const float wanted = std::atan(ahead / aside); // 0: sideways
    float angle = wanted;
    if (const std::uint16_t walk = GetMotionId(kWalk), strafe = GetMotionId(kStrafe); walk && strafe) {
        const BFVector3 way = std::sin(wanted) * mManager.GetMotionAverageVelocity(walk) +
                              std::cos(wanted) * mManager.GetMotionAverageVelocity(strafe);
        angle = std::clamp(2 * wanted - std::atan2(std::abs(way.x), std::abs(way.y)), kLeast,
                           kRightAngle - kLeast);
    }
    const float share = angle / kRightAngle;
    walkShare = share;
    strafeShare = 1 - share;
}

void HumanMotionControlMixer::PlayTopLayerMotion(std::uint16_t motion, bool loops, float blendFrames,
                                                 bool playsBackward)
{
    constexpr std::uint16_t kHolds = 237;
    mIsHeld |= motion == kHolds;
    mManager.PlayMotion(motion, {.blendFrames = blendFrames,
                                 .startFrame = playsBackward ? mManager.GetMotionLastFrame(motion) : 0,
                                 .axisMask = 3,
                                 .layer = kScriptLayer,
                                 .loops = loops,
                                 .isImmediate = true,
                                 .isForward = !playsBackward});
}

float HumanMotionControlMixer::ShineOnModels(const BFRoom& room, const CharacterLight::SunTest& isSunlit)
{
    return mLight.Update(room, mHuman.GetTargetPoint(), isSunlit);
}
