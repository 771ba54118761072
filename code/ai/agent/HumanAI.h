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

// The mind of one person: reads what his human has sensed, decides, and presses the same keys as a player. A
// player's own agent only keeps up with him. Each theme has its operations here and their code in a file of
// its own, HumanAI...cpp.
class HumanAI : public AIUnit {
public:
    explicit HumanAI(const BFString& name = {}, std::int32_t human = AgentLink::kNobody);
    ~HumanAI() override;

    void Exchange(BehaviorStream& stream) override;
    void Reset();          // for a new life
    bool AttachSimHuman(); // false while there is none
    void ResetBehaviors();
    void ReleaseInteraction();

    // Small questions
    bool IsCurrentBehaviorType(int type) const { return mBehaviors.IsCurrentType(type); }
    bool HasBehaviorType(int type) const { return mBehaviors.ContainsType(type); }
    bool IsCurrentBehaviorInCover() const;
    bool KeepsPost() const; // whatever his team does
    bool IsAlive() const;   // false also without a human
    bool IsPlayer() const;
    bool IsLedByPlayer() const; // but for a scene, in which its script leads him
    bool CanAct() const;
    bool IsFit() const; // to act, as soon as he is off the ladder on which he may be
    bool IsCaptive() const;
    bool HasGivenUp() const;      // and does not defend himself either
    bool IsAtEase() const;        // though he could fight
    bool IsThrowing() const;      // a grenade, which would fall from his hand if he were given something else
    bool RunsFromGrenade() const; // that his squad has thrown: he has no eyes for anything else
    bool IsOnLadder() const;
    bool IsLeaning() const;
    bool IsInAITeam() const;
    bool IsCorvale() const { return mCharacterClass == 0; }
    bool Is(ActorSide side) const { return mCharacterClass == std::int32_t(side); }
    bool IsMotionActive(HumanMotionSlot slot) const; // false for people without motions
    bool IsBusyWithWeapon() const;                   // reloads, or takes or puts away something
    BFVector3 GetEyePosition() const;
    CoverPlace GetCoverPoint() const; // that he holds, or is going to
    CoverPlace GetLastCoverPoint() const { return mPeek.mLastCover; }
    bool IsSettledAtCoverPoint() const;
    BFVector3 GetThreatPoint() const; // with which he is most concerned
    int GetCombatWeaponPreference() const;

    // Think: one frame
    void Update() override { Think(); }
    void Think();
    void RefreshPosition();

    // Reactions
    void ReactToTarget(SimHuman* target);
    bool ConsiderGrenade();
    void ConsiderSurrender();
    void FollowEscort();
    void UpdateCoverPeek();
    void Engage(std::int32_t target);
    SimHuman* FindFriendInLineOfFire(const BFVector3& target, float radius,
                                     bool sparesHostages = false) const;
    void ResetChances(); // of his shots, for a new fight
    bool IsInterruptible(bool isUrgent) const;
    bool IsReadyToSwapMotionClass(); // he looks where he has caught a glimpse of his enemy
    BFVector3 AimDirectionWithDrop(const BFVector3& target) const;

    // What his human tells him
    void OnShotBy(SimHuman& victim); // whom he has killed
    void OnHit(bool isFriendly, bool isQuiet);
    void OnAttacked(bool isFriendly, std::int32_t attacker, bool isQuiet); // and killed
    bool IsEnemy(const SimHuman& other) const;                             // one to fight: no hostage
    void RevealToAllies(bool onlyFacing);                                  // where he is
    void SetAwarenessEnabled(bool on);
    bool IsPerceptionDue() const;
    void RecordStimulus(std::int32_t source, const BFVector3& position);
    std::int32_t GetRecentStimulusSource(float maxAge) const;

    // Look
    int SetLookDirection(const BFVector3& direction, int priority);
    void RequestLookAt(const BFVector3& point, int priority, bool isSmooth);
    bool FaceToward(const BFVector3& point, bool isSmooth); // true once he does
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
    void PrepareControls(); // before behaviours wish anything
    void SendControls();    // what they have wished
    void ApplyPace();
    void SetPace(int pace);
    void SetMotionRate(float framesPerSecond); // for this step alone
    void SetStance(std::uint32_t stance, float delay = AgentBody::kAtOnce);
    void SetAlertness(std::uint32_t level);
    void RelaxAlertness();  // who was at ease is wary now
    void CallToArms();      // but not who flees: he would stop in the open
    void SwapMotionClass(); // moves like another kind of person, or like himself again
    void RestoreMotionClass();
    void StepToward(const BFVector3& point, bool isForced = false);
    bool MoveToward(const BFVector3& point);
    void MoveForwardWhenFacing(const BFVector3& point);
    void MoveBackWhenFacing(const BFVector3& point);
    void MoveForward() { Push(1, 0); }
    void MoveBack() { Push(-1, 0); }
    void StrafePositive() { Push(0, -1); } // to the left
    void StrafeNegative() { Push(0, 1); }
    void PressTrigger(); // of the grenade, charge or tool; let go unless it is pressed in each frame
    void ReleaseTrigger();
    void UseItem(); // the weapon: fires, and goes on while it is asked for in each frame
    void FireAt(const BFVector3& point);
    void StopFire();
    void CheckShot();                        // which he is about to fire
    void PressUse(std::int32_t object = -1); // or what he looks at
    void UseDoor(SimDoor* door, int method); // walks up to it and opens it; by the method of OpenDoorBehavior
    void RequestReload();
    void CycleFireMode();
    void LeanToNegativeSide(); // to the left, for this frame
    void LeanToPositiveSide();
    void Lean(int side); // below 0 to the left, above 0 to the right
    void SetWeaponSlotRequest(std::uint8_t slot) { mControls.mWeapon = slot; }
    void SetItemSlotRequest(std::uint8_t slot) { mControls.mItem = slot; }
    void SetGestureRequest(std::uint32_t gesture) { mControls.mGesture = gesture; }
    void RaiseWeapon(); // and keeps it raised for a while

    // Mood
    float GetSuppressionFactor() const; // of his class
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
    BFVector3 GetLookFromPosition(int lean) const; // his eye, or where it would be
    bool IsInRoom(const BFSimRoom* room) const;    // his own, or one beside it
    bool IsPointInRoomGroup(const BFVector3& point) const;
    // Whether somebody there is with him: in his room, on his floor, and in no doorway that others need.
    bool IsJoinedBy(const BFSimRoom* room, const BFVector3& feet) const;
    void UpdateStuckTimer();
    bool HasLineOfSight(const BFVector3& point, int lean) const;
    bool CanSeePointWithLean(const BFVector3& point, int& lean) const;
    bool IsPathClear(const BFVector3& point, float angle) const;
    bool CanHit(const BFVector3& point) const;        // with a shot; panes break
    bool IsWayStraight(const BFVector3& point) const; // on the floor
    void StepOutOfSpotlight();

    // Cover
    int ChooseCoverCandidate(std::span<const CoverPlace> candidates, const BFVector3& direction,
                             float minimum) const; // -1 when none faces there
    void TakeCoverAwayFrom(const BFVector3& threat);
    void ChooseCoverPeekKind();
    bool PeekFromCover(const BFVector3& threat);
    void PostRegionEntered(const CoverPlace& place);
    void PostRegionLeft();
    void PostRegionClaim(std::uint8_t lean);
    void PostStatusCue(); // an enemy cries that he is on fire

    // Way
    void SetWayRank(int rank) { mWay.SetRank(rank); }
    void SetWayRankKeepingLeader(int rank); // his usual one, unless he lets somebody pass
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
    void GetOn();                               // who is stuck
    void FindWayAnew();                         // from where he is now to where he is going
    bool IsTaken(const BFVector3& point) const; // somebody whom he can't ask to leave stands there

    // Inventory
    bool HasWeapon() const;
    bool HasLauncher() const;
    bool HasNightVisionItem() const;
    int CountGrenades() const;
    void SetPendingWeaponPreference(int preference, float delay);
    void ApplyPendingWeaponPreference();

    // Asked most often
    BFVector3 mPosition, mFeetPosition;
    BFSimRoom* mRoom = nullptr;
    BFVector3 mForward{1, 0, 0}, mSideAxis{0, 1, 0};
    BFVector3 mHeading{1, 0, 0};   // in which he last walked
    SimHuman* mSimHuman = nullptr; // looked up in each frame
    FireTeamAI* mFireTeam = nullptr;

    std::int32_t mSimHumanId;
    std::int32_t mCharacterClass = 0; // an ActorSide
    std::size_t mFormationSlot = 0;
    HumanControls mControls; // what he wishes in this frame
    AgentLook mLook;
    AgentBody mBody;
    AgentMood mMood;
    AgentTrail mTrail;
    StuckTimer mStuck;
    AgentPeek mPeek;
    AgentWay mWay;
    AgentLink mEscortLeader;                      // of a hostage
    LocationBehavior* mCurrentLocation = nullptr; // that moves him; forgotten when it leaves its list

    std::int32_t mInteractDoor = -1; // that he operates
    std::int32_t mStimulusSourceId = -1;
    BFVector3 mStimulusPosition;
    float mStimulusTime = 0;
    float mLastPerceptionTime = 0;

    bool mThinkEnabled = true, mAIDisabled = false;
    bool mAwarenessEnabled = true, mGrenadesAllowed = true;
    bool mWasAIDriven = true;
    struct { // with things and places
        bool mIsInCover = false, mIsAtDoor = false, mIsThrowing = false;
        bool mMustFire = false; // in this frame, whoever stands before him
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
    bool IsHeld() const;          // a hostage whom nobody has freed
    bool KeepsCrouchMode() const; // what he and his team do lets him stay down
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
    bool HasTurn(int period) const; // in one frame of so many
    bool IsInRoomToBeCleared() const;
    void ReactAsMob(SimHuman& target);
    void ReactAsTerrorist(SimHuman& target);
};
