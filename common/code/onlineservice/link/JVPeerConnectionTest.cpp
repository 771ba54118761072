/*
 * Runs two connections against each other over loopback, with a simulated clock and lost
 * datagrams, and checks a single one against bytes written by hand. SetUp finds a free port, sends
 * the client's request and lets the server accept it. Pump then steps both sides with the same
 * time, so minutes of resending and timeouts pass quickly. Tests that need a finished handshake
 * call Meet first; the others let it happen while they pump.
 */
#include "common/code/onlineservice/link/JVPeerConnection.h"

#include "common/code/onlineservice/link/JVMessage.h"
#include "platform/os/TestAwait.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kLoopback = 0x0100007F;

// A connection that loses every tenth incoming datagram.
class LossyConnection final : public JVPeerConnection {
public:
    using JVPeerConnection::JVPeerConnection;
    void EnqueueInbound(JVDatagram datagram) override
    {
        // The client's first datagram is normally the handshake's answer, which gets through; the
        // 10th, 20th and so on are dropped.
        if (!mIsLossy || ++mArrived % 10 != 0) {
            JVPeerConnection::EnqueueInbound(std::move(datagram));
        }
    }
    bool mIsLossy = true;

private:
    int mArrived = 0;
};

// Collects the datagrams that open a connection.
struct Newcomers final : JVUdpPeer {
    using JVUdpPeer::mInbound;
};

class JVPeerConnectionTest : public testing::Test {
protected:
    void SetUp() override
    {
        for (mPort = 21000; !mEndpoint; ++mPort) {
            mEndpoint = JVUdpEndpointAcquire(0, mPort, mId, mNewcomers, true);
        }
        // The loop counts once more after its success: a port found at 21000 leaves mPort at
        // 21001.
        --mPort;
        // The first request can't name an id of the server yet, so it is expected here and not at
        // mId.
        mEndpoint->Register(JVUdpEndpoint::kNewcomers, mNewcomers);
        std::uint16_t clientPort = std::uint16_t(mPort + 1);
        ASSERT_TRUE(mClient.Connect(kLoopback, mPort, clientPort, true));
        ASSERT_TRUE(Await([this] {
            mEndpoint->Poll();
            return !mNewcomers.mInbound.empty();
        }));
        ASSERT_TRUE(mServer.Accept(mPort, mNewcomers.mInbound.front()));
    }
    void TearDown() override
    {
        // Both registrations refer to mNewcomers, so they have to end before it is destroyed.
        mEndpoint->Release(JVUdpEndpoint::kNewcomers);
        mEndpoint->Release(mId);
    }
    // Updates both sides after advancing their clock by an eighth of a second.
    void Pump()
    {
        // Eight calls make a second, so the longest resend delay of 24 s takes 192 of them.
        mNow += 0.125;
        mIsClientThere = mClient.Step(mNow);
        mIsServerThere = mServer.Step(mNow);
    }

    bool Meet()
    {
        return Await([this] {
            Pump();
            // Accept has already established the server, so only the client has to be awaited.
            return mClient.IsEstablished();
        });
    }

    Newcomers mNewcomers;
    JVUdpEndpoint* mEndpoint = nullptr;
    std::uint16_t mPort = 0, mId = 0;
    LossyConnection mClient, mServer;
    double mNow = JVSeconds();
    bool mIsClientThere = true, mIsServerThere = true;
};

TEST_F(JVPeerConnectionTest, DataArrivesInOrderDespiteLostDatagrams)
{
    constexpr std::size_t kSize = 50000;
    JVBytes sent(kSize), toServer, toClient;
    for (std::size_t i = 0; i < kSize; ++i) {
        // The pattern repeats after 768 bytes and not after a payload of 536, so a swapped,
        // missing or doubled datagram changes the result.
        sent[i] = std::byte(i * 7 / 3);
    }
    std::size_t fromClient = 0, fromServer = 0;
    const auto send = [&sent](JVPeerConnection& connection, std::size_t& done) {
        constexpr std::size_t kPiece = 777;
        const auto piece = std::span(sent).subspan(done).first(std::min(kPiece, sent.size() - done));
        // A piece is taken whole or not at all, so a refused one is offered again in the next
        // round.
        done += piece.empty() ? 0 : connection.SendBytes(piece);
    };
    const auto read = [](JVPeerConnection& connection, JVBytes& all) {
        // Reads single bytes, because a longer read fails as a whole if fewer have arrived.
        for (std::byte byte; connection.ReadBytes({&byte, 1}, false);) {
            all.push_back(byte);
        }
    };
    // 20000 rounds are 2500 s of simulated time, which leaves room for many resends.
    for (int i = 0; i < 20000 && (toServer.size() < kSize || toClient.size() < kSize); ++i) {
        send(mClient, fromClient);
        send(mServer, fromServer);
        Pump();
        read(mServer, toServer);
        read(mClient, toClient);
    }
    EXPECT_EQ(toServer, sent);
    EXPECT_EQ(toClient, sent);

    const JVBytes farewell(100, std::byte(1));
    mClient.SendBytes(farewell);
    mClient.Shutdown();
    EXPECT_EQ(mClient.SendBytes(farewell), 0u);
    // The server's data is read in each round, because a connection drops what is unread when it
    // ends. 2000 rounds are 250 s, more than the 60 s for which a closing side lingers.
    for (int i = 0; i < 2000 && (mIsClientThere || mIsServerThere); ++i) {
        Pump();
        read(mServer, toServer);
    }
    EXPECT_FALSE(mIsClientThere || mIsServerThere);
    EXPECT_EQ(toServer.size(), kSize + farewell.size()) << "data sent before the shutdown must arrive";
}

TEST_F(JVPeerConnectionTest, SenderWaitsWhileDataIsUnread)
{
    constexpr std::size_t kPiece = 100000;
    const JVBytes piece(kPiece);
    std::size_t sent = 0;
    mClient.mIsLossy = mServer.mIsLossy = false;
    // Gives up after about 400 rounds, or 50 s, in which no piece was taken. That is longer than
    // the longest resend delay, so a mere pause doesn't end the loop.
    for (int idle = 0; idle < 400 && sent < 2 * MAXMESSAGESIZE; ++idle) {
        Pump();
        if (const std::size_t taken = mServer.SendBytes(piece); taken != 0) {
            sent += taken;
            idle = 0;
        }
    }
    EXPECT_GE(sent, MAXMESSAGESIZE);
    // Beyond what the client stores, the server can hold 500 + 100000 queued bytes and 10
    // datagrams in its window, which is well below three pieces.
    EXPECT_LE(sent, MAXMESSAGESIZE + 3 * kPiece);
    EXPECT_TRUE(mIsServerThere);

    JVBytes all(sent);
    std::size_t read = 0;
    for (int i = 0; i < 2000 && read < sent; ++i) {
        Pump();
        // Only whole pieces were sent, so the total is a multiple of kPiece and the span stays
        // within the buffer.
        while (read < sent && mClient.ReadBytes(std::span(all).subspan(read, kPiece), false)) {
            read += kPiece;
        }
    }
    EXPECT_EQ(read, sent);
}

TEST_F(JVPeerConnectionTest, SilentPeerTimesOut)
{
    ASSERT_TRUE(Meet());
    double silence = 0;
    // Only the client is stepped, so its keep-alive stays unanswered. It closes when one is due
    // after more than 300 s, which is at about 336 s with steps of a second.
    while (mClient.Step(mNow + silence) && silence < 1000) {
        silence += 1;
    }
    EXPECT_GE(silence, 300);
    EXPECT_LT(silence, 400);
}

TEST_F(JVPeerConnectionTest, IgnoresDatagramsFromOtherAddresses)
{
    ASSERT_TRUE(Meet());
    // A closing datagram from another address, tried with every checksum.
    std::uint16_t start[] = {0, 1, 0, 0x3049, 0xFFFF, 0};
    JVSocket stranger;
    ASSERT_TRUE(stranger.OpenDatagram());
    // For this content and the client's key exactly one of the 65536 checksums is right. That
    // datagram can only be turned away by its origin: the address is the server's, but the port
    // isn't.
    for (std::uint32_t checksum = 0; checksum < 0x10000; checksum += 1) {
        start[0] = std::uint16_t(checksum);
        stranger.SendTo(std::as_bytes(std::span(start)), kLoopback, std::uint16_t(mPort + 1));
        // Empties the socket regularly, so that its buffer doesn't fill up. The time stands still,
        // so no timeout can interfere.
        if (checksum % 100 == 0) {
            mClient.Step(mNow);
        }
    }
    EXPECT_TRUE(mClient.Step(mNow) && mClient.IsEstablished());
}

// The other side's datagrams are written by hand: two connections could share a mistake.
TEST(JVPeerConnection, MatchesTheWireFormat)
{
    using namespace std::string_literals;
    const auto asBytes = [](const std::string& text) {
        const auto bytes = std::as_bytes(std::span(text));
        return JVBytes(bytes.begin(), bytes.end());
    };
    const auto seal = [](JVBytes datagram, std::uint32_t key) { // the size must be even
        // Starts behind the checksum, because the key counts in place of those two bytes.
        for (std::size_t i = 2; i < datagram.size(); i += 2) {
            key += std::uint32_t(datagram[i]) | std::uint32_t(datagram[i + 1]) << 8;
        }
        const std::uint32_t checksum = ~(key % 0x10000 + key / 0x10000);
        datagram[0] = std::byte(checksum);
        datagram[1] = std::byte(checksum >> 8);
        return datagram;
    };
    JVSocket server;
    ASSERT_TRUE(server.OpenDatagram() && server.SetNonBlocking(true));
    std::uint16_t port = 23000, clientPort = 0;
    while (!server.Bind(kLoopback, port)) {
        ++port;
    }
    std::uint32_t address = 0;
    const auto receive = [&] {
        JVBytes datagram(1000);
        server.GetSocket().WaitFor(net::Readable, kLongestAwait);
        // A failed receive gives an empty datagram, which then fails the comparison.
        datagram.resize(std::size_t(std::max(0, server.ReceiveFrom(datagram, address, clientPort))));
        return datagram;
    };

    JVPeerConnection client;
    ASSERT_TRUE(client.Connect(kLoopback, port, 21500));
    const double now = JVSeconds(); // never advances, so nothing is resent
    const JVBytes request = receive();
    ASSERT_EQ(request.size(), 20u);
    JVBytes expected = asBytes("\0\0\0\0\x08\0\x42\x30\0\0\0\0\x0A\0iikk\x18\x02"s);
    std::copy_n(&request[14], 4, &expected[14]); // its id and its key
    // The client doesn't know the server's key yet, so its request is sealed with 0.
    EXPECT_EQ(request, seal(expected, 0));

    JVBytes answer = asBytes("\0\0ii\x08\0\x46\x30\0\0\0\0\x04\0\x02\x03\xF1\x11\x15\0"s);
    std::copy_n(&request[14], 2, &answer[2]);
    // The client verifies with its own key, so the answer has to be sealed with the one from the
    // request.
    const std::uint32_t key = std::uint32_t(request[16]) | std::uint32_t(request[17]) << 8;
    server.SendTo(seal(answer, key), address, clientPort);
    EXPECT_TRUE(Await([&] { return client.Step(now) && client.IsEstablished(); }));
    // The Step that took the answer hasn't confirmed it yet, so the confirmation travels in the
    // same datagram as this text.
    EXPECT_EQ(client.SendBytes(asBytes("hello")), 5u);
    EXPECT_TRUE(client.Step(now));
    // Padded to the server's payload size, and with the id from its answer.
    EXPECT_EQ(receive(), asBytes("\xF8\x70\x02\x03\x05\0\x44\x30\0\0\0\0hello"s + std::string(16, '\0')));
}

} // namespace
