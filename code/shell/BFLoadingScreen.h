#pragma once

#include "common/code/ui/BFContainer.h"

// Fills the screen while a mission loads. The first child contains the rest: a picture, up to five lines of
// text and a progress bar.
class BFLoadingScreen : public BFContainer {
public:
    void ShowHints(const char* key); // the texts "key_0" to "key_4"
    void ShowStatus(std::uint32_t stringId);
    void ShowMapTexts(int mission, int variant); // a campaign mission; variants count from 0
    void ShowMapPicture(const BFString& mission);
    void ShowMissionPicture(const BFString& mission, bool isHunt); // both hunt directions share a picture
    void ShowModeHints();                                          // for the game type of the current match

    void SetVisible(bool on) override; // also shows the texts and picture of the mission that loads
    bool HandleMessage(const BFGameMessage& message) override;
    void UpdateScreenRect() override;
    void BuildGeometry() override;

private:
    static constexpr int kLineCount = 5;

    void SetLine(int line, const BFString& text);
    void ShowOwnMission(); // single-player
    void ShowPicture(const BFString& file);
    BFComponent* GetPart(std::uint32_t index);
};
