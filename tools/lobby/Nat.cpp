/*
 * Ties a player's link to the datagrams of the game's own port by means of a token. A question
 * over the link is answered with a fresh token and the port that takes tokens; when a datagram
 * carries that token, its sender's address and port go back over the same link. Open has to
 * succeed before Update is called, since Update polls the endpoint that Open acquires.
 */
#include "tools/lobby/Nat.h"

#include "common/code/onlineservice/link/JVMessageNames.h"

namespace {
constexpr std::uint8_t kClassHigh = 8, kClassLow = 2;
constexpr int kKeepAlive = 60; // in seconds
enum Kind { kLogin = 1, kToken, kPublicAddress };
} // namespace

bool Nat::Open()
{
    constexpr int kFirstPort = 20000, kTries = 1000;
    for (int port = kFirstPort; port < kFirstPort + kTries; ++port) {
        mPort = std::uint16_t(port);
        mEndpoint = JVUdpEndpointAcquire(0, mPort, mId, *this, true);
        if (mEndpoint && mEndpoint->GetPeerCount() == 1) {
            mEndpoint->Register(JVUdpEndpoint::kNewcomers, *this);
            return OpenTokens(port + 1);
        }
        if (mEndpoint) { // already used by the other Nat
            mEndpoint->Release(mId);
        }
    }
    return false;
}

bool Nat::OpenTokens(int firstPort)
{
    constexpr int kTries = 1000;
    for (int port = firstPort; port < firstPort + kTries; ++port) {
        mTokenPort = std::uint16_t(port);
        if (mTokens.OpenDatagram() && mTokens.SetNonBlocking(true) && mTokens.Bind(0, mTokenPort)) {
            return true;
        }
    }
    return false;
}

void Nat::Update()
{
    mEndpoint->Poll();
    while (!mInbound.empty()) {
        auto link = std::make_unique<JVPeerLink>(kKeepAlive, kClassHigh, kClassLow, kKeepAlive);
        if (link->Accept(mPort, mInbound.front())) {
            mPlayers.push_back({std::move(link)});
        }
        mInbound.pop_front();
    }
    TakeTokens();
    // Waiting messages are read even if the link has just ended; the player is dropped after that.
    std::erase_if(mPlayers, [this](Player& player) {
        const bool isThere = player.link->Update();
        while (const auto message = player.link->Receive()) {
            if (message->GetKind() == JVMessageKind::Tree && message->GetTypeId() == kJVChannel) {
                Answer(player, static_cast<const JVTreeMessage&>(*message).GetTree());
            }
        }
        return !isThere;
    });
}

void Nat::Answer(Player& player, const JVMessageTree& question)
{
    const JVMessageTree* fields = nullptr;
    if (question.GetList(fields, 1) && fields->GetNumber(player.request, 0)) {
        // A repeated question replaces the player's token, so a datagram with the earlier one no
        // longer matches.
        player.token = ++mLastToken;
        player.link->SendTree(kJVChannel, kClassHigh, kClassLow,
                              JVList(int(kToken), JVList(player.request, player.token, mTokenPort)));
    }
}

void Nat::TakeTokens()
{
    std::int32_t token = 0;
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    // The socket doesn't block, so an empty queue ends the loop, as does a datagram of another
    // size. What is still queued waits for the next Update.
    while (mTokens.ReceiveFrom(std::as_writable_bytes(std::span(&token, 1)), address, port, false) ==
           int(sizeof token)) {
        for (Player& player : mPlayers) {
            // Tokens arrive with the highest byte first: 00 00 01 02 is read as 0x02010000 on a
            // little-endian machine and swapped to 258. The address below is swapped too, the port
            // is not.
            if (player.token == std::int32_t(__builtin_bswap32(std::uint32_t(token)))) {
                player.link->SendTree(
                    kJVChannel, kClassHigh, kClassLow,
                    JVList(int(kPublicAddress),
                           JVList(player.request, std::int32_t(__builtin_bswap32(address)), port)));
            }
        }
    }
}
