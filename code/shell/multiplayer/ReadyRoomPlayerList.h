#pragma once

#include "code/shell/ShellPanel.h"
#include "code/shell/multiplayer/LobbyListener.h"
#include "code/shell/multiplayer/PlayerRows.h"

#include <optional>

template <class T> struct BFHandlerRow;

// The players in the ready room, and whether they are ready. There are separate panels for two teams, a
// single team and free-for-all; only the one for the current game type is active.
class ReadyRoomPlayerList final : public ShellPanel, public LobbyListener<ReadyRoomPlayerList> {
public:
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    void RefreshRows();
    // Returns the first row that remains free.
    std::uint32_t FillTeamRows(std::uint32_t team, const PlayerRows::Range& rows);
    void SelectPlayer(std::uint8_t player); // selects none if the player isn't listed
    void UpdateRowButtons();
    void UpdateReadyButtons();
    void EnableNamed(const char* child, bool on);
    void ToggleReady();
    void SwitchTeam();
    void KickSelected();

    void HandlePlayers(const BFGameMessage& message);
    void HandleReady(const BFGameMessage& message);
    void HandleComing(const BFGameMessage& message);

    static const BFHandlerRow<ReadyRoomPlayerList> kRows[8];

    std::optional<PlayerRows> mRows; // set while the panel is active
    std::uint8_t mSelected;          // player slot
};
