#pragma once

#include "code/ai/AIUnit.h"
#include "code/ai/agent/AgentBody.h"
#include "code/ai/agent/AgentLook.h"
#include "code/ai/agent/AgentMood.h"
#include "code/ai/agent/AgentPeek.h"
#include "code/ai/agent/AgentTrail.h"
#include "code/ai/agent/AgentWay.h"

#include <memory>

class BFSimPortal;
class CombatController;
class FireTeamAI;
class HumanAIAwareness;
class HumanAIInventory;
class LocationBehavior;
class SimHuman;
struct Awareness;
struct BFSimCoverPoint;

// The mind of one person: reads what his human has sensed, decides, and presses the same keys as a player. A
// player's own agent only keeps up with him. Each theme has its operations here and their code in a file of
// its own, HumanAI...cpp.
class HumanAI : public AIUnit {
public:
    explicit HumanAI(const BFString& name = {}, std::int32_t human = AgentLink::kNobody);
    ~HumanAI() override;

    void Reset();                        // for a new life
    bool AttachSimHuman(bool isLoading); // false while there is none
    void ResetBehaviors();
    void ReleaseInteraction();

    // Small questions
    bool IsCurrentBehaviorType(int type) const { return mBehaviors.IsCurrentType(type); }
    bool HasBehaviorType(int type) const { return mBehaviors.ContainsType(type); }
    bool IsCurrentBehaviorInCover() const;
    bool IsAlive() const; // false also without a human
    bool IsPlayer() const;
    bool CanAct() const;
    bool IsCaptive() const;
    bool IsOnLadder() const;
    bool IsLeaning() const;
    bool IsInAITeam() const;
    BFVector3 GetEyePosition() const;
    BFSimCoverPoint* GetCoverPoint() const;
    BFSimCoverPoint* GetLastCoverPoint() const;
    bool IsSettledAtCoverPoint() const;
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
    bool IsInterruptible(bool isUrgent) const;
    bool IsReadyToSwapMotionClass() const;
    BFVector3 AimDirectionWithDrop(const BFVector3& target) const;

    // What his human tells him
    void OnShotBy(SimHuman& victim); // whom he has killed
    void OnHit(bool isFriendly, bool isQuiet);
    void OnAttacked(bool isFriendly, std::int32_t attacker, bool isQuiet);
    bool IsSourceSeen(const SimHuman* human) const;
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
    void SetStance(std::uint32_t stance, float delay);
    void SetAlertness(std::uint32_t level);
    void RelaxAlertness();
    void StepToward(const BFVector3& point, bool isForced = false);
    bool MoveToward(const BFVector3& point);
    void MoveForwardWhenFacing(const BFVector3& point);
    void MoveBackWhenFacing(const BFVector3& point);
    void PressTrigger();
    void ReleaseTrigger();
    void UseItem();
    void RequestReload();
    void CycleFireMode();
    void LeanToNegativeSide();
    void LeanToPositiveSide();
    void SwapMotionClass();
    void RestoreMotionClass();

    // Mood
    void UpdateSuppression();
    void RaiseSuppressionByShot();
    void RaiseSuppressionSmall();
    void RaiseSuppressionByShots(int shots);
    void CheckLineOfFire();
    void UpdateFidget();
    void UpdateAutoCrouch();
    void StartTakingCover();
    void StopTakingCover();

    // Sight
    bool IsInRoom(const BFSimRoom* room) const; // his own, or one beside it
    bool IsPointInRoomGroup(const BFVector3& point) const;
    void UpdateStuckTimer();
    bool HasLineOfSight(const BFVector3& point, int lean) const;
    bool CanSeePointWithLean(const BFVector3& point, int& lean) const;
    bool IsPathClear(const BFVector3& point, float angle) const;
    void StepOutOfSpotlight();

    // Cover
    void TakeCoverAwayFrom(const BFVector3& threat);
    void ChooseCoverPeekKind();
    bool PeekFromCover(const BFVector3& threat);
    void PostRegionEntered(const BFSimCoverPoint& point);
    void PostRegionLeft();
    void PostRegionClaim(std::uint8_t lean);
    void PostStatusCue();

    // Way
    void SetWayRank(int rank) { mWay.SetRank(rank); }
    void SetWayLeader(const HumanAI* leader);
    float GetWayPriority() const;
    bool UpdateGiveWay();
    void ChooseGiveWayDirection();
    bool IsWayLeaderAtTarget() const;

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

    std::int32_t mStimulusSourceId = -1;
    BFVector3 mStimulusPosition;
    float mStimulusTime = 0;
    float mLastPerceptionTime = 0;

    bool mThinkEnabled = true, mAIDisabled = false;
    bool mAwarenessEnabled = true, mGrenadesAllowed = true;
    bool mWasAIDriven = true;
    struct { // with things and places
        bool mIsInCover = false, mIsGoingToCover = false, mIsAtDoor = false;
        bool mIsThrowing = false, mHoldsCharge = false;
    } mInteraction;

    const std::unique_ptr<HumanAIAwareness> mAwareness;
    const std::unique_ptr<HumanAIInventory> mInventory;
    const std::unique_ptr<CombatController> mCombat;

private:
    bool FindHuman();
};
