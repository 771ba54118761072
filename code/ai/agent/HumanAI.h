#pragma once

#include "code/ai/AIUnit.h"
#include "code/ai/agent/AgentBody.h"
#include "code/ai/agent/AgentLook.h"
#include "code/ai/agent/AgentMood.h"
#include "code/ai/agent/AgentPeek.h"
#include "code/ai/agent/AgentTrail.h"
#include "code/ai/agent/AgentWay.h"
#include "code/ai/paths/CoverPlace.h"

#include <memory>
#include <span>

class BFSimPortal;
class CombatController;
class FireTeamAI;
class HumanAIAwareness;
class HumanAIInventory;
class LocationBehavior;
class OzeSimController;
class SimDoor;
class SimHuman;
enum class ActorSide : std::uint32_t;
enum class HumanMotionSlot;
struct Awareness;

// The AI of one person: evaluates what the human has sensed, decides, and gives the same inputs as a player
// would. A player's own agent only tracks them. Each group of functions below has a source file of its own,
// HumanAI...cpp.
class HumanAI : public AIUnit {
public:
    explicit HumanAI(const BFString& name = {}, std::int32_t human = AgentLink::kNobody);
    ~HumanAI() override;

    void Exchange(BehaviorStream& stream) override;
    void Reset();          // prepares the agent for a new life
    bool AttachSimHuman(); // false if the human doesn't exist
    void ResetBehaviors();
    void ReleaseInteraction();

    // Queries
    bool IsCurrentBehaviorType(int type) const { return mBehaviors.IsCurrentType(type); }
    bool HasBehaviorType(int type) const { return mBehaviors.ContainsType(type); }
    bool IsCurrentBehaviorInCover() const;
    bool KeepsPost() const; // whatever the team does
    bool IsAlive() const;   // also false without a human
    bool IsPlayer() const;
    bool IsLedByPlayer() const; // except in a scene, where its script leads them
    bool CanAct() const;
    bool IsFit() const;           // like CanAct, but also true on a ladder
    bool IsCaptive() const;       // a hostage, or surrenders by plan
    bool HasSurrendered() const;  // by plan or from fear; may still flee and fire back
    bool IsOutOfAction() const;   // has surrendered and isn't fleeing any more
    bool IsHarmless() const;      // has surrendered and isn't firing back
    bool KeepsQuiet() const;      // captive or surrendered: no longer calls out to the team
    bool IsAtEase() const;        // could fight, but isn't alerted yet
    bool IsThrowing() const;      // any other task would make them drop the grenade
    bool RunsFromGrenade() const; // flees the squad's own grenade, ignoring everything else
    bool IsOnLadder() const;
    bool IsLeaning() const;
    bool IsInAITeam() const;
    bool IsCorvale() const { return mCharacterClass == 0; }
    bool Is(ActorSide side) const { return mCharacterClass == std::int32_t(side); }
    bool IsMotionActive(HumanMotionSlot slot) const; // false without animations
    bool IsBusyWithWeapon() const;                   // reloading, drawing or holstering
    BFVector3 GetEyePosition() const;
    CoverPlace GetCoverPoint() const; // held or being approached
    CoverPlace GetLastCoverPoint() const { return mPeek.mLastCover; }
    bool IsSettledAtCoverPoint() const;
    BFVector3 GetThreatPoint() const; // where danger is most likely
    int GetCombatWeaponPreference() const;

    // One frame
    void Update() override { Think(); }
    void Think();
    void RefreshPosition();

    // Reactions
    void ReactToTarget(SimHuman* target);
    bool ConsiderGrenade();
    void ConsiderSurrender();
    void GiveUp(); // kneels and stops fighting
    void FollowEscort();
    void UpdateCoverPeek();
    void Engage(std::int32_t target);
    SimHuman* FindFriendInLineOfFire(const BFVector3& target, float radius,
                                     bool sparesHostages = false) const;
    void ResetChances(); // hit chances, for a new fight
    bool IsInterruptible(bool isUrgent) const;
    bool IsReadyToSwapMotionClass(); // facing an enemy who isn't identified yet
    BFVector3 AimDirectionWithDrop(const BFVector3& target) const;

    // Events from the human
    void OnShotBy(SimHuman& victim); // this person has killed the victim
    void OnHit(bool isFriendly, bool isQuiet);
    void OnAttacked(bool isFriendly, std::int32_t attacker, bool isQuiet); // this person was killed
    bool IsEnemy(const SimHuman& other) const; // false for hostages and for people with their hands up
    void RevealToAllies(bool onlyFacing);      // lets them notice this person
    void SetAwarenessEnabled(bool on);
    bool IsPerceptionDue() const;
    void RecordStimulus(std::int32_t source, const BFVector3& position);
    std::int32_t GetRecentStimulusSource(float maxAge) const;

    // Look
    int SetLookDirection(const BFVector3& direction, int priority);
    void RequestLookAt(const BFVector3& point, int priority, bool isSmooth);
    bool FaceToward(const BFVector3& point, bool isSmooth); // true once facing it
    bool IsFacingLookDirection() const;
    bool IsFacingMoveDirection() const;
    BFVector3 KeepInFront(const BFVector3& direction) const;
    void TurnLook();
    void TurnBody();
    void IdleScan();
    void ScanForOpening();
    void GlanceAt(const BFVector3& point, bool isUrgent);
    void StartGlanceSequence(const BFVector3& direction, float spread, float interval);

    // Body
    void PrepareControls(); // before the behaviours run
    void SendControls();    // after the behaviours have run
    void ApplyPace();
    void SetPace(int pace);
    void SetLastingPace(int pace);             // outlasts giving way; a fight only delays it
    void SetMotionRate(float framesPerSecond); // only for this frame
    void SetStance(std::uint32_t stance, float delay = AgentBody::kAtOnce);
    void SetAlertness(std::uint32_t level);
    void RelaxAlertness(); // raises the level to wary if it is lower
    // No effect on agents led by a script, nor on fleeing ones: they would stop in the open.
    void CallToArms();
    void SwapMotionClass(); // toggles between own and another side's animations
    void RestoreMotionClass();
    void StepToward(const BFVector3& point, bool isForced = false);
    bool MoveToward(const BFVector3& point);
    void MoveForwardWhenFacing(const BFVector3& point);
    void MoveBackWhenFacing(const BFVector3& point);
    void MoveForward() { Push(1, 0); }
    void MoveBack() { Push(-1, 0); }
    void StrafePositive() { Push(0, -1); } // moves to the left
    void StrafeNegative() { Push(0, 1); }
    void PressTrigger(); // holds the current item's trigger; released unless called in every frame
    void ReleaseTrigger();
    void UseItem(); // fires the weapon; stops unless called in every frame
    void FireAt(const BFVector3& point);
    void StopFire();
    void CheckShot();                        // cancels the shot if it is unsafe
    void PressUse(std::int32_t object = -1); // -1: the object in view
    void UseDoor(SimDoor* door, int method); // walks up and opens it by an OpenDoorBehavior::Method
    // Returns a walk to another free place near a point of the door, in the direction `out`. Null until
    // people have been in the way for a second, which `heldUp` counts, and if there is no such place.
    BFRef<LocationBehavior> WalkRoundToDoor(const SimDoor& door, const BFVector3& point, const BFVector3& out,
                                            float& heldUp) const;
    void RequestReload();
    void CycleFireMode();
    void LeanToNegativeSide(); // leans left for this frame
    void LeanToPositiveSide();
    void Lean(int side); // below 0 to the left, above 0 to the right
    void SetWeaponSlotRequest(std::uint8_t slot) { mControls.mWeapon = slot; }
    void SetItemSlotRequest(std::uint8_t slot) { mControls.mItem = slot; }
    void SetGestureRequest(std::uint32_t gesture) { mControls.mGesture = gesture; }
    void RaiseWeapon(); // keeps the weapon raised for a while

    // Mood
    float GetSuppressionFactor() const; // depends on the side
    void UpdateSuppression();
    void RaiseSuppressionByShot();
    void RaiseSuppressionSmall();
    void RaiseSuppressionByShots(int shots);
    void CheckLineOfFire();
    void UpdateFidget();
    void UpdateAutoCrouch();
    void Panic();
    void StartTakingCover();
    void StopTakingCover();

    // Sight
    BFVector3 GetLookFromPosition(int lean) const; // eye position with that lean
    bool IsInRoom(const BFSimRoom* room) const;    // in the room itself or a neighbouring one
    bool IsPointInRoomGroup(const BFVector3& point) const;
    // Whether a person there counts as company: in the same room, on the same floor, not in a doorway.
    bool IsJoinedBy(const BFSimRoom* room, const BFVector3& feet) const;
    void UpdateStuckTimer();
    bool HasLineOfSight(const BFVector3& point, int lean) const;
    bool CanSeePointWithLean(const BFVector3& point, int& lean) const;
    bool IsPathClear(const BFVector3& point, float angle) const;
    bool CanHit(const BFVector3& point) const;        // fragile glass doesn't stop the shot
    bool IsWayStraight(const BFVector3& point) const; // whether the navigation mesh allows a straight path
    void StepOutOfSpotlight();

    // Cover
    int ChooseCoverCandidate(std::span<const CoverPlace> candidates, const BFVector3& direction,
                             float minimum) const; // -1 if none faces that way
    void TakeCoverAwayFrom(const BFVector3& threat);
    void ChooseCoverPeekKind();
    bool PeekFromCover(const BFVector3& threat);
    void PostRegionEntered(const CoverPlace& place);
    void PostRegionLeft();
    void PostRegionClaim(std::uint8_t lean);
    void PostStatusCue(); // an enemy shouts that they are on fire

    // Way
    void SetWayRank(int rank) { mWay.SetRank(rank); }
    void SetWayRankKeepingLeader(int rank); // doesn't interrupt giving way
    void SetWayLeader(const HumanAI* leader);
    float GetWayPriority() const;
    bool UpdateGiveWay();
    void ChooseGiveWayDirection();
    bool IsWayLeaderAtTarget() const;
    void PlanSideStep(const HumanAI& leader);
    void PlanAlternativeStep(const HumanAI& leader);
    void PlanOppositeStep(const HumanAI& leader, const BFVector3& firstNormal);
    bool IsStepBlocked() const;
    LocationBehavior* FindWalk() const;
    void GetOn();       // gets a stuck agent moving again
    void FindWayAnew(); // searches a new path from the current position
    // Whether a teammate who won't make room stands there. With kElbowRoom, also if this agent would stop
    // short of the point, as they stand close to it.
    static constexpr float kElbowRoom = 1.4f;
    bool IsTaken(const BFVector3& point, float room = 1) const;

    // Inventory
    bool HasWeapon() const;
    bool HasLauncher() const;
    bool HasNightVisionItem() const;
    int CountGrenades() const;
    void SetPendingWeaponPreference(int preference, float delay);
    void ApplyPendingWeaponPreference();
    void PutWeaponAway();

    // The fields read most often
    BFVector3 mPosition, mFeetPosition;
    BFSimRoom* mRoom = nullptr;
    BFVector3 mForward{1, 0, 0}, mSideAxis{0, 1, 0};
    BFVector3 mHeading{1, 0, 0};   // last walking direction
    SimHuman* mSimHuman = nullptr; // looked up in every frame
    FireTeamAI* mFireTeam = nullptr;

    std::int32_t mSimHumanId;
    std::int32_t mCharacterClass = 0; // an ActorSide
    std::size_t mFormationSlot = 0;
    HumanControls mControls; // inputs requested for this frame
    AgentLook mLook;
    AgentBody mBody;
    AgentMood mMood;
    AgentTrail mTrail;
    StuckTimer mStuck;
    AgentPeek mPeek;
    AgentWay mWay;
    AgentLink mEscortLeader;                      // set for freed hostages
    LocationBehavior* mCurrentLocation = nullptr; // current leg of a walk; reset when it is removed

    std::int32_t mInteractDoor = -1; // the door being operated
    std::int32_t mStimulusSourceId = -1;
    BFVector3 mStimulusPosition;
    float mStimulusTime = 0;
    float mLastPerceptionTime = 0;

    bool mThinkEnabled = true, mAIDisabled = false;
    bool mAwarenessEnabled = true, mGrenadesAllowed = true;
    bool mWasAIDriven = true;
    struct {
        bool mIsInCover = false, mIsAtDoor = false, mIsThrowing = false;
        bool mMustFire = false; // fires in this frame, even past friends
    } mInteraction;

    const std::unique_ptr<HumanAIAwareness> mAwareness;
    const std::unique_ptr<HumanAIInventory> mInventory;
    const std::unique_ptr<CombatController> mCombat;

private:
    void ExchangeBody(BehaviorStream& stream);
    void ExchangeTrail(BehaviorStream& stream);
    bool FindHuman();
    float GetLookTurnRate() const;
    bool SweepsOverWatch(float yaw) const;
    float GetSweepSide(float yaw) const;
    void ScanWhileFollowing();
    bool IsHeld() const;          // a hostage who isn't freed yet
    bool KeepsCrouchMode() const; // the current behaviours allow it
    void Push(float forward, float right);
    void MeetOthers();
    bool GoRound(const HumanAI& other);
    void SqueezePast(const HumanAI& other);
    bool HasRoomBeside(const HumanAI& other, const BFVector3& side, float distance, float radius) const;
    void StraightenUp();
    void MeasureStep(const HumanAI& leader);
    void UpdateRegion();
    void UpdateGivingWay();
    void ShoutAtAssault();
    void UpdateWeaponRaise();
    void UpdateNightVision();
    void ChangeMotionClass(std::int32_t side, float pause);
    void TakeOver();
    void Act();
    void FightOn();
    void LeaveLadder();
    static constexpr int kScanTurns = 12;
    bool HasTurn(int period) const; // true in one of `period` frames
    bool IsInRoomToBeCleared() const;
    void ReactAsMob(SimHuman& target);
    void ReactAsTerrorist(SimHuman& target);
};
