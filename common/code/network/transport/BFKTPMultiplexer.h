#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/core/BFCriticalSection.h"
#include "common/code/core/BFMap.h"
#include "common/code/network/transport/BFKTPChannel.h"
#include "common/code/network/transport/BFKTPPool.h"
#include "common/code/network/transport/BFKTPPort.h"
#include "common/code/network/transport/BFKTPSettings.h"

#include <array>
#include <atomic>
#include <thread>
#include <tuple>

// Multiplexes many connections over one UDP socket, with 255 logical ports here and a channel for each remote
// machine. A service thread does the network I/O; sockets exchange data with it from the main thread.
// Everything that involves ports or channels must be called with the lock held.
class BFKTPMultiplexer {
public:
    static constexpr std::uint8_t kNoPort = 255;

    BFKTPMultiplexer(const BFAddress& local, const BFKTPSettings& settings);
    virtual ~BFKTPMultiplexer();
    BFKTPMultiplexer(const BFKTPMultiplexer&) = delete;
    BFKTPMultiplexer& operator=(const BFKTPMultiplexer&) = delete;

    bool IsValid() const { return mValid; }
    const BFAddress& GetLocalAddress() const { return mLocal; }
    const BFKTPSettings& GetSettings() const { return mSettings; }
    BFCriticalSection& GetLock() { return mLock; }
    virtual std::uint64_t GetTime() const; // milliseconds of a monotonic clock

    virtual void ListenAtLoopback() {} // listens there in addition to the local address

    void StartThread();
    void StopThread(); // after a last pass that sends what is queued
    void ReceivePass();
    void PeriodicPass();
    void SendPass();

    std::uint8_t AllocatePort(BFKTPPort::Kind kind, std::uint8_t wanted = kNoPort); // kNoPort on failure
    void ReleasePort(std::uint8_t number);
    void ReleaseSocketPort(std::uint8_t number); // called when a socket closes; the port lingers
    bool AttachPort(std::uint8_t number, const BFAddress& remote); // starts the handshake
    void SetPortState(std::uint8_t number, BFKTPPort::State state);
    BFKTPPort& GetPort(std::uint8_t number) { return mPorts[number]; }
    BFKTPPort* FindPort(std::uint8_t number) { return number < mPorts.size() ? &mPorts[number] : nullptr; }
    BFKTPChannel* FindOrCreateChannel(const BFAddress& address); // null if there is no room for another
    BFKTPChannel* FindChannel(const BFAddress& address);

    // These return the number of bytes moved. Streams move as much as fits, the others only whole payloads.
    std::size_t WriteStream(std::uint8_t port, std::span<const std::uint8_t> bytes);
    std::size_t ReadStream(std::uint8_t port, std::span<std::uint8_t> bytes);
    std::size_t WriteDatagram(std::uint8_t port, const BFAddress& destination,
                              std::span<const std::uint8_t> bytes);
    std::size_t ReadDatagram(std::uint8_t port, BFAddress& sender, std::span<std::uint8_t> bytes);

    // Sends directly through the UDP socket; -1 on failure.
    virtual int SendTo(const BFAddress& destination, std::span<const std::uint8_t> bytes) = 0;

    // For channels. Null if no buffer is left; reliable data displaces unread unreliable data.
    BFRef<BFBufferPool::Buffer> CopyToSend(std::span<const std::uint8_t> bytes);
    BFRef<BFBufferPool::Buffer> CopyReceived(std::span<const std::uint8_t> bytes, bool isReliable);
    template <class Element> BFKTPElementRef MakeElement()
    {
        auto& pool = std::get<BFKTPPool<Element>>(mControlPools);
        return {pool.Take(),
                [&pool](BFKTPPacketElement* element) { pool.Return(static_cast<Element*>(element)); }};
    }

protected:
    // Reads the next datagram into the packet buffer. False if none is waiting.
    virtual bool Receive(BFAddress& sender, std::size_t& length) = 0;
    std::span<std::uint8_t> GetBuffer() { return mPacket; }
    void CloseAllPorts();
    void Invalidate() { mValid = false; } // called by a constructor that fails

private:
    void Run();
    std::uint8_t FindFreePort();
    void DropChannel(BFKTPChannel* channel);
    bool DropUnusedChannel(); // makes room for another

    const BFAddress mLocal;
    const BFKTPSettings& mSettings;
    bool mValid;
    BFCriticalSection mLock;
    std::thread mThread;
    std::atomic<bool> mStop = false;

    std::vector<std::uint8_t> mPacket; // the datagram that is being built or was just received
    // Separate pools prevent a deadlock: if data to send could use up all memory, two machines might each
    // wait for the other to receive something.
    BFBufferPool mToSend;
    BFBufferPool mReceived;
    std::tuple<BFKTPPool<BFKTPReliableRequestOpenPacketElement>,
               BFKTPPool<BFKTPReliableAcknowledgeOpenPacketElement>,
               BFKTPPool<BFKTPReliableOpenCompletePacketElement>, BFKTPPool<BFKTPResetPacketElement>,
               BFKTPPool<BFKTPReliableClosePacketElement>>
        mControlPools;
    BFKTPPool<BFKTPChannel> mChannelPool;
    BFMap<BFAddress, BFKTPChannel*> mChannels; // by raw address
    std::array<BFKTPPort, 255> mPorts;
    std::uint32_t mPortUses = 0;
    std::uint8_t mNextPort = 0; // where the search for a free port continues
};
