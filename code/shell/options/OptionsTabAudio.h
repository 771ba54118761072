#pragma once

#include "code/shell/options/OptionsTab.h"

// Sounds. The volumes are heard while their sliders move.
class OptionsTabAudio final : public OptionsTab {
public:
    void ResetImageSize() override;
    void Setup() override;
    void Apply() override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    std::vector<Link> GetLinks(BFBaseOptions& options) const override;
    void OnButton(const BFComponent& clicked) override;
    void OnChange(std::uint32_t child) override;

    void Refresh();
    void LinkBoxes(); // surround effects need 3-D sound
    void RestoreDefaults();
    void AutoDetect();

    // Sound cards that can do less than they say.
    bool mIsExtigy = false, mIsSBLive = false;
};
