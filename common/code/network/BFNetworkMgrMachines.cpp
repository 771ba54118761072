// Keeps the list of players the same on all machines, and synchronises the machines where all have to wait.

#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/network/BFGEClientSet.h"
#include "common/code/network/BFJournal.h"
#include "common/code/network/BFNetworkMgr.h"

namespace {

// Widens the 1 before the shift, as a plain int would overflow for higher machine or slot numbers.
// The index must lie between 0 and 63; Bit(3) is 8.
constexpr std::uint64_t Bit(int index)
{
    return std::uint64_t(1) << index;
}

// One past the last machine number, so it cannot be mistaken for a real recipient.
constexpr std::uint8_t kEverybody = kMachineCount;

// Builds one join message for a slot and sends it either to the whole game or to a single machine.
// The group follows from the slot: players on the host's machine join as authority, the rest as
// others.
void TellOfPlayer(std::uint8_t machine, std::uint8_t slot, std::uint8_t team, const BFNamedRecord& user)
{
    const std::uint8_t group =
        GetMachineOfSlot(slot) == kHostMachine ? BFGameRulesMgr::kAuthority : BFGameRulesMgr::kOthers;
    const auto message = BFGameMessage::Create(kMsgSlotJoinsTeam, slot, team, group, user.mName, user.mID,
                                               std::int32_t(-1), user.mText, false);
    if (machine == kEverybody) {
        SendMessageToTeamMask1(kWholeGameTeam, *message);
    } else {
        PostToMachine(machine, *message);
    }
}

} // namespace

// Announces the present players to the newcomer, then the newcomer to all machines.
void BFNetworkMgr::OnUserJoined(int number, const BFNamedRecord& user)
{
    const auto machine = std::uint8_t(number);
    // Stored before AnnouncePlayers runs, which goes through mUsers and skips the newcomer. The
    // newcomer learns of its own slots from the messages to everybody below.
    mUsers[machine] = user;
    SendMessageToTeamMask1(kWholeGameTeam, kMsgMachineConnected, std::int8_t(machine), std::int16_t(kOther));
    AnnouncePlayers(machine);
    // The flag counts as 0 or 1, so the loop runs once for a single player and twice for a machine
    // with a second one.
    for (std::uint8_t player = 0; player <= std::uint8_t(user.mHasSecondPlayer); ++player) {
        for (const std::uint8_t team : {kPlayerTableTeam, kTalkTeam}) {
            TellOfPlayer(kEverybody, GetSlotOfMachine(machine, player), team, user);
        }
    }
}

// Brings one new machine up to date: for each other user it sends the connection first, then the
// team memberships of that user's slots.
void BFNetworkMgr::AnnouncePlayers(std::uint8_t newcomer)
{
    const BFGameRulesMgr& rules = *BFGameRulesMgr::Get();
    for (const auto& [machine, user] : mUsers) {
        if (machine == newcomer) {
            continue;
        }
        PostToMachine(newcomer, kMsgMachineConnected, std::int8_t(machine), std::int16_t(kOther));
        for (std::uint8_t player = 0; player <= std::uint8_t(user.mHasSecondPlayer); ++player) {
            const std::uint8_t slot = GetSlotOfMachine(machine, player);
            for (const std::uint8_t team : {kPlayerTableTeam, kTalkTeam, kPlayersTeam, kWaitingTeam}) {
                // Asks the rules manager for the present membership, because a player who has been
                // here for a while may have joined or left teams since OnUserJoined put it into
                // the first two.
                if (rules.GetSlotMask(team, BFGameRulesMgr::kMembers) & Bit(slot)) {
                    TellOfPlayer(newcomer, slot, team, user);
                }
            }
        }
    }
}

void BFNetworkMgr::OnUserLeft(int machine)
{
    mUsers.erase(std::uint8_t(machine));
    AnnounceGone(std::int8_t(machine), DisconnectReason::kConnectionLost);
}

// Takes over the number the host has given this machine. The rules manager learns it first; the
// kOwn mark reaches mMarks when HandleMachineConnected handles the posted message.
void BFNetworkMgr::OnMachineAssigned(int machine)
{
    BFGameRulesMgr::Get()->SetLocalMachine(std::uint8_t(machine), GetUser().mHasSecondPlayer);
    PostToLocalSlot(kMsgMachineConnected, std::int8_t(machine), std::int16_t(kOwn));
}

// Sends the mark along with the number. It is still there at this point, since HandleMachineGone
// clears it only when the message is handled. A number outside the table makes at() throw.
void BFNetworkMgr::AnnounceGone(std::int8_t machine, DisconnectReason reason)
{
    SendMessageToTeamMask1(kWholeGameTeam, kMsgMachineGone, machine, mMarks.at(std::size_t(machine)),
                           std::int16_t(reason));
}

void BFNetworkMgr::HandleMachineConnected(const BFGameMessage& message)
{
    std::int8_t machine = 0;
    std::int16_t mark = 0;
    // The cast turns a negative number into one of 128 or more, so a single comparison rejects
    // both ends of the range before the number is used as an index.
    if (message.Read(machine, mark) && std::uint8_t(machine) < kMachineCount) {
        mMarks[std::size_t(machine)] = mark;
    }
}

void BFNetworkMgr::HandleMachineGone(const BFGameMessage& message)
{
    std::int8_t machine = 0;
    std::int16_t mark = 0, reason = 0;
    if (!message.Read(machine, mark, reason) || std::uint8_t(machine) >= kMachineCount) {
        return;
    }
    mMarks[std::size_t(machine)] = kUnknown;
    for (Synch& synch : mSynchs) {
        // A machine that has left will not answer any more. Without this, every synchronisation
        // that includes it would last until its deadline.
        synch.machines &= ~Bit(machine);
    }
    // If this machine itself is the one that is gone, it ends its link to the host, which a client
    // addresses as kServerSlot.
    if (std::uint8_t(machine) == GetLocalMachine()) {
        Disconnect(kServerSlot, DisconnectReason(reason));
    }
}

void BFNetworkMgr::HandleDropMachine(const BFGameMessage& message)
{
    std::int8_t machine = 0;
    std::int16_t reason = 0;
    const bool isRead = message.Read(machine, reason);
    // The authority may drop any machine, while others may only drop themselves.
    if (isRead && (IsAuthority(kPlayersTeam) || std::uint8_t(machine) == GetLocalMachine())) {
        Disconnect(machine, DisconnectReason(reason));
    }
}

void BFNetworkMgr::HandleStartSynch(const BFGameMessage& message)
{
    std::uint8_t team = 0, group = 0;
    std::uint32_t cookie = 0;
    std::optional<float> timeOut;
    std::optional<bool> asks;
    // The team is used as an index into mSynchs and must be in range. The last two values may be
    // absent: the time-out is then 60 seconds, and the machines are asked.
    if (!message.Read(team, group, cookie, timeOut, asks) || team >= kRulesTeamCount || group > 3) {
        return;
    }
    // Journal machines are not real ones and would never answer. The recorder's number is left out
    // only during a recording, as at other times it may belong to a player's machine.
    const std::uint64_t replays = Bit(kReplayMachine) | (mRecorder ? Bit(kRecorderMachine) : 0);
    const std::uint64_t machines =
        BFGameRulesMgr::Get()->GetMachineMask(team, BFGameRulesMgr::Group(group)) & ~replays;
    // Replaces a synchronisation of the same team that is still running. Answers to the former one
    // are then told apart by their cookie.
    mSynchs[team] = {true, cookie, machines, GetTime() + timeOut.value_or(60)};
    if (asks.value_or(true)) {
        const auto query = BFGameMessage::Create(kMsgMasterSynchQuery, std::int32_t(team), cookie);
        query->SetDestinationMask(machines);
        OzeMessageMgr::Get()->SendIfAuthority(team, *query);
    }
}

// Messages are handled in order, so an answer confirms everything sent before, including a map load.
void BFNetworkMgr::HandleSynchQuery(const BFGameMessage& message)
{
    std::int32_t team = 0;
    std::uint32_t cookie = 0;
    if (message.Read(team, cookie) && team >= 0 && team < kRulesTeamCount) {
        // Returns the cookie unchanged, as HandleSynchAnswer ignores an answer whose cookie
        // differs from the current one.
        PostMessageToTeamMask2(std::uint8_t(team), kMsgMasterSynchAnswer, team, cookie);
    }
}

void BFNetworkMgr::HandleSynchAnswer(const BFGameMessage& message)
{
    std::int32_t team = 0;
    std::uint32_t cookie = 0;
    if (!message.Read(team, cookie) || team < 0 || team >= kRulesTeamCount) {
        return;
    }
    Synch& synch = mSynchs[std::size_t(team)];
    if (synch.cookie != cookie) {
        return;
    }
    if (synch.isActive) {
        // The mask holds those still awaited: with machines 1 and 2 it is 0b0110, and an answer
        // from machine 1 leaves 0b0100.
        synch.machines &= ~Bit(message.GetSource());
    } else {
        BFErrorRecord("BFNetworkMgr::HandleMasterSynch", 1180)
            << "WARNING Got late synch reply from slave: " << int(message.GetSource());
    }
}

// Ends a synchronisation as soon as its mask is empty or its deadline has come. One started at
// second 100 with the default time-out ends at 160 at the latest, once this is called.
void BFNetworkMgr::CheckSynchs()
{
    for (std::size_t team = 0; team < mSynchs.size(); ++team) {
        Synch& synch = mSynchs[team];
        if (!synch.isActive || (synch.machines != 0 && GetTime() < synch.deadline)) {
            continue;
        }
        // Cleared before anything is posted, so that each synchronisation ends only once and later
        // answers are logged as late.
        synch.isActive = false;
        // Whoever still has a bit did not answer in time and is dropped. Counting starts at 1, so
        // machine 0 is never dropped here.
        for (std::int8_t machine = 1; machine < std::int8_t(kMachineCount); ++machine) {
            if (synch.machines & Bit(machine)) {
                PostToLocalSlot(kMsgDropMachine, machine, std::int16_t(DisconnectReason::kConnectionLost));
            }
        }
        // The last value names the machines that failed to answer; it is 0 if nobody was missing.
        PostMessageToTeamMask2(std::uint8_t(team), kMsgMasterSynchDone, std::int32_t(team), synch.cookie,
                               std::int64_t(synch.machines));
    }
}
