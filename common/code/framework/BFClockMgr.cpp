#include "common/code/framework/BFClockMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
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
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgClockState);
    message->AddObject(BFBinaryPayloadObject::Create(bytes.view()));
    message->SetDestinationMask(machines);
    OzeMessageMgr::Get()->PostIfAuthority(1, *message);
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
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgClockState);
    message->AddObject(timers);
    PostToLocalSlot(*message);
}

void BFClockMgr::HandleClockState(const BFGameMessage& message)
{
    constexpr std::size_t kSize = 2 * BFTimer::kBinarySize;
    if (const std::uint8_t* bytes = message.GetBinary(0, kSize)) {
        std::istringstream in(std::string(reinterpret_cast<const char*>(bytes), kSize));
        mGameTimer.ReadBin(in);
        mSystemTimer.ReadBin(in);
    }
}
