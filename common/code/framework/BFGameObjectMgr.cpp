/*
 * Keeps the table of game objects and runs their lifetime, mostly in response to the messages that
 * InitHandlers binds. Creating and loading both go through CreateObjectAt, and deletion ends in
 * RemoveObject, whether it happens at once or waits in mDoomed for Update. mRecords holds the
 * objects that exist, while mUsed also covers indices handed out before their object is made.
 * Handlers may delete or replace the object they run for, so the code empties table entries before
 * it triggers side effects and looks an object up again afterwards.
 */
#include "common/code/framework/BFGameObjectMgr.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryPool.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <sstream>
#include <string>

template <> inline constexpr std::uint32_t kBFElementSize<BFGameObjectMgr::GameObjectRec> = 16;

namespace {

constexpr std::uint32_t kGrowStep = 32;
constexpr std::uint32_t kFirstObjects = 9 * kGrowStep;

BFMemoryPool<BFGameObjectMgr::GameObjectRec>& GetPool()
{
    // A static pointer rather than a static object: nothing destroys the pool at exit, so records
    // can be freed at any point of the shutdown.
    static auto* pool =
        new BFMemoryPool<BFGameObjectMgr::GameObjectRec>(64, 8, 1, "BFGameObjectMgr::GameObjectRec");
    return *pool; // outlives the manager
}

bool IsIndex(std::int32_t index)
{
    // Accepts 0 to 65535. Checked before a table grows, so that a damaged id such as 2000000000
    // can't cause a huge allocation.
    return index >= 0 && index < BFGameObjectMgr::kMostObjects;
}

template <class T> void GrowTo(BFArray<T>& array, std::uint32_t count)
{
    // Never shrinks, as a low index must not cut off the entries of higher ones. CreateObjectAt
    // reads an entry right after growing, so it relies on new entries being null or zero.
    if (array.GetSize() < count) {
        array.SetSize(count);
    }
}

// Callers post this only after the setup or the state has been read and the object is still in the
// table.
void PostCreated(BFGameObject& object)
{
    PostToLocalSlot(kMsgGameObjectCreated, BFRef<BFStreamable>(&object), object.GetObjectID());
}

} // namespace

void BFGameObjectMgr::Destroy()
{
    // Get instead of Instance, which would create a manager just to destroy it.
    if (BFGameObjectMgr* manager = Get()) {
        manager->Release(); // objects need the manager to release their handlers
        BFSingleton::Destroy();
    }
}

// mMessages gets one row for each id from 0 to the highest and is never resized, so a message id
// is also the index of its row.
BFGameObjectMgr::BFGameObjectMgr()
    : mRecords(kGrowStep, kFirstObjects), mUsed(kGrowStep, kFirstObjects),
      mMessages(OzeMessageMgr::kHighestMessageId + 1)
{
}

BFGameObjectMgr::~BFGameObjectMgr()
{
    // No update follows that could free the handlers released by the last deletions.
    FreeReleasedHandlers();
}

int BFGameObjectMgr::Initialize()
{
    if (const int status = BFRunnable::Initialize(); status != 0) {
        mInitialized = false;
        return status;
    }
    Notify(0);
    ClearGameObjectMessageHandlers();
    // The next RegisterMessageHandler for an id then registers with the message manager again.
    // Release doesn't do this, so those registrations survive it.
    std::ranges::for_each(mMessages, [](MessageRow& row) { row.listening = false; });
    return 0;
}

int BFGameObjectMgr::InitHandlers()
{
    // Messages to single objects aren't listed, as RegisterMessageHandler subscribes to them when
    // the first object asks.
    static constexpr BFHandlerRow<BFGameObjectMgr> kRows[] = {
        {kMsgGameStateChanged, &BFGameObjectMgr::HandleGameStateChanged},
        {kMsgCreateGameObject, &BFGameObjectMgr::HandleCreateGameObject},
        {kMsgLoadGameObject, &BFGameObjectMgr::HandleLoadGameObject},
        {kMsgSetHighestObjectId, &BFGameObjectMgr::HandleHighestIndex},
        {kMsgPushObjectStates, &BFGameObjectMgr::HandlePushStates},
        {kMsgDeleteGameObject, &BFGameObjectMgr::HandleDelete},
        {kMsgDeleteGameObjectNow, &BFGameObjectMgr::HandleDeleteNow},
        {kMsgSetObjectOwner, &BFGameObjectMgr::HandleSetOwner},
        {kMsgSetStateBroadcast, &BFGameObjectMgr::HandleStateBroadcast},
        {kMsgAnnounceObjects, &BFGameObjectMgr::HandleAnnounce, 1}, // before the simulation starts the game
        {kMsgPlayerTakesObject, &BFGameObjectMgr::HandlePlayerTakesObject},
        {kMsgSlotJoinsTeam, &BFGameObjectMgr::HandleJoin},
        {kMsgSlotLeavesTeam, &BFGameObjectMgr::HandleLeave},
    };
    return RegisterHandlers(*this, kRows);
}

void BFGameObjectMgr::Update()
{
    // Handlers released by the deletions below stay queued until the next update.
    FreeReleasedHandlers();
    // The queue is emptied before the loop, so a deletion requested meanwhile goes to the next
    // update and can't disturb the iteration.
    for (const std::int32_t index : std::exchange(mDoomed, {})) {
        DeleteObject(index);
    }
    // Comes after the deletions, so that no state is sent for an object that has just been
    // deleted.
    BroadcastStates();
}

void BFGameObjectMgr::Notify(std::int32_t what)
{
    if (what == 0) {
        mStateBroadcast = false;
        ResetObjects();
    }
}

void BFGameObjectMgr::Release()
{
    // Objects go first because RemoveObject makes them release their chains. Only chains left
    // behind are then logged and dropped.
    Notify(0);
    ClearGameObjectMessageHandlers();
}

std::int32_t BFGameObjectMgr::AllocateObjectIndex()
{
    // Without a free entry, find returns the end and the index equals the size: if 0 and 1 are
    // taken in a table of two, the result is 2 and GrowTo adds that entry.
    const auto index = std::int32_t(std::ranges::find(mUsed, 0) - mUsed.begin());
    if (!IsIndex(index)) {
        BFErrorRecord("BFGameObjectMgr::AllocateObjectIndex") << "No object index is free\n";
        return -1;
    }
    GrowTo(mUsed, std::uint32_t(index) + 1);
    mUsed[std::uint32_t(index)] = 1;
    return index;
}

bool BFGameObjectMgr::IsObjectIndexActive(std::int32_t index) const
{
    const GameObjectRec* record = GetRecord(index);
    // A marked object counts as gone here, although GetObject still returns it until it is
    // removed.
    return record && !record->marked;
}

BFGameObject* BFGameObjectMgr::GetObject(std::int32_t index) const
{
    const GameObjectRec* record = GetRecord(index);
    return record ? record->object.Get() : nullptr;
}

BFGameObject* BFGameObjectMgr::CreateObjectAt(std::uint16_t classID, std::int32_t index,
                                              std::uint8_t ownerMachine, std::uint8_t controller)
{
    if (!IsIndex(index)) {
        return nullptr;
    }
    const auto entry = std::uint32_t(index);
    GrowTo(mRecords, entry + 1);
    GrowTo(mUsed, entry + 1);
    // The old object must go before the new one registers, because releasing a chain drops all
    // handlers for that index. This also frees the index, so it stays free if the creation fails.
    RemoveObject(entry);

    // The id may belong to any streamable class, not only to a game object.
    const BFRef<BFStreamable> created = BFClassUtils::Get()->CreateObject(classID);
    // Null for an unknown class as well as for a streamable that isn't a game object. The table is
    // still untouched by the new object then.
    auto* object = dynamic_cast<BFGameObject*>(created.Get());
    if (object) {
        mRecords[entry] = GetPool().Allocate();
        mRecords[entry]->object = object;
        mUsed[entry] = 1;
        object->SetObjectID(index);
        object->SetOwnerSlot(ownerMachine);
        object->SetControllerSlot(controller);
        // Needs the id set above, as handlers are registered under it.
        object->RegisterMessageHandlers();
    }
    return object;
}

void BFGameObjectMgr::DeleteObject(std::int32_t index)
{
    const GameObjectRec* record = GetRecord(index);
    // The mark belongs to the record, not to the index. If a new object took the index after the
    // request, its record is unmarked and it survives.
    if (record && record->marked) {
        RemoveObject(std::uint32_t(index));
    }
}

void BFGameObjectMgr::RemoveObject(std::uint32_t index)
{
    // Removed from the table first, so that side effects can't delete it again.
    GameObjectRec* record = std::exchange(mRecords[index], nullptr);
    if (record) {
        record->object->UnregisterMessageHandlers();
        *record = {};
        // The assignment above dropped the record's reference, which destroys the object unless a
        // running handler or a visit still holds one.
        GetPool().Free(record);
    }
    // Not simply 0, since a side effect of the removal may have created a new object at this
    // index.
    mUsed[index] = mRecords[index] != nullptr;
}

void BFGameObjectMgr::ResetObjects()
{
    for (std::uint32_t i = mRecords.GetSize(); i-- > 0;) {
        RemoveObject(i);
    }
    // mUsed can be longer than mRecords, so this also frees indices that were allocated but never
    // got an object.
    std::ranges::fill(mUsed, std::uint8_t(0));
}

void BFGameObjectMgr::HandleCreateGameObject(const BFGameMessage& message)
{
    std::uint16_t classID = 0;
    std::int32_t index = -1;
    std::int8_t owner = 0;
    std::uint8_t controller = 0;
    BFRef<BFGameMessage> setup;
    if (!message.Read(classID, index, owner, controller, setup)) {
        return;
    }
    if (!IsIndex(index)) {
        message.Refuse();
        return;
    }
    // Raised before the creation is tried, so a failed request for index 1 still counts.
    mHighestIndex = std::max(mHighestIndex, index);
    // Only a warning, as the object is replaced anyway. One marked for deletion is replaced
    // silently.
    if (IsObjectIndexActive(index)) {
        BFErrorRecord("BFGameObjectMgr::HandleCreateGameObject", 1073)
            << "Overwriting game object not marked for deletion. \n";
    }
    const BFRef<BFGameObject> object = CreateObjectAt(classID, index, std::uint8_t(owner), controller);
    if (!object) {
        BFErrorRecord("BFGameObjectMgr::HandleCreateGameObject")
            << "Could not create object " << index << " with class " << classID << '\n';
        return;
    }
    object->InitializeFromMessage(*setup);
    if (GetObject(index) == object.Get()) { // the setup may have deleted it
        PostCreated(*object);
    }
}

void BFGameObjectMgr::HandleLoadGameObject(const BFGameMessage& message)
{
    std::uint32_t number = 0;
    std::uint16_t classID = 0;
    std::span<const std::uint8_t> bytes;
    // WriteState leaves an empty state for an object that was too long. It is skipped here without
    // counting as lost.
    if (!message.Read(number, classID, bytes) || bytes.empty()) {
        return;
    }
    const auto index = std::int32_t(number);
    // An existing object is kept and reads the new state, so pointers to it stay valid.
    BFRef<BFGameObject> object = GetObject(index);
    const bool isNew = !object;
    if (isNew) {
        object = CreateObjectAt(classID, index, 0, BFGameObject::kNoSlot);
    }
    if (!object || object->GetClassID() != classID) { // the state is only valid for its own class
        BFErrorRecord("BFGameObjectMgr::HandleLoadGameObject", 577)
            << "Could not create object " << index << " with class " << classID << '\n';
        mHasLostObject = true;
        return;
    }
    std::istringstream in(std::string(bytes.begin(), bytes.end()));
    object->ReadBin(in);
    // The state must be used up exactly: 12 bytes for an object that reads 11 are refused just
    // like 10.
    if (!in || CountBytesLeft(in) > 0) {
        BFErrorRecord("BFGameObjectMgr::HandleLoadGameObject")
            << "The state of object " << index << " with class " << classID << " is "
            << (in ? "too long" : "cut short") << '\n';
        if (isNew && GetObject(index) == object.Get()) {
            RemoveObject(number); // don't leave it half loaded
        }
        // ReadBin checks this right after posting the message and then fails its stream.
        mHasLostObject = true;
        return;
    }
    if (isNew && GetObject(index) == object.Get()) {
        PostCreated(*object);
    }
}

void BFGameObjectMgr::HandleHighestIndex(const BFGameMessage& message)
{
    std::int32_t index = 0;
    if (!message.Read(index)) {
        return;
    }
    // -1 is the value before any creation was requested. Unlike a creation, this message can also
    // lower the index.
    if (index == -1 || IsIndex(index)) {
        mHighestIndex = index;
    } else {
        message.Refuse();
    }
}

void BFGameObjectMgr::HandleDelete(const BFGameMessage& message)
{
    std::int32_t index = -1;
    // An index left at -1 is never active, so it ends in the error branch.
    message.Read(index);
    // A second request finds the object marked and is logged, so an object is queued once.
    if (IsObjectIndexActive(index)) {
        GetRecord(index)->marked = true;
        mDoomed.push_back(index); // deleted by the next update, as one of its handlers may be running
    } else {
        BFErrorRecord("BFGameObjectMgr::ProcessMessage", 850)
            << "Msg: kMsgID_DeleteGameObject - Attempted invalid deletion id " << index << '\n';
    }
}

void BFGameObjectMgr::HandleDeleteNow(const BFGameMessage& message)
{
    std::int32_t index = -1;
    // The object leaves the table at once but lives on while a delivery holds a reference to it. A
    // marked one is left to the queue.
    if (message.Read(index) && IsObjectIndexActive(index)) {
        RemoveObject(std::uint32_t(index));
    }
}

void BFGameObjectMgr::HandleSetOwner(const BFGameMessage& message)
{
    std::int32_t index = -1;
    std::int8_t machine = 0;
    if (!message.Read(index, machine)) {
        return;
    }
    if (BFGameObject* const object = GetObject(index)) {
        // Signed in the message but unsigned in the object, so -1 becomes 255.
        object->SetOwnerSlot(std::uint8_t(machine));
    } else {
        message.Refuse();
    }
}

void BFGameObjectMgr::HandleAnnounce(const BFGameMessage&)
{
    AnnounceObjects();
}

void BFGameObjectMgr::AnnounceObjects() const
{
    VisitObjects(
        [](const BFGameObject& object) { PostToLocalSlot(kMsgReconnectObject, object.GetObjectID()); });
}

void BFGameObjectMgr::HandlePlayerTakesObject(const BFGameMessage& message)
{
    VisitObjects([this, &message](BFGameObject& object) {
        // CreateObjectAt itself doesn't raise mHighestIndex, so an object made without a creation
        // message can lie above it and is passed over.
        if (object.GetObjectID() <= mHighestIndex) {
            object.HandleMessage(message);
        }
    });
}

void BFGameObjectMgr::HandleGameStateChanged(const BFGameMessage& message)
{
    using State = BFGameStateMgr;
    std::uint32_t oldState = 0;
    // Read also stores the new state for BroadcastStates, whether or not objects are deleted. They
    // are deleted only on the way from playing to the front end.
    if (message.Read(mGameState, oldState) && State::HasGameType(mGameState, State::kTypeFrontEnd) &&
        State::HasGameType(oldState, State::kTypePlaying)) {
        Release();
    }
}
