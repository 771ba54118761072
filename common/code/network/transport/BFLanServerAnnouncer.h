#pragma once

#include "common/code/network/transport/BFDatagramSet.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Announces the game hosted here on the local network.
class BFLanServerAnnouncer final : public BFDatagramSet {
public:
    BFLanServerAnnouncer(std::uint32_t gameKey, const BFString& serverName, BFWinKTPNetworkInfo& info);

    void Announce(); // to the whole local network
    void Answer(const BFLanQueryMessage& query);
    void Stop() override; // first announces that the game has gone

private:
    BFLanServerInfoMessage mMessage;
};
