#pragma once

#include "code/simulation/OzeSimController.h"
#include "code/simulation/human/GameSetCounters.h"
#include "code/simulation/human/HumanBody.h"
#include "code/simulation/human/HumanBone.h"
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/human/HumanCover.h"
#include "code/simulation/human/HumanGear.h"
#include "code/simulation/human/HumanHands.h"
#include "code/simulation/human/HumanHarm.h"
#include "code/simulation/human/HumanReplica.h"
#include "code/simulation/human/HumanRole.h"
#include "code/simulation/human/HumanSeat.h"
#include "code/simulation/human/HumanSenses.h"
#include "code/simulation/human/HumanStride.h"
#include "code/simulation/human/HumanUse.h"
#include "code/simulation/human/HumanView.h"
#include "code/simulation/human/HumanVoice.h"
#include "code/simulation/human/SpreadModel.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/sound/SndEmitterRef.h"

class BFBinaryExchange;
class FireTeam;
class HumanAI;
class HumanMotionControlMixer;
class PlayerStatistics;
class SimDoor;

// A person: the player's soldier, squad mates, guards, clerks and hostages. Players and the AI control people
// with the same messages. Each group of functions below has a source file of its own, SimHuman...cpp.
class SimHuman : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 60;
    static constexpr std::int32_t kObjectKind = 8;

    explicit SimHuman(const BFString& name = {});
    ~SimHuman() override;

    // Common to all simulated objects
    bool IsInWorld() const override { return !HasFlag(kOutOfWorld); }
    bool IsDead() const override { return mState.IsDead(); }
    bool IsWounded() const override { return mState.mControls.mDamage.mIsWounded; }
    bool IsAIEnabled() const override { return mState.mLife.mIsLedByAI; }
    bool IsUsable() const override { return mRole.mActorState == HumanRole::kHeldHostage; }
    bool IsTargetable() const override; // false while invulnerable
    bool IsActionPending() override;    // busy, or has just taken another step
    bool GetActionFlag() const override { return mUse.mIsActing; }
    void ClearAction() override { mUse.mIsActing = false; }
    bool CanActOn(std::int32_t id) const override;
    bool TestCondition(std::int32_t value) const override { return (value & 1) != 0; }
    std::int32_t GetObjectKind() const override { return kObjectKind; }
    std::int32_t GetLife() const override { return mRole.mSpawnTime; }
    float GetMotionLevel() const override { return mSenses.mMotionLevel; }
    float GetDetectionRadius() const override { return mSenses.mDetectionRadius; }
    float GetLightLevel() const override { return mSenses.mLightLevel; }
    BFVector3 GetVelocity() const override { return mState.mLife.mVelocity; }
    BFVector3 GetTargetPoint() const override { return mPoints.mChest; }
    BFVector3 GetEyePoint() const override { return mPoints.mHead; }
    BFVector3 GetViewPoint() const override { return mPoints.mEye; }
    BFVector3 GetBoundsCentre() const override { return mPoints.mPelvis; }
    Inventory* GetInventory() override { return &mInventory; }
    Inventory* GetInventoryForUse() override { return &mInventory; }
    void SetCinematicScripted(bool on) override;
    MentalImage* GetMentalImage() override { return mMemory.get(); }
    const BFObjectState* GetSyncSource() const override { return &mState; }
    std::uint16_t GetClassID() const override { return kClassID; }

    void Reset() override;
    void SetLabel(const BFString& label) { mRole.mLabel = label; }
    bool IsHostage() const { return mRole.mActorState >= HumanRole::kHeldHostage; }
    // Includes hostages.
    bool IsCivilian() const { return mRole.mActorState >= std::uint32_t(ActorSide::Hostage); }
    bool IsFacingLocked() const { return mState.mLife.mIsLedByAI; }
    bool GetStatusFlag() const; // true for enemies of the players' squad
    std::uint32_t GetStance() const { return mState.mControls.mStance; }
    float GetHeight() const; // depends on the stance
    FireTeam* GetFireTeam() const;
    HumanAI* GetAgent() const; // null without an AI
    const AITeamAccuracyData& GetTeamAccuracy() const;
    BFString GetDisplayName() const; // network players choose their own
    bool IsPlayerOfThisMachine() const;
    bool IsOfPlayersTeam() const; // players and their AI squad mates

    // Messages: each group has a table of ids and handlers.
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;

    // Setup
    void InitializeFromMessage(const BFGameMessage& setup) override;
    bool PlaceAt(const BFVector3& point); // onto the floor below; false outside all rooms
    void SendHeading(bool isLedByAI, float heading);
    void ApplyPlayerClass();
    void DrawVoice();
    void Heal(); // restores full health and hearing
    void HandleReuseHuman(const BFGameMessage& message);
    void HandleReusePlayerSimHuman(const BFGameMessage& message);
    void RequestTeleport(const BFVector3& position, bool turns, float heading);
    void SetHostageState(std::uint32_t state);

    // Saved games
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void SetUpControl(); // after a game has been loaded

    // Models
    bool LoadModels();
    void SetLod(std::uint32_t lod);
    void SetMotionClass(std::uint32_t side); // selects that side's set of motions
    void RebuildWeaponNodes();               // updates the equipment shown on the body
    void CollectAttachmentNodes(std::vector<BFGroupNode*>& nodes) const { mGear.CollectNodes(nodes); }
    void SetAttachmentsVisible(bool on) { mGear.SetVisible(on); }
    void EnterWorld() override;
    void LeaveWorld() override;

    // Body
    void CreatePhysicsObjects();
    void AddPhysicsObjects();
    void RemovePhysicsObjects(); // AddPhysicsObjects restores them
    void ReleasePhysicsObjects();
    void UpdateProxyShape();
    void PlaceProxy(const BFVector3& feet);
    void UpdateBodyPhantom();   // also finds the doors within reach
    void SetSideShape(bool on); // slimmer, for squeezing past others
    void FitIntoGap();          // becomes slim if there is too little room
    bool EnterPortal(BFSimPortal& portal) override;
    void LeavePortal(BFSimPortal& portal) override;
    SimDoor* FindDoorNearBody() const;
    SimDoor* GetTouchedDoor() const;

    // Senses
    BFVector3 GetSightPoint(int index) const; // one of six points that others look for
    float GetAlertnessFactor() const;         // scales sight and hearing

    // Update
    void Update() override;
    void UpdateVisuals() override;
    void UpdateSenses(float dt); // how well they see and hear, and how noticeable they are
    void UpdateMotionLevel(float dt);
    void RaiseHearingThreshold(float level);
    void RecoverHearing();
    float GetStunFactor() const; // falls from 1 to 0 during a stun

    // Movement
    void PhysicsStep(float dt);
    BFVector3 PredictPosition(float dt);
    BFVector3 ComputeVelocity(const SimHumanState& state) const;
    void UpdateTurning(float dt);
    void MeasureTurn(float dt);
    void ChooseMovementSpeed();
    void UpdatePushBackVelocity(float dt);
    bool FindFloorUnder(const BFVector3& point, BFFloorQueryResult& floor) const;
    BFVector3 GetFeetPosition() const;
    float GetCurrentSpeed() const { return mStride.mSpeed; }
    void UpdatePortalCrossing(const BFVector3& point);
    void UpdateNavigationNode();

    // Climbing and seats
    void StartClimb(); // the person must be looking at a ladder
    void GrabRope();   // the person must be near its top
    void WatchClimb(); // switches a player to third person
    void SlideDown();
    void EndClimbStep(); // when its motion has ended
    void RequestClimbDirection();
    void UpdateClimbMovement(float dt);
    void HeedOtherClimbers();
    BFVector3 GetClimbVelocity(std::uint32_t step) const; // relative to the body
    bool CanMountLadder(const BFSimLadder& ladder) const;
    void EnterSeat(std::int32_t helicopter, const BFVector3& point, float heading);
    void FollowSeat(const BFVector3& point, float heading);
    void LeaveSeat(const BFVector3& position, bool turns, float heading);
    void AboardStep(float dt);

    // Replication
    void ProcessStateUpdates() override;
    bool HasStateChanges() const override;
    BFRef<BFObjectStateUpdate> MakeStateUpdate() override;
    bool IsKeyframeDue() const;
    bool StateChanged(const SimHumanState& state, const SimHumanState& last) const;
    bool ApplyUpdate(SimHumanStateUpdate& update); // false: the authority rejects its place
    void DropTimedUpdates(const SimHumanStateUpdate& update);
    void CorrectToNetState(bool jumps);
    void KeepReplicaTurned(float from); // after its own motion has turned it from this heading
    void TellOwnerOfPlace(bool turns);
    void RegisterUpdateTime(float time);
    bool HasUpdateSince(float time) const { return mReplica.mArrivals[0] > time; } // sent since then
    bool CanReach(const BFVector3& point) const; // checks shots and throws of people whose position may lag

    // Requests: each sends one message. Tell and Request post it on this machine, Request only if the machine
    // is in kPlayersTeam.
    template <class... Values> void Tell(std::uint16_t id, const Values&... values);
    template <class... Values> void Request(std::uint16_t id, const Values&... values);
    void SetBodyYaw(float yaw);
    void SetAimYaw(float yaw);
    void SetAimPitch(float pitch);
    void SendOrientation(const BFVector3& facing);
    void SendViewRestore(const BFVector3& aim);
    void SendActionRequest(std::uint32_t request); // a HumanClimbStep
    void SendMessage22();
    void SendMessage25(bool isRaised); // whether the weapon is raised
    void SetAIAlert(bool on);
    void SendShotFired();
    void SendUseComplete();
    void SendThrow(std::uint32_t kind, const BFVector3& point, const BFVector3& direction);
    void StopInput();         // releases all keys and items
    void StopHands();         // weapon and item only
    void ResetControlInput(); // when control passes to a player or the AI

    // Items and actions
    bool IsDoing(HumanMotionSlot slot) const;                         // whether its motion plays
    bool IsDoing(std::initializer_list<HumanMotionSlot> slots) const; // whether any of their motions plays
    bool IsHeld() const;                            // a scripted motion prevents moving and firing
    void UseCurrentItem();                          // places a charge or mine
    void TriggerCurrentItem();                      // sets off what has been placed
    void ReleaseCurrentItem();                      // throws it
    void ThrowCurrentItem(const BFVector3& target); // drops the weapon
    bool CanReload() const;
    void StartReloadIfNeeded();
    void FinishReload();                 // fills the magazine
    void EndReloadOrThrow();             // before its motion ends
    std::uint8_t GetOtherWeapon() const; // its slot, or Inventory::kNoSlot
    void TakeOtherWeapon();
    void ResetInventoryItem(std::uint8_t slot);
    void UpdateItemsInUse();
    bool CanUseItem() const; // stays true for a moment after death
    bool CanFireNow() const;
    bool IsUsingCurrentItem() const;
    bool HasUnlimitedAmmunition() const;
    bool CanUseSelectedWeaponEffects() const;
    float GetCurrentItemZoom() const;
    std::uint32_t GetCurrentItemFireMode() const;
    std::int32_t GetCurrentItemType() const;
    bool IsWeaponRaisedShown() const;

    // Use
    void UpdateInteractionTarget();
    void UpdateOrderPrompt();
    void ClearOrderPrompt();
    void UpdateMoveOrderTarget();
    std::uint32_t GetDoorOrderOptions(const SimDoor& door) const;
    bool IsInFrontOfDoor(const SimDoor& door) const;
    float GetUseTime() const; // seconds needed to use the current object
    bool IsUseFinished() const;
    void StartUse(std::int32_t object);
    void StopUse();            // cancels it unless it is finished
    void MoveDoor(bool opens); // slowly, as long as the key is held
    void LetDoorGo();
    void UpdateUse(float dt);
    void PlayUseSounds(const BFGameMessage& manipulation);
    void UpdateVisionSound();

    // View and points
    // Whether this is a local player looking through a scope.
    bool IsActiveAndFlagged() const { return IsLocalPlayerControlled() && mView.mIsScoped; }
    bool CanZoom() const;
    void ZoomIn(); // switches to the weapon's next zoom level
    void ZoomOut();
    void ToggleScope();
    void LeaveZoomAndScope();
    void ResetZoom();
    void UpdateFieldOfView(float dt);
    void RecordView(); // for replays only
    void UpdateVisionCharge();
    float GetVisionCharge() const;
    bool IsSpecialVisionUnavailable() const;
    void UpdateCachedPoints();
    void UpdateViewPoint();
    BFSimRoom* FindRoomAt(const BFVector3& point) const; // defaults to the person's own room
    const BFVector3& GetViewDirection() const { return mState.mLife.mAim; }
    BFVector3 GetMuzzlePoint() const;
    BFVector3 GetMuzzleDirection() const;
    BFVector3 GetWeaponPointWorld() const;
    BFVector3 GetWeaponRay(const BFVector3& target) const;
    // Where a throw starts while leaning to the left (side < 0), to the right (side > 0) or not at all.
    static BFVector3 GetEyeOffsetPoint(const BFQuaternion& orientation, const BFVector3& position, int side);
    BFVector3 GetThrowPoint() const;
    BFVector3 GetLookFromPosition(float side, bool isCrouched) const;
    BFVector3 GetBonePoint(HumanBone bone) const; // in the current pose
    BFVector3 GetBodyPoint(int index) const;      // 0: stomach, 1: head
    BFVector3 GetModelPoint(int index) const;     // 0, 1: right and left upper arm; 2, 3: left and right hand

    // Aim
    BFVector3 GetShotDirection();
    BFVector3 ApplySpread(const BFVector3& direction);
    void UpdateSpread(float dt);
    void UpdateAimSway();
    void SetAimHold(bool on); // holds the breath

    // Harm
    enum Health { kDead, kCritical, kHurt, kUnhurt };
    Health GetHealthState() const;
    bool HasWoundedLocation() const; // some location has one hit point left
    bool IsHeadDestroyed() const;
    bool IsDamageFlagSet() const { return mState.mControls.mDamage.mIsDead; }
    bool IgnoresDamageFrom(std::int32_t attacker) const;
    std::uint32_t DescribeHit(const PhysHit& hit) const override; // returns the bone
    void WorldToPart(std::uint32_t bone, BFVector3& point, BFVector3& direction) const override;
    void PartToWorld(std::uint32_t bone, BFVector3& point, BFVector3& direction) const override;
    void ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale) override;
    void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                          const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                          const ExplosionData& explosion, bool isCore) override;
    void ApplyDamage(const DamageInfo& damage) override; // point and normal in world space
    void HandleDamageEvent(const BFGameMessage& damage) override;
    void OnDamage(const DamageInfo& damage) override;
    using OzeSimController::SendHitReport;
    void SendHitReport(const ImpulseInfo& push); // an impulse on the body
    void UpdateHarm(float dt);                   // gas and stuns, which wear off
    void Die(const DamageInfo& wound, bool isFriendly, bool isQuiet);
    void UpdateCorpse(float dt);
    void ExpireCorpse();
    void FollowRagdoll(const BFVector3& pelvis);

    // Statistics of this mission, by the counters of PlayerStatistics
    PlayerStatistics& GetStatistics() const;
    void AddStatisticTime(std::size_t counter, std::int32_t value); // works for any counter, not only times
    void SubtractStatistic(std::size_t counter, std::int32_t value);
    void SetStatistic(std::size_t counter, std::int32_t value);
    void CountTime(float dt);

    // Cover and voice
    bool IsHoldPointFree() const;
    void LeaveCover();
    void UpdateVoiceCues();
    void UpdateCivilianCue(float now);
    void UpdateHostageCue(float now);
    void UpdateVoiceEvents(float now);
    void ArmCaptureCue();
    void SetSpeaking(bool on);
    // Delayed shouts of enemies, numbered as in EnemyCue.
    void ArmVoiceEvent6() { ArmVoiceEvent(HumanVoice::kEvent6, 0, 2); }   // when giving chase
    void ArmVoiceEvent7() { ArmVoiceEvent(HumanVoice::kEvent7, 0, 2); }   // when fleeing
    void ArmVoiceEvent12() { ArmVoiceEvent(HumanVoice::kEvent12, 0, 3); } // to urge the others on
    void ArmVoiceEvent13() { ArmVoiceEvent(HumanVoice::kEvent13, 2, 6); }
    void ArmVoiceEvent14() { ArmVoiceEvent(HumanVoice::kEvent14, 2, 6); } // when an assault begins

    // Read-only for other code, except that items change mHands. The first group is kept for a new life.
    HumanRole mRole;
    HumanBody mBody;
    const std::unique_ptr<MentalImage> mMemory;      // what they have sensed; cleared for a new life
    std::unique_ptr<HumanMotionControlMixer> mMixer; // animates and moves the person; null without models
    HumanGear mGear;
    int mPhase; // frame counter that spreads costly tests over time

    SimHumanState mState;
    HumanReplica mReplica;
    HumanStride mStride;
    HumanClimb mClimb;
    HumanSeat mSeat;
    HumanView mView;
    HumanPoints mPoints;
    HumanHands mHands;
    Inventory mInventory;
    SpreadModel mAccuracy;    // spread of a player's shots
    GameSetCounters mChances; // hit chances of the AI's shots
    HumanUse mUse;
    HumanCover mCover;
    HumanHarm mHarm;
    HumanVision mVision;
    HumanSenses mSenses;
    HumanVoice mVoice;
    SndEmitterRef mUseSound; // while working on an object or sliding down a rope

private:
    void Act(float dt);
    void Move(float dt);
    void TakeNextWeapon();
    void BeginNextUse();
    void UpdateTrigger();
    void PressKeyAfterFiring();
    void ArmVoiceEvent(HumanVoice::Event event, float least, float most);
    void UpdateLightLevel(bool isSeen);
    bool BeginNewLife(const char* method, unsigned line, const BFVector3& place);
    void ExchangeSelf(BFBinaryExchange& stream);
    void ExchangeDevices(BFBinaryExchange& stream);
    void ReturnToPlace();
    void ShowHands(bool showsWeapon, bool showsItem);
    void StandOnFloor(float dt);
    void FollowRope();
    void MeasureClimb(const BFSimLadder& ladder, const BFVector3& start);
    void TurnToNetState(float dt);
    void TakeNetAngles();
    bool IsHeavyTestDue() const;
    void MoveNodeTo(const BFVector3& point);
};
