#pragma once

#include "common/code/network/transport/BFDatagramSet.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Tells the local network that there is a game here.
class BFLanServerAnnouncer final : public BFDatagramSet {
public:
    BFLanServerAnnouncer(std::uint32_t gameKey, const BFString& serverName, BFWinKTPNetworkInfo& info);

    void Answer(const BFLanQueryMessage& query);
    void Stop() override; // says good-bye first

private:
    BFLanServerInfoMessage mMessage;
};
