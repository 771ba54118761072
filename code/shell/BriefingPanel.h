#pragma once

#include "code/shell/ShellPage.h"
#include "code/shell/ShellPanel.h"

// The briefing of the chosen mission: a page with texts and a film, and one with maps.
class BriefingPanel final : public ShellPanel {
public:
    BriefingPanel() : ShellPanel({2, 3}) {}
    void SetVisible(bool on) override;
};

class BriefingPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void RenderOverlay() override; // draws the film, which loops
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void PlayMovie();

    BFString mMovie; // empty when there is none
};

class MapPage final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void Refresh();

    int mMission = 0, mMap = 0;
};
