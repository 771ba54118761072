#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/network/transport/BFKTPPacketElement.h"
#include "common/code/network/transport/BFKTPPacketRing.h"
#include "common/code/network/transport/BFKTPPort.h"

#include <functional>
#include <memory>

class BFKTPDatagramWriter;
class BFKTPMultiplexer;

// A control element, which returns to its pool in the multiplexer when it is released.
using BFKTPElementRef = std::unique_ptr<BFKTPPacketElement, std::function<void(BFKTPPacketElement*)>>;
using BFKTPElementQueue = BFKTPQueue<BFKTPElementRef>;

// All traffic with one other machine: the local ports connected to it and their data in transit. Must be used
// with the multiplexer's lock held.
class BFKTPChannel {
public:
    void Bind(BFKTPMultiplexer& multiplexer, const BFAddress& remote);
    void Reset();
    const BFAddress& GetRemoteAddress() const { return mRemote; }
    bool IsUnused() const; // no connections and no pending data
    bool IsIdle() const;   // unused for a while
    std::uint64_t GetLastActivity() const { return mLastActivity; }
    bool HasDatagrams(std::uint8_t port) const { return mDatagramPorts.contains(port); }

    void Connect(std::uint8_t port);
    void Close(std::uint8_t port);
    void RepeatClose(std::uint8_t port); // a lost close would leave the other side open
    void PurgePort(std::uint8_t port);   // discards the port's data
    void Abort();                        // the machine no longer listens
    void PeriodicPass();
    void DropDatagrams(); // drops received datagrams that are still unread

    std::size_t WriteStream(std::uint8_t port, std::span<const std::uint8_t> bytes);
    std::size_t WriteDatagram(std::uint8_t port, std::uint8_t remotePort,
                              std::span<const std::uint8_t> bytes);
    std::size_t ReadStream(std::uint8_t port, std::span<std::uint8_t> bytes);
    std::size_t ReadDatagram(std::uint8_t port, BFAddress& sender, std::span<std::uint8_t> bytes);

    std::size_t BuildDatagram(std::span<std::uint8_t> out); // returns the length; 0 if nothing is pending
    bool ParseDatagram(std::span<const std::uint8_t> datagram);

private:
    // Ports
    BFKTPPort* FindPort(std::uint8_t number) const;
    void EndPort(std::uint8_t number, BFKTPPort::State state);
    bool IsLost(const BFKTPPort& port) const;
    template <class Element> Element* Queue(std::uint8_t destination, std::uint8_t source);
    void QueueHandshake(std::uint8_t number);
    template <class Element> void Refuse(std::uint8_t destination, std::uint8_t source); // resets or closes

    // Sending
    void PackAcknowledgements(BFKTPDatagramWriter& datagram);
    template <class Element> void PackResends(BFKTPDatagramWriter& datagram, BFKTPPacketRing& sent);
    void PackStreams(BFKTPDatagramWriter& datagram);
    void PackUnordered(BFKTPDatagramWriter& datagram);
    template <class Element> void PackDatagrams(BFKTPDatagramWriter& datagram, BFKTPPacketRing& queue);
    void PackPing(BFKTPDatagramWriter& datagram);
    void PackControls(BFKTPDatagramWriter& datagram);
    std::size_t GetWaitingSize() const;

    // Receiving
    template <class Element> void ReceiveAs(std::span<const std::uint8_t> bytes);
    void Receive(const BFKTPReliableRequestOpenPacketElement& request);
    void Receive(const BFKTPReliableAcknowledgeOpenPacketElement& answer);
    void Receive(const BFKTPReliableOpenCompletePacketElement& complete);
    void Receive(const BFKTPPingPacketElement& ping);
    void Receive(const BFKTPResetPacketElement& reset);
    void Receive(const BFKTPReliableClosePacketElement& close);
    void Receive(const BFKTPAcknowledgePacketElement& acknowledge);
    void Receive(const BFKTPOrderedDataPacketElement& data);
    void Receive(const BFKTPUnorderedDataPacketElement& data);
    void Receive(const BFKTPUnreliableDataPacketElement& data);
    void Receive(const BFKTPVoiceDataPacketElement& data);
    void End(const BFKTPPacketElement& element, BFKTPPort::State state);
    void ReceiveReliable(const BFKTPReliableDataPacketElement& data, BFKTPPort::Kind kind,
                         BFKTPPacketRing& queue);
    bool Store(BFKTPPort& port, const BFKTPReliableDataPacketElement& data, BFKTPPacketRing& queue);
    void ReceiveDatagram(const BFKTPDatagramPacketElement& data, BFKTPPort::Kind kind,
                         BFKTPPacketRing& queue);

    BFKTPMultiplexer* mMultiplexer = nullptr;
    BFAddress mRemote;
    std::uint64_t mLastActivity = 0; // last datagram sent or received
    std::uint64_t mLastReceive = 0;

    unsigned mRoundTripTime = 0;
    std::uint64_t mPingTime = 0; // time of our last request
    bool mPingAsked = false;     // a reply is due; it repeats the stamp of the request
    std::uint16_t mPingAnswer = 0;

    std::set<std::uint8_t> mAttachedPorts; // local ports of reliable connections
    std::set<std::uint8_t> mDatagramPorts; // local ports with unread datagrams from this machine
    std::set<std::uint8_t> mAnsweredPorts; // remote ports refused since the last periodic pass
    std::uint8_t mLastStream = 255;        // port served last with ordered data, for round robin
    unsigned mTurn = 0;                    // counts datagrams, to alternate priorities

    BFKTPElementQueue mControls;
    BFKTPPacketRing mUnorderedToSend, mUnreliableToSend, mVoiceToSend;
    BFKTPPacketRing mOrderedSent, mUnorderedSent; // resent until acknowledged
    BFKTPPacketRing mOrderedReceived, mUnorderedReceived, mUnreliableReceived, mVoiceReceived;
};
