#pragma once

#include "code/shell/ShellPage.h"

class OzeGameInfo;
class ShellPanel;

// The rules of a game that one is about to host. Each type of game has its own; a ranked one leaves no
// choice.
class HostSettingsPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void Enter() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void Apply(); // to the game info
    BFString GetPassword();
    bool HasNormalHunts(); // else the reversed ones

private:
    struct Box;
    static const Box kBoxes[7];

    void Show(const OzeGameInfo& game); // of the type that is selected
    std::int32_t GetGameType();
    void OnGameTypeChanged();
    void SetRules(std::int32_t type);
    void SetNumber(std::uint32_t child, int lowest, int highest, int step, int value);
    void OnRankedClicked();
    void OnRoundsChanged();

    bool mIsRanked = false; // the rules are fixed
};

// Of the panel with both pages, before its game is hosted.
void ApplyHostSettings(ShellPanel& panel);
