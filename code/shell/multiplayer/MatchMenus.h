#pragma once

#include "code/shell/ShellMenu.h"

// Base of the menus over a match, which continues while they are open.
class MatchMenu : public ShellMenu {
public:
    void SetVisible(bool on) override;
    void Close() override;
    void ReturnToLinked() override; // leaves the game if the player confirms

protected:
    MatchMenu(std::span<const std::uint16_t> panels, bool isSpectator)
        : ShellMenu(panels), mIsSpectator(isSpectator)
    {
    }
    void ShowMatch(bool slides);

private:
    bool mIsSpectator;
};

// The menu of players in the match and of spectators. The host can also end the round here.
class MultiplayerSpectatorMenu final : public MatchMenu {
public:
    MultiplayerSpectatorMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void AskToEndRound();
};

// The menu of players waiting to spawn, who can still change their equipment.
class MultiplayerGameMenu final : public MatchMenu {
public:
    MultiplayerGameMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
};
