#pragma once

#include "code/main/SinglePlayerChoice.h"
#include "code/simulation/ObjectiveZone.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFSingleton.h"

#include <memory>
#include <optional>
#include <vector>

class BFBinaryExchange;
class Company;
class FireTeam;
class FireTeamAI;
class FireTeamPosition;
class OzeSimController;
class Platoon;
class RivalryObjective;
class SimHuman;
struct FireTeamMember;
struct ObjectiveMarker;

// The indices of a fire team in the tree of units. The AI's fire teams have the same indices.
struct UnitPlace {
    static constexpr std::uint32_t kNone = 0xFFFFFFFF;
    std::uint32_t mCompany = kNone, mPlatoon = kNone, mFireTeam = kNone;
};

// The game's part of the rules manager: units, objectives, the end of a round, and who receives a player's
// chat. Units are identified by their indices; for one that doesn't exist, functions return null, 0 or -1.
class OzeRulesMgr : public BFGameRulesMgr, public BFSingleton<OzeRulesMgr> {
public:
    using BFSingleton<OzeRulesMgr>::Get;
    enum Side : std::uint8_t { kPlayersSide = 1, kHostagesSide = 3, kSideCount };
    enum Switch : std::uint8_t { // all but the first only work offline
        kNobodyIsHurt,
        kEndlessItems,
        kInvincibleAI,
        kInvinciblePlayers,
        kUnnoticedPlayers,
        kBlindAI,
        kRestrictedPlayer,
        kSwitchCount
    };

    using BFGameRulesMgr::Initialize;
    int Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                   std::uint32_t oldestVersion);

    // Lets waiting machines into the running game.
    bool PromoteMachine(std::uint8_t machine); // false if it was not waiting
    bool PromoteWaitingMachines();             // returns the result for the last machine only

    std::uint64_t GetTeamMask(std::uint8_t slot, std::uint8_t kind, std::uint8_t team) const override;
    std::uint64_t GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const override;

    // Units, in OzeRulesMgrForces.cpp. Pointers are valid until a unit is added.
    std::uint32_t GetCompanyCount() const;
    std::uint32_t GetPlatoonCount(std::uint32_t company) const;
    std::uint32_t GetFireTeamCount(std::uint32_t company, std::uint32_t platoon) const;
    const Company* GetCompany(std::uint32_t company) const;
    const Platoon* GetPlatoon(std::uint32_t company, std::uint32_t platoon) const;
    FireTeam* GetFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team);
    FireTeam* GetFireTeam(const UnitPlace& place)
    {
        return GetFireTeam(place.mCompany, place.mPlatoon, place.mFireTeam);
    }
    const UnitPlace& GetTeamPlace(std::uint8_t side) const { return mTeamPlaces.at(side); }
    FireTeam* GetSideFireTeam(std::uint8_t side) { return GetFireTeam(GetTeamPlace(side)); }
    FireTeamAI* GetTeamFireTeamAI(std::uint8_t side) const;
    std::int32_t GetTeamMember(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                               std::uint32_t member) const; // an object id
    int FindFlaggedCompany() const;                         // the first allied one
    int FindUnflaggedCompany() const;                       // the first one not allied
    std::uint64_t GetCompanyColumnMask(std::uint32_t company, std::uint8_t column) const;
    int GetPlayerCompanyIndex(std::uint8_t slot, std::uint8_t column) const;
    int GetPlayerPlatoonIndex(std::uint8_t slot, std::uint32_t company, std::uint8_t column) const;

    // Marked members are in action. Members of a fire team that doesn't exist count as marked.
    bool IsMemberMarked(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                        std::uint32_t member) const;
    int CountCompanyMembers(std::uint32_t company) const; // only marked ones
    int CountMarkedMembers() const;
    int CountCompaniesWithMarked() const;
    int CountActiveMembers(std::uint32_t company) const; // still in action; only correct on the host
    std::int32_t DetermineInitialObservee() const;

    // Round and time, in OzeRulesMgrRound.cpp. Only the host ends rounds.
    enum StartCondition { kMayStart, kNobodyPlays, kNoPlayers, kTooFewPlayers, kUnevenTeams, kEmptyTeam };
    void EndRound(bool submitsResult, bool showsScores = true);
    int GetWinner() const { return mWinner; } // side that has won the round, or -1
    int DecideWinner() const;                 // a side
    StartCondition GetStartCondition() const;
    bool IsRoundOver() const { return mIsRoundOver; }
    bool IsTeamEliminated() const;
    void StartGameTimer();          // when play begins, or resumes after loading
    void StopGameTimer();           // when play ends, or before the next map
    void SetGameTimer(int seconds); // notifies the script when it expires; 0: no timer
    void ShowGameTimer() const;     // restores the HUD's timer after loading
    void SetMissionOutcome(int side);
    float GetMissionTime() const; // in seconds, without pauses
    void TellClock(std::uint8_t machine) const;

    // Objectives, in OzeRulesMgrObjectives.cpp.
    enum ObjectiveState { kOpen, kCompleted, kFailed };
    int GetObjectiveState(std::int32_t key) const; // -1 if it isn't listed
    int GetObjectiveCount() const { return int(mObjectives.size()); }
    std::int32_t GetObjectiveKey(int index) const { return mObjectives.at(std::size_t(index)).key; }
    BFString GetObjectiveText(int index) const;
    void TellObjectives(std::uint8_t machine) const; // for a machine that joins during a round
    bool CheckObjectivesForActor(std::uint8_t slot, const OzeSimController& object,
                                 bool respectsSquad) const; // whether the player may use the object
    std::uint16_t GetTeamColour(std::uint8_t slot) const;   // an entry of BFColorTable

    // Objectives of matches, in OzeRulesMgrRivalry.cpp and OzeRulesMgrCapture.cpp.
    void SetObjectiveInterval(float least, float most); // seconds from one objective to the next
    void CreateGoalMarkers();
    const ObjectiveZone& GetGoalZone(std::uint8_t side) const { return mGoalZones.at(side); }
    std::vector<ObjectiveMarker> GetObjectiveMarkers() const;

    void RunRemoteCommand(const std::vector<BFString>& words); // "rcon", in OzeRulesMgrRemote.cpp

    bool TestSwitch(Switch which) const;
    bool IsUnlimitedUseOffline() const { return TestSwitch(kEndlessItems); }

    void Update() override;
    void ReadBin(std::istream& in) override; // in OzeRulesMgrSave.cpp
    void WriteBin(std::ostream& out) const override;

    SinglePlayerChoice mChoice;
    std::uint8_t mDifficultyLevel = 1; // also the bit that selects a mission's people
    bool mPlaysNormalHunts = true;     // terrorist hunts: normal, not reversed

protected:
    int InitFinish() override;
    void ResetTables() override;
    void HandleLeave(const BFGameMessage& message) override;

private:
    friend class BFSingleton<OzeRulesMgr>;
    struct Objective {
        std::int32_t key;
        ObjectiveState state;
    };

    struct Rivalry {
        std::vector<std::unique_ptr<RivalryObjective>> objectives;
        std::vector<RivalryObjective*> active;
        RivalryObjective* last = nullptr; // activated most recently
        float least = 0, most = 60;       // seconds until the next one
        float next = -1;                  // round time at which it is due; below 0: none is due
    };
    struct Capture { // flags, as object ids
        std::vector<std::int32_t> flags;
        std::int32_t active = -1;
    };

    OzeRulesMgr();
    ~OzeRulesMgr() override;
    void Exchange(BFBinaryExchange& stream);
    void HandleRestoreState(const BFGameMessage& message);
    void ResetRound();
    void HandleResetMission(const BFGameMessage& message);
    void HandlePlayerHumanLost(const BFGameMessage& message);
    void HandleManipulation(const BFGameMessage& message);

    void RegisterForces();
    FireTeam* FindFireTeam(const FireTeamPosition& place);
    const FireTeam* FindFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team) const;
    void HandleAddCompany(const BFGameMessage& message);
    void HandleAddPlatoon(const BFGameMessage& message);
    void HandleAddFireTeam(const BFGameMessage& message);
    void HandleSetMember(const BFGameMessage& message);
    void HandleRemoveMember(const BFGameMessage& message);
    void HandleFireTeamSize(const BFGameMessage& message);
    void HandleClearMarks(const BFGameMessage& message);
    FireTeamMember* FindMember(const SimHuman& human);
    void HandleDamage(const BFGameMessage& message);
    void HandleOutOfAction(const BFGameMessage& message);
    void HandleTeamPosition(const BFGameMessage& message);
    void HandleReplay(const BFGameMessage& message);

    void RegisterRound();
    void CheckRound();
    static void EndMission();
    void TellTime(float now);
    void CountTeamPlayers(); // sets the scores
    bool IsWonByType();      // applies the rules of the game type
    bool IsScoreReached() const;
    void HandleRoundWon(const BFGameMessage& message);
    void HandleTimerSync(const BFGameMessage& message);
    void HandleStateChanged(const BFGameMessage& message);
    void HandleToggle(const BFGameMessage& message);
    void HandleSwitch(const BFGameMessage& message);
    void HandleSkillLevel(const BFGameMessage& message);

    void RegisterObjectives();
    void HandleMissionReady(const BFGameMessage& message);
    void HandleObjective(const BFGameMessage& message);
    void HandleSetActiveInsertionZone(const BFGameMessage& message);

    void RegisterRivalry();
    void UpdateRivalry();
    void ActivateNextObjective();
    void ClearRivalry();
    void TakeFromPlayer(std::uint8_t slot);
    RivalryObjective* FindRivalryObjective(std::uint32_t index) const; // null when there is none
    RivalryObjective* FindActiveObjective(std::int32_t object) const;  // the one that owns the object
    void ManipulateRivalryObject(std::int32_t object, std::int32_t user, std::uint8_t phase);
    void AnnounceCapture(std::uint8_t slot) const;
    void HandleAddRivalryObjective(const BFGameMessage& message);
    void HandleActivateObjective(const BFGameMessage& message);
    void HandleObjectiveDone(const BFGameMessage& message);
    void HandleObjectiveCaptured(const BFGameMessage& message);
    void HandleUplinkState(const BFGameMessage& message);
    void HandleBindHostage(const BFGameMessage& message);
    void HandleHumanKilled(const BFGameMessage& message);

    void RegisterCapture();
    void UpdateCapture();
    void HandleSetGoalZone(const BFGameMessage& message);
    void HandleAddCTFObject(const BFGameMessage& message);
    void HandleActivateCTFObject(const BFGameMessage& message);
    void HandleFlagCaptured(const BFGameMessage& message);
    void CreateGoalMarker(std::uint8_t side) const;

    void RegisterRemote();
    void HandleRemoteCommand(const BFGameMessage& message);
    void HandleRemoteReply(const BFGameMessage& message);

    std::uint64_t mLostHumans = 0; // the player slots whose human died in this round
    std::vector<Company> mCompanies;
    std::array<UnitPlace, kSideCount> mTeamPlaces;
    std::vector<Objective> mObjectives;
    std::array<std::uint8_t, kSwitchCount> mSwitches = {};

    Rivalry mRivalry;
    Capture mCapture;
    std::array<ObjectiveZone, kSideCount> mGoalZones;

    std::optional<std::uint32_t> mRemotePassword;                            // hash of the password
    std::array<std::optional<std::uint32_t>, kMachineCount> mRemoteRefusals; // when last refused, in ms

    bool mIsRoundOver = false;
    bool mIsRoundClosed = false; // its result has been announced
    float mEndDetected = 0;      // round time; 0: not yet
    bool mHasWarned = false;     // the time warning has been sent
    float mLastTimeSync = 0;     // round time
    bool mIsMissionOver = false; // the script has ended a mission for several players
    int mWinner = -1;            // side that has won the round, or -1
    float mMissionStart = 0;     // clock time, adjusted for interruptions
    float mMissionTime = 0;      // valid while the mission isn't running
    float mTimerStart = 0;       // clock time, adjusted for interruptions
    int mTimerSeconds = 0;       // 0: none
};
