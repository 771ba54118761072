#pragma once

#include "code/simulation/motion/HeldItemPlacer.h"
#include "code/simulation/motion/HumanMotionControllers.h"
#include "code/simulation/motion/HumanRagdollModifier.h"
#include "code/simulation/motion/LadderGlide.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "common/code/animation/BFMorphManager.h"
#include "common/code/animation/CharacterLight.h"

class ActorData;
class BFGameMessage;
class BFGroupNode;
struct ImpulseInfo;

// Animates a person: chooses a motion for each slot, blends them, and turns the body towards the aim. The
// root motion moves the person.
class HumanMotionControlMixer : public MotionControlMixer {
public:
    explicit HumanMotionControlMixer(SimHuman& human);

    bool LoadMotions(const ActorData& actor, BFGroupNode& node); // fills the node; false without models
    void Reset();                                                // when the person respawns
    void ChangeStyle();                                          // after a change of mMotionClass

    void Update(float seconds);
    bool HasMotions() const;
    bool HasModelsOf(const ActorData& actor) const;                          // checks the body and head
    BFVector3 GetRootVelocity() const { return mManager.GetRootVelocity(); } // per second, in body space

    using MotionControlMixer::GetMotionId;
    using MotionControlMixer::IsControllerActive;
    bool IsControllerActive(HumanMotionSlot slot) const { return IsControllerActive(std::size_t(slot)); }
    std::uint16_t GetMotionId(HumanMotionSlot slot) const { return GetMotionId(std::size_t(slot)); }
    const char* GetControllerName(std::size_t slot) const override;
    SimHuman& GetHuman() { return mHuman; }
    const BonePlace* GetBonePlace(std::size_t bone) const; // relative to the person; null if missing
    void SetLevelOfDetail(std::size_t level);              // 0 is the finest

    // Returns the brightness at the person's position, up to 1.
    float ShineOnModels(const BFRoom& room, const CharacterLight::SunTest& isSunlit);

    // HumanMotionListener.cpp: turns messages to a person into motions.
    void HandleMessage(const BFGameMessage& message);
    bool Begin(HumanMotionSlot slot); // also stops the slots it forbids; false if it can't start
    void SetWeaponRaised(bool on);
    void ShowWeapon(bool on) { mHeldItem.mShowsWeapon = on; }
    void ShowItem(bool on) { mHeldItem.mShowsItem = on; }
    void DrawWeapon();
    void GlideToLadder();
    void GoLimp(float seconds); // becomes a ragdoll, blending over this time
    void ApplyHit(const ImpulseInfo& push);
    bool IsRagdollActive() const { return mRagdoll.IsActive(); }
    BFMorphManager& GetFace() { return mFace; }
    HumanRagdollModifier& GetRagdoll() { return mRagdoll; }
    void PlayTopLayerMotion(std::uint16_t motion, bool loops, float blendFrames, bool playsBackward);
    bool IsHeld() const { return mIsHeld; } // a script's motion holds the person in place
    bool IsTurningRound() const;            // in one motion, during which nothing else turns the person
    void AdjustFacing(float angle);         // after a motion has turned the hips this far
    void BreakOffTurn();                    // leaves the body as far round as it is

    // HumanMotionControlMixerState.cpp: saved games, only for living people in the world.
    void WriteState(std::ostream& out) const;
    void ReadState(std::istream& in);

    // For controllers and handlers.
    MotionController::Handlers AssignMotionStates(std::size_t slot) const override;
    bool IsTriggerReleased() const { return mFire->IsReleased(); }
    bool Blocks(int blocks) const; // takes a combination of MotionStateHandler::Blocks

private:
    void ArrangeLayers();
    void ShowModels();
    void ReadFacts();
    void BeginWhatIsDue();
    bool MayReel() const; // whether a hit or stun may play its motion
    void StandAndHold();
    void StopStanding();
    void WatchWork();
    void UpdateFallen(float seconds);
    void UpdateGlide(float seconds);
    void WeighWalks();
    bool IsObstacleAhead() const;
    void UpdateFace(float seconds);
    void ShowAim(bool on); // changes the facial expression

    // HumanMotionControlMixerLook.cpp
    void TurnLegs(float seconds);
    float GetChestYaw();
    void TurnToView(float seconds);
    void PushLiving(const ImpulseInfo& push);

    void HandleActionEvent(const BFGameMessage& message);
    void HandleAlertness();
    bool BeginAfterShot(HumanMotionSlot slot);
    void BeginQuickTurn(float time); // when its owner began
    void BeginUse(std::int32_t target);
    void RaiseWeapon(bool on);

    SimHuman& mHuman;
    FireMotionController* mFire = nullptr; // owned by its slot, like mHolster
    HolsterMotionController* mHolster = nullptr;
    HumanRagdollModifier mRagdoll;
    HeldItemPlacer mHeldItem;
    LadderGlide mGlide;
    CharacterLight mLight;
    BFMorphManager mFace;
    float mBlinkTime;             // seconds until the next blink
    float mHeading = 0;           // body yaw in the last frame
    float mLegsYaw = 0;           // relative to the body
    float mStoop = 1;             // how far the chest may bend down: 0 crouched, 1 standing
    BFGroupNode* mNode = nullptr; // contains the visible models
    std::vector<BFRef<BFXformObject>> mShown;
    bool mIsWeaponRaised = false, mWasDead = false;
    bool mIsWatched = false;         // third-person view while both hands are busy
    bool mIsHeld = false;            // a script holds the person until they respawn
    const char* mAimShape = nullptr; // morph target of the face while aiming, or null
    bool mIsNearWall = false;
    int mFrame = 0; // frames since the last test for a wall
    MotionFacts::Change mChange = MotionFacts::Change::Turn;
    std::uint32_t mAlertness = 0, mLastAlertness = 0;
};
