/*
 * Checks the order, timing and addressing of message delivery, and how payloads survive a stream.
 * Listeners append their mark to the shared string gCalls, so that one comparison shows which
 * handlers ran and in what order. Each test starts with an empty trace, and the fixture's Post
 * clears it again before posting, while a plain PostToLocalSlot or Update adds to it. The last
 * three tests use messages alone, without listeners.
 */
#include "common/code/framework/OzeMessageMgr.h"

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFVector3.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/TestManagers.h"

#include <gmock/gmock.h>
#include <sstream>
#include <string>

namespace {

using testing::HasSubstr;

constexpr std::uint16_t kId = 3000;

std::string gCalls;

struct Listener {
    char mark;
    std::function<void()> action = [] {};
    void Handle(const BFGameMessage&)
    {
        // Marked before the action, so calls that the action causes appear after this one.
        gCalls += mark;
        action();
    }
    void Listen(int priority = 0)
    {
        OzeMessageMgr::Get()->RegisterHandler(kId, BFMemberCallback(this, &Listener::Handle), priority);
    }
    void Leave() { OzeMessageMgr::Get()->UnregisterHandler(kId, this); }
};

class OzeMessageMgrTest : public testing::Test {
protected:
    OzeMessageMgrTest() { gCalls.clear(); }
    static std::string Post()
    {
        gCalls.clear();
        PostToLocalSlot(kId);
        return gCalls;
    }
    TestManagers mManagers;
};

TEST_F(OzeMessageMgrTest, HandlersAreCalledByPriorityThenNewestFirst)
{
    Listener a{'a'}, b{'b'}, c{'c'};
    a.Listen();
    b.Listen(5);
    c.Listen();
    // The handler with priority 5 leads; the other two share priority 0, and the one marked c
    // registered later.
    EXPECT_EQ(Post(), "bca");
    a.Listen(9); // replaces its first handler
    EXPECT_EQ(Post(), "abc");
}

TEST_F(OzeMessageMgrTest, HandlersMayChangeTheListTheyAreCalledFrom)
{
    auto doomed = std::make_unique<Listener>(Listener{'d'});
    Listener late{'l'}, killer{'k'}, self{'s'};
    doomed->Listen();
    self.Listen(1);
    killer.Listen(2);
    killer.action = [&] {
        if (doomed) {
            doomed->Leave();
            doomed.reset();
            late.Listen();
        }
    };
    self.action = [&] { self.Leave(); };
    // The late listener enters with priority 0 behind the running killer and is reached in the
    // same pass. The doomed one is flagged and skipped, though its object is gone, and self
    // completes the call in which it leaves.
    EXPECT_EQ(Post(), "ksl");
    OzeMessageMgr::Get()->Update();
    EXPECT_EQ(Post(), "kl");
}

TEST_F(OzeMessageMgrTest, HandlersAreFoundThroughAnyBaseClass)
{
    struct First {
        virtual ~First() = default;
        int value = 0;
    };
    struct Second {
        // Runs after the Whole part is destroyed, and the key made from this pointer must still
        // match the registered one.
        virtual ~Second() { OzeMessageMgr::Get()->UnregisterHandler(kId + 1, this); }
        void Handle(const BFGameMessage&) { gCalls += 'h'; }
        int value = 0;
    };
    // The two bases have different addresses, so comparing plain pointers would not match a First
    // with a handler registered through Second.
    struct Whole : First, Second {};

    OzeMessageMgr* const messages = OzeMessageMgr::Get();
    {
        Whole whole;
        Second* const second = &whole;
        for (const std::uint16_t id : {kId, std::uint16_t(kId + 1)}) {
            messages->RegisterHandler(id, BFMemberCallback(second, &Second::Handle));
        }
        EXPECT_EQ(Post(), "h");
        messages->UnregisterHandler(kId, static_cast<First*>(&whole));
        EXPECT_EQ(Post(), "");
        PostToLocalSlot(kId + 1);
        EXPECT_EQ(gCalls, "h");
    }
    PostToLocalSlot(kId + 1);
    EXPECT_EQ(gCalls, "h"); // the destructor has unregistered the other handler
}

TEST_F(OzeMessageMgrTest, OnlyDeferredMessagesWaitForTheNextUpdate)
{
    Listener outer{'o'};
    int posts = 0;
    outer.action = [&] {
        // Only the first call posts, or the nested post would recurse without end.
        if (++posts == 1) {
            PostToLocalSlot(kId);
            DispatchMessageToLocal(kId);
            gCalls += '.';
        }
    };
    outer.Listen();
    // The nested post runs within the first call, before the dot; the deferred one is still
    // waiting.
    EXPECT_EQ(Post(), "oo.");
    OzeMessageMgr::Get()->Update();
    EXPECT_EQ(gCalls, "oo.o");
}

TEST_F(OzeMessageMgrTest, HeldMessagesAreDeliveredWhenTheHoldEnds)
{
    const auto hold = [](bool on) {
        // Dispatch ignores the hold. A release sent with Post would itself be queued and so could
        // not end the hold.
        OzeMessageMgr::Get()->Dispatch(*BFGameMessage::Create(kMsgHoldDispatch, on));
    };
    Listener a{'a'};
    a.Listen();
    hold(true);
    EXPECT_EQ(Post(), "");
    hold(false);
    EXPECT_EQ(gCalls, "a");
    hold(false); // an extra release has no effect
    EXPECT_EQ(Post(), "a");
}

TEST_F(OzeMessageMgrTest, NetworkReceivesOnlyRemoteDestinations)
{
    // Static because the callback stays with the manager after this function's locals are gone.
    static std::uint64_t sent;
    OzeMessageMgr::Get()->SetRemoteSender([](BFGameMessage& m, BFStreamable*) { sent = m.GetDestination(); });
    // Bit 0 is this machine. The first case goes both ways, with 0b1000 left for the network; the
    // second is only sent, the third is local only and ignores its destination, and the fourth
    // reaches nobody.
    const struct {
        std::uint64_t destination;
        bool localOnly;
        std::uint64_t sent;
        const char* calls;
    } kCases[] = {
        {0b1001, false, 0b1000, "a"}, {0b1000, false, 0b1000, ""}, {0b1000, true, 0, "a"}, {0, false, 0, ""}};
    Listener a{'a'};
    a.Listen();
    for (const auto& c : kCases) {
        sent = 0;
        gCalls.clear();
        const BFRef<BFGameMessage> message = BFGameMessage::Create(kId);
        message->SetDestinationMask(c.destination);
        message->SetLocalOnly(c.localOnly);
        OzeMessageMgr::Get()->Post(*message);
        EXPECT_EQ(sent, c.sent);
        EXPECT_EQ(gCalls, c.calls);
    }
}

TEST_F(OzeMessageMgrTest, IdsOutOfRangeAreRefused)
{
    Listener a{'a'};
    OzeMessageMgr::Get()->RegisterHandler(3201, BFMemberCallback(&a, &Listener::Handle));
    PostToLocalSlot(65535);
    EXPECT_EQ(gCalls, "");
}

BFRef<BFGameMessage> SendThrough(const BFGameMessage& sent)
{
    std::stringstream stream;
    sent.WriteBin(stream);
    BFRef<BFGameMessage> read = BFGameMessage::Create(0);
    read->ReadBin(stream);
    return read;
}

// The value must arrive unchanged, and only as its own type.
template <class T, class Other> void ExpectRoundTrip(const T& value)
{
    // The leading bool puts the value at index 1, so Read must step over a payload of another type
    // first.
    const BFRef<BFGameMessage> read = SendThrough(*BFGameMessage::Create(kId, true, value));
    bool first = false;
    T second{};
    Other other{};
    EXPECT_EQ(read->GetID(), kId);
    EXPECT_TRUE(read->Read(first, second));
    EXPECT_TRUE(first);
    EXPECT_TRUE(second == value);
    EXPECT_FALSE(read->Get(1, other));
    EXPECT_TRUE(other == Other{});
}

TEST_F(OzeMessageMgrTest, PayloadsKeepTheirTypes)
{
    ExpectRoundTrip<bool, std::uint8_t>(true);
    ExpectRoundTrip<std::int8_t, bool>(-3);
    // 200 does not fit the signed type of the same size, so a mix-up of the two would show; 65000
    // and 4000000000 below do the same for 16 and 32 bits.
    ExpectRoundTrip<std::uint8_t, std::int8_t>(200);
    ExpectRoundTrip<std::int16_t, std::uint16_t>(-300);
    ExpectRoundTrip<std::uint16_t, std::int16_t>(65000);
    ExpectRoundTrip<std::int32_t, std::uint32_t>(-70000);
    ExpectRoundTrip<std::uint32_t, std::int32_t>(4000000000);
    ExpectRoundTrip<std::int64_t, std::int32_t>(-5000000000);
    ExpectRoundTrip<BFVector3, float>({1, 0, -2});
    ExpectRoundTrip<BFString, bool>("yard");

    enum Small : std::uint8_t { kSmall = 7 };
    int here = 0;
    const std::array<std::uint8_t, 3> bytes = {1, 2, 3};
    const BFRef<BFGameMessage> inner = BFGameMessage::Create(kId + 1, BFQuaternion{0, 0, 1, 0});
    // This message is read in place, as its pointer has a meaning only in this process; the nested
    // one goes through a stream below.
    const BFRef<BFGameMessage> message =
        BFGameMessage::Create(kId, kSmall, 1.5f, "yard", &here, bytes, inner);
    std::uint8_t small = 0;
    float part = 0;
    BFString text;
    void* pointer = nullptr;
    std::span<const std::uint8_t> binary;
    BFRef<BFGameMessage> object;
    BFQuaternion turn;
    ASSERT_TRUE(message->Read(small, part, text, pointer, binary, object));
    EXPECT_EQ(small, kSmall);
    EXPECT_EQ(part, 1.5f);
    EXPECT_EQ(text, "yard");
    EXPECT_EQ(pointer, &here);
    EXPECT_TRUE(std::ranges::equal(binary, bytes));
    EXPECT_EQ(object, inner);
    EXPECT_TRUE(SendThrough(*object)->Read(turn));
    EXPECT_EQ(turn.z, 1);
}

TEST_F(OzeMessageMgrTest, ReadRefusesWrongAndMissingPayloadsButNotOptionalOnes)
{
    const TestLog log;
    // The 5 is stored as std::int32_t, so reading it as std::uint32_t is refused even though the
    // value would fit.
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kId, 5);
    std::int32_t number = 0;
    std::uint32_t wrong = 1;
    std::optional<bool> last;
    EXPECT_TRUE(message->Read(number, last));
    EXPECT_FALSE(last);
    EXPECT_EQ(log.Take(), "");
    EXPECT_FALSE(message->Read(wrong));
    EXPECT_THAT(log.Take(), HasSubstr("Refused message 3000 from machine 0"));
    // The first payload matches, but there is no second, and the failed read leaves the variable
    // at 1.
    EXPECT_FALSE(message->Read(number, wrong));
    EXPECT_EQ(wrong, 1u);
    message->Add(true);
    EXPECT_TRUE(message->Read(number, last));
    EXPECT_EQ(last, true);
    std::optional<float> other;
    EXPECT_FALSE(message->Read(number, other)); // present, but of another type
}

TEST_F(OzeMessageMgrTest, UnknownPayloadClassFailsTheStream)
{
    // The explicit length keeps the zero bytes; a string built from the pointer alone would end at
    // the first of them.
    std::stringstream stream(std::string("\xb8\x0b\0\0\0\x02\x08\0\1\0\0\0\x2c\x01", 14));
    const BFRef<BFGameMessage> read = BFGameMessage::Create(0);
    read->ReadBin(stream);
    EXPECT_TRUE(stream.fail());
    EXPECT_EQ(read->GetPayloadCount(), 1u);
}

} // namespace
