// Throughput of the transport over real sockets on this machine.
#include "common/code/network/transport/BFKTPListener.h"
#include "common/code/network/transport/BFKTPSocket.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

namespace {

constexpr std::uint8_t kFlags = 0x42;
const BFGameKTPSettings kSettings;
// Between 20000 and 39999 by process id, which makes a clash between two simultaneous runs
// unlikely. ServicePass also takes the 24 ports above it.
const auto kPort = std::uint16_t(20000 + getpid() % 20000);

// Both ends of one link in a single process: mClient sends and mServer receives. mServer is null
// until Update has accepted the connection, so call Update until it returns true before using Fill
// and Empty.
class Connection {
public:
    // Members are initialised in the order of their declaration, so the listener exists before the
    // client socket is created for its address.
    Connection(BFWinKTPNetworkInfo& client, BFWinKTPNetworkInfo& server)
        : mListener(
              server.CreateListener(server.GetLocalAddress(BFAddress::kOrdered, BFAddress::kListenPort))),
          mClient(client.CreateSocket(server.GetLocalAddress(BFAddress::kOrdered, BFAddress::kListenPort)))
    {
    }
    bool Update() // true when both sides are connected
    {
        // Polls the listener only until a connection is accepted; later calls skip it.
        if (!mServer && mListener->Listen()) {
            mListener->Accept(mServer, BFKTPSocket::kBufferSize);
        }
        // The client has to take in the server's answer before its status can become connected.
        mClient->UpdateReceive();
        return mServer && mClient->GetStatus() == BFKTPSocket::kConnected;
    }
    void Fill()
    {
        static const std::vector<std::uint8_t> bytes(500);
        // Send returns false once the socket takes no more, which ends the loop with the send
        // buffer as full as it gets.
        while (mClient->Send(kFlags, bytes)) {
        }
        mClient->UpdateSend();
    }
    std::size_t Empty() // returns the number of bytes received
    {
        mServer->UpdateReceive();
        std::size_t size = 0;
        for (BFNetStream message; mServer->ReadMessage(message);) {
            // Counts 3 bytes on top of each message's length, so a length of 500 adds 503.
            size += message.GetLength() + 3u;
        }
        return size;
    }

private:
    std::unique_ptr<BFKTPListener> mListener;
    std::unique_ptr<BFKTPSocket> mClient, mServer;
};

// A channel may send at most 1400 bytes, headers included, every second pass.
void ChannelThroughput(benchmark::State& state)
{
    BFWinKTPNetworkInfo server("127.0.0.1", kPort, kSettings), client("127.0.0.2", kPort, kSettings);
    server.StartThread();
    client.StartThread();
    Connection connection(client, server);
    // The service threads move the datagrams in the background, so this only polls and sleeps
    // between tries.
    while (!connection.Update()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    constexpr double kPayload = 1400 - 12 - 5;
    // Payload per send, divided by the milliseconds between sends. With 2 passes per send and a
    // sleep of 10 ms, this is 1383 * 1000 / 20 = 69150 bytes per second.
    const double allowed = kPayload * 1000 / (kSettings.GetPassesPerSend() * kSettings.GetServiceSleep());
    double bytes = 0;
    const auto start = std::chrono::steady_clock::now();
    for (auto _ : state) {
        connection.Fill();
        bytes += double(connection.Empty());
        // Gives the service threads time to carry the data. It counts in the rate, as the clock
        // runs from before the loop to its end.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    state.counters["bytes/s"] = bytes / time.count();
    state.counters["% of allowed"] = 100 * bytes / time.count() / allowed;
}

// One pass of a server's service thread while all clients send and receive full datagrams.
void ServicePass(benchmark::State& state)
{
    // No service thread is started here. The benchmark calls the passes itself, which lets it time
    // exactly one of them.
    BFWinKTPNetworkInfo server("127.0.0.1", kPort, kSettings);
    std::vector<std::unique_ptr<BFWinKTPNetworkInfo>> clients;
    std::vector<std::unique_ptr<Connection>> connections;
    const auto pass = [](BFKTPMultiplexer& multiplexer) {
        multiplexer.ReceivePass();
        multiplexer.PeriodicPass();
        multiplexer.SendPass();
    };
    for (std::uint16_t i = 1; i <= 24; ++i) {
        clients.push_back(
            std::make_unique<BFWinKTPNetworkInfo>("127.0.0.1", std::uint16_t(kPort + i), kSettings));
        // The server side connects, as it sends the data.
        connections.push_back(std::make_unique<Connection>(server, *clients.back()));
        // Without threads, both multiplexers need a pass after each try, or the handshake would
        // never advance.
        while (!connections.back()->Update()) {
            pass(server.GetMultiplexer());
            pass(clients.back()->GetMultiplexer());
        }
    }
    std::size_t bytes = 0;
    for (auto _ : state) {
        // Filling the sockets and the clients' own passes are left out of the time. What Empty
        // reads here left the server in an earlier pass.
        state.PauseTiming();
        for (std::size_t i = 0; i < clients.size(); ++i) {
            connections[i]->Fill();
            pass(clients[i]->GetMultiplexer());
            bytes += connections[i]->Empty();
        }
        state.ResumeTiming();
        pass(server.GetMultiplexer());
    }
    state.SetBytesProcessed(std::int64_t(bytes));
}

// 500 iterations with a sleep of 10 ms take at least 5 seconds. Real time is used because the loop
// mostly sleeps, which CPU time would not show.
BENCHMARK(ChannelThroughput)->Iterations(500)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ServicePass)->Unit(benchmark::kMicrosecond);

} // namespace
