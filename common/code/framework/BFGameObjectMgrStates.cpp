// Object states for other machines, replays and saved games.
#include "common/code/framework/BFGameObjectMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFObjectStateUpdate.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"

#include <cmath>
#include <sstream>
#include <string_view>

namespace {

// Must stay below 65536, as WriteBin stores the length in 16 bits.
constexpr std::size_t kMostStateBytes = 24576; // per object

// Serialises an object. The result points into the stream, whose buffer is reused for the next object.
std::string_view WriteState(const BFGameObject& object, std::ostringstream& scratch)
{
    // Removes error flags left by the previous object, which would make the writes below fail.
    scratch.clear();
    scratch.seekp(0);
    object.WriteBin(scratch);
    // Rewinding doesn't shorten the buffer. After a state of 40 bytes, one of 11 leaves 29 old
    // bytes behind it, and the write position cuts them off.
    const std::string_view bytes = scratch.view().substr(0, std::size_t(scratch.tellp()));
    if (bytes.size() > kMostStateBytes) {
        BFErrorRecord("BFGameObjectMgr::WriteBin")
            << "The state of object " << object.GetObjectID() << " is too long\n";
        return {};
    }
    return bytes;
}

BFRef<BFGameMessage> CreateStateMessage(const BFGameObject& object, const BFRef<BFObjectStateUpdate>& update)
{
    BFRef<BFGameMessage> message =
        BFGameMessage::Create(update->GetMessageID(), object.GetObjectID(), update);
    // Key frames are sent reliably, while other updates may get lost on the way.
    message->SetDeliveryKind(update->IsKeyFrame() ? BFGameMessage::kReliable : BFGameMessage::kUnreliable);
    return message;
}

} // namespace

void BFGameObjectMgr::SetStateBroadcast(bool on)
{
    mStateBroadcast = on;
    BFTimer& timer = BFClockMgr::Get()->GetGameTimer();
    // Replaces a frame time of practically zero by 1/60, about 0.0167. Any other value is kept,
    // and switching off leaves the timer alone.
    if (on && std::abs(timer.GetFrameTime()) <= 1e-6f) {
        timer.SetFrameTime(1.0f / 60);
    }
}

void BFGameObjectMgr::BroadcastStates() const
{
    // Broadcasting can be switched on before play starts, but nothing is sent until then.
    if (!mStateBroadcast || !BFGameStateMgr::HasGameType(mGameState, BFGameStateMgr::kTypePlaying)) {
        return;
    }
    VisitObjects([this](BFGameObject& object) {
        object.ProcessStateUpdates();
        if (const BFRef<BFGameMessage> message = BuildObjectUpdate(object)) {
            // The mask can still include this machine, because a whole state is also addressed to
            // the owner, which may be the host itself.
            message->RemoveLocalDestination();
            OzeMessageMgr::Get()->Post(*message);
        }
    });
}

BFRef<BFGameMessage> BFGameObjectMgr::BuildObjectUpdate(BFGameObject& object) const
{
    const bool isAuthority = IsAuthority(kPlayersTeam);
    // A dirty flag counts only on the host. Other machines send nothing but changes.
    const bool isWhole = isAuthority && object.IsNetDirty();
    // If machines 0, 2 and 3 take part and this is 0, then 0b1101 without bit 0 leaves 0b1100.
    const std::uint64_t players = // all but this machine
        BFGameRulesMgr::Get()->GetMachineMask(kPlayersTeam, BFGameRulesMgr::kMembers) &
        ~(std::uint64_t(1) << GetLocalMachine());
    // The host needs another player to send to, or a whole state that is due. Other machines
    // report just the objects they own.
    const bool hasReader = isAuthority ? players != 0 || isWhole : object.IsLocallyOwned();
    if (!hasReader || (!isWhole && !object.HasStateChanges())) {
        return {};
    }
    const BFRef<BFObjectStateUpdate> update = isWhole ? object.GetSyncRecord() : object.MakeStateUpdate();
    if (!update) {
        return {};
    }
    BFRef<BFGameMessage> message = CreateStateMessage(object, update);
    if (isAuthority) {
        message->SetDestinationMask(players);
    } else {
        message->SetDestination(kHostMachine);
    }
    // With the mask 0b1100 and owner 2, a whole state goes to 0b1100 and clears the flag, so it is
    // sent once. A change goes to 0b1000.
    if (isWhole) {
        message->AddDestination(object.GetOwnerSlot());
        object.SetNetDirty(false);
    } else {
        message->RemoveDestination(object.GetOwnerSlot()); // the owner knows its own state
    }
    return message;
}

void BFGameObjectMgr::HandlePushStates(const BFGameMessage&)
{
    // Sends full records whether or not an object has changed, and skips objects without a sync
    // source.
    VisitObjects([](BFGameObject& object) {
        const BFRef<BFObjectStateUpdate> update =
            object.GetSyncSource() ? object.GetSyncRecord() : BFRef<BFObjectStateUpdate>();
        if (update) {
            SendMessageToTeamMask3(kPlayersTeam, *CreateStateMessage(object, update));
        }
    });
}

void BFGameObjectMgr::SendAllObjectStates(std::uint8_t machine)
{
    const auto send = [machine](BFGameMessage& message) {
        message.SetDestination(machine);
        OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, message);
    };
    send(*BFGameMessage::Create(kMsgSetHighestObjectId, mHighestIndex));

    std::ostringstream scratch;
    for (std::int32_t i = 0; i < std::int32_t(mRecords.GetSize()); ++i) {
        // Objects marked for deletion are left out, so the receiver doesn't create them just
        // before they vanish.
        if (IsObjectIndexActive(i)) {
            const BFGameObject& object = *GetObject(i);
            const auto state = BFBinaryPayloadObject::Create(WriteState(object, scratch));
            send(*BFGameMessage::Create(kMsgLoadGameObject, std::uint32_t(i), object.GetClassID(), state));
        }
    }
}

void BFGameObjectMgr::WriteBin(std::ostream& out) const
{
    // Collected first, because the count precedes the objects in the stream and must not include
    // marked ones.
    std::vector<std::int32_t> active;
    for (std::int32_t i = 0; i < std::int32_t(mRecords.GetSize()); ++i) {
        if (IsObjectIndexActive(i)) {
            active.push_back(i);
        }
    }
    // The layout is 4 bytes for the highest index and 4 for the count, then for each object 4 for
    // the index, 2 for the class, 2 for the length, and the state. Two objects with 11 bytes of
    // state take 8 + 2 * (8 + 11) = 46. ReadBin must follow any change.
    WriteBytes(out, mHighestIndex);
    WriteBytes(out, std::int32_t(active.size()));
    std::ostringstream scratch;
    for (const std::int32_t index : active) {
        const BFGameObject& object = *GetObject(index);
        const std::string_view state = WriteState(object, scratch);
        WriteBytes(out, index);
        WriteBytes(out, object.GetClassID());
        WriteBytes(out, std::uint16_t(state.size()));
        out << state;
    }
}

void BFGameObjectMgr::ReadBin(std::istream& in)
{
    constexpr std::uint32_t kSmallestObject = 8; // index, class and an empty state
    PostToLocalSlot(kMsgSetHighestObjectId, ReadBytes<std::int32_t>(in));
    mHasLostObject = false;
    for (std::uint32_t left = ReadCount(in, kSmallestObject); left > 0; --left) {
        const auto index = ReadBytes<std::uint32_t>(in);
        const auto classID = ReadBytes<std::uint16_t>(in);
        const BFRef<BFBinaryPayloadObject> state = BFBinaryPayloadObject::Create();
        state->ReadBin(in);
        // Stops at the first short read, so a damaged count can't lead to messages built from
        // failed reads.
        if (!in) {
            break;
        }
        PostToLocalSlot(kMsgLoadGameObject, index, classID, state);
        // Relies on the post having delivered the message before it returns, so the flag tells
        // about this very object.
        if (std::exchange(mHasLostObject, false)) {
            in.setstate(std::ios::failbit);
            return;
        }
    }
    // Waits for the whole loop, so that an object with a low index can already find one with a
    // higher index.
    AnnounceObjects();
}

void BFGameObjectMgr::HandleStateBroadcast(const BFGameMessage& message)
{
    if (bool on = false; message.Read(on)) {
        SetStateBroadcast(on);
    }
}

void BFGameObjectMgr::HandleJoin(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0, kind = 0;
    if (!message.Read(slot, team, kind) || team != kPlayersTeam) {
        return;
    }
    if (kind == BFGameRulesMgr::kOthers) {
        // A game played alone has no other machine that would need states, so the recorder's
        // arrival has to start them.
        if (GetMachineOfSlot(slot) == kRecorderMachine && IsAuthority(kPlayersTeam) &&
            BFGameStateMgr::HasGameMode(mGameState, BFGameStateMgr::kAlone)) {
            SetStateBroadcast(true); // the recorder receives states like another machine
        }
    } else if (GetMachineOfSlot(slot) == kReplayMachine) {
        for (GameObjectRec* record : mRecords) {
            if (record) {
                // HandleLeave gives the object back to this owner. Objects created during the
                // replay keep kNoSlot here, and so their owner isn't touched at the end.
                record->savedOwner = record->object->GetOwnerSlot();
                record->object->SetOwnerSlot(kReplayMachine);
            }
        }
        SetStateBroadcast(true);
    }
}

void BFGameObjectMgr::HandleLeave(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0, kind = 0;
    if (!message.Read(slot, team, kind) || GetMachineOfSlot(slot) != kReplayMachine || team != kPlayersTeam ||
        kind == BFGameRulesMgr::kOthers) {
        return;
    }
    for (GameObjectRec* record : mRecords) {
        if (record && record->savedOwner != BFGameObject::kNoSlot) {
            // Resetting the saved owner makes a second leave message harmless, as it finds nothing
            // to restore.
            record->object->SetOwnerSlot(std::exchange(record->savedOwner, BFGameObject::kNoSlot));
        }
    }
    // A separate pass, so that all owners are restored before the first object is told.
    // VisitObjects also copes with objects that change the table in response.
    VisitObjects([](BFGameObject& object) { object.OnOwnerRestored(); });
}
