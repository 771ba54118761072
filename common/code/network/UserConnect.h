#pragma once

#include "common/code/network/BFNamedRecord.h"
#include "common/code/network/transport/BFVersion.h"

#include <string_view>

class BFAddress;

// How far a machine has come in joining or leaving a game.
enum UserConnectState : std::uint16_t {
    kUserConnectState_Unconnected,
    kUserConnectState_PendingVersion,
    kUserConnectState_PendingInfo,
    kUserConnectState_PendingPassword,
    kUserConnectState_PendingEntry,
    kUserConnectState_Connected,
    kUserConnectState_DisconnectingConnected,
    kUserConnectState_DisconnectingPending,
    kUserConnectState_Disconnected
};

enum class DisconnectReason : std::int16_t {
    kNoSecondPlayer = -1,
    kTimeOut,
    kConnectionLost,
    kClientTooOld, // too old, or running another game
    kHostTooOld,
    kWrongPassword,
    kNoEntry, // the host accepts no players at the moment
    kHostLeft,
    kOtherMap = 8,
    kGameFull = 12,
    kBanned,
    kKicked,
    kOwnWish,
    kModsMissing,
    kNoNetwork // local failure: another program uses the port
};

// What a network set needs from the game, and the events that it reports. This keeps sets independent of the
// managers, so that tests can run a host and its clients in one process.
class ConnectRules {
public:
    virtual ~ConnectRules() = default;

    virtual float GetTime() const = 0; // in seconds; also runs while the game is paused
    virtual std::uint32_t GetGameID() const = 0;
    virtual BFVersion GetVersion() const = 0;
    virtual BFVersion GetRequiredVersion() const = 0; // the oldest version accepted from others
    virtual BFNamedRecord GetUser() const = 0;        // the players at this machine

    // Queries by a host.
    virtual bool IsAddressAllowed(const BFAddress& address) const = 0;
    virtual bool IsAddressBanned(const BFAddress& address) const = 0;
    virtual bool HasRoomFor(int players) const = 0;
    virtual bool IsSecondPlayerAllowed() const = 0;
    virtual bool IsPasswordNeeded() const = 0;
    virtual bool IsPassword(std::string_view text) const = 0;

    // Events on a host. Closing the set doesn't report the remaining users as left.
    virtual void OnUserJoined(int machine, const BFNamedRecord& user) = 0;
    virtual void OnUserLeft(int machine) = 0;
    // Events on a client.
    virtual void OnMachineAssigned(int machine) = 0;
    virtual void OnPasswordWanted() = 0; // answer with SendPassword
    virtual void NotifyConnectFailed(DisconnectReason reason) = 0;
    virtual void NotifyConnectionLost(DisconnectReason reason) = 0;
};
