#include "code/simulation/motion/HumanRagdollModifier.h"

#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/animation/RagdollTemplate.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>

namespace {

constexpr float kJointTorque = 0.25f; // friction of a loose joint; with more, legs would stay up
constexpr float kHeld = 19;           // extra friction right after death, in multiples of kJointTorque
constexpr float kFallTime = 2;        // seconds until the extra friction is gone

// Shared by all people and loaded on first use. Null if the file is missing; then shots can't hit limbs.
const RagdollTemplate* GetTemplate()
{
    static const auto kTemplate = []() -> std::unique_ptr<RagdollTemplate> {
        BFString path;
        if (!BFFileSystem::Get().FindFile("ragdoll.rbf", path)) {
            return nullptr;
        }
        auto made = std::make_unique<RagdollTemplate>();
        std::ifstream in(FindRealPath(path.GetText()), std::ios::binary);
        made->ReadBin(in);
        if (!in) {
            BFErrorRecord("HumanRagdollModifier::LoadTemplate") << "No bodies in " << path << '\n';
            return nullptr;
        }
        made->Scale(kHumanScale);
        return made;
    }();
    return kTemplate.get();
}

bool HasWorld()
{
    return BFSimScene::Get() && BFSimScene::Get()->GetWorld();
}

PhysTransform Combine(const PhysTransform& frame, const BonePlace& place)
{
    return {frame.position + frame.rotation.Rotate(place.translation), frame.rotation * place.rotation};
}

} // namespace

HumanRagdollModifier::HumanRagdollModifier(SimHuman& human) : mHuman(human) {}

HumanRagdollModifier::~HumanRagdollModifier()
{
    RemoveFromWorld();
}

void HumanRagdollModifier::Build(const SkeletonInstance& skeleton)
{
    mTemplate = GetTemplate();
    const auto bones = skeleton.GetBones();
    for (const BoneTreeNode& bone : bones) {
        mParents.push_back(bone.parent);
    }
    if (!mTemplate) {
        return;
    }
    mShape = BFRef<PhysList>::Take(new PhysList);
    for (const RagdollTemplate::Body& body : mTemplate->bodies) {
        const BoneTreeNode* const bone = skeleton.FindBone(body.bone.View());
        const auto capsule = BFRef<PhysCapsule>::Take(new PhysCapsule(body.from, body.to, body.radius));
        capsule->SetUserValue(kFlesh);
        Limb limb = {bone ? std::size_t(bone - bones.data()) : 0, {}, {}, {}, {}};
        limb.placed = BFRef<PhysPlaced>::Take(new PhysPlaced(capsule.Get(), {}));
        mShape->Add(limb.placed.Get(), 0);
        mLimbs.push_back(std::move(limb));
    }
}

std::uint32_t HumanRagdollModifier::GetBoneOfHit(int child) const
{
    return child >= 0 && child < int(mLimbs.size()) ? std::uint32_t(mLimbs[std::size_t(child)].bone)
                                                    : kStomach;
}

PhysTransform HumanRagdollModifier::GetPlace(const SkeletonInstance& skeleton, const Limb& limb) const
{
    return Combine({mHuman.GetPosition(), mHuman.GetOrientation()}, skeleton.GetBones()[limb.bone].world);
}

void HumanRagdollModifier::FollowBones(const SkeletonInstance& skeleton, float seconds)
{
    for (Limb& limb : mLimbs) {
        const BonePlace& place = skeleton.GetBones()[limb.bone].world;
        limb.placed->SetTransform({place.translation, place.rotation});
        const PhysTransform now = GetPlace(skeleton, limb);
        limb.velocity = seconds > 0 ? (now.position - limb.last.position) / seconds : BFVector3();
        limb.last = now;
    }
}

const HumanRagdollModifier::Limb* HumanRagdollModifier::FindLimb(std::uint32_t bone) const
{
    while (bone < mParents.size()) {
        if (const auto limb = std::ranges::find(mLimbs, bone, &Limb::bone); limb != mLimbs.end()) {
            return &*limb;
        }
        bone = mParents[bone];
    }
    return nullptr;
}

void HumanRagdollModifier::CreateBodies(const SkeletonInstance& skeleton, std::uint32_t filterWord)
{
    PhysWorld& world = *BFSimScene::Get()->GetWorld();
    const std::uint32_t group = world.GetFilter() ? world.GetFilter()->NextGroup() : 0;
    mSinceDrive = BFSimScene::kStep; // the next frame drives them
    constexpr float kFastest = 8, kDamping = 0.1f, kTurnDamping = 0.4f, kFriction = 0.8f, kBounce = 0.05f;
    for (std::size_t i = 0; i < mLimbs.size(); ++i) {
        Limb& limb = mLimbs[i];
        const PhysTransform place = GetPlace(skeleton, limb);
        BFVector3 velocity = limb.velocity;
        if (velocity.Length() > kFastest) {
            velocity = kFastest * velocity.GetNormalized();
        }
        limb.body = BFRef<PhysBody>::Take(new PhysBody({
            .filterWord = group << 21 | filterWord,
            .shape = limb.placed->GetChild(),
            .position = place.position,
            .rotation = place.rotation,
            .linearVelocity = velocity,
            .centreOfMass = (mTemplate->bodies[i].from + mTemplate->bodies[i].to) / 2,
            .mass = mTemplate->bodies[i].mass,
            .linearDamping = kDamping,
            .angularDamping = kTurnDamping,
            .friction = kFriction,
            .restitution = kBounce,
            .motion = PhysMotion::BoxInertia,
        }));
        limb.body->SetProperty(kOwnerProperty, static_cast<BFSimEntity*>(&mHuman));
        limb.body->SetProperty(kPartProperty, reinterpret_cast<void*>(limb.bone));
        world.Add(limb.body.Get());
        mDriver.mDrives.push_back({limb.body});
    }
    for (const RagdollTemplate::Joint& joint : mTemplate->joints) {
        const Limb &limb = mLimbs[std::size_t(joint.body)], &parent = mLimbs[std::size_t(joint.parent)];
        // The joint frames come from the skeleton's bind pose.
        const auto bones = skeleton.GetBones();
        BonePlace offset;
        for (std::size_t bone = limb.bone; bone != parent.bone && bone < bones.size();
             bone = bones[bone].parent) {
            offset = bones[bone].bind.Then(offset);
        }
        const BFVector3 plane = joint.hinge.Cross(joint.twist);
        mJoints.push_back(PhysConstraint::MakeRagdoll(limb.body.Get(), parent.body.Get(),
                                                      {.pivotInA = {},
                                                       .pivotInB = offset.translation,
                                                       .twistInA = joint.twist,
                                                       .twistInB = offset.rotation.Rotate(joint.twist),
                                                       .planeInA = plane,
                                                       .planeInB = offset.rotation.Rotate(plane),
                                                       .limits = joint.loose,
                                                       .maxFrictionTorque = kJointTorque}));
        mJoints.back()->SetStrength(1 + kHeld);
        world.Add(mJoints.back().Get());
    }
}

// Pulls the bodies towards the pose as often as they move: the physics' steps may take longer than a frame.
void HumanRagdollModifier::Drive(std::span<const PhysTransform> pose, float seconds)
{
    constexpr float kStep = BFSimScene::kStep;
    mSinceDrive += seconds;
    if (mSinceDrive >= kStep) {
        mDriver.Apply(pose, 1 / std::max(seconds, kStep));
        mSinceDrive = std::fmod(mSinceDrive, kStep);
    }
}

void HumanRagdollModifier::ThrowBack(const SkeletonInstance& skeleton, std::uint32_t bone,
                                     const BFVector3& point, const BFVector3& impulse, float seconds)
{
    if (mIsLocked || !mTemplate || !HasWorld()) {
        return;
    }
    if (mThrowLeft <= 0) {
        CreateBodies(skeleton, MakeFilterWord(kHitLayer, kAlive));
    }
    mThrowTime = mThrowLeft = seconds;
    if (const Limb* const limb = FindLimb(bone)) {
        limb->body->ApplyPointImpulse(impulse, point);
    }
}

void HumanRagdollModifier::BlendThrown(SkeletonInstance& skeleton, float seconds)
{
    constexpr float kAtFirst = 0.3f; // weight of the motion right after the hit
    if (mThrowLeft <= 0 || seconds <= 0) {
        return;
    }
    mThrowLeft -= seconds;
    if (mThrowLeft <= 0) {
        RemoveFromWorld();
        return;
    }
    const float hold = 1 - (1 - kAtFirst) * mThrowLeft / mThrowTime, weight = hold * hold;
    std::vector<PhysTransform> pose;
    for (std::size_t i = 0; i < mLimbs.size(); ++i) {
        PhysPoseDriver::Drive& drive = mDriver.mDrives[i];
        drive.positionWeight = drive.rotationWeight = mLimbs[i].bone < kStomach ? 1 : weight;
        pose.push_back(GetPlace(skeleton, mLimbs[i]));
    }
    const auto bones = skeleton.GetBones();
    const BFQuaternion back = mHuman.GetOrientation().Conjugate();
    for (std::size_t i = kStomach; i < bones.size(); ++i) {
        if (const auto limb = std::ranges::find(mLimbs, i, &Limb::bone); limb != mLimbs.end()) {
            const BFQuaternion& wanted = pose[std::size_t(limb - mLimbs.begin())].rotation;
            const BFQuaternion turn =
                BFQuaternion::NormalizedLerp(limb->body->GetTransform().rotation, wanted, weight);
            bones[i].local.rotation = bones[bones[i].parent].world.rotation.Conjugate() * back * turn;
        }
        skeleton.UpdateWorld(i);
    }
    Drive(pose, seconds);
}

std::optional<float> HumanRagdollModifier::FindContact(const SkeletonInstance& skeleton) const
{
    using enum HumanBone;
    static constexpr HumanBone kLimbs[] = {
        LeftThigh,   LeftCalf, RightThigh,    RightCalf,   LeftUpperarm,
        LeftForearm, Head,     RightUpperarm, RightForearm}; // not the trunk
    constexpr float kAtWall = 0.3f, kOnFloor = 0;
    for (std::size_t i = 0; i < mLimbs.size(); ++i) {
        if (!HasWorld() || std::ranges::count(kLimbs, HumanBone(mLimbs[i].bone)) == 0) {
            continue;
        }
        const RagdollTemplate::Body& body = mTemplate->bodies[i];
        const PhysTransform place = GetPlace(skeleton, mLimbs[i]);
        const BFVector3 way = place.rotation.Rotate(body.to - body.from);
        const BFVector3 start = place.position + place.rotation.Rotate(body.from);
        BFRayCastResult hit;
        if (BFSimScene::Get()->CastRay({start, way.GetNormalized()}, hit, way.Length() / 2, &mHuman,
                                       kPastPeopleRay)) {
            constexpr float kLevel = 0.7f;
            return hit.mNormal.z > kLevel ? kOnFloor : kAtWall;
        }
    }
    return {};
}

void HumanRagdollModifier::GoLimp(const SkeletonInstance& skeleton, float seconds)
{
    if (mIsLocked || !mTemplate || !HasWorld()) {
        return;
    }
    mIsLocked = true;
    mBlendTime = mBlendLeft = seconds;
    mThrowLeft = 0;
    mHold = kFallTime;
    RemoveFromWorld();
    CreateBodies(skeleton, MakeFilterWord(kDeadLayer, kDead));
    for (const Limb& limb : mLimbs) {
        CollisionSoundRegistry::RegisterBody(*limb.body, CollisionSoundRegistry::kCorpse);
    }
    for (const auto& [bone, impulse] : std::exchange(mPushes, {})) {
        if (const Limb* const limb = FindLimb(bone)) {
            limb->body->ApplyImpulse(impulse);
        }
    }
}

bool HumanRagdollModifier::IsActive() const
{
    return mIsLocked &&
           std::ranges::any_of(mLimbs, [](const Limb& limb) { return limb.body && limb.body->IsActive(); });
}

BFVector3 HumanRagdollModifier::GetBodyPosition(std::uint32_t bone) const
{
    const Limb* const limb = FindLimb(bone);
    return limb && limb->body ? limb->body->GetTransform().position : BFVector3();
}

BFVector3 HumanRagdollModifier::GetBodyVelocity(std::uint32_t bone) const
{
    const Limb* const limb = FindLimb(bone);
    return limb && limb->body ? limb->body->GetLinearVelocity() : BFVector3();
}

void HumanRagdollModifier::ApplyImpulse(std::uint32_t bone, const BFVector3& point, const BFVector3& impulse)
{
    const Limb* const limb = FindLimb(bone);
    if (!mIsLocked) {
        mPushes.push_back({bone, impulse});
    } else if (limb && limb->body) {
        limb->body->Activate();
        limb->body->ApplyPointImpulse(impulse, point);
    }
}

float HumanRagdollModifier::GetSurface(std::uint32_t bone) const
{
    const Limb* const limb = FindLimb(bone);
    if (!limb) {
        return 0;
    }
    const RagdollTemplate::Body& body = mTemplate->bodies[std::size_t(limb - mLimbs.data())];
    const float length = BFVector3::Distance(body.from, body.to) + 2 * body.radius;
    return 2 * kBFPi * body.radius * (length + body.radius);
}

// Relaxes the muscles and tightens the joint limits, which moves limbs out of poses they would otherwise stay
// in: heels on the back, knees in the air.
void HumanRagdollModifier::RelaxJoints(float seconds)
{
    if (mHold <= 0) {
        return;
    }
    mHold = std::max(mHold - seconds, 0.0f);
    const float hold = std::min(mHold, 1.0f); // falls during the last second
    for (std::size_t i = 0; i < mJoints.size(); ++i) {
        const RagdollTemplate::Joint& joint = mTemplate->joints[i];
        RagdollTemplate::Limits limits;
        std::ranges::transform(joint.stiff, joint.loose, limits.begin(),
                               [hold](float stiff, float loose) { return std::lerp(stiff, loose, hold); });
        mJoints[i]->SetLimits(limits);
        mJoints[i]->SetStrength(1 + kHeld * hold);
    }
    for (const Limb& limb : mLimbs) { // sleeping bodies would ignore the new limits
        limb.body->Activate();
    }
}

// Pulls out thin limbs that the fall has driven through the floor or a wall, where they would get stuck.
void HumanRagdollModifier::PullOut()
{
    const auto getMiddle = [this](int limb) {
        const RagdollTemplate::Body& shape = mTemplate->bodies[std::size_t(limb)];
        const PhysTransform place = mLimbs[std::size_t(limb)].body->GetTransform();
        return place.position + place.rotation.Rotate((shape.from + shape.to) / 2);
    };
    for (const RagdollTemplate::Joint& joint : mTemplate->joints) { // parents before children
        PhysBody& body = *mLimbs[std::size_t(joint.body)].body;
        const RagdollTemplate::Body& shape = mTemplate->bodies[std::size_t(joint.body)];
        PhysTransform place = body.GetTransform();
        const BFVector3 start = getMiddle(joint.parent),
                        end = place.position + place.rotation.Rotate(shape.to);
        BFRayCastResult hit;
        if (BFSimScene::Get()->CastRay({start, (end - start).GetNormalized()}, hit,
                                       BFVector3::Distance(start, end), &mHuman, kPastPeopleRay)) {
            place.position += (shape.radius - hit.mNormal.Dot(end - hit.mPoint)) * hit.mNormal;
            body.SetTransform(place);
            const BFVector3 velocity = body.GetLinearVelocity();
            body.SetLinearVelocity(velocity - std::min(velocity.Dot(hit.mNormal), 0.0f) * hit.mNormal);
        }
    }
}

void HumanRagdollModifier::PoseBones(SkeletonInstance& skeleton, float seconds)
{
    RelaxJoints(seconds);
    if (IsActive()) {
        PullOut();
    }
    if (mBlendLeft > 0 && seconds > 0) {
        std::vector<PhysTransform> pose;
        for (const Limb& limb : mLimbs) {
            pose.push_back(GetPlace(skeleton, limb));
        }
        const float part = mBlendLeft / mBlendTime;
        for (PhysPoseDriver::Drive& drive : mDriver.mDrives) {
            drive.positionWeight = drive.rotationWeight = part * part;
        }
        Drive(pose, seconds);
        mBlendLeft -= seconds;
    }
    const auto bones = skeleton.GetBones();
    const BFQuaternion back = mHuman.GetOrientation().Conjugate();
    for (std::size_t i = 0; i < bones.size(); ++i) {
        const auto limb = std::ranges::find(mLimbs, i, &Limb::bone);
        if (limb != mLimbs.end() && limb->body) {
            const PhysTransform place = limb->body->GetTransform();
            const BFQuaternion rotation = back * place.rotation;
            BoneTreeNode& bone = bones[i];
            if (bone.parent == BoneTreeNode::kNone) {
                bone.local = {back.Rotate(place.position - mHuman.GetPosition()), rotation};
            } else { // only turns, so that no limb gets stretched
                bone.local.rotation = bones[bone.parent].world.rotation.Conjugate() * rotation;
            }
        }
        skeleton.UpdateWorld(i);
    }
}

void HumanRagdollModifier::RemoveFromWorld()
{
    for (const BFRef<PhysConstraint>& joint : mJoints) {
        if (PhysWorld* const world = BFSimScene::Get() ? BFSimScene::Get()->GetWorld() : nullptr) {
            world->Remove(joint.Get());
        }
    }
    mJoints.clear();
    mDriver.mDrives.clear();
    for (Limb& limb : mLimbs) {
        if (limb.body && limb.body->GetWorld()) {
            limb.body->GetWorld()->Remove(limb.body.Get());
        }
        limb.body = {};
    }
}

void HumanRagdollModifier::LeaveWorld()
{
    RemoveFromWorld();
    mThrowLeft = 0;
}

void HumanRagdollModifier::Reset()
{
    LeaveWorld();
    mIsLocked = false;
    mBlendLeft = 0;
    mPushes.clear();
}
