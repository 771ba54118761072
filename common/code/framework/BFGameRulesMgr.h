#pragma once

#include "common/code/framework/BFRunnable.h"

#include <array>
#include <string>
#include <string_view>

class BFGameMessage;

// Machine m has the player slot 2m and, for the second player of a split screen, 2m + 1.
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
constexpr std::uint8_t GetPlayerOfSlot(std::uint8_t slot) // 0 or 1 within its machine
{
    return slot % 2;
}
constexpr std::uint8_t GetPartnerSlot(std::uint8_t slot) // the other slot of the same machine
{
    return slot ^ 1;
}

// Groups of machines that messages are addressed to. One machine of each team is its authority.
enum BFRulesTeam : std::uint8_t {
    kWholeGameTeam,
    kPlayersTeam,     // machines in the running game
    kPlayerTableTeam, // machines that have the table of players
    kTalkTeam,        // chat and voice
    kWaitingTeam = 5, // machines that wait to join the running game
    kRulesTeamCount
};

// Tracks the machines and slots of each rules team. Messages get their source and destinations here.
class BFGameRulesMgr : public BFRunnable {
public:
    // The part of a team that a mask covers, and the role in which a slot joins or leaves. Leaving as
    // kMembers leaves the team completely.
    enum Group : std::uint8_t { kLocal, kMembers, kAuthority, kOthers };
    using Masks = std::array<std::array<std::uint64_t, 4>, kRulesTeamCount>; // by team and group

    static BFGameRulesMgr* Get();

    using BFRunnable::Initialize;
    int Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                   std::uint32_t oldestVersion);

    std::uint32_t GetGameID() const { return mGameID; }
    std::uint32_t GetVersion() const { return mVersion; } // major, minor and letter, from the top byte down
    std::uint32_t GetOldestVersion() const { return mOldestVersion; } // oldest version that can connect

    std::uint8_t GetLocalMachine() const { return mLocalMachine; }
    void SetLocalMachine(std::uint8_t machine, bool splitScreen);
    std::uint8_t GetAuthority(std::uint8_t team) const; // a machine
    std::uint64_t GetMachineMask(std::uint8_t team, Group group) const;
    std::uint64_t GetSlotMask(std::uint8_t team, Group group) const;
    virtual std::uint64_t GetTeamMask(std::uint8_t slot, std::uint8_t kind, std::uint8_t team) const;
    // Player slots that receive what a player says or, if it isn't from a player, what the host says.
    virtual std::uint64_t GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const;
    void SetTeamAuthority(std::uint8_t machine, std::uint8_t team);
    void SetSlotAuthority(std::uint8_t slot, std::uint8_t team);

    std::int8_t SetTeamPassword(std::size_t entry, std::string_view text);  // negative if refused
    bool CheckTeamPassword(std::size_t entry, std::string_view text) const; // false for an unknown entry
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

std::uint8_t GetLocalMachine();                   // BFGameMessage::kNoMachine without a rules manager
std::uint8_t GetOwnSlot(std::uint8_t player = 0); // slot of a player on this machine
bool IsAuthority(std::uint8_t team);              // whether the local machine is the authority
