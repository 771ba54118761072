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
} // namespace

// Tells the client how to reach a service.
void Service::AnswerFindingService(Client& client, int code, const JVMessageTree& fields)
{
    std::string name;
    if (code == kFindService && fields.GetText(name, 0)) {
        const JVMessageTree server = JVList(kConnection, client.host, mListeners[kProxy].GetPort());
        Tell(client, kJVServiceMessage,
             JVList(int(kJVSuccess), JVList(code, JVList(name, 0, 0, JVList(server)))));
    } else if (code == kOpenConnection) {
        Tell(client, kJVServiceMessage, JVList(int(kJVSuccess), JVList(code, JVList(kConnection))));
    }
}

void Service::AnswerService(Client& client, const JVMessageTree& tree)
{
    std::int16_t code = 0;
    std::int32_t request = 0;
    const JVMessageTree *body = nullptr, *question = nullptr;
    if (!tree.GetShort(code, 0) || !tree.GetNumber(request, 1) || !tree.GetList(body, 2)) {
        return;
    }
    JVMessageTree data;
    if (code == kLadderQuery && body->GetList(question, 1)) {
        data = mRanking.Answer(*question);
    } else if (code == kAlgorithm) {
        data = JVList(1, JVList(JVList(150, 250, 450, 5000)));
    } else if (code == kClanLogin) {
        data = JVList(0, JVList(JVList(7, 0, 0, 0, 92, 0, "Bricks", "BRK", "0")));
    }
    Tell(client, kJVServiceMessage, JVList(code, request, JVList(int(kJVSuccess), data)));
}
