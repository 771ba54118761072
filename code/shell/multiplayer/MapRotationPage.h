#pragma once

#include "code/shell/ShellPage.h"

class BFTable;
class OzeGameInfo;
struct UIMissionData;

// Which maps a hosted game plays, one each round. Without a choice any comes.
class MapRotationPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void FillAvailable(std::int32_t gameType, bool normalHunts);
    void ClearRotation();
    void ApplyRotation() const; // to the game info
    void TakeRotation(const OzeGameInfo& game);

private:
    void AddSelected();
    void FillRotation();
    void RemoveSelected();
    void ShowRotation();
    const BFString& GetTitle(std::size_t mission) const; // in the lists

    BFTable *mAvailable = nullptr, *mChosen = nullptr; // children
    std::vector<const UIMissionData*> mMissions;       // that could be played
    std::vector<std::size_t> mRotation;                // of these
    std::int32_t mGameType = 0;
};
