#include "common/code/framework/OzeMessageMgr.h"

#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFTypedValues.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>
#include <sstream>
#include <string>

namespace {

constexpr std::uint16_t kId = 3000;

std::string gCalls;

struct Listener {
    char mark;
    std::function<void()> action = [] {};
    void Handle(const BFGameMessage&)
    {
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
        PostToLocalSlot(*BFGameMessage::Create(kId));
        return gCalls;
    }
    TestManagers mManagers;
};

TEST_F(OzeMessageMgrTest, HigherPrioritiesComeFirstAndOfEqualsTheNewest)
{
    Listener a{'a'}, b{'b'}, c{'c'};
    a.Listen();
    b.Listen(5);
    c.Listen();
    EXPECT_EQ(Post(), "bca");
    a.Listen(9); // takes the place of its first handler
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
    EXPECT_EQ(Post(), "ksl");
    OzeMessageMgr::Get()->Update();
    EXPECT_EQ(Post(), "kl");
}

TEST_F(OzeMessageMgrTest, PostsFromAHandlerAreDeliveredAtOnceAndDeferredOnesWithTheNextUpdate)
{
    Listener outer{'o'};
    int posts = 0;
    outer.action = [&] {
        if (++posts == 1) {
            PostToLocalSlot(*BFGameMessage::Create(kId));
            DispatchMessageToLocal(*BFGameMessage::Create(kId));
            gCalls += '.';
        }
    };
    outer.Listen();
    EXPECT_EQ(Post(), "oo.");
    OzeMessageMgr::Get()->Update();
    EXPECT_EQ(gCalls, "oo.o");
}

TEST_F(OzeMessageMgrTest, AHoldKeepsMessagesUntilItsEnd)
{
    const auto hold = [](bool on) {
        const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgHoldDispatch);
        message->AddBool(on);
        message->SetDestination(0);
        OzeMessageMgr::Get()->Dispatch(*message);
    };
    Listener a{'a'};
    a.Listen();
    hold(true);
    EXPECT_EQ(Post(), "");
    hold(false);
    EXPECT_EQ(gCalls, "a");
    hold(false); // one too many changes nothing
    EXPECT_EQ(Post(), "a");
}

TEST_F(OzeMessageMgrTest, RemoteDestinationsGoToTheNetworkWithoutOurs)
{
    static std::uint64_t sent;
    OzeMessageMgr::Get()->SetRemoteSender([](BFGameMessage& m, BFStreamable*) { sent = m.GetDestination(); });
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
    PostToLocalSlot(*BFGameMessage::Create(65535));
    EXPECT_EQ(gCalls, "");
}

TEST_F(OzeMessageMgrTest, MessagesSurviveTheirBinaryForm)
{
    const BFRef<BFGameMessage> sent = BFGameMessage::Create(kId);
    sent->AddBool(true);
    sent->AddUShort(7);
    sent->AddFloat3({1, 0, -2});
    sent->AddString("yard");
    const std::array<std::uint8_t, 3> bytes = {1, 2, 3};
    sent->AddObject(BFBinaryPayloadObject::Create(bytes));
    std::stringstream stream;
    sent->WriteBin(stream);

    const BFRef<BFGameMessage> read = BFGameMessage::Create(0);
    read->ReadBin(stream);
    EXPECT_EQ(read->GetID(), kId);
    ASSERT_EQ(read->GetPayloadCount(), 5u);
    bool flag = false;
    std::uint16_t number = 0;
    BFVector3 vector;
    EXPECT_TRUE(read->GetBool(0, flag) && flag);
    EXPECT_TRUE(read->GetUShort(1, number));
    EXPECT_EQ(number, 7);
    EXPECT_TRUE(read->GetFloat3(2, vector));
    EXPECT_EQ(vector, (BFVector3{1, 0, -2}));
    EXPECT_STREQ(read->GetString(3), "yard");
    EXPECT_EQ(read->GetBinary(4, 2), nullptr);
    ASSERT_NE(read->GetBinary(4, 3), nullptr);
    EXPECT_EQ(read->GetBinary(4, 3)[2], 3);
}

TEST_F(OzeMessageMgrTest, WrongAndMissingPayloadsLeaveTheVariableAlone)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kId);
    message->AddInt(5);
    std::uint32_t value = 1;
    EXPECT_FALSE(message->GetUInt(0, value));
    EXPECT_FALSE(message->GetUInt(1, value));
    EXPECT_EQ(value, 1u);
    EXPECT_EQ(message->GetString(0), nullptr);
}

TEST_F(OzeMessageMgrTest, AnUnknownPayloadClassEndsTheReading)
{
    std::stringstream stream(std::string("\xb8\x0b\0\0\0\x02\x08\0\1\0\0\0\x2c\x01", 14));
    const BFRef<BFGameMessage> read = BFGameMessage::Create(0);
    read->ReadBin(stream);
    EXPECT_TRUE(stream.fail());
    EXPECT_EQ(read->GetPayloadCount(), 1u);
}

} // namespace
