#pragma once

#include "code/shell/ShellPage.h"

class OzeGameInfo;
class ShellPanel;

// The rules of a game to be hosted. They depend on the game type; those of ranked games are fixed.
class HostSettingsPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void Enter() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void Apply(); // stores the settings in the game info
    BFString GetPassword();
    bool HasNormalHunts(); // false: reversed ones

private:
    struct Box;
    static const Box kBoxes[7];

    void Show(const OzeGameInfo& game); // its game type must already be selected
    std::int32_t GetGameType();
    void OnGameTypeChanged();
    void SetRules(std::int32_t type);
    void SetNumber(std::uint32_t child, int lowest, int highest, int step, int value);
    void OnRankedClicked();
    void OnRoundsChanged();

    bool mIsRanked = false; // the rules are fixed
};

// Applies both pages of the panel. Call before hosting the game.
void ApplyHostSettings(ShellPanel& panel);
