#pragma once

#include "code/shell/ShellPage.h"

class BFTable;
class OzeGameInfo;
struct UIMissionData;

// The maps of a game to be hosted, one for each round. If none are selected, they are random.
class MapRotationPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void FillAvailable(std::int32_t gameType, bool normalHunts);
    void ClearRotation();
    void ApplyRotation() const; // stores it in the game info
    void TakeRotation(const OzeGameInfo& game);

private:
    void AddSelected();
    void FillRotation();
    void RemoveSelected();
    void ShowRotation();
    const BFString& GetTitle(std::size_t mission) const; // the title that the lists show

    BFTable *mAvailable = nullptr, *mChosen = nullptr; // child components
    std::vector<const UIMissionData*> mMissions;       // available for the game type
    std::vector<std::size_t> mRotation;                // indices into mMissions
    std::int32_t mGameType = 0;
};
