#pragma once

#include "code/data/MissionTypes.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/network/BFGameInfo.h"

#include <array>

// The rules, teams, scores and missions of a networked game. The host's copy is authoritative. A player slot
// is in one team at most.
class OzeGameInfo : public BFGameInfo {
public:
    using enum MultiPlayerMissionType; // the game types
    enum TeamId : std::uint32_t { kSpectators, kCorvale, kMercenaries, kFourthTeam, kTeams };
    struct Team {
        std::uint64_t slots = 0; // a mask
        std::int32_t score = 0;
        std::int32_t kills = 0;
        std::int32_t roundsWon = 0;
    };
    struct MapPreview {
        BFString name, picture;
    };
    enum Flag { kHasPassword, kTeamsLocked, kDataModified = 4, kFlags = 6 };
    static constexpr std::uint16_t kClassID = 164;
    static constexpr const char* kRandomMission = "<random>"; // any mission of the game type

    OzeGameInfo() { SetNumberOfRounds(5); }
    OzeGameInfo(const OzeGameInfo& other) : BFGameInfo() { OzeGameInfo::CopyFrom(other); }
    OzeGameInfo& operator=(const OzeGameInfo&) = default; // copies the scores too, unlike CopyFrom
    void Reset() override;
    BFRef<BFGameInfo> Clone() const override;
    void CopyFrom(const BFGameInfo& other) override;

    static bool IsOneTeamType(std::int32_t gameType) // all players against the computer
    {
        return gameType == kCoOpMission || gameType == kTerroristHunt;
    }
    bool HasOneTeam() const { return IsOneTeamType(mGameType); }
    int GetTeamOfSlot(std::uint8_t slot) const; // -1 for none
    void SetSlotTeam(std::uint32_t team, std::uint8_t slot);
    void RemoveSlotFromTeams(std::uint8_t slot);
    std::uint32_t CountTeamSlots(std::uint32_t team) const;
    std::uint32_t CountTeamedSlots() const;
    std::uint32_t ChooseTeamForNewcomer() const; // the smaller one
    void ClearTeams();
    void ClearTeamScores();

    std::uint8_t GetNumberOfRounds() const { return std::uint8_t(mMapList.GetSize()); }
    void SetNumberOfRounds(std::uint8_t rounds); // added rounds play any mission
    void SetCurrentRound(std::uint8_t round);    // the host also tells the other machines
    BFString GetRoundMission() const;            // the map list's entry, which may be kRandomMission
    MapPreview GetMapPreview() const;
    void NextRound();
    void NewMatch();

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::int32_t mGameType = kTeamAdversarial;
    std::array<Team, kTeams> mTeams;
    std::uint8_t mIsRanked = 0;
    std::uint8_t mAllowRespawns = 1;
    std::uint8_t mCurrentRound = 0;
    BFShortArray<BFString> mMapList; // a mission for each round
    BFString mCurrentMap;
    float mGameTime = 0;    // in seconds
    float mTimeLimit = 300; // in seconds; 0: none
    std::int32_t mScoreLimit = 0;
    std::uint8_t mAutoTeams = 1; // balanced by the host
    std::uint8_t mAutoAssist = 0;
    std::uint8_t mAllowClasses = 0;
    std::uint8_t mAllowReticule = 1;
    std::uint8_t mShowEnemyFlagMarker = 1;
    std::uint8_t mAreSidesSwapped = 0;
    std::int32_t mNumberOfActiveObjectives = 2;
    std::int32_t mCampaignMission = 1; // its number, 1 to 16
    std::int32_t mMissionCounter = 0;
    std::int32_t mCoOpSetting = 1;                // difficulty, 1 or 2, as chosen by the host
    std::array<std::uint8_t, kFlags> mFlags = {}; // indexed by Flag; the other entries are unused

private:
    BFString PickRandomMission() const; // empty if the game type has none
};
