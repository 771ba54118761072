/*
 * Moves data between the UDP socket, the channels and the logical ports. Run() repeats a receive
 * pass, in which datagrams go to the channel of their sender, and less often a periodic pass and a
 * send pass, in which channels build datagrams. Sockets reach the same ports and channels through
 * the read, write, attach and release methods, so both sides depend on the one lock. A closed port
 * isn't free at once: it lingers until PeriodicPass() releases it or AllocatePort() asks for its
 * number.
 */
#include "common/code/network/transport/BFKTPMultiplexer.h"

#include <chrono>
#include <mutex>
#include <random>

namespace {

// Limits the channels, as datagrams from unknown addresses can create them.
constexpr std::uint32_t kMostChannels = 256;

// Keeps a flood of datagrams from holding a pass, and thus the lock, forever.
constexpr int kMostDatagramsInPass = 1000;

// Returns null both when the pool has no buffer and when the buffer can't reserve enough room, so
// callers need only one check.
BFRef<BFBufferPool::Buffer> Copy(BFBufferPool& pool, std::span<const std::uint8_t> bytes)
{
    BFRef<BFBufferPool::Buffer> buffer = pool.AllocateBuffer();
    if (!buffer || !buffer->Reserve(std::uint32_t(bytes.size()))) {
        return {};
    }
    std::ranges::copy(bytes, buffer->GetData());
    buffer->SetLength(std::uint16_t(bytes.size()));
    buffer->ClearLive();
    return buffer;
}

BFKTPPoolSettings MakeControlPool(const BFKTPSettings& settings, const char* name)
{
    return {settings.GetControlPoolChunk(), settings.GetControlPoolGrows(), name};
}

} // namespace

BFKTPMultiplexer::BFKTPMultiplexer(const BFAddress& local, const BFKTPSettings& settings)
    : mLocal(local), mSettings(settings), mValid(local.GetKind() == BFAddress::kRaw),
      mPacket(settings.GetMaxDatagramSize()),
      mToSend(settings.GetBufferCount(), settings.GetBufferBlockSize(), settings.GetBufferBlockCount()),
      mReceived(settings.GetBufferCount(), settings.GetBufferBlockSize(), settings.GetBufferBlockCount()),
      mControlPools(MakeControlPool(settings, "KTP Open Control Packets"),
                    MakeControlPool(settings, "KTP Open Ack Control Packets"),
                    MakeControlPool(settings, "KTP Open Complete Control Packets"),
                    MakeControlPool(settings, "KTP Reset Control Packets"),
                    MakeControlPool(settings, "KTP Close Control Packets")),
      mChannelPool({settings.GetChannelPoolChunk(), settings.GetChannelPoolGrows(), "KTP Channels"})
{
    // Random 16-bit starting points make it unlikely that packets from an earlier run of the
    // program fit the numbers a port expects now.
    std::random_device random;
    for (BFKTPPort& port : mPorts) {
        port.StartCounting(SeqAdvance(0, random() & 0xFFFF));
    }
}

BFKTPMultiplexer::~BFKTPMultiplexer() = default;

std::uint64_t BFKTPMultiplexer::GetTime() const
{
    using namespace std::chrono;
    return std::uint64_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void BFKTPMultiplexer::StartThread()
{
    // A second call while the thread exists does nothing; assigning to a joinable std::thread
    // would end the program.
    if (!mThread.joinable()) {
        mStop = false;
        mThread = std::thread(&BFKTPMultiplexer::Run, this);
    }
}

void BFKTPMultiplexer::StopThread()
{
    // Don't call this with the lock held: Run() needs the lock to finish, so join() would wait
    // forever.
    mStop = true;
    if (mThread.joinable()) {
        mThread.join();
    }
}

void BFKTPMultiplexer::Run()
{
    const std::chrono::milliseconds pause(mSettings.GetServiceSleep());
    unsigned passes = 0;
    while (!mStop) {
        {
            const std::scoped_lock lock(mLock);
            ReceivePass();
            // Receiving happens in each pass, sending only in some: with GetPassesPerSend() at 4,
            // passes 4, 8 and 12 send.
            if (++passes >= mSettings.GetPassesPerSend()) {
                PeriodicPass();
                SendPass();
                passes = 0;
            }
        }
        // The inner block has ended, so the lock is free during the pause and other threads can
        // use ports and channels.
        std::this_thread::sleep_for(pause);
    }
    const std::scoped_lock lock(mLock);
    PeriodicPass();
    SendPass();
}

void BFKTPMultiplexer::ReceivePass()
{
    BFAddress sender;
    std::size_t length = 0;
    for (int count = 0; count < kMostDatagramsInPass && Receive(sender, length); ++count) {
        if (sender.SameEndpoint(mLocal)) {
            continue; // our own broadcast
        }
        // Without a channel, because the address is unusable or there is no room, the datagram is
        // dropped.
        if (BFKTPChannel* channel = FindOrCreateChannel(sender)) {
            channel->ParseDatagram(std::span(mPacket).first(length));
        }
    }
}

void BFKTPMultiplexer::PeriodicPass()
{
    // Idle channels are only collected here and dropped at the end, as DropChannel() removes
    // entries from the map this loop walks through.
    std::vector<BFKTPChannel*> idle;
    for (const auto& [address, channel] : mChannels) {
        channel->PeriodicPass();
        if (channel->IsIdle()) {
            idle.push_back(channel);
        }
    }
    const std::uint64_t now = GetTime();
    for (std::uint8_t number = 0; number < mPorts.size(); ++number) {
        const BFKTPPort& port = mPorts[number];
        if (!port.IsOver()) {
            continue;
        }
        // With a linger time of 4000 ms, a closing port repeats its close during the first 2000
        // ms, then stays quiet, and is released at 4000 ms. The quiet half leaves time for late
        // packets to arrive before the number is free again.
        if (now - port.mStateTime >= mSettings.GetLingerTime()) {
            ReleasePort(number);
        } else if (port.mState == BFKTPPort::kClosing &&
                   now - port.mStateTime < mSettings.GetLingerTime() / 2) {
            if (BFKTPChannel* channel = FindChannel(port.mRemote)) {
                channel->RepeatClose(number);
            }
        }
    }
    std::ranges::for_each(idle, [this](BFKTPChannel* channel) { DropChannel(channel); });
}

void BFKTPMultiplexer::SendPass()
{
    for (const auto& [address, channel] : mChannels) {
        // A channel gets one datagram per pass; what doesn't fit waits for a later one. The packet
        // buffer is shared with receiving, so each datagram must be sent before the next is built.
        const std::size_t length = channel->BuildDatagram(mPacket);
        if (length > 0) {
            SendTo(address, std::span(mPacket).first(length));
        }
    }
}

std::uint8_t BFKTPMultiplexer::FindFreePort()
{
    // Takes the ports in turn, so that late packets of an old connection don't reach a new one. The numbers
    // from kSecondaryPort on are reserved.
    for (unsigned i = 0; i < BFAddress::kSecondaryPort; ++i) {
        // The position moves on even past ports in use: after port 5 is handed out, the next
        // search starts at 6, and after the last unreserved port it wraps to 0.
        const std::uint8_t number = mNextPort;
        mNextPort = std::uint8_t((mNextPort + 1) % BFAddress::kSecondaryPort);
        if (mPorts[number].mKind == BFKTPPort::kFree) {
            return number;
        }
    }
    return kNoPort;
}

std::uint8_t BFKTPMultiplexer::AllocatePort(BFKTPPort::Kind kind, std::uint8_t wanted)
{
    // A search skips lingering ports, but a caller that wants a certain number gets it at once,
    // with the rest of the linger time cut short.
    if (wanted == kNoPort) {
        wanted = FindFreePort();
    } else if (mPorts[wanted].IsOver()) {
        ReleasePort(wanted);
    }
    // The kNoPort test must come first, since 255 is one past the end of mPorts.
    if (wanted == kNoPort || mPorts[wanted].mKind != BFKTPPort::kFree) {
        return kNoPort;
    }
    BFKTPPort& port = mPorts[wanted];
    port.mKind = kind;
    port.mUse = ++mPortUses;
    // Ports that aren't reliable have no handshake to wait for and can be used immediately;
    // reliable ones wait for AttachPort().
    SetPortState(wanted, port.IsReliable() ? BFKTPPort::kAllocated : BFKTPPort::kOpen);
    return wanted;
}

void BFKTPMultiplexer::SetPortState(std::uint8_t number, BFKTPPort::State state)
{
    mPorts[number].mState = state;
    mPorts[number].mStateTime = GetTime();
}

void BFKTPMultiplexer::ReleasePort(std::uint8_t number)
{
    // References to the number must go from pending accepts and channels before it is reused, or
    // the next owner would inherit the old connection's data.
    for (BFKTPPort& listener : mPorts) {
        listener.mPendingAccepts.erase(number);
    }
    for (const auto& [address, channel] : mChannels) {
        channel->PurgePort(number);
    }
    // The next connection starts at a distant sequence number, so late packets of this one don't fit in.
    constexpr unsigned kJump = 256;
    // This refers to the entry that is overwritten below, so the next number has to be worked out
    // first. For a reliable port with 1000 last sent and 990 received, the newest is 1000 and
    // counting resumes at 1256. Other ports keep their initial number.
    const BFKTPPort& port = mPorts[number];
    const std::uint16_t received = port.mReceived.GetHighest();
    const std::uint16_t newest = SeqAfter(received, port.mLastSent) ? received : port.mLastSent;
    const std::uint16_t next = port.IsReliable() ? SeqAdvance(newest, kJump) : port.mInitialSequence;
    mPorts[number] = BFKTPPort();
    mPorts[number].StartCounting(next);
}

void BFKTPMultiplexer::ReleaseSocketPort(std::uint8_t number)
{
    const BFKTPPort& port = mPorts[number];
    // Makes a repeated release harmless and keeps the linger time from starting again.
    if (port.IsOver() || port.mKind == BFKTPPort::kFree) {
        return;
    }
    // Connections that wait on a listener have no socket yet that could close them.
    for (const std::uint8_t pending : port.mPendingAccepts) {
        ReleaseSocketPort(pending);
    }
    BFKTPChannel* channel = FindChannel(port.mRemote);
    if (channel && port.IsReliable()) {
        channel->Close(number);
    } else {
        SetPortState(number, BFKTPPort::kClosing); // what is queued still goes out
    }
}

void BFKTPMultiplexer::CloseAllPorts()
{
    for (std::uint8_t number = 0; number < mPorts.size(); ++number) {
        ReleaseSocketPort(number);
    }
}

bool BFKTPMultiplexer::AttachPort(std::uint8_t number, const BFAddress& remote)
{
    BFKTPPort& port = mPorts[number];
    // On failure the port keeps its state and has no new remote address, so the caller still has
    // to release it.
    BFKTPChannel* channel =
        port.IsReliable() && port.mState == BFKTPPort::kAllocated ? FindOrCreateChannel(remote) : nullptr;
    if (!channel) {
        return false;
    }
    // Later stream calls and the closing code find the channel through this address.
    port.mRemote = remote;
    channel->Connect(number);
    return true;
}

BFKTPChannel* BFKTPMultiplexer::FindChannel(const BFAddress& address)
{
    // Channels are filed by raw address, so logical ports on the same remote endpoint share one
    // channel.
    BFAddress raw;
    const auto found = raw.MakeRaw(address) ? mChannels.FindByName(raw) : mChannels.End();
    return found == mChannels.End() ? nullptr : found->second;
}

BFKTPChannel* BFKTPMultiplexer::FindOrCreateChannel(const BFAddress& address)
{
    if (!address.HasIPv4() || address.GetPhysicalPort() == 0) { // no reply could be sent there
        return nullptr;
    }
    BFKTPChannel* channel = FindChannel(address);
    if (channel) {
        return channel;
    }
    // At the limit, or when the pool is empty, the unused channel with the oldest activity makes
    // way. If none is unused, the result is null and existing connections stay untouched.
    channel = mChannels.GetCount() < kMostChannels ? mChannelPool.Take() : nullptr;
    if (!channel && DropUnusedChannel()) {
        channel = mChannelPool.Take();
    }
    BFAddress raw;
    if (channel && raw.MakeRaw(address)) {
        channel->Bind(*this, raw);
        mChannels.Insert(raw, channel);
    }
    return channel;
}

void BFKTPMultiplexer::DropChannel(BFKTPChannel* channel)
{
    // Must precede Reset() and Return(): the map entry is found by the channel's address, and a
    // pooled channel must not stay reachable.
    mChannels.Remove(BFAddress(channel->GetRemoteAddress()));
    channel->Reset();
    mChannelPool.Return(channel);
}

bool BFKTPMultiplexer::DropUnusedChannel()
{
    BFKTPChannel* oldest = nullptr;
    for (const auto& [address, channel] : mChannels) {
        if (channel->IsUnused() && (!oldest || channel->GetLastActivity() < oldest->GetLastActivity())) {
            oldest = channel;
        }
    }
    if (oldest) {
        DropChannel(oldest);
    }
    return oldest != nullptr;
}

BFRef<BFBufferPool::Buffer> BFKTPMultiplexer::CopyToSend(std::span<const std::uint8_t> bytes)
{
    return Copy(mToSend, bytes);
}

BFRef<BFBufferPool::Buffer> BFKTPMultiplexer::CopyReceived(std::span<const std::uint8_t> bytes,
                                                           bool isReliable)
{
    BFRef<BFBufferPool::Buffer> buffer = Copy(mReceived, bytes);
    if (!buffer && isReliable) {
        for (const auto& [address, channel] : mChannels) {
            channel->DropDatagrams();
        }
        // Tries just once more, so callers must expect null even for reliable data.
        buffer = Copy(mReceived, bytes);
    }
    return buffer;
}

std::size_t BFKTPMultiplexer::WriteStream(std::uint8_t port, std::span<const std::uint8_t> bytes)
{
    BFKTPChannel* channel = FindChannel(mPorts[port].mRemote);
    return channel ? channel->WriteStream(port, bytes) : 0;
}

std::size_t BFKTPMultiplexer::ReadStream(std::uint8_t port, std::span<std::uint8_t> bytes)
{
    BFKTPChannel* channel = FindChannel(mPorts[port].mRemote);
    return channel ? channel->ReadStream(port, bytes) : 0;
}

std::size_t BFKTPMultiplexer::WriteDatagram(std::uint8_t number, const BFAddress& destination,
                                            std::span<const std::uint8_t> bytes)
{
    const BFKTPPort& port = mPorts[number];
    const auto kind = port.mKind == BFKTPPort::kVoice ? BFAddress::kVoice : BFAddress::kUnreliable;
    // The address kind must agree with the port kind: a voice port can't send to an unreliable
    // address, nor the reverse.
    if (!port.IsDatagram() || port.mState != BFKTPPort::kOpen || destination.GetKind() != kind) {
        return 0;
    }
    // A datagram port isn't tied to one remote, so the first message to a machine may create its
    // channel.
    BFKTPChannel* channel = FindOrCreateChannel(destination);
    return channel ? channel->WriteDatagram(number, destination.GetLogicalPort(), bytes) : 0;
}

std::size_t BFKTPMultiplexer::ReadDatagram(std::uint8_t number, BFAddress& sender,
                                           std::span<std::uint8_t> bytes)
{
    std::deque<BFKTPChannel*>& senders = mPorts[number].mSenders;
    if (senders.empty()) {
        return 0;
    }
    BFKTPChannel* channel = senders.front();
    const std::size_t length = channel->ReadDatagram(number, sender, bytes);
    // If A has two datagrams and B one, the reads return A, B, A. When nothing was read, the queue
    // stays as it is and the same sender is asked again.
    if (length > 0) { // round robin: the next sender's turn
        senders.pop_front();
        if (channel->HasDatagrams(number)) {
            senders.push_back(channel);
        }
    }
    return length;
}
