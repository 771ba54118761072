#include "common/code/onlineservice/link/JVAddresses.h"

#include "common/code/onlineservice/link/JVPatience.h"
#include "platform/net/Lookup.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

static_assert(std::endian::native == std::endian::little);

constexpr std::uint32_t Network(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d)
{
    return d << 24 | c << 16 | b << 8 | a;
}

struct ReservedNetwork {
    std::uint32_t address;
    int prefix; // how many leading bits count
};

constexpr ReservedNetwork kReservedNetworks[] = {
    {Network(0, 0, 0, 0), 7},       {Network(2, 0, 0, 0), 8},      {Network(5, 0, 0, 0), 8},
    {Network(10, 0, 0, 0), 8},      {Network(23, 0, 0, 0), 8},     {Network(27, 0, 0, 0), 8},
    {Network(31, 0, 0, 0), 8},      {Network(69, 0, 0, 0), 8},     {Network(70, 0, 0, 0), 7},
    {Network(72, 0, 0, 0), 5},      {Network(82, 0, 0, 0), 7},     {Network(84, 0, 0, 0), 6},
    {Network(88, 0, 0, 0), 5},      {Network(96, 0, 0, 0), 3},     {Network(127, 0, 0, 0), 8},
    {Network(128, 0, 0, 0), 16},    {Network(128, 66, 0, 0), 16},  {Network(169, 254, 0, 0), 16},
    {Network(172, 16, 0, 0), 12},   {Network(191, 255, 0, 0), 16}, {Network(192, 0, 0, 0), 19},
    {Network(192, 0, 48, 0), 20},   {Network(192, 0, 64, 0), 18},  {Network(192, 0, 128, 0), 17},
    {Network(192, 168, 0, 0), 16},  {Network(197, 0, 0, 0), 8},    {Network(201, 0, 0, 0), 8},
    {Network(204, 152, 64, 0), 23}, {Network(224, 0, 0, 0), 3},
};
static_assert(std::size(kReservedNetworks) == 29);

constexpr std::uint32_t Swap(std::uint32_t word)
{
    return word << 24 | (word & 0xFF00) << 8 | (word >> 8 & 0xFF00) | word >> 24;
}

} // namespace

bool JVResolveHost(const std::string& name, std::uint32_t& address)
{
    constexpr int kLongestWait = 5000;
    if (!net::Parse(name, address)) {
        const net::Lookup lookup(name);
        std::optional<std::vector<std::uint32_t>> found;
        JVPatience::WaitInPieces(kLongestWait,
                                 [&](int piece) { return (found = lookup.Wait(piece)).has_value(); });
        address = found && !found->empty() ? found->front() : 0;
    }
    return address != 0 && address != 0xFFFFFFFF; // neither 0.0.0.0 nor the broadcast address
}

std::optional<JVSocketAddress> JVMakeSocketAddress(const char* name, std::uint16_t port)
{
    JVSocketAddress made{0, port};
    if (name && !JVResolveHost(name, made.address)) {
        return std::nullopt;
    }
    return made;
}

bool JVIsReservedAddress(std::uint32_t address)
{
    return std::ranges::any_of(kReservedNetworks, [address](const ReservedNetwork& network) {
        const std::uint32_t mask = Swap(~0U << (32 - network.prefix));
        return (network.address & mask) == (address & mask);
    });
}

bool JVChooseLocalAddress(std::string& address, std::string& netmask, int kind, int skipped)
{
    return JVChooseLocalAddress(net::GetInterfaces(), address, netmask, kind, skipped);
}

bool JVChooseLocalAddress(std::span<const net::Interface> interfaces, std::string& address,
                          std::string& netmask, int kind, int skipped)
{
    for (const net::Interface& entry : interfaces) {
        if (entry.address == 0 || entry.address == Network(127, 0, 0, 1) ||
            (kind == kJVReservedAddress && !JVIsReservedAddress(entry.address)) ||
            (kind == kJVPublicAddress && JVIsReservedAddress(entry.address)) || skipped-- > 0) {
            continue;
        }
        address = net::Format(entry.address);
        netmask = net::Format(entry.netmask);
        return true;
    }
    return false;
}
