#pragma once

#include "common/code/onlineservice/client/JVClientTypes.h"
#include "common/code/onlineservice/client/JVFieldReader.h"
#include "common/code/onlineservice/client/JVLadderResult.h"
#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVServiceConnectionTable.h"

class JVClanClient;

// The services that run on servers of their own: ladders, computed values, stored data and clans. The first
// request to a service connects it, and is queued until then. Two minutes without requests disconnect it.
class JVServicesClient {
public:
    JVServicesClient() = default;
    JVServicesClient(const JVServicesClient&) = delete;
    JVServicesClient& operator=(const JVServicesClient&) = delete;

    bool Start(JVServerLink& router, JVEventQueue& queue, JVProxyListener& listener, std::string_view player,
               std::string_view product);
    void Stop();
    JVServiceConnectionTable* GetTable() const { return mTable.get(); } // null while stopped
    bool HasOpenConnection() const { return mTable && mTable->HasOpenConnection(); }
    const std::string& GetPlayer() const { return mPlayer; }
    bool FindService(const JVServiceName& service) const; // asks the router for the service's servers
    std::optional<JVQueuedMessage> NextMessage();

    void SetClanClient(JVClanClient& clans) { mClans = &clans; }
    void SetPersistentDataListener(JVPersistentDataListener& listener) { mDataListener = &listener; }
    void SetLadderListener(JVLadderListener& listener) { mLadderListener = &listener; }

    // Called as soon as these messages arrive, not when events are reported: connections depend on them.
    void OnFindServiceReply();
    void OnOpenConnectionReply();
    bool TellEvent(std::uint16_t event);

    // Ladders, in JVServicesClientLadder.cpp.
    void SetLadder(std::string_view name, int first, int second);
    enum class Selection {
        kPlayer = 1,
        kPlayers,
        kRanks,
        kPlayersA,
        kRanksFlagged,
        kPlayersB,
        kPlayerFlagged
    };
    bool SelectPlayer(std::string_view name, int count, bool flag);
    bool SelectPlayers(std::span<const std::string_view> names, bool flagA, bool flagB);
    bool SelectRanks(int start, int count, bool flag);
    std::uint32_t SubmitLadderQuery();
    void PumpLadder(int milliseconds);
    void EndLadder();
    JVLadderResult* FindResult(std::uint32_t id) const; // null if there is none
    bool ReleaseResult(std::uint32_t id) { return mLadderResults.erase(id) > 0; }

    // Values that the service computes, in JVServicesClientAlgorithm.cpp.
    std::uint32_t StartRemoteAlgorithm(std::string_view name);
    std::uint32_t RequestRemoteAlgorithm(int algorithm, std::span<const int> arguments, JVAlgorithmDone done,
                                         std::uint32_t& request);
    std::uint32_t PumpRemoteAlgorithm(int milliseconds);
    std::uint32_t EndRemoteAlgorithm();

private:
    enum class Use { kNone, kIdle, kConnecting, kConnected }; // connection state of a service
    struct LadderQuery {
        std::string ladder;
        int first = 0, second = 0;
        Selection selection = Selection::kRanks;
        int start = 0, count = 10;
        std::vector<std::string> players;
        JVMessageTree MakeRequest(std::uint32_t id) const;
    };
    struct AlgorithmRequest {
        std::uint32_t id = 0;
        JVMessageTree body;
        JVAlgorithmDone done;
    };

    bool IsSearchLost(const JVServiceName& service, double start) const;
    void OnConnectionLogin(JVFieldReader& in);
    void OnServiceUnreachable(JVFieldReader& in);
    void OnServiceClosedEvent(JVFieldReader& in);
    void RouteServiceReply(JVFieldReader& in, std::uint16_t code);

    void SendLadderQuery(std::uint32_t id, const JVMessageTree& body);
    void OnLadderConnection(bool isConnected);
    void OnLadderClosed();
    void OnLadderReply(JVFieldReader& in);

    void SendAlgorithmRequest(AlgorithmRequest request);
    void OnRemoteAlgorithmConnection(bool isConnected);
    void OnRemoteAlgorithmLost();
    void OnRemoteAlgorithmReply(JVFieldReader& in);

    void OnPersistentDataReply(JVFieldReader& in, std::uint16_t code);

    JVServerLink* mRouter = nullptr;
    JVEventQueue* mQueue = nullptr;
    std::unique_ptr<JVServiceConnectionTable> mTable;
    std::string mPlayer;
    JVClanClient* mClans = nullptr;

    inline static JVPersistentDataListener sNoDataListener;
    JVPersistentDataListener* mDataListener = &sNoDataListener;
    inline static JVLadderListener sNoLadderListener;
    JVLadderListener* mLadderListener = &sNoLadderListener;

    Use mLadderUse = Use::kIdle;
    std::optional<LadderQuery> mLadderQuery;
    std::uint32_t mLastLadderQuery = 0;
    double mLastLadderTime = 0, mLadderSearchTime = 0;
    std::map<std::uint32_t, JVMessageTree> mWaitingQueries;
    std::map<std::uint32_t, std::uint32_t> mSentQueries; // by request number
    std::map<std::uint32_t, std::unique_ptr<JVLadderResult>> mLadderResults;

    Use mAlgorithmUse = Use::kNone;
    std::string mAlgorithmName;
    std::uint32_t mNextAlgorithmRequest = 1;
    double mLastAlgorithmTime = 0, mAlgorithmSearchTime = 0;
    std::list<AlgorithmRequest> mWaitingAlgorithms;
    std::map<std::uint32_t, AlgorithmRequest> mSentAlgorithms;
};
