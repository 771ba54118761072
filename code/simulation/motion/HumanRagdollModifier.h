#pragma once

#include "code/simulation/human/HumanBone.h"
#include "common/code/animation/Skeleton.h"
#include "platform/physics/PhysPoseDriver.h"
#include "platform/physics/PhysWorld.h"

#include <optional>

struct RagdollTemplate;
class SimHuman;

// A person's limbs as the physics knows them. While he lives they follow his bones, and shots meet them. When
// he falls his bones follow them.
class HumanRagdollModifier {
public:
    static constexpr auto kStomach = std::uint32_t(HumanBone::Stomach); // what hangs on it is the upper body

    explicit HumanRagdollModifier(SimHuman& human);
    ~HumanRagdollModifier();
    HumanRagdollModifier(const HumanRagdollModifier&) = delete;
    HumanRagdollModifier& operator=(const HumanRagdollModifier&) = delete;

    void Build(const SkeletonInstance& skeleton); // once it is there
    void Reset();                                 // to a life
    void LeaveWorld();                            // nobody sees his limbs any more, nor stumbles over them

    PhysShape* GetShape() const { return mShape.Get(); } // null without data; in the frame of the person
    std::uint32_t GetBoneOfHit(int child) const;         // of the shape
    void FollowBones(const SkeletonInstance& skeleton, float seconds);

    // A hit throws the upper part of a living person back, which returns to its motion in so many seconds.
    void ThrowBack(const SkeletonInstance& skeleton, std::uint32_t bone, const BFVector3& point,
                   const BFVector3& impulse, float seconds);
    void BlendThrown(SkeletonInstance& skeleton, float seconds); // into the pose of the motion

    // Seconds in which he has to let go, as a limb of his falling body is in a wall or the floor.
    std::optional<float> FindContact(const SkeletonInstance& skeleton) const;
    // He lets go, and has fallen back on himself after so many seconds.
    void GoLimp(const SkeletonInstance& skeleton, float seconds);
    bool IsLocked() const { return mIsLocked; }
    bool IsLimp() const { return mIsLocked && mBlendLeft <= 0; }
    bool IsActive() const;                               // some limb still moves
    BFVector3 GetBodyPosition(std::uint32_t bone) const; // zero while he has none
    void ApplyImpulse(std::uint32_t bone, const BFVector3& point, const BFVector3& impulse);
    float GetSurface(std::uint32_t bone) const; // of the limb, which a blast takes hold of
    void PoseBones(SkeletonInstance& skeleton, float seconds);

private:
    struct Limb {
        std::size_t bone;
        BFRef<PhysPlaced> placed; // in the shape
        BFRef<PhysBody> body;     // in the world once he falls
        PhysTransform last;       // in the world
        BFVector3 velocity;
    };
    PhysTransform GetPlace(const SkeletonInstance& skeleton, const Limb& limb) const;
    struct Push {
        std::uint32_t bone;
        BFVector3 impulse;
    };
    const Limb* FindLimb(std::uint32_t bone) const; // or the one on which it hangs
    void CreateBodies(const SkeletonInstance& skeleton, std::uint32_t filterWord);
    void RelaxJoints(float seconds);
    void PullOut();
    void RemoveFromWorld();

    SimHuman& mHuman;
    const RagdollTemplate* mTemplate = nullptr; // null without data
    std::vector<Limb> mLimbs;                   // as the template has them
    std::vector<std::uint8_t> mParents;         // of all bones
    BFRef<PhysList> mShape;
    std::vector<BFRef<PhysConstraint>> mJoints;
    PhysPoseDriver mDriver;
    std::vector<Push> mPushes; // of the moment before he lets go
    bool mIsLocked = false;
    float mBlendTime = 0, mBlendLeft = 0; // in which the motion still leads the limbs
    float mThrowTime = 0, mThrowLeft = 0; // in which it takes them back
    float mHold = 0;                      // seconds for which muscles still hold the joints
};
