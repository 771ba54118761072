/*
 * Tests the object manager mostly by posting messages to the local slot and then checking the
 * table, the calls and the log. Thing, the game object used here, adds its value to gCalls when
 * its handler runs and a ~ when it is destroyed, so one string shows both order and lifetime.
 * gAction runs once inside the next handler call, which lets a test change objects in the middle
 * of a delivery. The fixture starts each test with a new manager and empty strings. The checks
 * directly after a post rely on local messages being delivered before the post returns.
 */
#include "common/code/framework/BFGameObjectMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFLog.h"
#include "common/code/framework/BFObjectState.h"
#include "common/code/framework/BFObjectStateUpdate.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/framework/TestManagers.h"

#include <functional>
#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::HasSubstr;

// The damaged world in ObjectsSurviveSavingAndLoading spells this class out as the bytes 0x3e and
// 0, so the two must change together.
constexpr std::uint16_t kClass = 62;
constexpr std::uint16_t kHello = 2359;
constexpr std::uint16_t kUpdate = 2353;

std::string gCalls;
std::string gLog;
std::function<void()> gAction;

class Update final : public BFObjectStateUpdate {
public:
    bool Capture(const BFObjectState& state) override
    {
        SetObjectID(state.GetObjectID());
        // Sets the flag as well as returning true. An update that has captured a state is a key
        // frame, and one fresh from CreateUpdate isn't.
        return mWhole = true;
    }
    void ApplyTo(BFObjectState&) const override {}
    bool IsKeyFrame() const override { return mWhole; }
    std::uint16_t GetMessageID() const override { return kUpdate; }
    std::uint16_t GetClassID() const override { return 94; }

private:
    bool mWhole = false;
};

class State final : public BFObjectState {
public:
    BFRef<BFObjectStateUpdate> CreateUpdate() const override { return BFRef<Update>::Take(new Update); }
    std::uint16_t GetClassID() const override { return 65; }
};

class Thing final : public BFGameObject {
public:
    ~Thing() override { gCalls += "~"; }
    void RegisterMessageHandlers() override
    {
        const BFMemberCallback handler(this, &Thing::HandleHello);
        BFGameObjectMgr::Instance()->RegisterMessageHandler(kHello, GetObjectID(), handler);
    }
    void UnregisterMessageHandlers() override
    {
        // Must cover each id that RegisterMessageHandlers uses, or the manager logs the object as
        // not cleaned up.
        BFGameObjectMgr::Instance()->ReleaseHandlerChain(kHello, GetObjectID());
    }
    void InitializeFromMessage(const BFGameMessage& setup) override { setup.Read(mValue); }
    // Counts like a hello, so messages passed on by HandlePlayerTakesObject show up in gCalls too.
    // The new message replaces the original, which the handler doesn't read.
    void HandleMessage(const BFGameMessage&) override { HandleHello(*BFGameMessage::Create(0)); }
    void HandleHello(const BFGameMessage&)
    {
        if (gAction) {
            // Emptied before the call. Otherwise an action that sends kHello to the same object
            // would call itself without end.
            std::exchange(gAction, {})();
        }
        gCalls += std::to_string(mValue); // the action must not have freed the object
    }
    const BFObjectState* GetSyncSource() const override { return &mState; }
    bool HasStateChanges() const override { return mChanged; }
    BFRef<BFObjectStateUpdate> MakeStateUpdate() override
    {
        // Lets a test see whether an update was built at all, not just whether one was sent.
        ++mUpdates;
        return mState.CreateUpdate();
    }
    std::uint16_t GetClassID() const override { return kClass; }
    void ReadBin(std::istream& in) override
    {
        BFGameObject::ReadBin(in);
        ReadBytes(in, mValue);
    }
    void WriteBin(std::ostream& out) const override
    {
        // The base class writes 7 bytes and the value takes 4, which gives the states of 11 bytes
        // used in the tests below.
        BFGameObject::WriteBin(out);
        WriteBytes(out, mValue);
    }

    std::int32_t mValue = 0;
    bool mChanged = false;
    int mUpdates = 0;

private:
    State mState;
};

class BFGameObjectMgrTest : public testing::Test {
protected:
    BFGameObjectMgrTest()
    {
        // The strings are global and would still hold the output of the previous test, including
        // the ~ of its objects.
        gCalls.clear();
        gLog.clear();
        BFLog* log = BFLog::Create(BFLog::kMain);
        log->SetEcho(false);
        log->SetCallback([](const std::string& text) { gLog += text; });
        BFClassUtils::Get()->RegisterCreator(
            kClass, [] { return BFRef<BFStreamable>(BFRef<Thing>::Take(new Thing)); });
        mMgr = BFGameObjectMgr::Instance();
        mMgr->Initialize();
    }
    ~BFGameObjectMgrTest() override
    {
        // Runs before the members are destroyed, so the other managers still exist while the
        // objects are deleted.
        BFGameObjectMgr::Destroy();
        BFLog::Create(BFLog::kMain);
    }

    static void Create(std::int32_t index, std::int32_t value, std::uint16_t classID = kClass)
    {
        // The payloads must have exactly the types that HandleCreateGameObject reads, hence the
        // casts. The value travels in a nested message, which Thing reads in
        // InitializeFromMessage.
        PostToLocalSlot(kMsgCreateGameObject, classID, index, std::int8_t(0), std::uint8_t(255),
                        BFGameMessage::Create(0, value));
    }
    static void Send(std::uint16_t id, std::int32_t index) { PostToLocalSlot(id, index); }
    static void Load(std::uint32_t index, std::uint16_t classID, std::string_view state)
    {
        PostToLocalSlot(kMsgLoadGameObject, index, classID, BFBinaryPayloadObject::Create(state));
    }
    static void SetState(std::uint32_t now, std::uint32_t before)
    {
        PostToLocalSlot(kMsgGameStateChanged, now, before);
    }
    static void ChangeTeam(std::uint16_t id, std::uint8_t slot, std::uint8_t kind)
    {
        PostToLocalSlot(id, slot, std::uint8_t(kPlayersTeam), kind);
    }
    // Unchecked, as these tests get no objects but Things into the table. Null stays null.
    Thing* Get(std::int32_t index) const { return static_cast<Thing*>(mMgr->GetObject(index)); }

    // As a member it is constructed before the constructor's body creates the object manager.
    TestManagers mManagers;
    BFGameObjectMgr* mMgr;
};

TEST_F(BFGameObjectMgrTest, MessagesReachTheHandlersOfTheirObjectInOrder)
{
    Create(0, 1);
    Create(2, 5);
    Thing other;
    other.mValue = 7;
    // A second handler in the chain of object 2. The message to 2 therefore adds 5 and then 7, and
    // the one to 0 adds 1.
    mMgr->RegisterMessageHandler(kHello, 2, BFMemberCallback(&other, &Thing::HandleHello));
    Send(kHello, 2);
    Send(kHello, 0);
    EXPECT_EQ(gCalls, "571");
    mMgr->ReleaseHandlerChain(kHello, 2);
    // 2 has lost its chain, 1 never had one, and the others lie outside the table. All four are
    // ignored without an entry in the log.
    for (const std::int32_t index : {2, 1, -1, 2000000000}) {
        Send(kHello, index);
    }
    EXPECT_EQ(gCalls, "571");
    EXPECT_EQ(gLog, "");
}

TEST_F(BFGameObjectMgrTest, HandlersMayChangeObjectsAndHandlers)
{
    // Each action runs in the handler of object 1, before that adds its value. In "1~" the object
    // was removed by the action but lived until its handler returned. In "11" the nested call and
    // the outer one both add their value.
    const struct {
        const char* name;
        std::function<void()> action;
        const char* calls;
    } kCases[] = {
        {"deletes itself", [] { Send(kMsgDeleteGameObjectNow, 1); }, "1~"},
        {"is replaced", [] { Create(1, 4); }, "1~"},
        {"releases its chain", [this] { mMgr->ReleaseHandlerChain(kHello, 1); }, "1"},
        {"has many more made",
         [] {
             // Index 32 and those above exceed the first 32 chain entries, so the chains are moved
             // while one of them is being delivered.
             for (int i = 2; i < 500; ++i)
                 Create(i, i);
         },
         "1"},
        {"ends the game", [] { SetState(3u << 24, 7u << 24); }, "1~"},
        {"sends to itself", [] { Send(kHello, 1); }, "11"},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        mMgr->ResetObjects();
        Create(1, 1);
        // Comes after the reset and the creation, as deleting the objects of the previous case
        // adds a ~ for each.
        gCalls.clear();
        gAction = c.action;
        Send(kHello, 1);
        EXPECT_EQ(gCalls, c.calls);
        // Frees the handlers released by this case before the next one begins.
        mMgr->Update();
    }
}

TEST_F(BFGameObjectMgrTest, VisitedObjectsMayDeleteEachOther)
{
    for (int i = 0; i < 4; ++i) {
        Create(i, i);
    }
    gAction = [] {
        Send(kMsgDeleteGameObjectNow, 3);
        Send(kMsgDeleteGameObjectNow, 1);
    };
    // Objects are visited from 3 down to 0. The handler of 3 deletes itself and 1, then adds its
    // value. 2 follows, the empty entry of 1 is skipped, and 0 comes last.
    PostToLocalSlot(kMsgPlayerTakesObject);
    EXPECT_EQ(gCalls, "~3~20"); // 1 is freed immediately, 3 after its handler returns
}

TEST_F(BFGameObjectMgrTest, DeletionWaitsForTheNextUpdateAndFreesTheIndex)
{
    EXPECT_EQ(mMgr->AllocateObjectIndex(), 0);
    EXPECT_EQ(mMgr->AllocateObjectIndex(), 1);
    Create(0, 3);
    Send(kMsgDeleteGameObject, 0);
    // Marked, but still in the table: the object can be reached although its index no longer
    // counts as active.
    EXPECT_NE(mMgr->GetObject(0), nullptr);
    EXPECT_FALSE(mMgr->IsObjectIndexActive(0));
    EXPECT_EQ(gLog, "");
    Send(kMsgDeleteGameObject, 0);
    EXPECT_THAT(gLog, HasSubstr("Attempted invalid deletion id 0"));
    mMgr->Update();
    EXPECT_EQ(gCalls, "~");
    EXPECT_EQ(mMgr->GetObject(0), nullptr);
    // 0 was freed with its object, while 1 is still reserved although no object was ever created
    // there.
    EXPECT_EQ(mMgr->AllocateObjectIndex(), 0);
}

TEST_F(BFGameObjectMgrTest, NewObjectReplacesTheOldOne)
{
    Create(0, 1);
    Send(kMsgDeleteGameObject, 0);
    Create(0, 2);
    // The first object was marked, so replacing it isn't worth a warning. Its index is still
    // queued for deletion at this point.
    EXPECT_EQ(gLog, "");
    mMgr->Update(); // must not delete the new object
    ASSERT_NE(Get(0), nullptr);
    Create(0, 3);
    EXPECT_THAT(gLog, HasSubstr("Overwriting game object not marked for deletion. "));
    Send(kHello, 0);
    // One ~ for each of the two replaced objects, then the value of the third. The handlers of the
    // first two went with them.
    EXPECT_EQ(gCalls, "~~3");
}

TEST_F(BFGameObjectMgrTest, InvalidCreationMessagesAreRejected)
{
    // The right length for a Thing, so that the loads below fail because of their index or class
    // and not because of the state.
    const std::string state(11, '\0');
    const struct {
        const char* name;
        std::function<void()> post;
    } kCases[] = {
        {"index below zero", [] { Create(-1, 0); }},
        {"huge index", [] { Create(2000000000, 0); }},
        {"unknown class", [] { Create(1, 0, 200); }},
        {"class of a value", [] { Create(1, 0, 8); }},
        {"class beyond the table", [] { Create(1, 0, 60000); }},
        {"no payloads", [] { PostToLocalSlot(kMsgCreateGameObject); }},
        {"load at a huge index", [&] { Load(2000000000, kClass, state); }},
        {"load of an unknown class", [&] { Load(1, 200, state); }},
        {"owner of nothing", [] { Send(kMsgSetObjectOwner, 1); }},
        {"huge highest index", [] { Send(kMsgSetHighestObjectId, 2000000000); }},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        // Cleared for each case, so that every one has to leave its own entry in the log.
        gLog.clear();
        c.post();
        EXPECT_NE(gLog, "");
        EXPECT_EQ(mMgr->GetObject(1), nullptr);
    }
    std::ostringstream world;
    mMgr->WriteBin(world);
    // The failed creations at index 1 still raised the highest index, while -1 and 2000000000 were
    // refused before they could count.
    EXPECT_EQ(world.str(), std::string("\1\0\0\0\0\0\0\0", 8)); // the highest requested index, no objects
}

TEST_F(BFGameObjectMgrTest, ObjectsSurviveSavingAndLoading)
{
    Create(3, 30);
    Create(40, 400);
    Create(5, 50);
    // Marked objects aren't saved, so the size below covers two objects, and 5 must be missing
    // after loading.
    Send(kMsgDeleteGameObject, 5);
    std::stringstream world;
    mMgr->WriteBin(world);
    EXPECT_EQ(world.str().size(), 8u + 2 * (8 + 11));
    mMgr->Notify(0);

    Create(3, 0); // an existing object isn't replaced but reads its state
    const Thing* old = Get(3);
    mMgr->ReadBin(world);
    EXPECT_EQ(Get(3), old);
    EXPECT_EQ(old->mValue, 30);
    ASSERT_NE(Get(40), nullptr);
    EXPECT_EQ(Get(40)->mValue, 400);
    EXPECT_EQ(Get(40)->GetObjectID(), 40);
    EXPECT_EQ(Get(5), nullptr);
    EXPECT_EQ(gLog, "");

    // The stream ends with 2 bytes of length and 11 of state, so the low byte of the length is 13
    // from the end. Raising it from 11 to 12 and adding a byte leaves one that the object doesn't
    // read.
    std::string tooLong = world.str();
    tooLong[tooLong.size() - 13] = 12; // length of the last object's state
    tooLong += '\0';
    mMgr->Notify(0);
    // The first world claims 0x7fffffff objects but holds just the start of one: index 0, class 62
    // and a length of 65535 without any state.
    for (const std::string& bytes :
         {std::string("\1\0\0\0\xff\xff\xff\x7f\0\0\0\0\x3e\0\xff\xff", 16), tooLong}) {
        std::stringstream damaged(bytes);
        mMgr->ReadBin(damaged);
        EXPECT_TRUE(damaged.fail());
        EXPECT_EQ(Get(0), nullptr);
        EXPECT_EQ(Get(40), nullptr) << "object is half loaded";
    }
}

TEST_F(BFGameObjectMgrTest, LoadedStateCannotChangeIdOrClass)
{
    Create(1, 1);
    // The first four bytes claim the id 9, which the object must not take over. The last four hold
    // the value 8.
    Load(1, kClass, std::string("\x09\0\0\0\0\xff\1\x08\0\0\0", 11));
    EXPECT_EQ(Get(1)->GetObjectID(), 1);
    EXPECT_EQ(Get(1)->mValue, 8);
    // The length fits, so only the class can be the reason for refusing it. The object must not
    // have read any of it.
    Load(1, 75, std::string(11, '\0'));
    EXPECT_EQ(Get(1)->mValue, 8);
    EXPECT_NE(gLog, "");
}

TEST_F(BFGameObjectMgrTest, StatesAreSentOnlyToMachinesThatNeedThem)
{
    using M = BFGameMessage;
    constexpr std::uint64_t kNothing = 0;
    // sentTo has one bit for each machine, so 0b1100 stands for machines 2 and 3. Rows that expect
    // no message list kReliable, because kind is reset to that before each update.
    const struct {
        const char* name;
        std::uint8_t local, owner;
        bool dirty, changed;
        std::uint64_t sentTo;
        M::DeliveryKind kind;
    } kCases[] = {
        {"host, nothing new", 0, 0, false, false, kNothing, M::kReliable},
        {"host, a change goes to the others", 0, 0, false, true, 0b1100, M::kUnreliable},
        {"host, a change by a client does not go back", 0, 2, false, true, 0b1000, M::kUnreliable},
        {"host, the whole state goes to the owner too", 0, 2, true, false, 0b1100, M::kReliable},
        {"client, its own object goes to the host", 2, 2, false, true, 0b0001, M::kUnreliable},
        {"client, only changes", 2, 2, true, false, kNothing, M::kReliable},
        {"client, another's object", 2, 0, true, true, kNothing, M::kReliable},
    };
    // Static, so that the lambda can use them without a capture.
    static std::uint64_t sentTo;
    static M::DeliveryKind kind;
    OzeMessageMgr::Get()->SetRemoteSender([](BFGameMessage& message, BFStreamable*) {
        sentTo = message.GetDestination();
        kind = message.GetDeliveryKind();
    });
    Create(0, 0);
    ChangeTeam(kMsgSlotJoinsTeam, 4, 3); // machines 2 and 3
    ChangeTeam(kMsgSlotJoinsTeam, 6, 3);
    mMgr->SetStateBroadcast(true);
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        mManagers.rules.SetLocalMachine(0, false);
        if (c.local != 0) {
            mManagers.rules.SetLocalMachine(c.local, false);
        }
        Get(0)->SetOwnerSlot(c.owner);
        Get(0)->SetNetDirty(c.dirty);
        Get(0)->mChanged = c.changed;
        sentTo = kNothing;
        kind = M::kReliable;
        // BroadcastStates returns early in this state and leaves the dirty flag set, so the update
        // after the next change of state still has something to send.
        SetState(6u << 24, 0);
        mMgr->Update();
        EXPECT_EQ(sentTo, kNothing); // not before play starts
        SetState(7u << 24, 0);
        mMgr->Update();
        EXPECT_EQ(sentTo, c.sentTo);
        EXPECT_EQ(kind, c.kind);
    }
    mManagers.rules.SetLocalMachine(0, false);
    sentTo = kNothing;
    PostToLocalSlot(kMsgPushObjectStates); // full states, even without changes
    EXPECT_EQ(sentTo, 0b1100u);
    EXPECT_EQ(kind, M::kReliable);

    ChangeTeam(kMsgSlotLeavesTeam, 4, 1);
    ChangeTeam(kMsgSlotLeavesTeam, 6, 1);
    Get(0)->mChanged = true;
    Get(0)->mUpdates = 0;
    mMgr->Update();
    EXPECT_EQ(Get(0)->mUpdates, 0) << "no update is built without other machines";
}

TEST_F(BFGameObjectMgrTest, JoiningMachineReceivesAllObjects)
{
    static std::vector<std::uint16_t> sent;
    // A static vector keeps its content if the test is repeated in the same process.
    sent.clear();
    OzeMessageMgr::Get()->SetRemoteSender([](BFGameMessage& message, BFStreamable*) {
        // Bit 2 alone, for the machine passed to SendAllObjectStates.
        EXPECT_EQ(message.GetDestination(), 0b100u);
        sent.push_back(message.GetID());
    });
    Create(0, 0);
    Create(9, 0);
    mMgr->SendAllObjectStates(2);
    // The highest index comes first, followed by one load message for each object.
    EXPECT_THAT(sent, testing::ElementsAre(kMsgSetHighestObjectId, kMsgLoadGameObject, kMsgLoadGameObject));
}

TEST_F(BFGameObjectMgrTest, ReplayOwnsAllObjectsUntilItEnds)
{
    Create(0, 0);
    Get(0)->SetOwnerSlot(2);
    ChangeTeam(kMsgSlotJoinsTeam, GetSlotOfMachine(kReplayMachine), 2);
    EXPECT_EQ(Get(0)->GetOwnerSlot(), kReplayMachine);
    // Created during the replay, so it has no saved owner and must keep owner 0 when the replay
    // ends.
    Create(1, 0);
    ChangeTeam(kMsgSlotLeavesTeam, GetSlotOfMachine(kReplayMachine), 1);
    EXPECT_EQ(Get(0)->GetOwnerSlot(), 2);
    EXPECT_EQ(Get(1)->GetOwnerSlot(), 0);
}

TEST_F(BFGameObjectMgrTest, OnlyReturningToTheMenusDeletesAllObjects)
{
    Create(0, 0);
    SetState(7u << 24, 3u << 24);
    EXPECT_NE(Get(0), nullptr);
    // Not in the manager's table, so nothing releases its chain and Release has to report and drop
    // it.
    Thing leaky;
    mMgr->RegisterMessageHandler(kHello + 1, 6, BFMemberCallback(&leaky, &Thing::HandleHello));
    SetState(3u << 24, 7u << 24);
    EXPECT_EQ(Get(0), nullptr);
    EXPECT_THAT(gLog, HasSubstr("did not clean up game object id: 6"));
    // The manager is still subscribed to this id after Release, so the message arrives but finds a
    // row without entries. kHello + 1 is the 2360 in the log.
    Send(kHello + 1, 6);
    EXPECT_THAT(gLog, HasSubstr("unregistered message id: 2360 sent to game object id: 6"));
    // The single ~ comes from object 0. The other Thing is still alive here, and its handler was
    // never called.
    EXPECT_EQ(gCalls, "~");
}

} // namespace
