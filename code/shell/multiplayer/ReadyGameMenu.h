#pragma once

#include "code/shell/LoadoutMenu.h"

// The ready room before a match, with players, equipment and the host's start button.
class ReadyGameMenu final : public LoadoutMenu {
public:
    ReadyGameMenu();
    void SetVisible(bool on) override;
    void ReturnToLinked() override; // leaves the game if the player confirms
    bool HandleMessage(const BFGameMessage& message) override;

    void StartGame();
    void EnableEquipment(bool on); // off while the player is ready

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void ShowMatch(bool slides);
    bool MayStart(); // also announces the match to the online service
    static void LeaveGame();
};
