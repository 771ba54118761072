#pragma once

#include "code/main/OzeGameInfo.h"
#include "code/main/OzePlayerInfo.h"
#include "code/main/OzeServerFilter.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFSingleton.h"

#include <array>
#include <sstream>

// The game's half of the state manager: who plays (a table of the player slots), what is played (the game
// info) and what the command line asked for. The host decides most of it and tells the others.
class OzeStateMgr : public BFGameStateMgr, public BFSingleton<OzeStateMgr> {
public:
    using BFSingleton<OzeStateMgr>::Get;

    // Player slots; kNoPlayerSlot is none.
    OzePlayerInfo& GetPlayer(std::size_t slot) { return mPlayers.at(slot); }
    const OzePlayerInfo& GetPlayer(std::size_t slot) const { return mPlayers.at(slot); }
    bool IsValidPlayerSlot(std::uint8_t slot) const; // somebody plays there
    std::uint8_t GetNextValidPlayerSlot(std::uint8_t start, bool forward, std::uint8_t skipped) const;
    std::int32_t GetSlotObjectId(std::uint8_t slot) const; // -1 for none
    std::int32_t GetLocalPlayerObjectID(std::uint8_t player = 0) const override;
    std::uint8_t FindPlayerSlot(std::int32_t objectID) const;
    std::size_t CountPlayers() const;
    void ClearPlayerTable();
    void SendPlayerDetails(std::uint8_t slot); // from the host to everybody
    void SetReadyFlag(std::uint8_t slot, bool ready);
    // Counts what a player has done, by a counter of PlayerStatistics. His team's score follows.
    void AddStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value);
    void SubtractStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value)
    {
        AddStatistic(slot, counter, -value);
    }
    void SetStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value);
    // What this game allows: a player of a match, or alone a member of the squad. The place is one of the
    // four.
    bool MayCarry(const Loadout::Slot& item, std::size_t place, std::uint8_t player, int member = -1) const;
    void CheckLoadout(std::uint8_t slot, Loadout& loadout) const; // takes away what this game forbids

    // Teams and matches, in OzeStateMgrTeams.cpp.
    OzeGameInfo& GetGameInfo() { return mGameInfo; }
    const OzeGameInfo& GetGameInfo() const { return mGameInfo; }
    void BroadcastPlayerTable(); // the game info, from the host to everybody
    void AssignTeam(std::uint32_t team, std::uint8_t slot);
    void AssignJoiningSlot(std::uint8_t slot);
    void AutoBalanceTeams();
    void NumberTeamPlayers();
    void AdvanceMatch();
    void ChooseNextMission(); // after one that was completed, where missions have an order
    bool ServerFilterMatches(const OzeGameInfo& info) const { return mServerFilter.Matches(info); }

    void SetActiveMission(const BFString& name); // on the host
    void StartRound();                           // on the host, between missions

    // Matches, in OzeStateMgrMatch.cpp.
    void HostGame();                              // in the network that runs
    void JoinListedHost(const BFAddress& host);   // one that BFGameInfoMgr knows
    void JoinHostByAddress(const BFString& text); // "192.168.0.1", and the port if it is another one
    bool IsEverybodyReady() const;
    void LaunchMatch(); // on the host

    // Saved games, in OzeStateMgrSaves.cpp. They lie in one folder: only the last part of a name counts.
    bool SaveGame(const BFString& title, const BFString& fileName);
    bool LoadGame(const BFString& fileName); // up to its mission; false changes nothing
    void EnterLoadedGame();                  // from wherever the player is, if one was loaded
    BFString GetSavePath(const BFString& fileName) const;
    static BFString GetNewSaveTitle();
    float GetLoadedVersion() const { return mLoadedVersion; } // of the game that is being read
    BFString TakeLoadFailure(); // for the player: that it could not be loaded, and what it lacked

    // What the host counts in a match, in OzeStateMgrAwards.cpp.
    enum AwardKind : std::uint8_t { kLongestLife, kSteadyHand, kMostShotAt, kAwardCount };
    static constexpr int kAllTeams = -1;
    std::uint8_t GetAwardHolder(AwardKind kind) const { return mAwards[kind].holder; } // a slot or none
    std::int32_t GetAwardValue(AwardKind kind) const { return mAwards[kind].value; }
    void BroadcastStatistics(int team);
    void SendAwardState();

    void PauseGame() override;
    void ResumeGame() override;
    void Update() override;
    void SetState(std::uint32_t state) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    // From the command line.
    BFString mMissionName;
    std::uint8_t mSquadSize = 4;
    BFString mServerAddress; // to join

    OzeServerFilter mServerFilter;
    bool mIsDemo = false;           // set before Initialize
    bool mWereOptionsReset = false; // they have to be fitted to the hardware
    bool mKeep = false;             // the next reset keeps the mission kind and the pace
    std::uint32_t mMissionKind = 0;
    bool mIsRunToggled = false;              // by message 27
    std::uint8_t mLocalSlot = kNoPlayerSlot; // whose view the simulation is working on
    bool mIsRoundStarting = false;
    BFString mChosenMission;    // the next one for a game of one team, if the host has named it
    bool mIsTransition = false; // from one mission to the next
    BFVector3 mStateVector;     // of message 3150
    bool mHasStateVector = false;

protected:
    int InitClasses() override;
    int InitFinish() override;
    void ProcessCmdLine() override;
    int InitPaths() override;
    int InitOptions() override;
    int InitPlayers() override;

private:
    friend class BFSingleton<OzeStateMgr>;
    OzeStateMgr() = default;
    void UpdateGameTime();
    void MakeNameUnique(std::uint8_t slot);

    void RegisterSaves();
    void HandleSaveGame(const BFGameMessage& message);
    void HandleLoadGame(const BFGameMessage& message);
    void HandleQuickSave(const BFGameMessage& message);
    void HandleQuickLoad(const BFGameMessage& message);
    void HandleLoadFromBuffer(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    BFString TakeMissingModsText();

    struct Award {
        std::uint8_t holder = kNoPlayerSlot;
        std::int32_t value = 0; // that one has to exceed
    };
    struct HostTimers {
        bool isOn = false;
        std::uint32_t nextTeam = 0;
        float lastStatistics = 0, lastAwards = 0;
    };
    void RegisterAwards();
    void UpdateHostTimers();
    void UpdateAwards();
    void ResetAwards();
    void ResetAward(AwardKind kind);
    std::int32_t GetLeastWounds() const; // for kMostShotAt
    void CompeteForAwards(std::uint8_t slot, bool hasLongestLife);
    void TellNewHolders(const std::array<Award, kAwardCount>& before);
    void HandleRoundEvent(const BFGameMessage& message);
    void HandleStatistics(const BFGameMessage& message);
    void HandleAwardHolder(const BFGameMessage& message);
    void HandleAwardState(const BFGameMessage& message);

    void HandleTakeObject(const BFGameMessage& message);
    void HandleSlotValue(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage& message);
    void HandleRoundStarted(const BFGameMessage& message);
    void HandleAlwaysRun(const BFGameMessage& message);
    void HandleStateVector(const BFGameMessage& message);
    void HandleStateChange(const BFGameMessage& message);
    void HandlePlayerStatistic(const BFGameMessage& message);
    void HandlePlayerNameUpdate(const BFGameMessage& message);
    void HandlePlayerDetails(const BFGameMessage& message);
    void HandleSubmitDetails(const BFGameMessage& message);
    void HandlePlayerLook(const BFGameMessage& message);
    void HandleSubmitLook(const BFGameMessage& message);
    void HandlePlayerLoadout(const BFGameMessage& message);
    void HandleSubmitLoadout(const BFGameMessage& message);
    void HandlePlayerReady(const BFGameMessage& message);
    void HandlePlayerOut(const BFGameMessage& message);
    void HandleGameInfo(const BFGameMessage& message);
    void HandleSetRound(const BFGameMessage& message);
    void HandleLockTeams(const BFGameMessage& message);
    void HandleAssignTeam(const BFGameMessage& message);
    void HandleRequestTeam(const BFGameMessage& message);

    std::array<OzePlayerInfo, kPlayerSlotCount> mPlayers;
    OzeGameInfo mGameInfo;
    std::array<Award, kAwardCount> mAwards;
    HostTimers mHostTimers;
    float mSinceGameTime = 0;       // in seconds, since the game info got it
    std::int32_t mReserved = 0;     // has a place in saved games
    std::istringstream mLoadedGame; // what follows its header
    float mLoadedVersion = kSaveVersion;
    BFString mMissingMods; // of the loaded game, until the player has been told
};
