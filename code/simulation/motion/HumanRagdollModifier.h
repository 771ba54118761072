#pragma once

#include "code/simulation/human/HumanBone.h"
#include "common/code/animation/Skeleton.h"
#include "platform/physics/PhysPoseDriver.h"
#include "platform/physics/PhysWorld.h"

#include <optional>

struct RagdollTemplate;
class SimHuman;

// The physics bodies of a person's limbs. While the person is alive, they follow the bones and are hit by
// shots. After death they fall, and the bones follow them.
class HumanRagdollModifier {
public:
    static constexpr auto kStomach = std::uint32_t(HumanBone::Stomach); // root of the upper body

    explicit HumanRagdollModifier(SimHuman& human);
    ~HumanRagdollModifier();
    HumanRagdollModifier(const HumanRagdollModifier&) = delete;
    HumanRagdollModifier& operator=(const HumanRagdollModifier&) = delete;

    void Build(const SkeletonInstance& skeleton); // call once, when the skeleton is loaded
    void Reset();                                 // when the person respawns
    void LeaveWorld();                            // removes the bodies from the physics world

    PhysShape* GetShape() const { return mShape.Get(); } // in the person's space; null without ragdoll data
    std::uint32_t GetBoneOfHit(int child) const;         // child: index in the shape
    void FollowBones(const SkeletonInstance& skeleton, float seconds);

    // A hit throws back the upper body of a living person, which returns to its motion within this time.
    void ThrowBack(const SkeletonInstance& skeleton, std::uint32_t bone, const BFVector3& point,
                   const BFVector3& impulse, float seconds);
    void BlendThrown(SkeletonInstance& skeleton, float seconds); // blends thrown limbs back into the motion

    // If a limb of the falling body touches a wall or the floor: the blend time to pass to GoLimp.
    std::optional<float> FindContact(const SkeletonInstance& skeleton) const;
    // Hands the body over from the motion to the physics, blending over this time.
    void GoLimp(const SkeletonInstance& skeleton, float seconds);
    bool IsLocked() const { return mIsLocked; }
    bool IsLimp() const { return mIsLocked && mBlendLeft <= 0; }
    bool IsActive() const;                               // true while any limb moves
    BFVector3 GetBodyPosition(std::uint32_t bone) const; // zero if there is none
    BFVector3 GetBodyVelocity(std::uint32_t bone) const; // zero if there is none
    void ApplyImpulse(std::uint32_t bone, const BFVector3& point, const BFVector3& impulse);
    float GetSurface(std::uint32_t bone) const; // surface area of the limb, which scales the push of a blast
    void PoseBones(SkeletonInstance& skeleton, float seconds);

private:
    struct Limb {
        std::size_t bone;
        BFRef<PhysPlaced> placed; // the limb's part of mShape
        BFRef<PhysBody> body;     // simulated while the person falls or is thrown back
        PhysTransform last;       // transform in the last frame, in world space
        BFVector3 velocity;
    };
    PhysTransform GetPlace(const SkeletonInstance& skeleton, const Limb& limb) const;
    struct Push {
        std::uint32_t bone;
        BFVector3 impulse;
    };
    const Limb* FindLimb(std::uint32_t bone) const; // the nearest parent's if the bone has none
    void CreateBodies(const SkeletonInstance& skeleton, std::uint32_t filterWord);
    void Drive(std::span<const PhysTransform> pose, float seconds);
    void RelaxJoints(float seconds);
    void PullOut();
    void RemoveFromWorld();

    SimHuman& mHuman;
    const RagdollTemplate* mTemplate = nullptr; // null without data
    std::vector<Limb> mLimbs;                   // in the template's order
    std::vector<std::uint8_t> mParents;         // parent of each bone
    BFRef<PhysList> mShape;
    std::vector<BFRef<PhysConstraint>> mJoints;
    PhysPoseDriver mDriver;
    float mSinceDrive = 0;     // in seconds
    std::vector<Push> mPushes; // hits before GoLimp, which applies them
    bool mIsLocked = false;
    float mBlendTime = 0, mBlendLeft = 0; // seconds of the blend from motion to ragdoll
    float mThrowTime = 0, mThrowLeft = 0; // seconds of the return to the motion after a hit
    float mHold = 0;                      // seconds until the muscles are fully relaxed
};
