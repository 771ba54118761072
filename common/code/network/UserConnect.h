#pragma once

#include "common/code/network/BFNamedRecord.h"
#include "common/code/network/transport/BFVersion.h"

#include <string_view>

class BFAddress;

// How far a machine has come on its way into a game, or out of it.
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
    kClientTooOld, // or of another game
    kHostTooOld,
    kWrongPassword,
    kNoEntry, // the host lets nobody in
    kHostLeft,
    kOtherMap = 8,
    kGameFull = 12,
    kBanned,
    kKicked,
    kOwnWish,
    kModsMissing,
    kNoNetwork // here, where another program has its port
};

// What a network set has to know of the game, and whom it tells what happens. So it needs no manager, and
// tests run a host and its clients in one process.
class ConnectRules {
public:
    virtual ~ConnectRules() = default;

    virtual float GetTime() const = 0; // in seconds, also while the game is held
    virtual std::uint32_t GetGameID() const = 0;
    virtual BFVersion GetVersion() const = 0;
    virtual BFVersion GetRequiredVersion() const = 0; // the oldest one that others may have
    virtual BFNamedRecord GetUser() const = 0;        // who plays here

    // Asked by a host.
    virtual bool IsAddressAllowed(const BFAddress& address) const = 0;
    virtual bool IsAddressBanned(const BFAddress& address) const = 0;
    virtual bool HasRoomFor(int players) const = 0;
    virtual bool IsSecondPlayerAllowed() const = 0;
    virtual bool IsPasswordNeeded() const = 0;
    virtual bool IsPassword(std::string_view text) const = 0;

    // Told to a host. Who has left is not told again when the set closes.
    virtual void OnUserJoined(int machine, const BFNamedRecord& user) = 0;
    virtual void OnUserLeft(int machine) = 0;
    // Told to a client.
    virtual void OnMachineAssigned(int machine) = 0;
    virtual void OnPasswordWanted() = 0; // SendPassword answers
    virtual void NotifyConnectFailed(DisconnectReason reason) = 0;
    virtual void NotifyConnectionLost(DisconnectReason reason) = 0;
};
