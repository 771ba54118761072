#pragma once

#include "common/code/network/GamePort.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

#include <functional>
#include <map>
#include <random>

// Simulates machines in one process, with a clock of their own. Their datagrams pass a relay that can lose,
// duplicate and delay them; equal seeds give equal results.
class TestNetwork {
public:
    static constexpr std::uint16_t kPort = kGamePort;
    static constexpr unsigned kPass = 20; // milliseconds between two passes of the service

    struct Line {
        double loss = 0;
        double doubled = 0;
        unsigned delay = 0; // longest, in milliseconds; random, so datagrams may overtake each other
        unsigned leastDelay = 0;
    };
    struct Datagram {
        BFAddress from, to;
        std::vector<std::uint8_t> bytes;
    };

    explicit TestNetwork(unsigned seed = 1) : mRandom(seed) {}

    // Machine 1 is 10.0.0.1.
    BFWinKTPNetworkInfo& Add(const BFKTPSettings& settings = kSettings)
    {
        return AddAt(GetRaw(int(mMachines.size()) + 1), settings);
    }
    BFWinKTPNetworkInfo& AddAt(const BFAddress& raw, const BFKTPSettings& settings = kSettings);
    BFWinKTPNetworkInfo& GetMachine(int number) { return *mMachines[std::size_t(number - 1)]; }
    static BFAddress GetRaw(int machine, std::uint16_t port = kPort)
    {
        return BFAddress(BFAddress::kRaw, port, BFAddress::kNoPort, 0x0A000000u + unsigned(machine));
    }

    void Send(const BFAddress& from, const BFAddress& to, std::span<const std::uint8_t> bytes);
    void Deliver(const BFAddress& from, const BFAddress& to, std::vector<std::uint8_t> bytes); // never lost

    void Run(unsigned milliseconds, const std::function<void()>& frame = [] {});
    bool RunUntil(
        const std::function<bool()>& isDone, const std::function<void()>& frame = [] {},
        unsigned milliseconds = 600000);

    Line mLine;
    std::uint64_t mTime = 1000000;
    std::function<void(const Datagram&)> mWatch = [](const Datagram&) {}; // receives every datagram sent
    std::mt19937 mRandom;
    std::size_t mAwake = 255; // only this many machines, from the first, send and receive

private:
    class Multiplexer;
    static inline const BFGameKTPSettings kSettings;

    void Pass();

    std::multimap<std::uint64_t, Datagram> mUnderWay; // by arrival time
    std::vector<std::unique_ptr<BFWinKTPNetworkInfo>> mMachines;
    unsigned mPasses = 0;
};

class TestNetwork::Multiplexer final : public BFKTPMultiplexer {
public:
    Multiplexer(TestNetwork& network, const BFAddress& local, const BFKTPSettings& settings)
        : BFKTPMultiplexer(local, settings), mNetwork(network)
    {
        // Makes the first connections wrap around the sequence numbers.
        for (std::uint8_t number = 0; number < 255; ++number) {
            GetPort(number).StartCounting(0xFFF0);
        }
    }
    std::uint64_t GetTime() const override { return mNetwork.mTime; }
    int SendTo(const BFAddress& destination, std::span<const std::uint8_t> bytes) override
    {
        mNetwork.Send(GetLocalAddress(), destination, bytes);
        return int(bytes.size());
    }

private:
    bool Receive(BFAddress& sender, std::size_t& length) override
    {
        const auto end = mNetwork.mUnderWay.upper_bound(mNetwork.mTime);
        const auto found = std::find_if(mNetwork.mUnderWay.begin(), end, [this](const auto& entry) {
            return entry.second.to.SameEndpoint(GetLocalAddress());
        });
        if (found == end) {
            return false;
        }
        sender = found->second.from;
        length = found->second.bytes.size();
        std::ranges::copy(found->second.bytes, GetBuffer().begin());
        mNetwork.mUnderWay.erase(found);
        return true;
    }

    TestNetwork& mNetwork;
};

inline BFWinKTPNetworkInfo& TestNetwork::AddAt(const BFAddress& raw, const BFKTPSettings& settings)
{
    auto multiplexer = std::make_unique<Multiplexer>(*this, raw, settings);
    mMachines.push_back(std::make_unique<BFWinKTPNetworkInfo>(std::move(multiplexer)));
    return *mMachines.back();
}

inline void TestNetwork::Send(const BFAddress& from, const BFAddress& to, std::span<const std::uint8_t> bytes)
{
    const std::vector<std::uint8_t> copy(bytes.begin(), bytes.end());
    mWatch({from, to, copy});
    const auto isHit = [this](double chance) { return std::uniform_real_distribution<>()(mRandom) < chance; };
    for (int copies = isHit(mLine.doubled) ? 2 : 1; copies > 0; --copies) {
        if (!isHit(mLine.loss)) {
            Deliver(from, to, copy);
        }
    }
}

inline void TestNetwork::Deliver(const BFAddress& from, const BFAddress& to, std::vector<std::uint8_t> bytes)
{
    for (const auto& machine : mMachines) {
        const BFAddress& local = machine->GetMultiplexer().GetLocalAddress();
        if (to.SameEndpoint(local) || to.GetIPv4() == BFAddress::kBroadcast) {
            const unsigned delay = std::uniform_int_distribution(mLine.leastDelay, mLine.delay)(mRandom);
            mUnderWay.emplace(mTime + delay, Datagram{from, local, bytes});
        }
    }
}

inline void TestNetwork::Pass()
{
    mTime += kPass;
    ++mPasses;
    for (const auto& machine : std::span(mMachines).first(std::min(mAwake, mMachines.size()))) {
        BFKTPMultiplexer& multiplexer = machine->GetMultiplexer();
        multiplexer.ReceivePass();
        if (mPasses % 2 == 0) {
            multiplexer.PeriodicPass();
            multiplexer.SendPass();
        }
    }
}

inline void TestNetwork::Run(unsigned milliseconds, const std::function<void()>& frame)
{
    RunUntil([] { return false; }, frame, milliseconds);
}

inline bool TestNetwork::RunUntil(const std::function<bool()>& isDone, const std::function<void()>& frame,
                                  unsigned milliseconds)
{
    for (const std::uint64_t end = mTime + milliseconds; mTime < end;) {
        if (isDone()) {
            return true;
        }
        Pass();
        frame();
    }
    return isDone();
}
