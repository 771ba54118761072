#pragma once

#include "common/code/framework/BFRunnable.h"

#include <array>
#include <string>
#include <string_view>

class BFGameMessage;

// Machine m of a game has the player slots 2m and, for a second player at its screen, 2m + 1.
constexpr std::uint8_t kHostMachine = 0;
constexpr std::uint8_t kMachineCount = 18;
constexpr std::uint8_t kPlayerSlotCount = 2 * kMachineCount;
constexpr std::uint8_t kNoPlayerSlot = 255;

constexpr std::uint8_t GetSlotOfMachine(std::uint8_t machine, std::uint8_t player = 0)
{
    return std::uint8_t(2 * machine + player);
}
constexpr std::uint8_t GetMachineOfSlot(std::uint8_t slot)
{
    return slot / 2;
}
constexpr std::uint8_t GetPlayerOfSlot(std::uint8_t slot) // 0 or 1, at the machine's screen
{
    return slot % 2;
}
constexpr std::uint8_t GetPartnerSlot(std::uint8_t slot) // the other one of the machine
{
    return slot ^ 1;
}

// Who hears what, and whose authority decides it.
enum BFRulesTeam : std::uint8_t {
    kWholeGameTeam,
    kPlayersTeam,     // those in the running game
    kPlayerTableTeam, // those who know the table of players
    kTalkTeam,        // chat and voice
    kWaitingTeam = 5, // for the running game to let them in
    kRulesTeamCount
};

// Who is where. Machines and their player slots belong to rules teams; every message takes its source and its
// destinations from here.
class BFGameRulesMgr : public BFRunnable {
public:
    // What of a team a mask holds, and as what a slot joins or leaves it: kMembers leaves it altogether.
    enum Group : std::uint8_t { kLocal, kMembers, kAuthority, kOthers };
    using Masks = std::array<std::array<std::uint64_t, 4>, kRulesTeamCount>; // by team and group

    static BFGameRulesMgr* Get();

    using BFRunnable::Initialize;
    int Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                   std::uint32_t oldestVersion);

    std::uint32_t GetGameID() const { return mGameID; }
    std::uint32_t GetVersion() const { return mVersion; } // major, minor and letter from the top byte
    std::uint32_t GetOldestVersion() const { return mOldestVersion; } // that others may have

    std::uint8_t GetLocalMachine() const { return mLocalMachine; }
    void SetLocalMachine(std::uint8_t machine, bool splitScreen);
    std::uint8_t GetAuthority(std::uint8_t team) const; // a machine
    std::uint64_t GetMachineMask(std::uint8_t team, Group group) const;
    std::uint64_t GetSlotMask(std::uint8_t team, Group group) const;
    virtual std::uint64_t GetTeamMask(std::uint8_t slot, std::uint8_t kind, std::uint8_t team) const;
    // The player slots that hear what somebody says. Not from a player: the host's own words.
    virtual std::uint64_t GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const;
    void SetTeamAuthority(std::uint8_t machine, std::uint8_t team);
    void SetSlotAuthority(std::uint8_t slot, std::uint8_t team);

    std::int8_t SetTeamPassword(std::size_t entry, std::string_view text);  // negative when refused
    bool CheckTeamPassword(std::size_t entry, std::string_view text) const; // false for one that is not there
    bool IsPasswordNeeded() const { return !mPasswords[0].text.empty(); }

    const char* GetName() const override { return "Rules"; }
    std::uint16_t GetClassID() const override { return 25; }

protected:
    BFGameRulesMgr();
    ~BFGameRulesMgr() override;
    int InitHandlers() override;
    virtual void ResetTables();
    virtual void HandleLeave(const BFGameMessage& message);

private:
    struct Password {
        bool accepted = true;
        std::string text;
    };

    void HandleReset(const BFGameMessage& message);
    void HandleJoin(const BFGameMessage& message);
    void HandleMachineJoined(const BFGameMessage& message);
    void HandleMachineGone(const BFGameMessage& message);

    std::string mName = "<unnamed>";
    std::uint32_t mGameID = 0;
    std::uint32_t mVersion = 0;
    std::uint32_t mOldestVersion = 0;
    std::uint8_t mLocalMachine = 0;
    std::array<std::uint8_t, kRulesTeamCount> mAuthority = {};
    Masks mMachines;
    Masks mSlots;
    std::array<Password, 2> mPasswords;
};

std::uint8_t GetLocalMachine();                   // BFGameMessage::kNoMachine before there is a rules manager
std::uint8_t GetOwnSlot(std::uint8_t player = 0); // of a player at this machine
bool IsAuthority(std::uint8_t team);              // the local machine is
