/*
 * Holds a network endpoint: a kind, two ports and an optional IPv4 address in host byte order.
 * Assign, SetWithLogicalPort and MakeRaw all copy through SetWithKind, which turns an unusable
 * source into a cleared address. The byte order changes only at the socket calls and in name
 * lookup, and Read must follow the field order of Write.
 */
#include "common/code/core/BFAddress.h"

#include "common/code/core/BFNetStream.h"
#include "common/code/core/BFString.h"
#include "platform/net/Socket.h"

#include <array>
#include <bit>
#include <cstdio>
#include <ostream>
#include <sstream>
#include <tuple>

namespace {

std::uint32_t SwapOrder(std::uint32_t address) // between host and network byte order
{
    // Swapping is right only on a little-endian machine, where 0x01020304 becomes 0x04030201. It
    // is its own inverse, so one function serves both directions.
    static_assert(std::endian::native == std::endian::little);
    return __builtin_bswap32(address);
}

} // namespace

BFAddress::BFAddress(std::int32_t kind, std::uint16_t physicalPort, std::uint8_t logicalPort,
                     std::uint32_t ipv4)
{
    Set(kind, physicalPort, logicalPort, ipv4);
}

BFAddress::BFAddress(std::int32_t kind, const char* host, std::uint16_t physicalPort,
                     std::uint8_t logicalPort)
{
    Set(kind, host, physicalPort, logicalPort);
}

BFAddress& BFAddress::operator=(const BFAddress& other)
{
    Assign(other);
    return *this;
}

bool BFAddress::Set(std::int32_t kind, std::uint16_t physicalPort, std::uint8_t logicalPort,
                    std::uint32_t ipv4)
{
    mKind = kind;
    mPhysicalPort = physicalPort;
    mLogicalPort = logicalPort;
    // A numeric address counts as a host whatever its value, even kBroadcast.
    mHasIPv4 = true;
    mIPv4 = ipv4;
    return true;
}

bool BFAddress::Set(std::int32_t kind, const char* host, std::uint16_t physicalPort, std::uint8_t logicalPort)
{
    Set(kind, physicalPort, logicalPort, kBroadcast);
    // An unresolved name still returns true, but leaves the address without a host and mIPv4 at
    // kBroadcast. Callers that need a host must check for it.
    mHasIPv4 = ResolveHostName(host, mIPv4);
    return true;
}

bool BFAddress::Assign(const BFAddress& other)
{
    if (this != &other) {
        SetWithKind(other.mKind, other, other.mLogicalPort);
    }
    return true;
}

bool BFAddress::SetWithKind(std::int32_t kind, const BFAddress& other, std::uint8_t logicalPort)
{
    // Clear would wipe the fields before they are copied if both are the same object, so here just
    // the kind and logical port change. An unusable address is left alone and gives false, whereas
    // copying another unusable one clears this one and gives true.
    if (this == &other) {
        if (!IsUsable()) {
            return false;
        }
        mKind = kind;
        mLogicalPort = logicalPort;
        return true;
    }
    Clear();
    if (other.IsUsable()) {
        mKind = kind;
        mPhysicalPort = other.mPhysicalPort;
        mLogicalPort = logicalPort;
        mHasIPv4 = other.mHasIPv4;
        mIPv4 = other.mHasIPv4 ? other.mIPv4 : kBroadcast;
    }
    return true;
}

bool BFAddress::SetWithLogicalPort(const BFAddress& other, std::uint8_t logicalPort)
{
    return SetWithKind(other.mKind, other, logicalPort);
}

bool BFAddress::MakeRaw(const BFAddress& other)
{
    // Taken before the call, since `other` may be this very object, whose kind the call changes.
    const bool isSet = other.mKind != kNone;
    return SetWithKind(kRaw, other, kNoPort) && isSet;
}

void BFAddress::Clear()
{
    mKind = kNone;
    mPhysicalPort = 0;
    mLogicalPort = 0;
    mHasIPv4 = false;
    mIPv4 = kBroadcast;
}

bool BFAddress::IsCompatible(int interfaceType) const
{
    switch (interfaceType) {
    case 1:
    case 5:
    case 8:
        return mKind == 1 || mKind == 2;
    case 3:
        return mKind >= 1 && mKind <= 3;
    case 2:
    case 4:
    case 6:
    case 7:
        return mKind >= kOrdered && mKind <= kVoice;
    default:
        return false;
    }
}

bool BFAddress::Matches(const BFAddress& other) const
{
    // Port 0 is a wildcard on either side. Thus 5 matches 0 and 0 matches 6, but 5 doesn't match
    // 6, so Matches can't serve as an equality for sorting or hashing.
    const auto isSame = [](unsigned a, unsigned b) { return a == b || a == 0 || b == 0; };
    // Two unset addresses match; an unset one never matches a set one.
    if (mKind != other.mKind || !IsUsable()) {
        return mKind == kNone && other.mKind == kNone;
    }
    return isSame(mLogicalPort, other.mLogicalPort) && isSame(mPhysicalPort, other.mPhysicalPort) &&
           mHasIPv4 == other.mHasIPv4 && (!mHasIPv4 || mIPv4 == other.mIPv4);
}

bool BFAddress::SameHost(const BFAddress& other) const
{
    // Without a host the result is false, even when an address is compared with itself.
    return mHasIPv4 && other.mHasIPv4 && mIPv4 == other.mIPv4;
}

bool BFAddress::SameEndpoint(const BFAddress& other) const
{
    // Kind and logical port are ignored, so addresses that share a socket endpoint compare as the
    // same.
    return mPhysicalPort == other.mPhysicalPort && SameHost(other);
}

bool BFAddress::operator<(const BFAddress& other) const
{
    // Unset addresses are all equivalent here, whatever their other fields hold.
    if (mKind != other.mKind || mKind == kNone) {
        return mKind < other.mKind;
    }
    const auto makeKey = [](const BFAddress& address) { // addresses without a host come last
        // Ports are compared before the host, so an address without one comes last only among
        // those with equal ports.
        return std::tuple(address.mLogicalPort, address.mPhysicalPort, !address.mHasIPv4, address.mIPv4);
    };
    return makeKey(*this) < makeKey(other);
}

const char* BFAddress::GetIPv4Text() const
{
    if (!IsUsable() || !mHasIPv4) {
        return nullptr;
    }
    // Four groups of three digits, three dots and the terminator fill the 16 characters exactly; 7
    // is printed as 007. The next call on the same thread overwrites the text, so copy it to keep
    // it.
    static thread_local std::array<char, 16> text; // the transport's thread logs too
    std::snprintf(text.data(), text.size(), "%.3u.%.3u.%.3u.%.3u", mIPv4 >> 24, mIPv4 >> 16 & 255,
                  mIPv4 >> 8 & 255, mIPv4 & 255);
    return text.data();
}

void BFAddress::Describe(BFString& text) const
{
    std::ostringstream out;
    out << *this;
    text = out.str();
}

std::ostream& operator<<(std::ostream& out, const BFAddress& address)
{
    // Null if there is no host. A null pointer must not be streamed, hence the empty text below.
    const char* host = address.GetIPv4Text();
    switch (address.GetKind()) {
    case BFAddress::kNone:
        return out << "Uninitialized BFAddress";
    case BFAddress::kOrdered:
    case BFAddress::kUnordered:
    case BFAddress::kUnreliable:
    case BFAddress::kVoice:
        return out << "KTP Ordered Reliable Address of " << (host ? host : "")
                   << " Physical Port: " << address.GetPhysicalPort()
                   << " Logical Port: " << unsigned(address.GetLogicalPort());
    case BFAddress::kRaw:
        return out << "KTP Raw Address of " << (host ? host : "")
                   << " Physical Port: " << address.GetPhysicalPort();
    default:
        return out << "Illegal BFAddress";
    }
}

bool BFAddress::ToSockaddr(std::uint32_t& address, std::uint16_t& port) const
{
    // On failure both outputs are left untouched.
    if (mKind == kNone || !mHasIPv4) {
        return false;
    }
    address = SwapOrder(mIPv4);
    // Handed over as stored; only the address is swapped.
    port = mPhysicalPort;
    return true;
}

BFAddress BFAddress::FromSockaddr(std::uint32_t address, std::uint16_t port)
{
    return BFAddress(kRaw, port, kNoPort, SwapOrder(address));
}

bool BFAddress::Write(BFNetStream& stream) const
{
    if (!stream.WriteU8(std::uint8_t(mKind))) {
        return false;
    }
    // An unset address consists of its kind alone. Another unusable kind fails, though its byte is
    // already in the stream by then.
    if (!IsUsable()) {
        return mKind == kNone;
    }
    return stream.WriteU16(mPhysicalPort) && (mKind == kRaw || stream.WriteU8(mLogicalPort)) &&
           stream.WriteU8(mHasIPv4) && (!mHasIPv4 || stream.WriteU32(mIPv4));
}

bool BFAddress::Read(BFNetStream& stream)
{
    // Cleared at once, so that a failed read leaves an unset address. The fields are gathered in a
    // local object and taken over only when complete.
    Clear();
    std::uint8_t kind = 0;
    if (!stream.ReadU8(kind)) {
        return false;
    }
    if (kind == kNone) {
        return true;
    }
    BFAddress read;
    read.mKind = kind;
    // Stays in place for raw addresses, for which Write leaves out the logical port.
    read.mLogicalPort = kNoPort;
    // An unusable kind is refused before any further field is read.
    if (!read.IsUsable() || !stream.ReadU16(read.mPhysicalPort) ||
        (kind != kRaw && !stream.ReadU8(read.mLogicalPort)) || !stream.ReadBool(read.mHasIPv4) ||
        (read.mHasIPv4 && !stream.ReadU32(read.mIPv4))) {
        return false;
    }
    return Assign(read);
}

bool ResolveHostName(const char* text, std::uint32_t& ipv4)
{
    using namespace std::string_view_literals;
    ipv4 = BFAddress::kBroadcast;
    std::vector<std::uint32_t> addresses;
    // The broadcast text is answered here, with ipv4 already at kBroadcast, because the last line
    // takes that value for a failure. Null or unresolvable text gives false.
    if (!text || text == "255.255.255.255"sv || !net::Resolve(text, addresses)) {
        return text && text == "255.255.255.255"sv;
    }
    // The first of several addresses is used, which relies on a successful Resolve delivering at
    // least one.
    ipv4 = SwapOrder(addresses.front());
    return ipv4 != BFAddress::kBroadcast;
}
