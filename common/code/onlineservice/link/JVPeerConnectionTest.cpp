#include "common/code/onlineservice/link/JVPeerConnection.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

constexpr std::uint32_t kLoopback = 0x0100007F;

// A connection that never sees every tenth datagram.
class LossyConnection final : public JVPeerConnection {
public:
    using JVPeerConnection::JVPeerConnection;
    void EnqueueInbound(JVDatagram datagram) override
    {
        if (++mArrived % 10 != 0) {
            JVPeerConnection::EnqueueInbound(std::move(datagram));
        }
    }

private:
    int mArrived = 0;
};

// Waits for those who open a conversation.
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
        --mPort;
        mEndpoint->Register(JVUdpEndpoint::kNewcomers, mNewcomers);
        std::uint16_t clientPort = std::uint16_t(mPort + 1);
        ASSERT_TRUE(mClient.Connect(kLoopback, mPort, clientPort, true));
        for (int i = 0; i < 100 && mNewcomers.mInbound.empty(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            mEndpoint->Poll();
        }
        ASSERT_FALSE(mNewcomers.mInbound.empty());
        ASSERT_TRUE(mServer.Accept(mPort, mNewcomers.mInbound.front()));
    }
    void TearDown() override
    {
        mEndpoint->Release(JVUdpEndpoint::kNewcomers);
        mEndpoint->Release(mId);
    }
    // Both sides by turns, an eighth of a second apart by their own clock.
    void Pump()
    {
        mNow += 0.125;
        mIsClientThere = mClient.Step(mNow);
        mIsServerThere = mServer.Step(mNow);
    }

    Newcomers mNewcomers;
    JVUdpEndpoint* mEndpoint = nullptr;
    std::uint16_t mPort = 0, mId = 0;
    LossyConnection mClient, mServer;
    double mNow = JVSeconds();
    bool mIsClientThere = true, mIsServerThere = true;
};

TEST_F(JVPeerConnectionTest, CarriesEverythingInOrderThoughDatagramsAreLost)
{
    constexpr std::size_t kSize = 50000;
    JVBytes sent(kSize), toServer, toClient;
    for (std::size_t i = 0; i < kSize; ++i) {
        sent[i] = std::byte(i * 7 / 3);
    }
    std::size_t fromClient = 0, fromServer = 0;
    const auto send = [&sent](JVPeerConnection& connection, std::size_t& done) {
        constexpr std::size_t kPiece = 777;
        const auto piece = std::span(sent).subspan(done).first(std::min(kPiece, sent.size() - done));
        done += piece.empty() ? 0 : connection.SendBytes(piece);
    };
    const auto read = [](JVPeerConnection& connection, JVBytes& all) {
        for (std::byte byte; connection.ReadBytes({&byte, 1}, false);) {
            all.push_back(byte);
        }
    };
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
    for (int i = 0; i < 2000 && (mIsClientThere || mIsServerThere); ++i) {
        Pump();
        read(mServer, toServer);
    }
    EXPECT_FALSE(mIsClientThere || mIsServerThere);
    EXPECT_EQ(toServer.size(), kSize + farewell.size()) << "what was sent before the end";
}

TEST_F(JVPeerConnectionTest, EndsWhenNobodyAnswersAnyMore)
{
    for (int i = 0; i < 8; ++i) {
        Pump();
    }
    ASSERT_TRUE(mClient.IsEstablished());
    double silence = 0;
    while (mClient.Step(mNow + silence) && silence < 1000) {
        silence += 1;
    }
    EXPECT_GE(silence, 300);
    EXPECT_LT(silence, 400);
}

TEST_F(JVPeerConnectionTest, IgnoresWhatDoesNotComeFromTheOtherSide)
{
    for (int i = 0; i < 8; ++i) {
        Pump();
    }
    ASSERT_TRUE(mClient.IsEstablished());
    std::uint16_t start[] = {0,      1,      0,
                             0x3049, 0xFFFF, 0}; // "it is over", without its checksum, from elsewhere
    JVSocket stranger;
    ASSERT_TRUE(stranger.OpenDatagram());
    for (std::uint32_t checksum = 0; checksum < 0x10000; checksum += 1) {
        start[0] = std::uint16_t(checksum);
        stranger.SendTo(std::as_bytes(std::span(start)), kLoopback, std::uint16_t(mPort + 1));
        if (checksum % 100 == 0) {
            mClient.Step(mNow);
        }
    }
    EXPECT_TRUE(mClient.Step(mNow) && mClient.IsEstablished());
}

} // namespace
