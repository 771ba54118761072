#include "common/code/network/transport/BFKTPSocket.h"

#include "common/code/network/transport/BFKTPListener.h"
#include "common/code/network/transport/TestNetwork.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint8_t kFlags = 0x42;
using Socket = std::unique_ptr<BFKTPSocket>;
using Bytes = std::vector<std::uint8_t>;

// Two machines, and a listener on the second.
class BFKTPSocketTest : public testing::Test {
protected:
    BFAddress GetListenAddress(BFAddress::Kind kind)
    {
        return mB.GetLocalAddress(kind, BFAddress::kListenPort);
    }

    void Update(std::initializer_list<BFKTPSocket*> sockets)
    {
        for (BFKTPSocket* socket : sockets) {
            socket->UpdateReceive();
            socket->UpdateSend();
        }
    }

    Socket Connect(BFAddress::Kind kind, Socket& accepted)
    {
        Socket socket = mA.CreateSocket(GetListenAddress(kind));
        const bool isConnected =
            mNetwork.RunUntil([&] { return socket->GetStatus() != BFKTPSocket::kConnecting; },
                              [&] { Update({socket.get()}); }) &&
            mNetwork.RunUntil([&] { return mListener->Listen(); });
        EXPECT_TRUE(isConnected && mListener->Accept(accepted, 4096));
        return socket;
    }

    int CountPorts(BFWinKTPNetworkInfo& machine)
    {
        int count = 0;
        for (std::uint8_t number = 0; number < 255; ++number) {
            count += machine.GetMultiplexer().GetPort(number).mKind != BFKTPPort::kFree;
        }
        return count;
    }

    TestNetwork mNetwork;
    BFWinKTPNetworkInfo& mA = mNetwork.Add();
    BFWinKTPNetworkInfo& mB = mNetwork.Add();
    std::unique_ptr<BFKTPListener> mListener = mB.CreateListener(GetListenAddress(BFAddress::kOrdered));
};

// Sends numbered messages of mixed sizes one way, and checks those that arrive.
class Traffic {
public:
    Traffic(BFKTPSocket& from, BFKTPSocket& to, unsigned count, const BFAddress& destination = BFAddress())
        : mFrom(from), mTo(to), mDestination(destination), mArrived(count)
    {
    }
    void Update()
    {
        while (mSent < mArrived.size() && Send(Make(mSent))) {
            ++mSent;
        }
        mFrom.UpdateSend();
        mTo.UpdateReceive();
        for (BFNetStream message; mTo.ReadMessage(message);) {
            std::uint32_t number = 0;
            ASSERT_TRUE(message.ReadU32(number) && number < mArrived.size());
            const Bytes expected = Make(number);
            ASSERT_TRUE(std::ranges::equal(message.GetBytes(), expected));
            mInOrder = mInOrder && number == mCount;
            mCount += mArrived[number] == 0;
            ASSERT_TRUE(mArrived[number]++ == 0 || !mTo.IsReliable());
        }
    }
    bool IsComplete() const { return mCount == mArrived.size(); }
    std::size_t GetCount() const { return mCount; }
    bool IsInOrder() const { return mInOrder; }
    bool IsSent() const { return mSent == mArrived.size(); }

private:
    Bytes Make(std::size_t number) const
    {
        Bytes bytes(4 + number * 37 % 900, std::uint8_t(number * 7));
        for (int i = 0; i < 4; ++i) {
            bytes[std::size_t(i)] = std::uint8_t(number >> 8 * i);
        }
        return bytes;
    }
    bool Send(const Bytes& bytes)
    {
        return mFrom.IsReliable() ? mFrom.Send(kFlags, bytes) : mFrom.SendTo(mDestination, kFlags, bytes);
    }

    BFKTPSocket& mFrom;
    BFKTPSocket& mTo;
    BFAddress mDestination;
    std::vector<int> mArrived;
    std::size_t mSent = 0, mCount = 0;
    bool mInOrder = true;
};

TEST_F(BFKTPSocketTest, ReliableDataSurvivesBadLinesAndPortsCloseOnBothSides)
{
    const TestNetwork::Line kLines[] = {
        {}, {.loss = 0.2, .doubled = 0.1, .delay = 300}, {.loss = 0.2, .delay = 60}};
    for (const TestNetwork::Line& line : kLines) {
        mNetwork.mLine = line;
        Socket orderedB, unorderedB;
        const Socket orderedA = Connect(BFAddress::kOrdered, orderedB);
        const Socket unorderedA = Connect(BFAddress::kUnordered, unorderedB);
        const BFAddress unreliable = mB.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kUnreliablePort);
        const BFAddress voice = mB.GetLocalAddress(BFAddress::kVoice, BFAddress::kVoicePort);
        const Socket unreliableA = mA.CreateSocket(mA.GetLocalAddress(BFAddress::kUnreliable));
        const Socket unreliableB = mB.CreateSocket(unreliable);
        const Socket voiceA = mA.CreateSocket(mA.GetLocalAddress(BFAddress::kVoice));
        const Socket voiceB = mB.CreateSocket(voice);

        constexpr unsigned kMessages = 300;
        Traffic there(*orderedA, *orderedB, kMessages), back(*orderedB, *orderedA, kMessages);
        Traffic loose(*unorderedA, *unorderedB, kMessages), looseBack(*unorderedB, *unorderedA, kMessages);
        Traffic datagrams(*unreliableA, *unreliableB, 100000, unreliable),
            speech(*voiceA, *voiceB, 100000, voice);
        EXPECT_TRUE(mNetwork.RunUntil(
            [&] {
                return there.IsComplete() && back.IsComplete() && loose.IsComplete() &&
                       looseBack.IsComplete();
            },
            [&] {
                for (Traffic* traffic : {&there, &back, &loose, &looseBack, &datagrams, &speech}) {
                    traffic->Update();
                }
            }));
        EXPECT_TRUE(there.IsInOrder() && back.IsInOrder());
        EXPECT_GT(datagrams.GetCount(), 100u) << "reliable data must leave room for the rest";
        EXPECT_GT(speech.GetCount(), 100u);

        orderedA->Close();
        unorderedB->Close();
        for (BFKTPSocket* socket : {unreliableA.get(), unreliableB.get(), voiceA.get(), voiceB.get()}) {
            socket->Close();
        }
        EXPECT_TRUE(mNetwork.RunUntil([&] { return CountPorts(mA) == 0 && CountPorts(mB) == 1; },
                                      [&] { Update({orderedB.get(), unorderedA.get()}); }, 5000));
        EXPECT_FALSE(orderedB->IsOpened() || unorderedA->IsOpened());
    }
}

TEST_F(BFKTPSocketTest, DataSentBeforeClosingIsStillRead)
{
    Socket accepted;
    const Socket socket = Connect(BFAddress::kOrdered, accepted);
    accepted->Send(kFlags, Bytes(3000, 5));
    Update({accepted.get()});
    mNetwork.Run(500, [&] { accepted->UpdateSend(); });
    accepted->Close();
    mNetwork.Run(200);
    BFNetStream message;
    socket->UpdateSend();
    socket->UpdateReceive();
    EXPECT_TRUE(socket->ReadMessage(message));
    EXPECT_EQ(message.GetLength(), 3000);
    socket->UpdateReceive();
    EXPECT_EQ(socket->GetStatus(), BFKTPSocket::kLost);
}

TEST_F(BFKTPSocketTest, MessageCanFillTheWholeBuffer)
{
    for (const BFAddress::Kind kind : {BFAddress::kOrdered, BFAddress::kUnordered}) {
        Socket accepted;
        const Socket socket = Connect(kind, accepted);
        const std::size_t longest = socket->GetLongestMessage();
        EXPECT_EQ(longest, kind == BFAddress::kOrdered ? 4093u : 1380u);
        EXPECT_FALSE(socket->Send(kFlags, Bytes(longest + 1)));
        EXPECT_EQ(socket->GetLastError(), BFKTPSocket::kTooLong);
        for (int i = 0; i < 3; ++i) {
            EXPECT_TRUE(socket->Send(kFlags, Bytes(longest, 9)));
            BFNetStream message;
            EXPECT_TRUE(mNetwork.RunUntil([&] { return accepted->ReadMessage(message); },
                                          [&] { Update({socket.get(), accepted.get()}); }, 3000));
            EXPECT_EQ(message.GetLength(), longest);
        }
    }
}

TEST_F(BFKTPSocketTest, UnansweredConnectionFailsAfterFiveSeconds)
{
    const Socket socket =
        mA.CreateSocket(BFAddress(BFAddress::kOrdered, 1234, BFAddress::kListenPort, 0x0A000009));
    const std::uint64_t start = mNetwork.mTime;
    EXPECT_TRUE(mNetwork.RunUntil([&] { return socket->GetStatus() == BFKTPSocket::kFailed; },
                                  [&] { Update({socket.get()}); }));
    EXPECT_NEAR(double(mNetwork.mTime - start), 5000, 100);
    mNetwork.Run(1100);
    EXPECT_EQ(CountPorts(mA), 0);
}

TEST_F(BFKTPSocketTest, AbandonedRequestLeavesNoPortOpen)
{
    Socket socket = mA.CreateSocket(GetListenAddress(BFAddress::kOrdered));
    mNetwork.Run(40); // the request is on its way
    socket.reset();
    mNetwork.Run(7000);
    EXPECT_FALSE(mListener->Listen());
    EXPECT_EQ(CountPorts(mA), 0);
    EXPECT_EQ(CountPorts(mB), 1);
}

TEST_F(BFKTPSocketTest, IdleConnectionsStayOpenAndDeadOnesClose)
{
    for (const BFAddress::Kind kind : {BFAddress::kOrdered, BFAddress::kUnordered}) {
        Socket accepted;
        const Socket socket = Connect(kind, accepted);
        mNetwork.Run(1000000, [&] { Update({socket.get(), accepted.get()}); });
        EXPECT_EQ(socket->GetStatus(), BFKTPSocket::kConnected);
        EXPECT_EQ(accepted->GetStatus(), BFKTPSocket::kConnected);

        mNetwork.mLine.loss = 1;
        socket->Send(kFlags, Bytes(10));
        mNetwork.Run(45000, [&] { Update({socket.get(), accepted.get()}); });
        EXPECT_EQ(socket->GetStatus(), BFKTPSocket::kLost) << "its data is never acknowledged";
        mNetwork.Run(300000, [&] { Update({accepted.get()}); });
        EXPECT_EQ(accepted->GetStatus(), BFKTPSocket::kLost);
        mNetwork.mLine.loss = 0;
    }
}

TEST_F(BFKTPSocketTest, BusyConnectionLeavesRoomForOthers)
{
    Socket busyB, quietB;
    const Socket busyA = Connect(BFAddress::kOrdered, busyB), quietA = Connect(BFAddress::kOrdered, quietB);
    Traffic busy(*busyA, *busyB, 2000), quiet(*quietA, *quietB, 5);
    mNetwork.Run(1000, [&] { busy.Update(); });
    EXPECT_TRUE(mNetwork.RunUntil([&] { return quiet.IsComplete(); },
                                  [&] {
                                      busy.Update();
                                      quiet.Update();
                                  },
                                  1000));
    EXPECT_FALSE(busy.IsSent());
}

TEST_F(BFKTPSocketTest, FullWindowDoesNotCloseTheConnection)
{
    Socket accepted;
    const Socket socket = Connect(BFAddress::kOrdered, accepted);
    mNetwork.mLine.delay = 3000; // long enough to fill the window
    Traffic traffic(*socket, *accepted, 200);
    EXPECT_TRUE(mNetwork.RunUntil([&] { return traffic.IsComplete(); }, [&] { traffic.Update(); }));
    EXPECT_TRUE(traffic.IsInOrder());
}

TEST_F(BFKTPSocketTest, ShortDisturbanceDoesNotDelayLaterResends)
{
    Socket accepted;
    const Socket socket = Connect(BFAddress::kOrdered, accepted);
    const auto update = [&] { Update({socket.get(), accepted.get()}); };
    mNetwork.mLine.delay = 3000; // covers the minute's measurement of the line
    mNetwork.Run(62000, update);
    mNetwork.mLine.delay = 0;
    mNetwork.Run(5000, update);

    mNetwork.mLine.loss = 1;
    socket->Send(kFlags, Bytes(10));
    mNetwork.Run(100, update);
    mNetwork.mLine.loss = 0;
    BFNetStream message;
    EXPECT_TRUE(mNetwork.RunUntil([&] { return accepted->ReadMessage(message); }, update, 1000));
}

TEST_F(BFKTPSocketTest, SlowLineDoesNotCauseNeedlessResends)
{
    Socket accepted;
    const Socket socket = Connect(BFAddress::kOrdered, accepted);
    const auto update = [&] { Update({socket.get(), accepted.get()}); };
    for (const unsigned delay : {350u, 1800u}) { // the line becomes slower
        mNetwork.mLine = {.delay = delay, .leastDelay = delay};
        mNetwork.Run(62000, update);
    }
    constexpr std::size_t kSize = 1000;
    int sent = 0;
    mNetwork.mWatch = [&sent](const TestNetwork::Datagram& datagram) {
        sent += datagram.bytes.size() > kSize;
    };
    socket->Send(kFlags, Bytes(kSize));
    mNetwork.Run(5000, update);
    EXPECT_EQ(sent, 1);
}

// Covers forged packets from other addresses, and late ones from an earlier connection.
TEST_F(BFKTPSocketTest, ForgedAndLatePacketsAreIgnored)
{
    std::vector<TestNetwork::Datagram> old;
    mNetwork.mWatch = [&](const TestNetwork::Datagram& datagram) { old.push_back(datagram); };
    {
        Socket accepted;
        const Socket socket = Connect(BFAddress::kOrdered, accepted);
        Traffic traffic(*socket, *accepted, 50);
        mNetwork.RunUntil([&] { return traffic.IsComplete(); }, [&] { traffic.Update(); });
        socket->Close();
        mNetwork.Run(2500, [&] { Update({accepted.get()}); });
    }
    mNetwork.mWatch = [](const TestNetwork::Datagram&) {};
    ASSERT_EQ(CountPorts(mA), 0);

    Socket accepted;
    const Socket socket = Connect(BFAddress::kOrdered, accepted);
    Traffic there(*socket, *accepted, 300), back(*accepted, *socket, 300);
    std::size_t next = 0;
    EXPECT_TRUE(mNetwork.RunUntil([&] { return there.IsComplete() && back.IsComplete(); },
                                  [&] {
                                      const TestNetwork::Datagram& late = old[next++ % old.size()];
                                      mNetwork.Deliver(late.from, late.to, late.bytes);
                                      there.Update();
                                      back.Update();
                                  }));
    EXPECT_TRUE(there.IsInOrder() && back.IsInOrder());

    // Forged packets of every type, with the right ports but from wrong addresses.
    const std::uint8_t portA = socket->GetLocalAddress().GetLogicalPort();
    const std::uint8_t portB = accepted->GetLocalAddress().GetLogicalPort();
    for (const int type : {0x01, 0x02, 0x10, 0x20, 0x30, 0x50, 0x60, 0x70}) {
        const Bytes element = {std::uint8_t(type), portA, portB, 1, 0, 7};
        Bytes datagram(BFKTPPacketHeader::kSize);
        BFKTPPacketHeader header;
        header.Add(element.size());
        header.Write(datagram.data());
        datagram.insert(datagram.end(), element.begin(), element.end());
        mNetwork.Deliver(TestNetwork::GetRaw(77), TestNetwork::GetRaw(1), datagram);
        mNetwork.Deliver(TestNetwork::GetRaw(2, 99), TestNetwork::GetRaw(1), datagram);
    }
    Traffic after(*socket, *accepted, 50);
    EXPECT_TRUE(mNetwork.RunUntil([&] { return after.IsComplete(); }, [&] { after.Update(); }));
    EXPECT_FALSE(mListener->Listen());
    mNetwork.Run(7000, [&] { Update({socket.get(), accepted.get()}); });
    EXPECT_EQ(CountPorts(mA), 1);
    EXPECT_EQ(CountPorts(mB), 2);
}

} // namespace
