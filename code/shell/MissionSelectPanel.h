#pragma once

#include "code/data/MissionTypes.h"
#include "code/main/SinglePlayerChoice.h"
#include "code/shell/ShellPanel.h"

class BFTable;

// The page on which the player chooses the mode, mission and difficulty.
class MissionSelectPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void ResetImageSize() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void Enter() override;
    void Leave() override;

    std::uint32_t GetSquadSize() const;
    SinglePlayerChoice GetChoice() const; // its mission is empty if the map lacks the chosen hunt
    SinglePlayerMissionType GetMissionKind() const;
    std::uint8_t GetDifficulty() const;
    void StartAnew(); // selects the newest campaign mission when next opened

private:
    struct Mode;
    static const Mode kModes[5];

    const Mode& GetMode() const;
    BFString FindHunt(const Mode& mode) const;
    static std::size_t FindMode(const SinglePlayerChoice& choice);
    void OnModeChanged();
    void OnLevelChosen(std::uint8_t level);
    void FillMissionList(const Mode& mode);
    void ChooseMission(); // takes the mission selected in the list
    void ShowMission();
    void OnSquadChanged();

    BFTable* mList = nullptr;            // child component
    std::vector<BFString> mMissionFiles; // indexed by row
    BFString mMissionName;               // empty if the list is empty
    std::uint32_t mMissionNumber = 1;
    bool mStartsAnew = false; // ignores the last choice when its menu next opens
};
