#include "tools/lobby/Service.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

namespace {
enum Code {
    kFindService = 1,
    kOpenConnection = 2,
    kLadderQuery = 1281,
    kAlgorithm = 1537,
    kClanLogin = 1896
};
constexpr int kConnection = 3; // one for all services

// Those whom the question names, or else who always lead.
std::vector<std::string> GetRankedPlayers(const JVMessageTree& question)
{
    constexpr std::uint32_t kSelection = 4;
    constexpr int kByNames = 4;
    std::int32_t kind = 0;
    const JVMessageTree *selection = nullptr, *names = nullptr;
    std::vector<std::string> players;
    if (question.GetList(selection, kSelection) && selection->GetNumber(kind, 0) && kind == kByNames &&
        selection->GetList(names, 1)) {
        std::string name;
        for (std::uint32_t i = 0; names->GetText(name, i); ++i) {
            players.push_back(name);
        }
        return players;
    }
    return {"Mason", "Tiler", "Joiner"};
}
} // namespace

// The way there, as the router tells it.
void Service::AnswerFindingService(Client& client, int code, const JVMessageTree& fields)
{
    std::string name;
    if (code == kFindService && fields.GetText(name, 0)) {
        const JVMessageTree server = JVList(kConnection, "127.0.0.1", mListeners[kProxy].GetPort());
        Tell(client, kJVServiceMessage,
             JVList(int(kJVSuccess), JVList(code, JVList(name, 0, 0, JVList(server)))));
    } else if (code == kOpenConnection) {
        Tell(client, kJVServiceMessage, JVList(int(kJVSuccess), JVList(code, JVList(kConnection))));
    }
}

void Service::AnswerService(Client& client, const JVMessageTree& tree)
{
    std::int16_t code = 0;
    std::int32_t request = 0, query = 0;
    const JVMessageTree *body = nullptr, *question = nullptr;
    if (!tree.GetShort(code, 0) || !tree.GetNumber(request, 1) || !tree.GetList(body, 2)) {
        return;
    }
    JVMessageTree data;
    if (code == kLadderQuery && body->GetList(question, 1) && question->GetNumber(query, 0)) {
        JVMessageTree columns, rows;
        for (const char* name :
             {"QUERY_RANK", "GLOBAL_RANK", "ALIAS", "SCORE", "KILLS", "DEATHS", "GAME_RANK"}) {
            columns.AddList(JVList(name, ""));
        }
        int rank = 0;
        for (const std::string& player : GetRankedPlayers(*question)) {
            ++rank;
            rows.AddList(JVList(rank, rank, player, 1000 / rank, 50 / rank, 10 * rank, rank));
        }
        data = JVList(1, JVList(query, 0, columns, rows));
    } else if (code == kAlgorithm) {
        data = JVList(1, JVList(JVList(150, 250, 450, 5000)));
    } else if (code == kClanLogin) {
        data = JVList(0, JVList(JVList(7, 0, 0, 0, 92, 0, "Bricks", "BRK", "0")));
    }
    Tell(client, kJVServiceMessage, JVList(code, request, JVList(int(kJVSuccess), data)));
}
