/*
 * Tests servers, clients and address sets over a simulated network by comparing the events they
 * log. Classes derived from the real sets turn callbacks into lines such as "5 from 1", a user id
 * and the slot it came from. The fixture's Run lets simulated time pass and updates the sets in
 * mSets, so a test makes a program hang by leaving its set out of that list. Connecting and
 * sending take effect during Run, so checks of the log follow it.
 */
#include "common/code/network/transport/BFNetSet.h"

#include "common/code/network/transport/BFAddressSet.h"
#include "common/code/network/transport/BFClient.h"
#include "common/code/network/transport/BFServer.h"
#include "common/code/network/transport/BFTransportDataMessage.h"
#include "common/code/network/transport/TestNetwork.h"

#include <gmock/gmock.h>

namespace {

using Log = std::vector<std::string>;

BFTransportDataMessage Make(std::uint16_t userID, const std::string& text = "")
{
    BFNetStream body;
    body.WriteString(text);
    return BFTransportDataMessage(userID, body);
}

// Logs the events of a set.
template <class Set> class Noting : public Set {
public:
    using Set::Set;
    void OnData(int slot, std::uint16_t userID, BFNetStream&) override
    {
        Note(std::to_string(userID) + " from", slot);
    }
    void OnDataFrom(const BFAddress&, std::uint16_t userID, BFNetStream&) override
    {
        mLog.push_back(std::to_string(userID) + " from address");
    }
    void Note(const std::string& what, int slot) { mLog.push_back(what + ' ' + std::to_string(slot)); }
    Log TakeLog() { return std::exchange(mLog, {}); }

    Log mLog;
};

class TestServer final : public Noting<BFServer> {
public:
    using Noting::Noting;
    void OnClientJoined(int slot) override { Note("joined", slot); }
    void OnClientLeft(int slot) override { Note("left", slot); }
    int GetMaxSlots() const override { return mMaxSlots; }

    // The server asks for each newcomer, so a test can change this before clients connect. With 2,
    // a third client is turned away.
    int mMaxSlots = 2;
};

class TestClient final : public Noting<BFClient> {
public:
    using Noting::Noting;
    void OnConnected(int slot) override { Note("connected", slot); }
    void OnDisconnected(int slot) override { Note("disconnected", slot); }
    void OnConnectionFailed(int slot) override { Note("failed", slot); }
    void OnData(int slot, std::uint16_t userID, BFNetStream& body) override
    {
        // Logged before disconnecting, so "99 from -1" comes ahead of "disconnected -1".
        Noting::OnData(slot, userID, body);
        if (userID == 99) { // disconnects in the middle of its messages
            Disconnect();
        }
    }
};

// Reports only the first difference, as whole logs are too long.
testing::AssertionResult IsSame(const Log& log, const Log& expected)
{
    // Stops at the end of the shorter log, so the logs are equal if both ends are reached. With
    // {a} against {a, b} the result is "after 1 of 2: nothing".
    const auto [found, wanted] = std::ranges::mismatch(log, expected);
    if (found == log.end() && wanted == expected.end()) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << "after " << found - log.begin() << " of " << expected.size() << ": "
                                       << (found == log.end() ? "nothing" : *found);
}

class BFNetSetTest : public testing::Test {
protected:
    void Run(unsigned milliseconds = 2000)
    {
        mNetwork.Run(milliseconds, [this] {
            for (BFNetSet* set : mSets) {
                set->UpdateReceive();
                set->UpdateSend();
            }
        });
    }
    bool Connect(BFClient& client)
    {
        // This just starts connecting: success or failure shows in the client's log after a Run.
        return client.Connect(mHost.GetLocalAddress(BFAddress::kOrdered, BFAddress::kListenPort));
    }

    // Declared first, so that it is destroyed last: the sets below hold references to its
    // machines.
    TestNetwork mNetwork;
    BFWinKTPNetworkInfo& mHost = mNetwork.Add();
    TestServer mServer{mHost};
    TestClient mFirst{mNetwork.Add()}, mSecond{mNetwork.Add()}, mThird{mNetwork.Add()};
    std::vector<BFNetSet*> mSets = {&mServer, &mFirst, &mSecond, &mThird};
};

TEST_F(BFNetSetTest, ClientsJoinTalkAndLeave)
{
    ASSERT_TRUE(mServer.AcceptConnections());
    ASSERT_TRUE(Connect(mFirst));
    Run();
    EXPECT_EQ(mServer.TakeLog(), Log{"joined 1"});
    EXPECT_EQ(mFirst.TakeLog(), Log{"connected 1"});
    ASSERT_TRUE(Connect(mSecond));
    Run();
    ASSERT_TRUE(Connect(mThird)); // one too many
    Run();
    EXPECT_EQ(mThird.TakeLog(), Log{"failed -1"});
    EXPECT_EQ(mServer.TakeLog(), Log{"joined 2"});
    EXPECT_EQ(mSecond.TakeLog(), Log{"connected 2"});

    BFAddress address;
    EXPECT_TRUE(mServer.GetClientAddress(2, address));
    EXPECT_TRUE(address.SameEndpoint(TestNetwork::GetRaw(3)));

    EXPECT_TRUE(mFirst.SendReliable(Make(5), kServerSlot));
    EXPECT_TRUE(mSecond.SendUnreliable(Make(6), kServerSlot));
    EXPECT_TRUE(mSecond.SendVoice(Make(7), kServerSlot));
    mServer.SendToSlots(Make(8), {1, 2});
    mServer.SendUnreliableToSlots(Make(9), {2});
    mServer.SendVoiceToSlots(Make(10), {1});
    Run(200);
    // Unreliable and voice messages are logged with a slot too, which the server has to find by
    // the sender's address if they come over a shared link.
    EXPECT_EQ(mServer.TakeLog(), (Log{"5 from 1", "6 from 2", "7 from 2"}));
    EXPECT_EQ(mFirst.TakeLog(), (Log{"8 from -1", "10 from -1"}));
    EXPECT_EQ(mSecond.TakeLog(), (Log{"8 from -1", "9 from -1"}));

    mServer.SetMuted(1, true);
    mFirst.SendReliable(Make(11), kServerSlot);
    mServer.SendReliable(Make(99), 2);
    mServer.SendReliable(Make(12), 2);
    Run(500);
    // Message 11 is missing because slot 1 is muted, but the muted client stays connected.
    EXPECT_EQ(mServer.TakeLog(), Log{"left 2"});
    // 12 was sent right behind 99, but isn't delivered once handling 99 has disconnected the
    // client.
    EXPECT_EQ(mSecond.TakeLog(), (Log{"99 from -1", "disconnected -1"}));
    mServer.RemoveSlot(1);
    Run(500);
    EXPECT_EQ(mServer.TakeLog(), Log{"left 1"});
    EXPECT_EQ(mFirst.TakeLog(), Log{"disconnected -1"});
    EXPECT_FALSE(mFirst.SendReliable(Make(1), kServerSlot));
    ASSERT_TRUE(Connect(mFirst)); // reconnecting is allowed
    Run();
    EXPECT_EQ(mFirst.TakeLog(), Log{"connected 1"});
}

// A returning client must not be kept out of its slot by its own dead connection, or be given slot
// 2 beside it.
TEST_F(BFNetSetTest, ReturningClientGetsItsOldSlot)
{
    mServer.AcceptConnections();
    BFWinKTPNetworkInfo& machine = mNetwork.Add();
    for (const bool isNewProgram : {false, true}) { // a new program reuses the old port number
        SCOPED_TRACE(isNewProgram);
        auto old = std::make_unique<TestClient>(machine);
        mSets = {&mServer, old.get()};
        ASSERT_TRUE(Connect(*old));
        Run();
        mServer.TakeLog();
        // Taken off the list before it is destroyed, because Run calls the sets in it.
        mSets = {&mServer};
        mNetwork.mLine.loss = 1; // the client vanishes silently
        old.reset();
        Run();
        mNetwork.mLine.loss = 0;
        BFKTPMultiplexer& ports = machine.GetMultiplexer();
        // Skipped in the first pass. In the second, using up the numbers in turn brings the
        // allocation back round to the one that the old client had.
        for (int i = 1; isNewProgram && i < BFAddress::kSecondaryPort; ++i) {
            ports.ReleasePort(ports.AllocatePort(BFKTPPort::kOrdered));
        }
        TestClient client(machine);
        mSets = {&mServer, &client};
        ASSERT_TRUE(Connect(client));
        Run();
        client.SendUnreliable(Make(7), kServerSlot);
        Run(200);
        // The old connection must end before the new one looks for a slot, or this would be
        // "joined 2".
        EXPECT_EQ(mServer.TakeLog(), (Log{"left 1", "joined 1", "7 from 1"}));
        client.Disconnect();
        Run();
        mServer.TakeLog();
    }
}

TEST_F(BFNetSetTest, UnreliableMessagesShareDatagrams)
{
    // Set before the links are opened, as the server passes the size on when it opens them.
    mServer.SetBufferSize(300); // smaller than a datagram
    mFirst.SetBufferSize(300);
    mServer.AcceptConnections();
    Connect(mFirst);
    Run();
    mServer.TakeLog();
    Log expected;
    for (std::uint16_t id = 1; id <= 60; ++id) { // more than the ten datagrams that can be queued
        // Includes lengths equal to a data message's type, and bodies that look like a data message.
        mFirst.SendUnreliable(Make(id, std::string(id % 12, '\0')), kServerSlot);
        expected.push_back(std::to_string(id) + " from 1");
    }
    Run(200);
    // Order isn't promised for unreliable messages, but none of the 60 may be missing or doubled.
    EXPECT_THAT(mServer.TakeLog(), testing::UnorderedElementsAreArray(expected));
}

TEST_F(BFNetSetTest, UnresponsiveClientsDoNotBlockOthers)
{
    // Makes 1000 messages per round. The ids start above 99, which would disconnect a client.
    constexpr std::uint16_t kFirst = 100, kEnd = 1100; // more than a mission start sends
    std::vector<std::unique_ptr<TestClient>> others;
    BFNetSet::SlotSet slots = {1};
    mServer.mMaxSlots = 5;
    mServer.AcceptConnections();
    Connect(mFirst);
    // mFirst must be in slot 1 before the others start to connect.
    Run(500);
    for (std::uint8_t slot = 2; slot <= mServer.mMaxSlots; ++slot) {
        others.push_back(std::make_unique<TestClient>(mNetwork.Add()));
        mSets.push_back(others.back().get());
        ASSERT_TRUE(Connect(*others.back()));
        slots.insert(slot);
    }
    Run();
    for (Log* log : {&mServer.mLog, &mFirst.mLog}) {
        log->clear();
    }
    // The others are no longer updated, though their machines are still on the network.
    const std::vector<BFNetSet*> all = std::exchange(mSets, {&mServer, &mFirst});
    Log expected;
    for (std::uint16_t id = kFirst; id < kEnd; ++id) {
        expected.push_back(std::to_string(id) + " from -1");
    }
    const auto sendToAll = [&] {
        for (std::uint16_t id = kFirst; id < kEnd; ++id) {
            mServer.SendToSlots(Make(id, std::string(300, 'x')), slots);
        }
    };

    sendToAll(); // while the others load a map
    Run(20000);
    EXPECT_TRUE(IsSame(mFirst.TakeLog(), expected));
    Run(50000);
    // After 70 seconds without reading anything, the hung clients must still be connected.
    EXPECT_EQ(mServer.TakeLog(), Log{});
    mSets = all;
    Run(20000);
    for (const auto& client : others) {
        Log log = client->TakeLog();
        log.erase(log.begin()); // "connected"
        EXPECT_TRUE(IsSame(log, expected));
    }

    int accepted = 0; // short messages, which take many buffers
    // No time passes in this loop, so the queue fills up until a message is refused. That costs
    // the client its connection: slot 2 is gone after the next Run.
    while (mServer.SendReliable(Make(1), 2)) {
        ++accepted;
    }
    EXPECT_GT(accepted, 4000);
    EXPECT_TRUE(mServer.SendReliable(Make(2), 1));
    Run(200);
    EXPECT_EQ(mServer.TakeLog(), Log{"left 2"});
    EXPECT_EQ(mFirst.TakeLog(), Log{"2 from -1"});

    // Unlike the hung clients above, these machines no longer answer, so their connections have to
    // end.
    mNetwork.mAwake = 2; // the others vanish silently
    // Slot 2 is still in the set but free: sending to it fails, and the other slots are served all
    // the same.
    sendToAll();
    Run(20000);
    EXPECT_TRUE(IsSame(mFirst.TakeLog(), expected));
    Run(30000);
    // Slot 2 left earlier, so three of the four others remain to be dropped.
    EXPECT_EQ(mServer.TakeLog().size(), others.size() - 1);
}

TEST_F(BFNetSetTest, ConnectionsMoveToAnotherSetWithTheirMessages)
{
    mServer.AcceptConnections();
    Connect(mFirst);
    Run();
    TestServer server{mHost};
    TestClient client{mNetwork.Add()};
    // Keeps message 1 waiting, so that it has to move along with the connection.
    mServer.SetStopDispatch(true);
    mFirst.SendReliable(Make(1), kServerSlot);
    mFirst.TakeLog();
    Run(200);
    EXPECT_EQ(mServer.TakeLog(), Log{"joined 1"});
    EXPECT_TRUE(mServer.TransferTo(server) && mFirst.TransferTo(client));
    // TransferTo has copied the stopped state too.
    server.SetStopDispatch(false);
    EXPECT_FALSE(mServer.IsRunning() || mFirst.IsRunning());
    mSets = {&server, &client};
    client.SendReliable(Make(2), kServerSlot);
    Run(200);
    // "joined 1" comes from TransferTo itself, ahead of the message that waited.
    EXPECT_EQ(server.TakeLog(), (Log{"joined 1", "1 from 1", "2 from 1"}));
    EXPECT_EQ(client.TakeLog(), Log{"connected 1"});
}

TEST_F(BFNetSetTest, DisconnectsWaitWhileDispatchIsStopped)
{
    mServer.AcceptConnections();
    Connect(mFirst);
    Connect(mSecond);
    Run();
    mServer.SetStopDispatch(true);
    mFirst.SetStopDispatch(true);
    Log words(20, "1 from -1"); // more than a socket holds; all must arrive before the disconnect
    for (std::size_t i = 0; i < words.size(); ++i) {
        // Both clients connected in one Run, so mFirst's slot may be 1 or 2.
        mServer.SendReliable(Make(1, std::string(1000, ' ')), mFirst.GetOwnSlot());
    }
    Run();
    mServer.TakeLog();
    mFirst.TakeLog();
    mSecond.Disconnect();
    Run();
    // mSecond has gone, but its slot is kept until dispatch resumes.
    EXPECT_EQ(mServer.TakeLog(), Log{});
    mServer.SetStopDispatch(false);
    // Removal by hand logs "left" at once, while mSecond's slot goes in the next update.
    mServer.RemoveSlot(mFirst.GetOwnSlot());
    Run();
    EXPECT_THAT(mServer.TakeLog(), testing::UnorderedElementsAre("left 1", "left 2"));
    // The client holds back the disconnect too, since 20 messages are still to be handled before
    // it.
    EXPECT_EQ(mFirst.TakeLog(), Log{});
    mFirst.SetStopDispatch(false);
    Run(200);
    words.push_back("disconnected -1");
    EXPECT_EQ(mFirst.TakeLog(), words);
}

TEST_F(BFNetSetTest, AddressSetIgnoresOtherSenders)
{
    std::array<BFWinKTPNetworkInfo*, 3> machines = {&mNetwork.Add(), &mNetwork.Add(), &mNetwork.Add()};
    std::array<std::unique_ptr<Noting<BFAddressSet>>, 3> sets;
    std::array<BFAddress, 3> addresses;
    mSets.clear();
    for (std::size_t i = 0; i < 3; ++i) {
        addresses[i] = machines[i]->GetLocalAddress(BFAddress::kVoice, BFAddress::kVoicePort);
        sets[i] = std::make_unique<Noting<BFAddressSet>>(*machines[i]);
        ASSERT_TRUE(sets[i]->Open(addresses[i]));
        mSets.push_back(sets[i].get());
    }
    // Knowing isn't mutual here. Set 0 sends to 1, set 1 to 0 and 2, and set 2 to 0. Set 0 drops
    // the message from 2 and set 2 the one from 1, as neither lists the sender.
    sets[0]->GetAddresses() = {addresses[1]};
    sets[1]->GetAddresses() = {addresses[0], addresses[2]};
    sets[2]->GetAddresses() = {addresses[0]};
    for (std::uint16_t i = 0; i < 3; ++i) {
        sets[i]->SendToAddresses(Make(i));
    }
    Run(200);
    EXPECT_EQ(sets[0]->TakeLog(), Log{"1 from address"});
    EXPECT_EQ(sets[1]->TakeLog(), Log{"0 from address"});
    EXPECT_EQ(sets[2]->TakeLog(), Log{});
}

TEST_F(BFNetSetTest, TwoCreatorsForOneTypeCancelEachOtherOut)
{
    mServer.AcceptConnections();
    Connect(mFirst);
    Run();
    mServer.TakeLog();
    // Being another function is enough for a conflict. It is never called, as the type's messages
    // are discarded from then on.
    const auto other = [](int, const BFAddress*, BFNetStream&) { return BFRef<BFTransportMessage>(); };
    mServer.RegisterCreator(BFTransportDataMessage::kType, &BFTransportDataMessage::Create);
    mFirst.SendReliable(Make(1), kServerSlot);
    Run(200);
    EXPECT_EQ(mServer.TakeLog(), Log{"1 from 1"});
    mServer.RegisterCreator(BFTransportDataMessage::kType, other);
    mFirst.SendReliable(Make(2), kServerSlot);
    Run(200);
    EXPECT_EQ(mServer.TakeLog(), Log{});
}

} // namespace
