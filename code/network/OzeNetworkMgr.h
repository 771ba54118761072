#pragma once

#include "code/network/DedicatedServer.h"
#include "code/network/VoiceChat.h"
#include "code/network/VoiceFloor.h"
#include "code/online/OzeLobbyHolder.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/network/BFNetworkMgr.h"

// The game's half of the network manager: players joining and leaving, chat, messages from the host, and the
// way back to the menus.
class OzeNetworkMgr final : public BFNetworkMgr, public BFSingleton<OzeNetworkMgr> {
public:
    using BFSingleton<OzeNetworkMgr>::Get;

    enum ChatKind : std::uint8_t { kUntagged, kToAll, kToTeam, kToPlayer };
    // The sender is a player slot, or kNoPlayerSlot for the host itself. Only kToPlayer uses the addressee.
    void SendChatMessage(const BFString& text, std::uint8_t kind, std::uint8_t sender = kNoPlayerSlot,
                         std::uint8_t addressee = kNoPlayerSlot);
    void SendServerText(const BFString& text); // sends it to all players; does nothing except on the host

    const BFGameInfo* GetGameInfo() const override;
    bool IsLanGame() const { return mIsLanGame; }
    std::uint16_t GetReturnScreen() const; // the menu for joining games of this kind
    void FollowAddress();                  // restarts the LAN transport if the machine's address has changed

    void BeginServer();                                                        // starts a dedicated server
    void SetOwnPassword(const BFString& password) { mOwnPassword = password; } // sent to the first host only

    // The online service.
    void SubmitPlayerStats(std::uint8_t slot); // also sends them to the other machines
    OzeLobbyHolder& GetLobby() { return mLobby; }

private:
    friend class BFSingleton<OzeNetworkMgr>;
    OzeNetworkMgr() = default;
    int InitFinish() override;
    void Update() override;
    bool ShouldJournal(const BFGameMessage& message) const override;
    void StartNetwork(bool online, const BFString& localAddress, std::uint16_t port) override;
    void StopNetwork() override;

    BFNamedRecord GetUser() const override;
    bool IsAddressAllowed(const BFAddress& address) const override;
    bool HasRoomFor(int players) const override;
    BFString GetOptionPassword() const;
    bool IsPasswordNeeded() const override;
    bool IsPassword(std::string_view text) const override;
    void OnPasswordWanted() override;
    bool IsSecondPlayerAllowed() const override;
    void OnUserJoined(int machine, const BFNamedRecord& user) override;
    void NotifyConnectFailed(DisconnectReason reason) override;
    void NotifyConnectionLost(DisconnectReason reason) override;

    void TellOfGame(std::uint8_t machine) const;
    void HandleSlotJoins(const BFGameMessage& message);
    void HandleSlotLeaves(const BFGameMessage& message);
    void HandlePasswordReply(const BFGameMessage& message);
    void HandleKickPlayer(const BFGameMessage& message);
    void HandleChatLine(const BFGameMessage& message);
    void HandleReadyRoomLine(const BFGameMessage& message);
    void HandleGameStateChanged(const BFGameMessage& message);
    void HandleNetworkStarted(const BFGameMessage& message);
    void HandleStartLobbyClient(const BFGameMessage& message);

    bool mIsLanGame = true;
    BFString mOwnPassword;
    OzeLobbyHolder mLobby;
    VoiceFloor mVoiceFloor;
    VoiceChat mVoiceChat;
    std::unique_ptr<DedicatedServer> mServer; // null unless this is a dedicated server
};
