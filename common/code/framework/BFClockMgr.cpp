#include "common/code/framework/BFClockMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <sstream>

int BFClockMgr::Initialize()
{
    BFRunnable::Initialize();
    Notify(0);
    return 0;
}

void BFClockMgr::Update()
{
    mGameTimer.Step();
    mSystemTimer.Step();
}

void BFClockMgr::Hold()
{
    mGameTimer.Freeze();
}

void BFClockMgr::Unhold()
{
    mGameTimer.Unfreeze();
}

void BFClockMgr::Notify(std::int32_t)
{
    mGameTimer.Reset(true);
    mSystemTimer.Reset(false);
}

int BFClockMgr::InitHandlers()
{
    static constexpr BFHandlerRow<BFClockMgr> kRows[] = {{kMsgClockState, &BFClockMgr::HandleClockState}};
    return RegisterHandlers(*this, kRows);
}

void BFClockMgr::SendTimers(std::uint64_t machines)
{
    std::ostringstream bytes;
    mGameTimer.WriteBin(bytes);
    mSystemTimer.WriteBin(bytes);
    const BFRef<BFGameMessage> message =
        BFGameMessage::Create(kMsgClockState, BFBinaryPayloadObject::Create(bytes.view()));
    message->SetDestinationMask(machines);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, *message);
}

void BFClockMgr::SendTimersToMachine(std::uint8_t machine)
{
    SendTimers(std::uint64_t(1) << machine);
}

void BFClockMgr::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint16_t(2 * BFTimer::kBinarySize));
    mGameTimer.WriteBin(out);
    mSystemTimer.WriteBin(out);
}

void BFClockMgr::ReadBin(std::istream& in)
{
    const BFRef<BFBinaryPayloadObject> timers = BFBinaryPayloadObject::Create();
    timers->ReadBin(in);
    PostToLocalSlot(kMsgClockState, timers);
}

void BFClockMgr::HandleClockState(const BFGameMessage& message)
{
    std::span<const std::uint8_t> bytes;
    if (!message.Read(bytes)) {
        return;
    }
    if (bytes.size() != 2 * BFTimer::kBinarySize) {
        message.Refuse();
        return;
    }
    std::istringstream in(std::string(bytes.begin(), bytes.end()));
    BFTimer game, system;
    game.ReadBin(in);
    system.ReadBin(in);
    if (!in) {
        message.Refuse();
        return;
    }
    system.SetFrameTime(mSystemTimer.GetFrameTime()); // the host may have stalled in its last frame
    mSystemTimer = system;
    // The host falls behind when it stalls. If this clock went back during a round, everything here that
    // waits for a time would stand still: other players' view of this player, footsteps, effects.
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    const bool isInRound = state && state->IsClient() && state->IsGameType7();
    if (!isInRound || game.GetTime() > GetTime()) {
        mGameTimer = game;
    }
}
