#pragma once

#include "code/shell/ShellMenu.h"

// Over a running match, which goes on below it.
class MatchMenu : public ShellMenu {
public:
    void SetVisible(bool on) override;
    void Close() override;
    void ReturnToLinked() override; // out of the game, if the player really wants to

protected:
    MatchMenu(std::span<const std::uint16_t> panels, bool isSpectator)
        : ShellMenu(panels), mIsSpectator(isSpectator)
    {
    }
    void ShowMatch(bool slides);

private:
    bool mIsSpectator;
};

// The usual one.
class MultiplayerSpectatorMenu final : public MatchMenu {
public:
    MultiplayerSpectatorMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void AskToEndRound();
};

// For a player who waits to enter, and may still choose what to carry.
class MultiplayerGameMenu final : public MatchMenu {
public:
    MultiplayerGameMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
};
