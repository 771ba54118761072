#pragma once

#include "code/simulation/motion/HeldItemPlacer.h"
#include "code/simulation/motion/HumanMotionControllers.h"
#include "code/simulation/motion/HumanRagdollModifier.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "common/code/animation/BFMorphManager.h"
#include "common/code/animation/CharacterLight.h"

class ActorData;
class BFGameMessage;
class BFGroupNode;
struct ImpulseInfo;

// Moves a person: chooses a motion for each slot, mixes them, and turns the body to where he looks. How far
// the motions go is how far he goes.
class HumanMotionControlMixer : public MotionControlMixer {
public:
    explicit HumanMotionControlMixer(SimHuman& human);

    bool LoadMotions(const ActorData& actor, BFGroupNode& node); // his models, for the node; false: none
    void Reset();                                                // for a new life
    void ChangeStyle();                                          // he moves like somebody else from now on

    void Update(float seconds);
    bool HasMotions() const;
    bool HasModelsOf(const ActorData& actor) const; // the body and the head that he names
    BFVector3 GetRootVelocity() const { return mManager.GetRootVelocity(); } // in a second, against the body

    using MotionControlMixer::GetMotionId;
    using MotionControlMixer::IsControllerActive;
    bool IsControllerActive(HumanMotionSlot slot) const { return IsControllerActive(std::size_t(slot)); }
    std::uint16_t GetMotionId(HumanMotionSlot slot) const { return GetMotionId(std::size_t(slot)); }
    const char* GetControllerName(std::size_t slot) const override;
    SimHuman& GetHuman() { return mHuman; }
    const BonePlace* GetBonePlace(std::size_t bone) const; // as he stands now, seen from his feet; or null
    void SetLevelOfDetail(std::size_t level);              // 0: all

    // Answers how light it is where he stands.
    float ShineOnModels(const BFRoom& room, const CharacterLight::SunTest& isSunlit);

    // HumanMotionListener.cpp: what the game tells a person becomes motions.
    void HandleMessage(const BFGameMessage& message);
    bool Begin(HumanMotionSlot slot); // and ends what it forbids; false: something else forbids it
    void SetWeaponRaised(bool on);
    void ShowWeapon(bool on) { mHeldItem.mShowsWeapon = on; } // in the right hand
    void ShowItem(bool on) { mHeldItem.mShowsItem = on; }     // in the left one
    void DrawWeapon();
    void GoLimp(float seconds); // the fall goes on by itself
    void ApplyHit(const ImpulseInfo& push);
    bool IsRagdollActive() const { return mRagdoll.IsActive(); }
    BFMorphManager& GetFace() { return mFace; }
    HumanRagdollModifier& GetRagdoll() { return mRagdoll; }
    void PlayTopLayerMotion(std::uint16_t motion, bool loops, float blendFrames, bool playsBackward);
    bool IsHeld() const { return mIsHeld; } // by one of these

    // HumanMotionControlMixerState.cpp: saved games, while he lives and is in the world.
    void WriteState(std::ostream& out) const;
    void ReadState(std::istream& in);

    // For controllers and handlers.
    MotionController::Handlers AssignMotionStates(std::size_t slot) const override;
    bool IsTriggerReleased() const { return mFire->IsReleased(); }
    bool Blocks(int blocks) const; // walking or turning, see MotionStateHandler

private:
    void ArrangeLayers();
    void ShowModels();
    void ReadFacts();
    void BeginWhatIsDue();
    bool MayReel() const; // when he is hit or dazed
    void StandAndHold();
    void StopStanding();
    void WatchWork();
    void UpdateFallen(float seconds);
    void WeighWalks();
    bool IsObstacleAhead() const;
    void UpdateFace(float seconds);
    void ShowAim(bool on); // on his face

    // HumanMotionControlMixerLook.cpp
    void TurnLegs(float seconds);
    void TurnToView();
    void PushLiving(const ImpulseInfo& push);

    void HandleActionEvent(const BFGameMessage& message);
    void HandleAlertness();
    bool BeginAfterShot(HumanMotionSlot slot);
    void BeginUse(std::int32_t target);
    void RaiseWeapon(bool on);

    SimHuman& mHuman;
    FireMotionController* mFire = nullptr; // these two belong to their slots
    HolsterMotionController* mHolster = nullptr;
    HumanRagdollModifier mRagdoll;
    HeldItemPlacer mHeldItem;
    CharacterLight mLight;
    BFMorphManager mFace;
    float mBlinkTime;             // until the next one
    float mHeading = 0;           // in the last frame
    float mLegsYaw = 0;           // against the body
    BFGroupNode* mNode = nullptr; // that shows him
    std::vector<BFRef<BFXformObject>> mShown;
    bool mIsWeaponRaised = false, mWasDead = false;
    bool mIsWatched = false;         // by his player, from outside
    bool mIsHeld = false;            // by a script, for the rest of his life
    const char* mAimShape = nullptr; // on his face; null: none
    bool mIsNearWall = false;
    int mFrame = 0; // of those between two looks for a wall
    MotionFacts::Change mChange = MotionFacts::Change::Turn;
    std::uint32_t mAlertness = 0, mLastAlertness = 0;
};
