#pragma once

#include "code/shell/LoadoutMenu.h"

// Before a match: who is there, what each takes along, and the host's button to start.
class ReadyGameMenu final : public LoadoutMenu {
public:
    ReadyGameMenu();
    void SetVisible(bool on) override;
    void ReturnToLinked() override; // out of the game, if the player really wants to
    bool HandleMessage(const BFGameMessage& message) override;

    void StartGame();
    void EnableEquipment(bool on); // not once he is ready

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void ShowMatch(bool slides);
    bool MayStart(); // with the online service
    static void LeaveGame();
};
