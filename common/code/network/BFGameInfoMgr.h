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

// The games that one could join: found in the LAN, told by the online service or typed in. Each is asked what
// is played there. On a host it answers such questions.
class BFGameInfoMgr final : public BFRunnable, public BFSingleton<BFGameInfoMgr> {
public:
    static BFGameInfoMgr* GetInstance() { return Create(); }
    static std::uint32_t GetClock(); // in milliseconds

    void StartBrowsing(bool inLan); // and asks the LAN, unless the service names the hosts
    void StopBrowsing();
    void StartAdvertising(bool inLan);
    void StopAdvertising();

    // A host is known by the address at which it is joined. The values are the service's numbers of its game.
    enum Kind : std::uint8_t { kFromService, kInLan };
    void AddHost(const BFAddress& join, const BFAddress& query, std::uint8_t kind,
                 std::array<std::int32_t, 3> values);
    void SelectHost(const BFAddress& host);         // to be joined next
    bool SelectHostByText(const BFString& text);    // "192.168.0.1" or "192.168.0.1:2346"
    bool IsHostActive(const BFAddress& host) const; // it has answered
    const BFGameInfo* GetActiveHostInfo(const BFAddress& host) const;
    std::array<std::int32_t, 3> GetHostValues(const BFAddress& host) const;

    void RefreshHosts();          // asks them all again; who hasn't answered since the last time is gone
    void BroadcastAndRefresh();   // and looks for new ones
    void ClearHosts();            // forgets them, and stops looking for new ones
    void Transfer(bool receives); // by turns, once a frame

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
        BFRef<BFGameInfo> info = {}; // of the last answer
        bool isActive = false, isAsked = false;
        std::uint32_t askedAt = 0; // by GetClock
    };
    const HostRec* FindActive(const BFAddress& host) const;
    void Ask(HostRec& host);
    void AskAgain();
    void Deactivate(HostRec& host);
    void Select(const HostRec& host);

    bool mIsBrowsing = false, mIsAdvertising = false;
    std::unique_ptr<BFLanServerBrowser> mBrowser;
    std::unique_ptr<BFLanServerAnnouncer> mAnnouncer;
    std::unique_ptr<BFVersionResponder> mResponder; // asks, or answers
    BFMap<BFAddress, HostRec> mHosts;
};
