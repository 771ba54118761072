#pragma once

#include "common/code/core/BFMap.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/network/BFGameInfo.h"
#include "common/code/network/transport/BFLanServerAnnouncer.h"
#include "common/code/network/transport/BFLanServerBrowser.h"
#include "common/code/network/transport/BFVersionResponder.h"

class BFGameMessage;
class HostInfoQuery;

// The list of games that can be joined: found on the LAN, listed by the online service or typed in as an
// address. Queries each host for details of its game; on a host, answers such queries.
class BFGameInfoMgr final : public BFRunnable, public BFSingleton<BFGameInfoMgr> {
public:
    static BFGameInfoMgr* GetInstance() { return Create(); }
    static std::uint32_t GetClock(); // in milliseconds

    void StartBrowsing(bool inLan); // if inLan is false, the online service lists the hosts
    void StopBrowsing();
    void StartAdvertising(bool inLan);
    void StopAdvertising();

    // Hosts are identified by the address for joining them. The values are the online service's ids of the
    // server, the room and its parent.
    enum Kind : std::uint8_t { kFromService, kInLan };
    void AddHost(const BFAddress& join, const BFAddress& query, std::uint8_t kind,
                 std::array<std::int32_t, 3> values);
    void SelectHost(const BFAddress& host);         // sets the host to join next
    bool SelectHostByText(const BFString& text);    // "192.168.0.1" or "192.168.0.1:2346"
    bool IsHostActive(const BFAddress& host) const; // whether the host answers queries
    const BFGameInfo* GetActiveHostInfo(const BFAddress& host) const;
    std::array<std::int32_t, 3> GetHostValues(const BFAddress& host) const;

    void RefreshHosts();          // queries all hosts; those that ignored the last query become inactive
    void BroadcastAndRefresh();   // also searches the LAN for new hosts
    void ClearHosts();            // also stops the search for new hosts
    void Transfer(bool receives); // called every frame, to receive and send in turn

    void HandleGameInfoReply(const BFGameInfo& info);
    void Answer(const HostInfoQuery& query);

    void Update() override;
    void Release() override;
    const char* GetName() const override { return "Info"; }
    std::uint16_t GetClassID() const override { return 47; }

private:
    friend class BFSingleton<BFGameInfoMgr>;
    BFGameInfoMgr() = default;
    int InitHandlers() override;
    void HandleGameModeChange(const BFGameMessage& message);

    struct HostRec {
        BFAddress join, query;
        std::uint8_t kind = kInLan;
        std::array<std::int32_t, 3> values = {};
        BFRef<BFGameInfo> info = {}; // the latest reply
        bool isActive = false, isAsked = false;
        std::uint32_t askedAt = 0; // GetClock time of the last query
    };
    const HostRec* FindActive(const BFAddress& host) const;
    void Ask(HostRec& host);
    void AskAgain();
    void StartBroadcasts();
    void BroadcastAgain();
    void Deactivate(HostRec& host);
    void Select(const HostRec& host);

    bool mIsBrowsing = false, mIsAdvertising = false;
    std::unique_ptr<BFLanServerBrowser> mBrowser;
    std::unique_ptr<BFLanServerAnnouncer> mAnnouncer;
    std::unique_ptr<BFVersionResponder> mResponder; // queries hosts, or answers queries as a host
    BFMap<BFAddress, HostRec> mHosts;
    int mBroadcastsLeft = 0;
    std::uint32_t mBroadcastTime = 0; // GetClock time of the last one
};
