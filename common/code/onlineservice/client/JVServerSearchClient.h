#pragma once

#include "common/code/onlineservice/client/JVClientTypes.h"
#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVSubClient.h"

#include <array>
#include <map>

// Searches for games. The service first sends the column names, then the rows in parts.
class JVServerSearchClient : public JVSubClient<JVSearchListener> {
public:
    bool Start(JVServerLink& connection, JVEventQueue& queue, std::string_view game, std::string_view player);
    bool Reset();
    bool SearchServers(int limit, std::string_view sortKey, bool flag,
                       std::span<const JVSearchCriterion> criteria, int& query);
    bool TellEvent(std::uint16_t event);

private:
    bool RequestProfile() const;
    void ReadProfile(JVFieldReader& in);
    void ReadAnswer(JVFieldReader& in);
    void TellRows(int query, JVFieldReader& rows, bool isLastPart);

    std::string mGame, mPlayer;
    std::array<std::string, 5> mProfile; // describes the player; part of each search
    int mLastQuery = 0;
    std::map<int, std::vector<std::string>> mColumns; // column names of running searches
};
