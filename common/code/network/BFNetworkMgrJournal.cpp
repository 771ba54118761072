// Recording and playing replays. To the game, each is a machine that joins and leaves like any other.

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/network/BFJournal.h"
#include "common/code/network/BFNetworkMgr.h"

namespace {

// Makes the journal's machine known with the kReplay mark, then seats its first slot in
// kPlayersTeam. The group tells the two uses apart: the recorder joins among kOthers, the player
// as kAuthority.
void TellOfJournal(std::uint8_t machine, std::uint8_t group)
{
    PostToLocalSlot(kMsgMachineConnected, std::int8_t(machine), std::int16_t(BFNetworkMgr::kReplay));
    PostToLocalSlot(kMsgSlotJoinsTeam, GetSlotOfMachine(machine), kPlayersTeam, group, "JournalPlayer",
                    std::int32_t(-1), std::int32_t(-1), "", false);
}

void TellOfJournalEnd(std::uint8_t machine) // posted locally only, as other machines don't know of it
{
    PostToLocalSlot(kMsgMachineGone, std::int8_t(machine), std::int16_t(BFNetworkMgr::kReplay),
                    std::int16_t(DisconnectReason::kConnectionLost));
}

} // namespace

// Keeps messages about joining, leaving and ending a game out of a recording, since they concern
// the machines of this session, not the course of the game. Send asks this only while a recorder
// exists.
bool BFNetworkMgr::ShouldJournal(const BFGameMessage& message) const
{
    switch (message.GetID()) {
    case kMsgPlayerTakesObject:
    case kMsgSlotJoinsTeam:
    case kMsgSlotLeavesTeam:
    case kMsgMachineConnected:
    case kMsgMachineGone:
    case kMsgQuit:
    case kMsgResetMission:
    case kMsgReturnToShell:
        return false;
    default:
        return true;
    }
}

void BFNetworkMgr::HandleStartRecording(const BFGameMessage&)
{
    if (mRecorder) {
        return;
    }
    // HandleMachineGone puts the mark back to kUnknown (-1), so a mark of 0 or more means the
    // number is taken. The stream is then closed and no recorder is made.
    if (mMarks[kRecorderMachine] >= 0) { // a player's machine has that number
        BFGameStateMgr::Get()->CloseJournalOutputStream();
    } else {
        mRecorder = std::make_unique<BFJournalRecorder>(BFClockMgr::Get()->GetTime());
        TellOfJournal(kRecorderMachine, BFGameRulesMgr::kOthers);
    }
}

void BFNetworkMgr::HandleStopRecording(const BFGameMessage&)
{
    StopRecording();
}

void BFNetworkMgr::StopRecording()
{
    // The member is already null when the farewell is posted, so a second call finds nothing and
    // posts nothing.
    if (std::exchange(mRecorder, nullptr)) {
        TellOfJournalEnd(kRecorderMachine);
    }
}

void BFNetworkMgr::HandleStartPlaying(const BFGameMessage&)
{
    if (!mPlayer) {
        mPlayer = std::make_shared<BFJournalPlayer>(BFClockMgr::Get()->GetTime());
        TellOfJournal(kReplayMachine, BFGameRulesMgr::kAuthority);
        // While the replay runs, its machine holds the authority over the players' team.
        // StopPlaying must hand it back to the local machine.
        BFGameRulesMgr::Get()->SetTeamAuthority(kReplayMachine, kPlayersTeam);
    }
}

void BFNetworkMgr::HandleStopPlaying(const BFGameMessage&)
{
    StopPlaying();
}

void BFNetworkMgr::StopPlaying()
{
    if (std::exchange(mPlayer, nullptr)) {
        TellOfJournalEnd(kReplayMachine);
        BFGameRulesMgr::Get()->SetTeamAuthority(GetLocalMachine(), kPlayersTeam);
        BFGameStateMgr::Get()->ResumeGame(); // input was blocked during the replay
    }
}
