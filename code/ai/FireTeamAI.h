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

// A team that moves and fights together. Each group of functions below has a source file of its own,
// FireTeamAI...cpp. Searches return the first match, or null.
class FireTeamAI : public AIUnit {
public:
    enum EngagementMode { kHold, kFollow, kCarryOn }; // used for both the ordered and the current mode
    enum SecondaryMode { kHoldFire, kAssault, kSuppress };
    enum AlertLevel { kCalm = 0, kWary = 1, kAlert = 3 };
    enum Event : std::uint32_t { // sent to all machines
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
    static constexpr int kFirstUpdates = 20;           // the team doesn't react during these
    static constexpr int kLookPeriod = 12;             // in updates; teams take turns with costly checks
    static constexpr BFVector3 kAimHeight{0, 0, 1.2f}; // aim point above a threat's position
    static constexpr std::uint32_t kMostMembers = 256; // messages number them in one byte

    explicit FireTeamAI(const BFString& name = {});
    ~FireTeamAI() override;

    void Exchange(BehaviorStream& stream) override;

    // Update
    void Update() override;
    void RebuildPlayerPositions();
    void UpdateLadderFlags();
    void CountMembers();
    void UpdateThreats();
    void ClearBehaviors();

    // Members
    // Returns null if the team has this member already or is full. Earlier places may stay empty.
    HumanAI* AddMember(std::uint32_t member, const BFString& name, std::int32_t human);
    void SetMember(std::uint32_t member, HumanAI& agent);
    void RemoveMember(std::uint32_t member);
    HumanAI* GetMember(std::size_t member) const;
    const std::vector<BFRef<HumanAI>>& GetMembers() const { return mMembers; }
    std::vector<BFRef<HumanAI>> ActingMembers(const HumanAI* skipped = nullptr) const;
    HumanAI* GetLeader() const { return mLeader.Get(); }
    void SetLeader(HumanAI& agent);
    std::size_t CountActiveMembers() const;
    HumanAI* GetFirstPlayerMember() const;
    HumanAI* FindMemberByHumanId(std::int32_t human) const;
    HumanAI* NearestMember(const BFVector3& point) const; // AI-led and able to act
    HumanAI* NearestMemberWithGrenade(const BFVector3& point, int kind,
                                      std::span<const AgentLink> skipped = {}) const;
    HumanAI* FindIdleFullAutoMember() const;
    bool IsAnyMemberNear(std::int32_t skippedHuman, const BFVector3& point) const;
    bool IsTargetedByMember(std::int32_t human) const;
    bool IsInPlayerLineOfFire(const BFVector3& point) const;
    const DangerArea* FindSpotlightCircle(const BFVector3& point) const; // null outside all circles
    bool AreMembersInPlace() const;
    bool AreMembersIdle() const;
    // Whether a grenade may be thrown into the room now. It must not endanger teammates or captives.
    bool IsRoomUnoccupied(const BFVector3& point, const BFSimRoom* room, const HumanAI& thrower) const;

    // Freed hostages that this team leads. They belong to a team of their own.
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
    void SpreadOnce(const HumanAI& leader); // sends mercenaries to cover when they first become wary
    void SpreadAroundLeader(float range);
    void FaceOutward();
    void LookAround();

    // Orders
    void SetPrimaryOrderMode(int mode, float delay, bool cancelsOrders);
    void SetSecondaryOrderMode(int mode, float delay);
    void ApplyPrimaryOrderMode(HumanAI* player);
    void ApplySecondaryOrderMode();
    int SetEngagementMode(int mode); // returns the previous one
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
    // Clears the room behind the door in view. See OpenDoorBehavior::Method, ClearRoomBehavior::Grenade.
    void OrderDoor(const SimHuman& player, std::int32_t method, std::int32_t grenade);
    // Covers the far end of the ladder, or the near one if the far one has too few cover points.
    // Returns false if both have too few.
    bool OrderTakeCover(const BFSimLadder& ladder);

    // Threats and noises
    bool AddThreat(const Threat& threat);
    bool FindCoverFromThreats(BFCoverList& found, float radius, const HumanAI* agent = nullptr) const;
    void RequestInvestigation(const BFVector3& point, bool isUrgent);
    void SetInvestigationPoint(const Awareness& noise);
    std::optional<BFVector3> GetInvestigatePoint() const;
    bool HeardRecentNoise() const;
    void ClearPlatoonHoldFire();
    void RaiseAlert(int level = kAlert);                  // ignored while a script keeps the leader calm
    BFVector3 GetWatchPoint(const HumanAI& member) const; // where danger is most likely to come from

    // What members report
    void ReportContact(HumanAI& member, std::int32_t object, Awareness& record);
    void ReportNoise(HumanAI& member, Awareness& record);
    void ReportAttack(HumanAI& member, std::int32_t attacker, bool isAttacked);
    void ReportGrenade(HumanAI& member, std::int32_t grenade);
    void ReportSuspiciousPoint(HumanAI& member, const BFVector3& point);
    const Threat* NoteThreat(HumanAI& member, std::int32_t object, float time, bool isNew);
    void NoteGrenadeThrown();
    bool HasJustThrown() const; // a grenade that may not have gone off yet
    void OnMemberShot(HumanAI& member, SimHuman& shooter);
    void OnMemberHit(HumanAI& member, bool isFriendly, bool isRepeat, bool isQuiet);
    void OnMemberUsedItem(HumanAI& member);
    void AddCorpseReport(const HumanAI& member, std::int32_t human);
    void ProcessCorpseReports();
    bool IsCorpseKnown(std::int32_t human) const;
    // After the loss of a member, which may make another one shout. Returns the local player's human.
    SimHuman* RaiseSuppressionAll();

    // Speech
    // With speaker -1, the team chooses who speaks, at most every 2 s. Returns false if nothing was said.
    bool PlayVoiceCue(std::int32_t cue, std::int32_t sound, std::int32_t speaker, float value);
    void PostTeamEvent(Event event) const;
    void Remark(const HumanAI& speaker, std::int32_t cue); // the player's enemies call out, at most every 5 s

    std::int32_t mIndex = -1, mPlatoonIndex = -1, mCompanyIndex = -1;
    bool mAILed = true;   // false if a player belongs to the team
    std::int32_t mSerial; // right of way in the platoon: the lowest goes first
    std::int32_t mUpdateCount = 0;
    std::size_t mAliveCount = 0, mWoundedCount = 0;

    int mEngagementMode = kFollow, mSecondaryMode = kAssault;
    int mPrimaryOrderMode = kFollow, mSecondaryOrderMode = kAssault;
    float mOrderDelay = 0;
    bool mAIDisabled = false; // reports are ignored
    bool mHoldFire = false;
    bool mProceedSignal = false; // the go code was given
    bool mSkipOpeningFire = false;
    bool mLadderInUse = false, mMemberOnLadder = false; // orders wait while either is set

    FireTeamFormation mFormation;
    bool mFormationSuspended = false; // ranks for the right of way aren't updated
    bool mSpreadDone = false;
    BFVector3 mLastLeaderPosition;
    std::vector<DangerArea> mPlayerPositions; // paths avoid them

    ThreatList mThreats;
    int mAlertLevel = kCalm;
    bool mMayAlert = true;
    float mCalmTime = -1; // when the alert ends; below 0: not set yet
    bool mFollowThreats = true;
    int mThreatAckCount = 0;
    bool mAnnounceThreats = true;
    float mLastThreatSeen = -100;
    std::vector<CorpseReport> mCorpseReports;

    struct Investigation {
        BFVector3 mPoint;
        float mTime = 0;
        bool mIsUrgent = false; // investigated regardless of age and distance
    };
    std::optional<Investigation> mInvestigation;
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
    void CallToArms(); // alerts members who are still at ease
    bool ShouldInvestigate() const;
    bool HasWitness(const HumanAI& member) const;
    void ConsiderFlight(HumanAI& member, const SimHuman& enemy);
    void AvoidGrenade(const SimProjectile& grenade);
    void ReactToCorpse(const CorpseReport& corpse);
    void ExchangeMembers(BehaviorStream& stream);
    // True while the player's squad gets away from a live grenade; new orders wait for that. With a goal,
    // false if everybody can already go there safely.
    bool AwaitsBlast(const std::optional<BFVector3>& goal = std::nullopt) const;
    template <class Order, class... Arguments>
    void GiveOrder(const std::optional<BFVector3>& goal, const Arguments&... arguments);
    void PushAfterBlast(BFRef<Behavior> order, const std::optional<BFVector3>& goal = std::nullopt);
    bool TakeCoverNear(const BFVector3& ladderEnd);

    std::vector<BFRef<HumanAI>> mMembers; // dead members keep their index
    AgentLink mLeader;
    std::array<AgentLink, 2> mAttached;
    float mLastOrderTime = 0; // of orders given while avoiding a grenade
};
