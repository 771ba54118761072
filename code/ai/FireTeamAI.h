#pragma once

#include "code/ai/AIUnit.h"
#include "code/ai/AgentLink.h"
#include "code/ai/FireTeamFormation.h"
#include "code/ai/ThreatList.h"

#include <array>
#include <optional>
#include <span>

class BFCoverList;
class HumanAI;
class SimHuman;
class SimProjectile;
struct Awareness;
struct BFSimLadder;
struct DangerArea;

// A team that moves and fights together. Each theme has its operations here and their code in a file of its
// own, FireTeamAI...cpp. Searches answer the first that fits, or null.
class FireTeamAI : public AIUnit {
public:
    enum EngagementMode { kHold, kFollow, kCarryOn }; // as ordered, and as it is
    enum SecondaryMode { kHoldFire, kAssault, kSuppress };
    enum AlertLevel { kCalm = 0, kWary = 1, kAlert = 3 };
    enum Event : std::uint32_t { // that is told to all machines
        kTeamHolds = 0,
        kTeamSuppresses = 5,
        kTeamSeesEnemy = 7,
        kTeamIsOverrun = 11,
        kMateIsWounded = 13,
        kMateIsHit = 14,
        kMateHitsMate = 15,
        kHostageIsFreed = 19,
        kTeamIsInPosition = 21
    };
    static constexpr int kFirstUpdates = 20;           // in which nobody reacts yet
    static constexpr int kLookPeriod = 12;             // costly looks take turns
    static constexpr BFVector3 kAimHeight{0, 0, 1.2f}; // of who stands where a threat was seen

    explicit FireTeamAI(const BFString& name = {});
    ~FireTeamAI() override;

    void Exchange(BehaviorStream& stream) override;

    // Update
    void Update() override;
    void RebuildPlayerPositions();
    void UpdateLadderFlags();
    void CountMembers();
    void OnMemberLost();
    void UpdateThreats();
    void ClearBehaviors();

    // Members
    HumanAI* AddMember(std::uint32_t member, const BFString& name, std::int32_t human); // the next free one
    void SetMember(std::uint32_t member, HumanAI& agent);
    void RemoveMember(std::uint32_t member);
    HumanAI* GetMember(std::size_t member) const;
    const std::vector<BFRef<HumanAI>>& GetMembers() const { return mMembers; }
    std::vector<BFRef<HumanAI>> ActingMembers(const HumanAI* skipped = nullptr) const; // who can act
    HumanAI* GetLeader() const { return mLeader.Get(); }
    void SetLeader(HumanAI& agent);
    std::size_t CountActiveMembers() const;
    HumanAI* GetFirstPlayerMember() const;
    HumanAI* FindMemberByHumanId(std::int32_t human) const;
    HumanAI* NearestMember(const BFVector3& point) const; // led by the AI, and can act
    HumanAI* NearestMemberWithGrenade(const BFVector3& point, int kind,
                                      std::span<const AgentLink> skipped = {}) const;
    HumanAI* FindIdleFullAutoMember() const;
    bool IsAnyMemberNear(std::int32_t skippedHuman, const BFVector3& point) const;
    bool IsTargetedByMember(std::int32_t human) const;
    bool IsInPlayerLineOfFire(const BFVector3& point) const;
    const DangerArea* FindSpotlightCircle(const BFVector3& point) const; // null outside all of them
    bool AreMembersInPlace() const;
    bool AreMembersIdle() const;
    // Whether a grenade may go there.
    bool IsRoomUnoccupied(const BFVector3& point, const BFSimRoom* room, const HumanAI& thrower) const;

    // Members of other teams whom this one leads.
    void AttachAgent(const HumanAI& agent);
    void ReleaseAttachedHuman(const HumanAI& agent);
    bool HasAttachedObject() const { return CountAttachedObjects() > 0; }
    std::size_t CountAttachedObjects() const;
    std::vector<HumanAI*> GetAttachedAgents() const;
    FireTeamAI* GetAttachedFireTeam() const;

    // Formation
    void UpdateFormation();
    void AssignFormationSlots(const BFVector3& from, const BFVector3& to);
    void SpreadToCover();
    void SpreadOnce(const HumanAI& leader); // mercenaries, as soon as they are wary
    void SpreadAroundLeader(float range);
    void FaceOutward();
    void LookAround();

    // Orders
    void SetPrimaryOrderMode(int mode, float delay, bool cancelsOrders);
    void SetSecondaryOrderMode(int mode, float delay);
    void ApplyPrimaryOrderMode(HumanAI* player);
    void ApplySecondaryOrderMode();
    int SetEngagementMode(int mode); // answers the one before
    void Sneak();
    void CancelOrders();
    void ChaseTarget(std::int32_t target);
    void EngageAll(std::int32_t target);
    void OrderMoveTo(const BFVector3& point);
    void OrderSuppressAt(const BFVector3& point);
    void OrderGrenadeAt(const SimHuman& player, const BFVector3& point, std::uint8_t kind);
    void OrderSquadMember(int order, std::uint32_t first, std::uint32_t second = 0);
    void PushTargetBehavior(std::int32_t object);
    void OrderHoldDirection(const BFVector3& direction, float halfAngle);
    // At which the player looks. By a method of OpenDoorBehavior, with a grenade of ClearRoomBehavior.
    void OrderDoor(const SimHuman& player, std::int32_t method, std::int32_t grenade);
    // Near the end at which they are. False where there are not enough places.
    bool OrderTakeCover(const BFSimLadder& ladder);

    // Threats and noises
    bool AddThreat(const Threat& threat);
    bool FindCoverFromThreats(BFCoverList& found, float radius, const HumanAI* agent = nullptr) const;
    void RequestInvestigation(const BFVector3& point, bool isUrgent);
    void SetInvestigationPoint(const Awareness& noise);
    std::optional<BFVector3> GetInvestigatePoint() const;
    bool HeardRecentNoise() const;
    void ClearPlatoonHoldFire();
    void RaiseAlert(int level = kAlert);                  // unless a script keeps the leader calm
    BFVector3 GetWatchPoint(const HumanAI& member) const; // from where he has most to fear

    // What members report
    void ReportContact(HumanAI& member, std::int32_t object, Awareness& record);
    void ReportNoise(HumanAI& member, Awareness& record);
    void ReportAttack(HumanAI& member, std::int32_t attacker, bool isAttacked);
    void ReportGrenade(HumanAI& member, std::int32_t grenade);
    void ReportSuspiciousPoint(HumanAI& member, const BFVector3& point);
    const Threat* NoteThreat(HumanAI& member, std::int32_t object, float time, bool isNew);
    void NoteGrenadeThrown();
    bool HasJustThrown() const;  // a grenade: it may not have gone off yet
    bool AwaitsOwnBlast() const; // of a grenade that the player has ordered: new orders wait, too
    void OnMemberShot(HumanAI& member, SimHuman& shooter);
    void OnMemberHit(HumanAI& member, bool isFriendly, bool isRepeat, bool isQuiet);
    void OnMemberUsedItem(HumanAI& member);
    void AddCorpseReport(const HumanAI& member, std::int32_t human);
    void ProcessCorpseReports();
    bool IsCorpseKnown(std::int32_t human) const;
    SimHuman* RaiseSuppressionAll(); // answers the local player's human

    // What it says
    // Speaker -1: the team chooses, and only now and then. False when nothing was said.
    bool PlayVoiceCue(std::int32_t cue, std::int32_t sound, std::int32_t speaker, float value);
    void PostTeamEvent(Event event) const;
    void Remark(const HumanAI& speaker, std::int32_t cue); // of enemies; at most every 5 s

    std::int32_t mIndex = -1, mPlatoonIndex = -1, mCompanyIndex = -1;
    bool mAILed = true;   // else a player is in it
    std::int32_t mSerial; // ranks the teams of a platoon where ways cross
    std::int32_t mUpdateCount = 0;
    std::size_t mAliveCount = 0, mWoundedCount = 0;

    int mEngagementMode = kFollow, mSecondaryMode = kAssault;
    int mPrimaryOrderMode = kFollow, mSecondaryOrderMode = kAssault;
    float mOrderDelay = 0;
    bool mAIDisabled = false; // reports are ignored
    bool mHoldFire = false;
    bool mProceedSignal = false; // the go code
    bool mSkipOpeningFire = false;
    bool mLadderInUse = false, mMemberOnLadder = false; // orders wait

    FireTeamFormation mFormation;
    bool mFormationSuspended = false; // ranks are left alone
    bool mSpreadDone = false;
    BFVector3 mLastLeaderPosition;
    std::vector<DangerArea> mPlayerPositions; // ways keep out of them

    ThreatList mThreats;
    int mAlertLevel = kCalm;
    bool mMayAlert = true;
    float mCalmTime = -1; // of the alert; below 0: not known yet
    bool mFollowThreats = true;
    int mThreatAckCount = 0;
    bool mAnnounceThreats = true;
    float mLastThreatSeen = -100;
    std::vector<CorpseReport> mCorpseReports;

    struct Investigation {
        BFVector3 mPoint;
        float mTime = 0;
        bool mIsUrgent = false; // whatever its age and distance
    };
    std::optional<Investigation> mInvestigation; // that is due
    bool mInvestigateEnabled = false;

    float mLastThrowTime = -30;
    float mCueTime = -5, mVoiceTime = 0;
    float mLastNoiseTime = 0, mLastIdleRemark = 0;

private:
    void Begin();
    BFVector3 DrawWatchDirection(const HumanAI& member) const;
    void ReplaceUnfitLeader();
    void RankMembers(const HumanAI* player) const;
    void DecideAsAI();
    void DecideAsSquad(HumanAI* player);
    void AnnounceThreats(const HumanAI* player);
    void CallToArms(); // who is still at ease
    bool ShouldInvestigate() const;
    bool HasWitness(const HumanAI& member) const;
    void ConsiderFlight(HumanAI& member, const SimHuman& enemy);
    void AvoidGrenade(const SimProjectile& grenade);
    void ReactToCorpse(const CorpseReport& corpse);
    void ExchangeMembers(BehaviorStream& stream);
    template <class Order, class... Arguments> void GiveOrder(const Arguments&... arguments);

    std::vector<BFRef<HumanAI>> mMembers; // the dead keep their places
    AgentLink mLeader;
    std::array<AgentLink, 2> mAttached;
};
