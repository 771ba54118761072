#pragma once

#include "common/code/core/BFAddress.h"

#include <map>
#include <memory>

class BFGameMessage;
class OzeLobbyClient;

// Owns the game's client of the online service, which exists during internet play only. It uses the
// transport's port, so it must be destroyed first.
class OzeLobbyHolder {
public:
    OzeLobbyHolder();
    ~OzeLobbyHolder();

    void Open();
    void Close();
    void Update(int milliseconds);
    void StayConnected(); // during long loads: keeps the connection alive, but handles no events
    OzeLobbyClient* GetClient() const { return mClient.get(); } // null on a LAN
    bool IsAddressAllowed(const BFAddress& address) const;      // whether it may join the game hosted here

    // For the game hosted here; they do nothing without a client.
    void SubmitResults();  // final results at the end of a round
    void RefreshResults(); // interim results

private:
    void Listen(bool on);
    void HandleGameState(const BFGameMessage& message);
    void HandlePlayerLeaves(const BFGameMessage& message);
    void HandleLobbyEvent(const BFGameMessage& message);

    std::unique_ptr<OzeLobbyClient> mClient;
    std::map<BFAddress, double> mAllowed; // when each address was admitted
    double mLastPublished = 0;
};
