#pragma once

#include "common/code/ui/BFContainer.h"

// Fills the screen while a mission loads: its picture, up to five lines about it, and how far the load has
// come. All that lies in its first child.
class BFLoadingScreen : public BFContainer {
public:
    void ShowHints(const char* key); // the texts "key_0" to "key_4"
    void ShowStatus(std::uint32_t stringId);
    void ShowMapTexts(int mission, int variant); // a mission of the campaign; variants count from 0
    void ShowMapPicture(const BFString& mission);
    void ShowMissionPicture(const BFString& mission, bool isHunt); // hunts in both directions share one
    void ShowModeHints();                                          // of the networked game

    void SetVisible(bool on) override; // with what belongs to the mission that loads
    bool HandleMessage(const BFGameMessage& message) override;
    void UpdateScreenRect() override;
    void BuildGeometry() override;

private:
    static constexpr int kLineCount = 5;

    void SetLine(int line, const BFString& text);
    void ShowOwnMission(); // of a game alone
    void ShowPicture(const BFString& file);
    BFComponent* GetPart(std::uint32_t index);
};
