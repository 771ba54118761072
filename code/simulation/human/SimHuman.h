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

// A person: the player's own soldier, squad mates, guards, clerks and hostages. Keys and the AI lead it by
// the same messages. Each theme has its operations here and their code in a file of its own, SimHuman...cpp.
class SimHuman : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 60;
    static constexpr std::int32_t kObjectKind = 8;

    explicit SimHuman(const BFString& name = {});
    ~SimHuman() override;

    // What everybody asks of any object.
    bool IsInWorld() const override { return !HasFlag(kOutOfWorld); }
    bool IsDead() const override { return mState.IsDead(); }
    bool IsWounded() const override { return mState.mControls.mDamage.mIsWounded; }
    bool IsAIEnabled() const override { return mState.mLife.mIsLedByAI; }
    bool IsUsable() const override { return mRole.mActorState == HumanRole::kHeldHostage; }
    bool IsTargetable() const override; // nothing protects him
    bool IsActionPending() override;    // he is busy, or has just taken another step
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
    // Also a hostage.
    bool IsCivilian() const { return mRole.mActorState >= std::uint32_t(ActorSide::Hostage); }
    bool IsFacingLocked() const { return mState.mLife.mIsLedByAI; }
    bool GetStatusFlag() const; // he is an enemy of the players' squad
    std::uint32_t GetStance() const { return mState.mControls.mStance; }
    float GetHeight() const; // of one who stands or crouches like this
    FireTeam* GetFireTeam() const;
    HumanAI* GetAgent() const; // who thinks for him; null when nobody does
    const AITeamAccuracyData& GetTeamAccuracy() const;
    BFString GetDisplayName() const; // a networked player's own
    bool IsPlayerOfThisMachine() const;
    bool IsOfPlayersTeam() const; // alone: the player or one of his squad

    // Messages: ids and what they do stand in the tables of the themes.
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;

    // Setup
    void InitializeFromMessage(const BFGameMessage& setup) override;
    bool PlaceAt(const BFVector3& point); // onto the floor below; false where there is no room
    void SendHeading(bool isLedByAI, float heading);
    void ApplyPlayerClass();
    void DrawVoice();
    void Heal(); // as he was at his start
    void HandleReuseHuman(const BFGameMessage& message);
    void HandleReusePlayerSimHuman(const BFGameMessage& message);
    void RequestTeleport(const BFVector3& position, bool turns, float heading);
    void SetHostageState(std::uint32_t state);

    // Stream
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void SetUpControl(); // after a game has been loaded

    // Models
    bool LoadModels();
    void SetLod(std::uint32_t lod);
    void SetMotionClass(std::uint32_t side); // as whose he moves from now on
    void RebuildWeaponNodes();               // of what he carries on his body
    void CollectAttachmentNodes(std::vector<BFGroupNode*>& nodes) const { mGear.CollectNodes(nodes); }
    void SetAttachmentsVisible(bool on) { mGear.SetVisible(on); }
    void EnterWorld() override;
    void LeaveWorld() override;

    // Body
    void CreatePhysicsObjects();
    void AddPhysicsObjects();
    void RemovePhysicsObjects(); // until they are added again
    void ReleasePhysicsObjects();
    void UpdateProxyShape();
    void PlaceProxy(const BFVector3& feet);
    void UpdateBodyPhantom();   // and the doors that it touches
    void SetSideShape(bool on); // he squeezes past something
    bool EnterPortal(BFSimPortal& portal) override;
    void LeavePortal(BFSimPortal& portal) override;
    SimDoor* FindDoorNearBody() const;
    SimDoor* GetTouchedDoor() const;

    // Senses
    BFVector3 GetSightPoint(int index) const; // one of the six by which others see it
    float GetAlertnessFactor() const;         // how well it sees and hears

    // Update
    void Update() override;
    void UpdateVisuals() override;
    void UpdateSenses(float dt); // what he can see, and from how far he is seen
    void UpdateMotionLevel(float dt);
    void RaiseHearingThreshold(float level);
    void RecoverHearing();
    float GetStunFactor() const; // 1 at the start of a stun, then falling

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
    void StartClimb(); // onto the ladder that he looks at
    void GrabRope();   // by whose top he is
    void WatchClimb(); // from outside
    void SlideDown();
    void EndClimbStep(); // its motion has run out
    void RequestClimbDirection();
    void UpdateClimbMovement(float dt);
    void HeedOtherClimbers();
    BFVector3 GetClimbVelocity(std::uint32_t step) const; // against the body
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
    bool ApplyUpdate(SimHumanStateUpdate& update); // false: the authority has him elsewhere
    void DropTimedUpdates(const SimHumanStateUpdate& update);
    void CorrectToNetState(bool jumps);
    void TellOwnerOfPlace(bool turns);
    void RegisterUpdateTime(float time);
    bool CanReach(const BFVector3& point) const; // to begin something harmful there, as his owner tells

    // Requests: one message each
    template <class... Values> void Tell(std::uint16_t id, const Values&... values);    // this machine
    template <class... Values> void Request(std::uint16_t id, const Values&... values); // as a player does
    void SetBodyYaw(float yaw);
    void SetAimYaw(float yaw);
    void SetAimPitch(float pitch);
    void SendOrientation(const BFVector3& facing);
    void SendViewRestore(const BFVector3& aim);
    void SendActionRequest(std::uint32_t request); // a motion
    void SendMessage22();
    void SendMessage25(bool isRaised); // the weapon
    void SetAIAlert(bool on);
    void SendShotFired();
    void SendUseComplete();
    void SendThrow(std::uint32_t kind, const BFVector3& point, const BFVector3& direction);
    void StopInput();         // all keys and items
    void StopHands();         // weapon and item only
    void ResetControlInput(); // somebody else leads it from now on

    // Items and actions
    bool IsDoing(HumanMotionSlot slot) const;                         // it has begun, and goes on
    bool IsDoing(std::initializer_list<HumanMotionSlot> slots) const; // one of them
    bool IsHeld() const;                                              // by a script: neither moves nor fires
    void UseCurrentItem();                                            // places it
    void TriggerCurrentItem();                                        // what has been placed, or a device
    void ReleaseCurrentItem();                                        // throws it
    void ThrowCurrentItem(const BFVector3& target);                   // his weapon: it falls out of his hands
    bool CanReload() const;
    void StartReloadIfNeeded();
    void FinishReload();                 // the magazine is in
    std::uint8_t GetOtherWeapon() const; // its slot, or Inventory::kNoSlot
    void TakeOtherWeapon();
    void ResetInventoryItem(std::uint8_t slot);
    void UpdateItemsInUse();
    bool CanUseItem() const; // he lives, or has died just now and finishes what he does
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
    float GetUseTime() const; // that it takes to use what is in hand
    bool IsUseFinished() const;
    void StartUse(std::int32_t object);
    void StopUse();            // before it is done, it is broken off
    void MoveDoor(bool opens); // slowly, as long as the key is held
    void LetDoorGo();
    void UpdateUse(float dt);
    void PlayUseSounds(const BFGameMessage& manipulation);
    void UpdateVisionSound();

    // View and points
    // A player looks through his scope.
    bool IsActiveAndFlagged() const { return IsLocalPlayerControlled() && mView.mIsScoped; }
    bool CanZoom() const;
    void ZoomIn(); // to the next level of his weapon
    void ZoomOut();
    void ToggleScope();
    void LeaveZoomAndScope();
    void ResetZoom();
    void UpdateFieldOfView(float dt);
    void RecordView(); // for who watches the replay; no other machine needs it
    void UpdateVisionCharge();
    float GetVisionCharge() const;
    bool IsSpecialVisionUnavailable() const;
    void UpdateCachedPoints();
    void UpdateViewPoint();
    BFSimRoom* FindRoomAt(const BFVector3& point) const; // its own where there is none
    const BFVector3& GetViewDirection() const { return mState.mLife.mAim; }
    BFVector3 GetMuzzlePoint() const;
    BFVector3 GetMuzzleDirection() const;
    BFVector3 GetWeaponPointWorld() const;
    BFVector3 GetWeaponRay(const BFVector3& target) const;
    // From where somebody throws who leans to this side: left below 0, right above it.
    static BFVector3 GetEyeOffsetPoint(const BFQuaternion& orientation, const BFVector3& position, int side);
    BFVector3 GetThrowPoint() const;
    BFVector3 GetLookFromPosition(float side, bool isCrouched) const;
    BFVector3 GetBonePoint(HumanBone bone) const; // wherever it is by now
    BFVector3 GetBodyPoint(int index) const;      // where something hangs on him: stomach, head
    BFVector3 GetModelPoint(int index) const;     // right and left upper arm, left and right hand

    // Aim
    BFVector3 GetShotDirection();
    BFVector3 ApplySpread(const BFVector3& direction);
    void UpdateSpread(float dt);
    void UpdateAimSway();
    void SetAimHold(bool on); // holds his breath

    // Harm
    enum Health { kDead, kCritical, kHurt, kUnhurt };
    Health GetHealthState() const;
    bool HasWoundedLocation() const; // one that the next wound destroys
    bool IsHeadDestroyed() const;
    bool IsDamageFlagSet() const { return mState.mControls.mDamage.mIsDead; }
    bool IgnoresDamageFrom(std::int32_t attacker) const;
    std::uint32_t DescribeHit(const PhysHit& hit) const override; // the bone
    void WorldToPart(std::uint32_t bone, BFVector3& point, BFVector3& direction) const override;
    void PartToWorld(std::uint32_t bone, BFVector3& point, BFVector3& direction) const override;
    void ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale) override;
    void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                          const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                          const ExplosionData& explosion, bool isCore) override;
    void ApplyDamage(const DamageInfo& damage) override; // its point and normal are in the world here
    void HandleDamageEvent(const BFGameMessage& damage) override;
    void OnDamage(const DamageInfo& damage) override;
    using OzeSimController::SendHitReport;
    void SendHitReport(const ImpulseInfo& push); // on its body
    void UpdateHarm(float dt);                   // what passes again
    void Die(const DamageInfo& wound, bool isFriendly, bool isQuiet);
    void UpdateCorpse(float dt);
    void ExpireCorpse();
    void FollowRagdoll(const BFVector3& pelvis);

    // What it has done in this mission, by the counters of PlayerStatistics
    PlayerStatistics& GetStatistics() const;
    void AddStatisticTime(std::size_t counter, std::int32_t value); // to any of them, not only times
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
    // Cries of enemies, a little later. The numbers are those of kMsgEnemyVoiceCue.
    void ArmVoiceEvent6() { ArmVoiceEvent(HumanVoice::kEvent6, 0, 2); }   // he chases somebody
    void ArmVoiceEvent7() { ArmVoiceEvent(HumanVoice::kEvent7, 0, 2); }   // he flees
    void ArmVoiceEvent12() { ArmVoiceEvent(HumanVoice::kEvent12, 0, 3); } // his team is under fire
    void ArmVoiceEvent13() { ArmVoiceEvent(HumanVoice::kEvent13, 2, 6); }
    void ArmVoiceEvent14() { ArmVoiceEvent(HumanVoice::kEvent14, 2, 6); } // he goes to the attack

    // Everybody may read this. Its themes, SimHuman*.cpp, change it, and mHands what it holds: others call
    // operations. What a new life keeps stands first.
    HumanRole mRole;
    HumanBody mBody;
    const std::unique_ptr<MentalImage> mMemory;      // of whom and what it has sensed; a new life forgets
    std::unique_ptr<HumanMotionControlMixer> mMixer; // moves it as its motions go; null without models
    HumanGear mGear;
    int mPhase; // costly tests are due in one frame of four: this one

    SimHumanState mState;
    HumanReplica mReplica;
    HumanStride mStride;
    HumanClimb mClimb;
    HumanSeat mSeat;
    HumanView mView;
    HumanPoints mPoints;
    HumanHands mHands;
    Inventory mInventory;
    SpreadModel mAccuracy;    // of a player's shots
    GameSetCounters mChances; // of an AI's
    HumanUse mUse;
    HumanCover mCover;
    HumanHarm mHarm;
    HumanVision mVision;
    HumanSenses mSenses;
    HumanVoice mVoice;
    SndEmitterRef mUseSound; // as long as he works at something, or slides down a rope

private:
    void Act(float dt);
    void Move(float dt);
    void TakeNextWeapon();
    void BeginNextUse();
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
