#pragma once

#include "common/code/core/BFAddress.h"

#include <map>
#include <memory>

class BFGameMessage;
class OzeLobbyClient;

// The game's client of the online service, while the network is on for the internet. It goes before the
// transport does, whose port it uses.
class OzeLobbyHolder {
public:
    OzeLobbyHolder();
    ~OzeLobbyHolder();

    void Open();
    void Close();
    void Update(int milliseconds);
    void StayConnected(); // in a long load: the service hears of us, and nothing acts here
    OzeLobbyClient* GetClient() const { return mClient.get(); } // null in a LAN
    bool IsAddressAllowed(const BFAddress& address) const;      // to connect to the game hosted here

    // Of a game hosted here; nothing without a client.
    void SubmitResults();  // at its end
    void RefreshResults(); // what has come together so far

private:
    void Listen(bool on);
    void HandleGameState(const BFGameMessage& message);
    void HandlePlayerLeaves(const BFGameMessage& message);
    void HandleLobbyEvent(const BFGameMessage& message);

    std::unique_ptr<OzeLobbyClient> mClient;
    std::map<BFAddress, double> mAllowed; // since when
    double mLastPublished = 0;
};
