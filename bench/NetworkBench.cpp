// Time that a host with fifteen clients spends on a simulated network.
#include "common/code/network/transport/BFClient.h"
#include "common/code/network/transport/BFServer.h"
#include "common/code/network/transport/BFTransportDataMessage.h"
#include "common/code/network/transport/TestNetwork.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kClients = 15;
constexpr std::uint16_t kState = 1, kObject = 2;

// Counts only the objects, because MissionStart checks that they arrive. State updates may be lost
// and aren't counted.
class Client : public BFClient {
public:
    using BFClient::BFClient;
    void OnData(int, std::uint16_t type, BFNetStream&) override { mObjects += type == kObject ? 1 : 0; }

    int mObjects = 0;
};

// The content is filler; only type and size matter to the benchmarks.
BFTransportDataMessage MakeMessage(std::uint16_t type, std::size_t size)
{
    const std::vector<std::uint8_t> content(size, 7);
    BFNetStream bytes;
    bytes.WriteBytes(content);
    return BFTransportDataMessage(type, bytes);
}

// A host and its clients on one simulated network. The constructor starts the connections and then
// updates both sides while simulated time passes, until every client has a slot.
class Match {
public:
    Match()
    {
        mServer.AcceptConnections();
        for (int i = 0; i < kClients; ++i) {
            mClients.push_back(std::make_unique<Client>(mNetwork.Add()));
            mClients.back()->Connect(
                BFAddress(BFAddress::kOrdered, TestNetwork::kPort, BFAddress::kListenPort, 0x0A000001));
            // The set holds slots 1 to 15, so it doesn't matter which client gets which. A client
            // without a slot above 0 counts as not connected.
            mAll.insert(std::uint8_t(i + 1));
        }
        mNetwork.RunUntil([this] { return CountConnected() == kClients; }, [this] { UpdateAll(true); });
    }

    int CountConnected() const
    {
        return int(
            std::ranges::count_if(mClients, [](const auto& client) { return client->GetOwnSlot() > 0; }));
    }
    void UpdateClients()
    {
        for (const auto& client : mClients) {
            client->UpdateReceive();
            client->UpdateSend();
        }
    }
    // With false, the clients neither receive nor send, like a game that is busy loading, while
    // the host goes on.
    void UpdateAll(bool areClientsAwake)
    {
        mServer.UpdateReceive();
        mServer.UpdateSend();
        if (areClientsAwake) {
            UpdateClients();
        }
    }

    // The network must come first: the server's initializer adds itself to it, and it is destroyed
    // last.
    TestNetwork mNetwork;
    BFServer mServer{mNetwork.Add()};
    std::vector<std::unique_ptr<Client>> mClients;
    BFNetSet::SlotSet mAll;
};

// The main thread in one frame of a battle. All clients get an update of each of 56 people about four times a
// second, and each client reports its player twice as often.
void BattleFrame(benchmark::State& state)
{
    Match match;
    const BFTransportDataMessage update = MakeMessage(kState, 26);
    // 17 ms make about 59 frames a second. 4 * 59 / 56 gives each person 4.2 updates a second, and
    // 2 * 59 / 15 gives each client 7.9 reports.
    constexpr int kUpdates = 4, kReports = 2; // in a frame of 17 ms
    std::size_t reporter = 0;
    for (auto _ : state) {
        match.mServer.UpdateReceive();
        for (int i = 0; i < kUpdates; ++i) {
            match.mServer.SendUnreliableToSlots(update, match.mAll);
        }
        match.mServer.UpdateSend();
        // The clients and the network aren't part of the host's work, so they run untimed. What
        // the clients send here is received by the host at the start of the next iteration.
        state.PauseTiming();
        for (int i = 0; i < kReports; ++i) {
            // Clients take turns: 0 and 1 report in the first frame, 14 and 0 in the eighth.
            match.mClients[reporter++ % kClients]->SendUnreliable(update, kServerSlot);
        }
        match.mNetwork.Run(TestNetwork::kPass);
        match.UpdateClients();
        state.ResumeTiming();
    }
}

// Sends a mission's objects in 700 messages while the clients load the map for 40 seconds. None may be lost.
void MissionStart(benchmark::State& state)
{
    constexpr int kObjects = 700;
    constexpr unsigned kLoading = 40000;
    const BFTransportDataMessage object = MakeMessage(kObject, 250);
    for (auto _ : state) {
        state.PauseTiming();
        // A new match for each iteration starts the object counts at zero.
        Match match;
        state.ResumeTiming();
        // The host queues 700 * 250 = 175,000 bytes of content for each client at once. Only this
        // and the first send are timed, not the delivery.
        for (int i = 0; i < kObjects; ++i) {
            match.mServer.SendToSlots(object, match.mAll);
        }
        match.mServer.UpdateSend();
        state.PauseTiming();
        // The clients sleep for the whole loading time, then get as long again to catch up.
        match.mNetwork.Run(kLoading, [&match] { match.UpdateAll(false); });
        const bool haveAll = match.mNetwork.RunUntil(
            [&match] {
                // The count must match exactly, so a message delivered twice can fail the test as
                // well as a lost one.
                return std::ranges::all_of(match.mClients,
                                           [](const auto& client) { return client->mObjects == kObjects; });
            },
            [&match] { match.UpdateAll(true); }, kLoading);
        // A client that got everything but was disconnected counts as lost too.
        if (!haveAll || match.CountConnected() != kClients) {
            state.SkipWithError("a client was lost");
        }
        state.ResumeTiming();
    }
}

BENCHMARK(BattleFrame)->Unit(benchmark::kMicrosecond);
// Three iterations are enough, as each simulates at least 40 seconds outside the measured time.
BENCHMARK(MissionStart)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
