#pragma once

#include "code/shell/options/OptionsTab.h"

// Sound options. Volumes change as soon as their sliders move.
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

    // Sound cards that report more features than they support.
    bool mIsExtigy = false, mIsSBLive = false;
};
