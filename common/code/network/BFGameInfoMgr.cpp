#include "common/code/network/BFGameInfoMgr.h"

#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/GamePort.h"
#include "common/code/network/HostInfoReply.h"

#include <chrono>
#include <cstdlib>

namespace {

void Tell(const BFAddress& host, bool isActive)
{
    PostToLocalSlot(kMsgHostInfoChanged, BFRef<BFStreamable>(BFAddressObject::Create(host)), isActive);
}

void Complain(const char* what, const BFAddress& host, unsigned line = __builtin_LINE())
{
    BFString text;
    host.Describe(text);
    BFErrorRecord("BFGameInfoMgr::SelectHost", line) << what << text << '\n';
}

} // namespace

std::uint32_t BFGameInfoMgr::GetClock()
{
    using namespace std::chrono;
    return std::uint32_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

int BFGameInfoMgr::InitHandlers()
{
    static constexpr BFHandlerRow<BFGameInfoMgr> kRows[] = {
        {kMsgGameStateChanging, &BFGameInfoMgr::HandleGameModeChange},
    };
    return RegisterHandlers(*this, kRows);
}

// Back in single-player mode, the game neither browses nor advertises.
void BFGameInfoMgr::HandleGameModeChange(const BFGameMessage& message)
{
    std::uint32_t state = 0, old = 0;
    if (message.Read(state, old) && BFGameStateMgr::GetGameMode(state) != BFGameStateMgr::GetGameMode(old) &&
        !BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kHost) &&
        !BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kClient)) {
        StopBrowsing();
        StopAdvertising();
    }
}

void BFGameInfoMgr::StartBrowsing(bool inLan)
{
    BFWinKTPNetworkInfo* const network = BFNetworkMgr::Get()->GetNetworkInfo();
    if (mIsBrowsing || !network) {
        return;
    }
    StopAdvertising();
    if (inLan) {
        mBrowser = std::make_unique<BFLanServerBrowser>(BFNetworkMgr::Get()->GetGameID(), *network, true);
        StartBroadcasts();
    }
    mResponder = std::make_unique<BFVersionResponder>(*network, &HostInfoReply::Create);
    mIsBrowsing = true;
}

void BFGameInfoMgr::StopBrowsing()
{
    if (std::exchange(mIsBrowsing, false)) {
        mHosts.Clear();
        mBrowser.reset();
        mResponder.reset();
    }
}

void BFGameInfoMgr::StartAdvertising(bool inLan)
{
    BFWinKTPNetworkInfo* const network = BFNetworkMgr::Get()->GetNetworkInfo();
    if (mIsAdvertising || !network) {
        return;
    }
    StopBrowsing();
    if (const BFGameInfo* const game = BFNetworkMgr::Get()->GetGameInfo(); inLan && game) {
        mAnnouncer = std::make_unique<BFLanServerAnnouncer>(BFNetworkMgr::Get()->GetGameID(), game->mGameName,
                                                            *network);
        StartBroadcasts();
    }
    mResponder =
        std::make_unique<BFVersionResponder>(*network, &HostInfoQuery::Create, BFAddress::kHostInfoPort);
    mIsAdvertising = true;
}

void BFGameInfoMgr::StopAdvertising()
{
    if (std::exchange(mIsAdvertising, false)) {
        if (mAnnouncer) {
            mAnnouncer->Stop();
        }
        mAnnouncer.reset();
        mResponder.reset();
    }
}

void BFGameInfoMgr::Release()
{
    StopBrowsing();
    StopAdvertising();
    BFRunnable::Release();
}

void BFGameInfoMgr::Transfer(bool receives)
{
    const auto transfer = [receives](BFDatagramSet* set) {
        if (set) {
            receives ? set->UpdateReceive() : set->UpdateSend();
        }
    };
    transfer(mBrowser.get());
    transfer(mAnnouncer.get());
    transfer(mResponder.get());
}

void BFGameInfoMgr::AddHost(const BFAddress& join, const BFAddress& query, std::uint8_t kind,
                            std::array<std::int32_t, 3> values)
{
    if (!mIsBrowsing) {
        return;
    }
    mHosts.Remove(join);
    Ask(mHosts.Insert(join, {join, query, kind, values})->second);
}

void BFGameInfoMgr::Ask(HostRec& host)
{
    const BFNetworkMgr& network = *BFNetworkMgr::Get();
    mResponder->SendTo(host.query, HostInfoQuery(network.GetGameID(), network.GetVersion(),
                                                 network.GetRequiredVersion(), GetClock()));
    host.isAsked = true;
    host.askedAt = GetClock();
}

// Repeats queries without a reply: a datagram got lost, or the host was loading a map.
void BFGameInfoMgr::AskAgain()
{
    constexpr std::uint32_t kPause = 1000; // in ms
    for (auto& [address, host] : mHosts) {
        if (host.isAsked && !host.isActive && GetClock() - host.askedAt > kPause) {
            Ask(host);
        }
    }
}

// To be called along with the first broadcast.
void BFGameInfoMgr::StartBroadcasts()
{
    mBroadcastsLeft = 3;
    mBroadcastTime = GetClock();
}

// Wi-Fi doesn't resend lost broadcasts as it does other datagrams, and a single lost one could hide a game.
void BFGameInfoMgr::BroadcastAgain()
{
    constexpr std::uint32_t kPause = 1000; // in ms
    if (mBroadcastsLeft == 0 || GetClock() - mBroadcastTime <= kPause) {
        return;
    }
    --mBroadcastsLeft;
    mBroadcastTime = GetClock();
    if (mBrowser) {
        mBrowser->Query();
    }
    if (mAnnouncer) {
        mAnnouncer->Announce();
    }
}

void BFGameInfoMgr::Answer(const HostInfoQuery& query)
{
    const BFNetworkMgr& network = *BFNetworkMgr::Get();
    const BFGameInfo* const game = network.GetGameInfo();
    if (mIsAdvertising && game && query.mFirstValue == network.GetGameID()) {
        mResponder->SendTo(*query.GetSender(),
                           HostInfoReply(query, network.GetVersion(), network.GetRequiredVersion(), *game));
    }
}

void BFGameInfoMgr::HandleGameInfoReply(const BFGameInfo& info)
{
    const auto found = mHosts.FindByName(info.mJoinAddress);
    if (found == mHosts.End()) {
        return;
    }
    HostRec& host = found->second;
    host.info = info.Clone();
    host.isActive = true;
    host.isAsked = false;
    Tell(host.join, true);
}

void BFGameInfoMgr::Deactivate(HostRec& host)
{
    host.isAsked = false;
    if (std::exchange(host.isActive, false)) {
        Tell(BFAddress(host.join), false);
    }
}

void BFGameInfoMgr::RefreshHosts()
{
    if (!mIsBrowsing) {
        return;
    }
    for (auto& [address, host] : mHosts) {
        if (host.isAsked) {
            Deactivate(host);
        }
        Ask(host);
    }
}

void BFGameInfoMgr::BroadcastAndRefresh()
{
    if (mIsBrowsing && mBrowser) {
        mBrowser->Query();
        StartBroadcasts();
    }
    RefreshHosts();
}

void BFGameInfoMgr::ClearHosts()
{
    if (mIsBrowsing && mBrowser) {
        mBrowser->Stop();
    }
    mHosts.Clear();
}

// Adds hosts that have announced themselves on the LAN, and deactivates those that have left.
void BFGameInfoMgr::Update()
{
    BFRunnable::Update();
    BroadcastAgain();
    if (mIsBrowsing) {
        AskAgain();
    }
    if (!mIsBrowsing || !mBrowser || !mBrowser->TakeChanged()) {
        return;
    }
    const auto& found = mBrowser->GetHosts();
    for (const auto& [sender, host] : found) {
        if (!IsHostActive(host.mListenAddress)) {
            AddHost(host.mListenAddress, host.mPingAddress, kInLan, {});
        }
    }
    for (auto& [address, host] : mHosts) {
        const bool isThere = std::ranges::any_of(found, [&known = host](const auto& entry) {
            return entry.second.mListenAddress.Matches(known.join) ||
                   entry.second.mPingAddress.Matches(known.query);
        });
        if (!isThere && host.isActive) {
            Deactivate(host);
        }
    }
}

const BFGameInfoMgr::HostRec* BFGameInfoMgr::FindActive(const BFAddress& address) const
{
    const auto found = mHosts.FindByName(address);
    return found != mHosts.End() && found->second.isActive ? &found->second : nullptr;
}

bool BFGameInfoMgr::IsHostActive(const BFAddress& host) const
{
    return FindActive(host) != nullptr;
}

const BFGameInfo* BFGameInfoMgr::GetActiveHostInfo(const BFAddress& address) const
{
    const HostRec* const host = FindActive(address);
    return host ? host->info.Get() : nullptr;
}

std::array<std::int32_t, 3> BFGameInfoMgr::GetHostValues(const BFAddress& address) const
{
    const HostRec* const host = FindActive(address);
    return host ? host->values : std::array<std::int32_t, 3>{};
}

void BFGameInfoMgr::SelectHost(const BFAddress& address)
{
    const auto found = mHosts.FindByName(address);
    if (found == mHosts.End()) {
        Complain("Called on an unknown host address ", address);
    } else if (!found->second.isActive) {
        Complain("Called on an inactive host address ", address);
    } else {
        Select(found->second);
    }
}

void BFGameInfoMgr::Select(const HostRec& host)
{
    BFNetworkMgr::Get()->SelectHost(host.join);
    PostToLocalSlot(kMsgHostSelected);
}

bool BFGameInfoMgr::SelectHostByText(const BFString& text)
{
    const std::string words(text.View());
    const std::size_t colon = words.find(':');
    const int port = colon == std::string::npos ? kGamePort : std::atoi(words.c_str() + colon + 1);
    const std::string host = words.substr(0, colon);
    const auto make = [&](BFAddress::Kind kind, std::uint8_t logicalPort) {
        return BFAddress(kind, host.c_str(), std::uint16_t(port), logicalPort);
    };
    HostRec record{make(BFAddress::kOrdered, BFAddress::kListenPort),
                   make(BFAddress::kUnreliable, BFAddress::kHostInfoPort)};
    AddHost(record.join, record.query, kInLan, {});
    Select(record);
    return true;
}
