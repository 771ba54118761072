#pragma once

#include "code/shell/ShellPanel.h"
#include "code/shell/multiplayer/LobbyListener.h"
#include "code/shell/multiplayer/PlayerRows.h"

#include <optional>

template <class T> struct BFHandlerRow;

// Who has come to the match, and who is ready. There is one for teams, one for a single team, one for
// everybody; only that for the game takes part.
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
    // Answers the first row that stays free.
    std::uint32_t FillTeamRows(std::uint32_t team, const PlayerRows::Range& rows);
    void SelectPlayer(std::uint8_t player); // none when he is not listed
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

    std::optional<PlayerRows> mRows; // while it takes part
    std::uint8_t mSelected;          // a player
};
