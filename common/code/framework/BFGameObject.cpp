/*
 * Provides the shared network side of game objects: who owns one, when its full state is due, and
 * the header it is stored with. Marking an object dirty makes its sync due at once, and
 * ScheduleNextSync sets the next regular one. Those timing calls need the clock manager to exist.
 */
#include "common/code/framework/BFGameObject.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFObjectState.h"
#include "common/code/framework/BFObjectStateUpdate.h"
#include "common/code/framework/ReplayMachines.h"

namespace {

constexpr float kSyncInterval = 2; // seconds

} // namespace

BFRef<BFObjectStateUpdate> BFGameObject::MakeStateUpdate()
{
    return {};
}

BFRef<BFObjectStateUpdate> BFGameObject::GetSyncRecord()
{
    // Null if the object offers no state or the state creates no update.
    const BFObjectState* state = GetSyncSource();
    BFRef<BFObjectStateUpdate> update = state ? state->CreateUpdate() : BFRef<BFObjectStateUpdate>();
    if (update) {
        update->Capture(*state);
    }
    return update;
}

bool BFGameObject::IsLocallyOwned() const
{
    return mOwnerSlot == GetLocalMachine() && !IsReplayPlaying();
}

bool BFGameObject::IsNotPlayerControlled() const
{
    return mControlState == kLocal || (mControlState == kReplica && mControllerSlot == kNoSlot);
}

void BFGameObject::SetNetDirty(bool dirty)
{
    // Only the change from clean to dirty moves the time; marking a dirty object again leaves its
    // schedule alone.
    if (dirty && !mNetDirty) {
        MakeSyncDue();
    }
    mNetDirty = dirty;
}

void BFGameObject::ScheduleNextSync()
{
    // At game time 10 the next sync falls due at 12.
    mNextSyncTime = BFClockMgr::Get()->GetTime() + kSyncInterval;
}

void BFGameObject::MakeSyncDue()
{
    mNextSyncTime = BFClockMgr::Get()->GetTime();
}

void BFGameObject::ReadBin(std::istream& in)
{
    const auto id = ReadBytes<std::int32_t>(in);
    if (mObjectID < 0) { // an id from the manager is kept, as the handlers are registered under it
        mObjectID = id;
    }
    ReadBytes(in, mOwnerSlot);
    ReadBytes(in, mControllerSlot);
    mControlState = ControlState(ReadBytes<std::int8_t>(in));
    // Needs the owner slot read above. The stored state is the writer's view, so it is replaced on
    // machines that don't own the object, and on the owner during a replay.
    if (!IsLocallyOwned()) {
        mControlState = kReplica;
    }
}

void BFGameObject::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mObjectID);
    WriteBytes(out, mOwnerSlot);
    WriteBytes(out, mControllerSlot);
    WriteBytes(out, std::int8_t(mControlState));
}
