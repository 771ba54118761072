#pragma once

#include <algorithm>
#include <cstdint>
#include <iosfwd>

class BFNetStream;
class BFString;

// One endpoint of a connection: a machine, its UDP port (the physical port) and a logical port within that
// machine's transport.
class BFAddress {
public:
    enum Kind : std::int32_t { // any other kind is illegal and is copied as kNone
        kNone = 0,
        kOrdered = 4,
        kUnordered = 5,
        kUnreliable = 6,
        kVoice = 7,
        kRaw = 8, // the UDP socket as a whole
    };
    // Well-known logical ports.
    static constexpr std::uint8_t kSecondaryPort = 249;
    static constexpr std::uint8_t kHostInfoPort = 250;
    static constexpr std::uint8_t kDiscoveryPort = 251;
    static constexpr std::uint8_t kVoicePort = 252;
    static constexpr std::uint8_t kUnreliablePort = 253;
    static constexpr std::uint8_t kListenPort = 254;
    static constexpr std::uint8_t kNoPort = 255;
    static constexpr std::uint32_t kBroadcast = 0xFFFFFFFF;

    BFAddress() = default;
    BFAddress(std::int32_t kind, std::uint16_t physicalPort, std::uint8_t logicalPort, std::uint32_t ipv4);
    BFAddress(std::int32_t kind, const char* host, std::uint16_t physicalPort, std::uint8_t logicalPort);
    BFAddress(const BFAddress& other) { Assign(other); }
    BFAddress& operator=(const BFAddress& other);

    bool Set(std::int32_t kind, std::uint16_t physicalPort, std::uint8_t logicalPort, std::uint32_t ipv4);
    bool Set(std::int32_t kind, const char* host, std::uint16_t physicalPort, std::uint8_t logicalPort);
    bool Assign(const BFAddress& other);
    bool SetWithKind(std::int32_t kind, const BFAddress& other, std::uint8_t logicalPort);
    bool SetWithLogicalPort(const BFAddress& other, std::uint8_t logicalPort);
    bool MakeRaw(const BFAddress& other);
    void Clear();

    std::int32_t GetKind() const { return mKind; }
    std::uint16_t GetPhysicalPort() const { return mPhysicalPort; }
    std::uint8_t GetLogicalPort() const { return mLogicalPort; }
    bool HasIPv4() const { return mHasIPv4; }
    std::uint32_t GetIPv4() const { return mIPv4; } // in host byte order: 192.168.0.1 is 0xC0A80001

    bool IsCompatible(int interfaceType) const; // our transport is type 2
    bool Matches(const BFAddress& other) const; // a port of 0 matches any
    bool SameHost(const BFAddress& other) const;
    bool SameEndpoint(const BFAddress& other) const; // host and physical port

    bool operator<(const BFAddress& other) const; // a strict order for maps: a port of 0 is no wildcard here

    // For example "192.168.000.001", valid until this thread's next call; null without an IPv4 address.
    const char* GetIPv4Text() const;
    void Describe(BFString& text) const;
    // The address is in network byte order, the port in host order, as in net::Socket.
    bool ToSockaddr(std::uint32_t& address, std::uint16_t& port) const;
    static BFAddress FromSockaddr(std::uint32_t address, std::uint16_t port); // returns a kRaw address

    bool Write(BFNetStream& stream) const;
    bool Read(BFNetStream& stream); // leaves the address cleared on failure

private:
    bool IsUsable() const { return mKind >= kOrdered && mKind <= kRaw; }

    std::int32_t mKind = kNone;
    std::uint16_t mPhysicalPort = 0;
    std::uint8_t mLogicalPort = 0;
    bool mHasIPv4 = false;
    std::uint32_t mIPv4 = 0;
};

struct BFAddressGreater { // for maps in descending order
    bool operator()(const BFAddress& a, const BFAddress& b) const { return b < a; }
};

// Finds the entry of a BFMap that matches an address, where a port of 0 matches any; End if there is none.
template <class Map> auto FindAddress(Map& map, const BFAddress& address)
{
    const auto same = map.FindByName(address);
    return same != map.End() ? same : std::find_if(map.Begin(), map.End(), [&address](const auto& entry) {
        return entry.first.Matches(address);
    });
}

std::ostream& operator<<(std::ostream& out, const BFAddress& address);

// Accepts a dotted address or a host name. Looking up a name can block.
bool ResolveHostName(const char* text, std::uint32_t& ipv4);
