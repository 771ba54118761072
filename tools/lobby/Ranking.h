#pragma once

#include "common/code/core/BFText.h"
#include "common/code/onlineservice/link/JVMessageTree.h"

#include <array>
#include <map>

struct AnyCase { // to players "ann" is Ann
    bool operator()(const std::string& a, const std::string& b) const { return IsBeforeAnyCase(a, b); }
};

// What players have reached in ranked rounds, for as long as the program runs.
class Ranking {
public:
    // A host tells the results of a round several times; the last ones count.
    void Take(int gameType, int round, const JVMessageTree& results);
    // Those whom the question names, or all from some place on; best first.
    JVMessageTree Answer(const JVMessageTree& question) const;

private:
    // As hosts number them; see OzeLobbyClient::SubmitPlayerStats.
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
        kClock, // in seconds, when it was told
        kStart, // the same at first; no host tells this one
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
