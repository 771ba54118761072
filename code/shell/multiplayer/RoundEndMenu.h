#pragma once

#include "code/shell/ShellMenu.h"

template <class T> struct BFHandlerRow;

// The menu between two rounds, with results, awards and the host's button for the next round.
class RoundEndMenu final : public ShellMenu {
public:
    RoundEndMenu();
    void Unsubscribe() override;
    void SetVisible(bool on) override;
    void Update() override;
    void ReturnToLinked() override; // leaves the game if the player confirms
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void OnButton(std::uint16_t child) override;
    void TellWhatToWaitFor();
    void ShowResults(bool slides);
    void FillAwards();
    void HandleAward(const BFGameMessage&) { FillAwards(); }

    static const BFHandlerRow<RoundEndMenu> kRows[4];
};
