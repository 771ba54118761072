#include "common/code/onlineservice/link/JVLink.h"

#include "common/code/onlineservice/link/JVMessageNames.h"
#include "common/code/onlineservice/link/JVPatience.h"
#include "platform/net/Listener.h"
#include "platform/os/TestAwait.h"

#include <gtest/gtest.h>

namespace {

const std::uint32_t kLoopback = 0x0100007F;

JVTreeMessage MakeMessage(std::uint8_t type, std::uint8_t flags = 0)
{
    return JVTreeMessage(type, flags, 4, 1, JVList(type));
}

// Both ends of a connection, updated in turn.
class JVLinkPair : public testing::Test {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(mListener.Open(kLoopback));
        ASSERT_TRUE(mClient.Connect("127.0.0.1", mListener.GetPort()));
        ASSERT_TRUE(mListener.WaitFor(kLongestAwait));
        ASSERT_TRUE(mServer.Accept(mListener.Accept()));
    }
    template <class Test> bool PumpUntil(const Test& isDone)
    {
        return Await([&] {
            mClient.Update();
            mServer.Update();
            return isDone();
        });
    }
    std::unique_ptr<JVMessage> Take(JVLink& link)
    {
        std::unique_ptr<JVMessage> message;
        PumpUntil([&] { return (message = link.Receive()) != nullptr; });
        return message;
    }

    net::Listener mListener;
    JVLink mClient{JVLink::kHasStream, 0, 4, 1, 105};
    JVLink mServer{JVLink::kHasStream, 0, 8, 2, 105};
};

TEST_F(JVLinkPair, DeliversMessagesOfAnySizeInOrder)
{
    const JVBytes large(100000, std::byte(5));
    EXPECT_TRUE(mClient.SendTree(1, 4, 1, JVList("first")));
    EXPECT_TRUE(mClient.SendTree(2, 4, 1, JVList(large)));
    EXPECT_TRUE(mClient.SendTreeAtEnd(3, {}));
    EXPECT_FALSE(mClient.SendTree(4, 4, 1, JVList(JVBytes(MAXMESSAGESIZE)))) << "no receiver accepts it";
    EXPECT_TRUE(mClient.SendTree(5, 4, 1, {}));
    for (const int type : {1, 2, 3, 5}) {
        const auto message = Take(mServer);
        ASSERT_TRUE(message);
        EXPECT_EQ(message->GetTypeId(), type);
    }
}

TEST_F(JVLinkPair, SecureMessagesNeedAKeyExchange)
{
    EXPECT_FALSE(mClient.SendSecureTree(102, 4, 1, JVList("Ann")));
    std::jthread server([this](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            mServer.Update();
            mServer.Receive();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
    EXPECT_TRUE(mClient.Secure());
    server.request_stop();
    server.join();
    EXPECT_TRUE(mServer.IsSecured());
    EXPECT_TRUE(mClient.SendSecureTree(102, 4, 1, JVList("Ann")));
    const auto message = Take(mServer);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->GetKind(), JVMessageKind::SecureTree);
    std::string name;
    EXPECT_TRUE(static_cast<const JVTreeMessage&>(*message).GetTree().GetText(name, 0));
    EXPECT_EQ(name, "Ann");

    mServer.SendTree(kJVKeyExchange, 8, 2, JVList(3, JVList()));
    PumpUntil([&] { return !mClient.Receive() && !mClient.IsSecured(); });
    EXPECT_FALSE(mClient.SendSecureTree(102, 4, 1, JVList("Ann")));
}

TEST_F(JVLinkPair, InvalidKeysDoNotSecureTheLink)
{
    JVRsaPublicKey wrong;
    wrong.bits = 512; // but the modulus is 0
    const auto key = std::as_bytes(std::span(&wrong, 1));
    mServer.SendTree(kJVKeyExchange, 8, 2, JVList(1, JVList(1, key.size(), key)));
    mServer.SendTree(kJVKeyExchange, 8, 2, JVList(1, JVList(1, 5, key)));
    mServer.SendTree(kJVKeyExchange, 8, 2, JVList(1, JVList(1, 300, JVBytes(300))));
    mServer.SendTree(kJVKeyExchange, 8, 2, JVList(2, JVList(1, 64, JVBytes(64))));
    mServer.SendTree(9, 8, 2, {});
    ASSERT_TRUE(Take(mClient));
    EXPECT_FALSE(mClient.IsSecured());
}

TEST_F(JVLinkPair, LastMessagesArriveBeforeTheDisconnect)
{
    constexpr int kWords = 250; // more than are read at once
    int heard = 0;
    for (int i = 0; i < kWords; ++i) {
        mServer.SendTree(7, 8, 2, JVList("bye"));
    }
    EXPECT_TRUE(mServer.Close());
    EXPECT_TRUE(PumpUntil([&] {
        const bool isAlive = mClient.Update();
        while (mClient.Receive()) {
            ++heard;
        }
        return !isAlive;
    }));
    EXPECT_EQ(heard, kWords);
}

TEST(JVLink, DamagedFrameEndsTheConnection)
{
    const char* const kFrames[] = {"\0\0\5\0\0\0", "\0\0\6\xC0\0\0", "\0\0\7\0\0\0\0"};
    for (const char* frame : kFrames) {
        net::Listener listener;
        ASSERT_TRUE(listener.Open(kLoopback));
        JVLink link(JVLink::kHasStream, 0, 4, 1, 0);
        ASSERT_TRUE(link.Connect("127.0.0.1", listener.GetPort()));
        ASSERT_TRUE(listener.WaitFor(kLongestAwait));
        net::Socket server = listener.Accept();
        server.Send(std::as_bytes(std::span(frame, 7)));
        EXPECT_TRUE(Await([&link] { return !link.Update(); }));
    }
}

// After a second of silence, one client sends a keep-alive, and the other gives up on its silent server.
TEST(JVLink, SendsKeepAlivesAndDropsSilentServers)
{
    constexpr double kLeast = 1.5; // in seconds; too short for a second keep-alive
    const double start = JVSeconds();
    net::Listener listener;
    ASSERT_TRUE(listener.Open(kLoopback));
    JVLink talker(JVLink::kHasStream, 1, 4, 2, 0), listening(JVLink::kHasStream, 0, 4, 2, 1);
    JVLink server(JVLink::kHasStream, 0, 8, 2, 0);
    ASSERT_TRUE(talker.Connect("127.0.0.1", listener.GetPort()));
    ASSERT_TRUE(listener.WaitFor(kLongestAwait));
    ASSERT_TRUE(server.Accept(listener.Accept()));
    ASSERT_TRUE(listening.Connect("127.0.0.1", listener.GetPort()));
    int words = 0;
    bool isAlive = true;
    EXPECT_TRUE(Await([&] {
        EXPECT_TRUE(talker.Update());
        EXPECT_TRUE(server.Update());
        isAlive = isAlive && listening.Update();
        if (const auto message = server.Receive()) {
            EXPECT_EQ(message->GetTypeId(), kJVStillAlive);
            ++words;
        }
        return words > 0 && !isAlive && JVSeconds() > start + kLeast;
    }));
    EXPECT_LE(words, JVSeconds() - start);
}

TEST(JVLink, NeverBlocksIfNoWaitingIsAllowed)
{
    const JVPatience none(0);
    net::Listener listener;
    ASSERT_TRUE(listener.Open(kLoopback));
    JVLink link(JVLink::kHasStream, 0, 4, 1, 0), refused(JVLink::kHasStream, 0, 4, 1, 0);
    ASSERT_TRUE(link.Connect("localhost", listener.GetPort()));
    EXPECT_TRUE(link.SendTree(1, 4, 1, {})) << "must be queued until connected";
    JVLink server(JVLink::kHasStream, 0, 8, 2, 0);
    EXPECT_TRUE(Await([&] {
        EXPECT_TRUE(link.Update());
        return listener.WaitFor(0);
    }));
    ASSERT_TRUE(server.Accept(listener.Accept()));
    EXPECT_TRUE(Await([&] {
        EXPECT_TRUE(link.Update());
        EXPECT_TRUE(server.Update());
        return server.Receive() != nullptr;
    }));

    net::Listener closed;
    ASSERT_TRUE(closed.Open(kLoopback));
    const std::uint16_t port = closed.GetPort();
    closed = {};
    EXPECT_TRUE(!refused.Connect("127.0.0.1", port) || Await([&refused] { return !refused.Update(); }));
}

TEST(JVSendQueue, SortsByPriorityAndKeepsOnlyTheLatest)
{
    JVCipherContext ciphers;
    JVSendQueue queue;
    const auto getTypes = [&] {
        std::string types;
        const JVBytes batch = queue.TakeBatch(10000);
        for (std::size_t at = 0; at < batch.size(); at += JVFrameLength(std::span(batch).subspan(at))) {
            types += char('0' + int(batch[at + 4]));
        }
        return types;
    };
    const struct {
        std::uint8_t type, flags;
        const char* queued;
    } kSteps[] = {
        {1, 1, "1"},        {2, 3, "12"},       {3, 1, "132"}, // equal ones keep their order
        {4, 0, "1324"},                         // more urgent than the first, so it goes to the end
        {5, 0x23, "13245"}, {6, 0x23, "13246"}, // replaces the older one
    };
    for (const auto& step : kSteps) {
        ASSERT_TRUE(queue.Push(0, MakeMessage(step.type, step.flags), ciphers));
        EXPECT_EQ(getTypes(), step.queued);
    }

    JVSendQueue large;
    for (int i = 0; i < 3; ++i) {
        large.Push(0, JVRawMessage(0, 1, 0, JVBytes(1993)), ciphers);
    }
    EXPECT_EQ(large.TakeBatch(4096).size(), 4000u);
    large.DropSent(4000);
    EXPECT_EQ(large.TakeBatch(1000).size(), 2000u) << "at least one frame must be sent";
}

// Both sides exchange ids over the stream, and recognise each other's datagrams by them.
TEST(JVLink, DatagramsNeedIdsFromTheStream)
{
    net::Listener listener;
    net::Socket datagrams;
    do {
        ASSERT_TRUE(listener.Open(kLoopback));
        ASSERT_TRUE(datagrams.Open(false));
    } while (!datagrams.Bind(kLoopback, std::uint16_t(listener.GetPort() + 1)));
    JVLink link(JVLink::kHasStream | JVLink::kHasDatagrams, 0, 4, 1, 0),
        server(JVLink::kHasStream, 0, 8, 2, 0);
    ASSERT_TRUE(link.Connect("127.0.0.1", listener.GetPort()));
    EXPECT_FALSE(link.SendRaw(JVRawMessage(1, 1, JVMessage::kLatestOnly, JVByte(9))))
        << "the link has no id yet";
    ASSERT_TRUE(listener.WaitFor(kLongestAwait));
    ASSERT_TRUE(server.Accept(listener.Accept()));
    server.SendTree(kJVRegister, 8, 2, JVList(77));
    server.Update();
    std::array<std::byte, 64> buffer;
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    ASSERT_TRUE(Await([&] {
        link.Update();
        EXPECT_FALSE(link.Receive());
        return datagrams.WaitFor(net::Readable, 0) != 0;
    }));
    JVCipherContext ciphers;
    JVRawMessage hello;
    ASSERT_TRUE(hello.Decode(
        ciphers, std::span(buffer).first(std::size_t(datagrams.ReceiveFrom(buffer, address, port)))));
    EXPECT_EQ(hello.GetTypeId(), kJVDatagramHello);
    EXPECT_EQ(hello.GetPayload()[0], std::byte(77));

    std::unique_ptr<JVMessage> message;
    for (const std::int32_t id : {link.GetClientId() + 1, link.GetClientId()}) { // the first is not ours
        JVBytes payload = JVWord(id), frame;
        payload.push_back(std::byte(id == link.GetClientId()));
        JVRawMessage(0, 1, 0, payload).Encode(ciphers, frame);
        datagrams.SendTo(frame, kLoopback, port);
    }
    ASSERT_TRUE(Await([&] {
        link.Update();
        return (message = link.Receive()) != nullptr;
    }));
    EXPECT_EQ(static_cast<const JVRawMessage&>(*message).GetPayload(), JVByte(1));
}

} // namespace
