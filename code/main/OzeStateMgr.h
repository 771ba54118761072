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

// The game's part of the state manager: the player slots, the game info and the command line's options. The
// host decides most of it and tells the other machines.
class OzeStateMgr : public BFGameStateMgr, public BFSingleton<OzeStateMgr> {
public:
    using BFSingleton<OzeStateMgr>::Get;

    // Player slots; kNoPlayerSlot means none.
    OzePlayerInfo& GetPlayer(std::size_t slot) { return mPlayers.at(slot); }
    const OzePlayerInfo& GetPlayer(std::size_t slot) const { return mPlayers.at(slot); }
    bool IsValidPlayerSlot(std::uint8_t slot) const; // has a player
    std::uint8_t GetNextValidPlayerSlot(std::uint8_t start, bool forward, std::uint8_t skipped) const;
    std::int32_t GetSlotObjectId(std::uint8_t slot) const; // -1 for none
    std::int32_t GetLocalPlayerObjectID(std::uint8_t player = 0) const override;
    std::uint8_t FindPlayerSlot(std::int32_t objectID) const;
    std::size_t CountPlayers() const;
    void ClearPlayerTable();
    void SendPlayerDetails(std::uint8_t slot); // sends them from the host to all machines
    void SetReadyFlag(std::uint8_t slot, bool ready);
    // Adds to one of the counters of PlayerStatistics. The team's score follows.
    void AddStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value);
    void SubtractStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value)
    {
        AddStatistic(slot, counter, -value);
    }
    void SetStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value);
    // Whether this game allows the item: for a player in a match, or for a member of the squad in single
    // player. place is one of the loadout's four.
    bool MayCarry(const Loadout::Slot& item, std::size_t place, std::uint8_t player, int member = -1) const;
    void CheckLoadout(std::uint8_t slot, Loadout& loadout) const; // replaces items that this game forbids

    // Teams and matches, in OzeStateMgrTeams.cpp.
    OzeGameInfo& GetGameInfo() { return mGameInfo; }
    const OzeGameInfo& GetGameInfo() const { return mGameInfo; }
    void BroadcastPlayerTable(); // sends the game info from the host to all machines
    void AssignTeam(std::uint32_t team, std::uint8_t slot);
    void AssignJoiningSlot(std::uint8_t slot);
    void AutoBalanceTeams();
    void NumberTeamPlayers();
    void AdvanceMatch();
    void ChooseNextMission(); // follows the campaign's order after a completed mission
    bool ServerFilterMatches(const OzeGameInfo& info) const { return mServerFilter.Matches(info); }

    void SetActiveMission(const BFString& name); // host only
    void StartRound();                           // host only, between missions

    // Matches, in OzeStateMgrMatch.cpp.
    void HostGame();                              // the network must be running
    void JoinListedHost(const BFAddress& host);   // must be known to BFGameInfoMgr
    void JoinHostByAddress(const BFString& text); // "192.168.0.1", with an optional ":port"
    bool IsEverybodyReady() const;
    void LaunchMatch(); // host only

    // Saved games, in OzeStateMgrSaves.cpp. They are all in one folder, so folders in file names are ignored.
    bool SaveGame(const BFString& title, const BFString& fileName);
    bool LoadGame(const BFString& fileName); // up to its mission; nothing changes on failure
    void EnterLoadedGame();                  // from any screen or mission; does nothing if none was loaded
    BFString GetSavePath(const BFString& fileName) const;
    static BFString GetNewSaveTitle();
    float GetLoadedVersion() const { return mLoadedVersion; } // file version of the game being read
    BFString TakeLoadFailure(); // a text for the player, which names missing mods

    // Statistics and awards, counted by the host of a match, in OzeStateMgrAwards.cpp.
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
    BFString mServerAddress; // the server to join

    OzeServerFilter mServerFilter;
    bool mIsDemo = false;           // set before Initialize
    bool mWereOptionsReset = false; // the options must be fitted to the hardware
    bool mKeep = false;             // the next reset keeps mMissionKind and mIsRunToggled
    std::uint32_t mMissionKind = 0;
    bool mIsRunToggled = false;              // toggled by kMsgAlwaysRun
    std::uint8_t mLocalSlot = kNoPlayerSlot; // the player whose view is being drawn
    bool mIsRoundStarting = false;
    BFString mChosenMission;    // the host's choice for the next mission of a one-team game
    bool mIsTransition = false; // the mission continues on its next map
    BFVector3 mStateVector;     // value of the last kMsgSetStateVector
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
        std::int32_t value = 0; // the next holder must exceed it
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
    std::int32_t GetLeastWounds() const; // number to beat for kMostShotAt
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
    float mSinceGameTime = 0;       // seconds since the last update of the game info's time
    std::int32_t mReserved = 0;     // only kept for the saved game format
    std::istringstream mLoadedGame; // the data after its header
    float mLoadedVersion = kSaveVersion;
    BFString mMissingMods; // mods that the loaded game needs, until the player has been told
};
