#pragma once

#include "common/code/core/BFText.h"
#include "common/code/onlineservice/link/JVMessageTree.h"

#include <array>
#include <map>

struct AnyCase { // player names ignore case
    bool operator()(const std::string& a, const std::string& b) const { return IsBeforeAnyCase(a, b); }
};

// Players' results in ranked rounds, kept while the program runs.
class Ranking {
public:
    // A host reports a round several times; the last report counts.
    void Take(int gameType, int round, const JVMessageTree& results);
    // The players that the question names, or a range of places; best first.
    JVMessageTree Answer(const JVMessageTree& question) const;

private:
    // Numbered as hosts send them; see OzeLobbyClient::SubmitPlayerStats.
    enum Value : std::size_t {
        kIsRanked = 1,
        kOutcome = 3, // 1 won, -1 lost
        kKills = 5,
        kDeaths,
        kTeamKills,
        kShots,
        kHits,
        kBombs,
        kRescues,
        kSystems,
        kFlags,
        kClock, // the host's clock at its report, in seconds
        kStart, // the clock at the host's first report; hosts don't send this one
        kValues
    };
    using Values = std::array<std::int32_t, kValues>;
    struct Round {
        int ladder;
        std::map<std::string, Values> players;
    };
    struct Row {
        std::string name;
        Values sums;
        int won, lost, score, place;
    };
    std::vector<Row> MakeLadder(int ladder) const;

    std::map<int, Round> mRounds;
};
