#pragma once

#include "code/data/MissionTypes.h"
#include "code/main/SinglePlayerChoice.h"
#include "code/shell/ShellPanel.h"

class BFTable;

// Where the player chooses what to play, and which mission.
class MissionSelectPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void ResetImageSize() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void Enter() override;
    void Leave() override;

    std::uint32_t GetSquadSize() const;
    SinglePlayerChoice GetChoice() const; // without a mission when a hunt's direction lacks it
    SinglePlayerMissionType GetMissionKind() const;
    std::uint8_t GetDifficulty() const;
    void StartAnew(); // with the campaign's newest mission

private:
    struct Mode;
    static const Mode kModes[5];

    const Mode& GetMode() const;
    BFString FindHunt(const Mode& mode) const;
    static std::size_t FindMode(const SinglePlayerChoice& choice);
    void OnModeChanged();
    void OnLevelChosen(std::uint8_t level);
    void FillMissionList(const Mode& mode);
    void ChooseMission(); // the selected one
    void ShowMission();
    void OnSquadChanged();

    BFTable* mList = nullptr;            // a child
    std::vector<BFString> mMissionFiles; // by row
    BFString mMissionName;               // empty while the list is
    std::uint32_t mMissionNumber = 1;
    bool mStartsAnew = false; // when its menu opens next
};
