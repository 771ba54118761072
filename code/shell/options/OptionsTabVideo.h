#pragma once

#include "code/shell/options/OptionsTab.h"
#include "platform/window/Window.h"

class BFTable;

// Graphics options: the display on the first page, settings that affect performance on the second.
class OptionsTabVideo final : public OptionsTab {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Setup() override;
    void Apply() override;

private:
    std::vector<Link> GetLinks(BFBaseOptions& options) const override;
    void OnButton(const BFComponent& clicked) override;
    void OnChange(std::uint32_t child) override;

    void ShowAdvanced(bool on);
    void FillResolutions();
    void FillFilters();
    void FillSmoothing();
    void Refresh();
    void LimitToMachine();
    void ShowFilter(const BFBaseOptions& options);
    void ShowDefaults();
    void ResetToDefaults();
    void SetBrightness(int brightness); // takes effect at once

    std::vector<win::DisplayMode> mModes;                                        // indexed by row key
    BFTable *mResolutions = nullptr, *mFilters = nullptr, *mSmoothing = nullptr; // child components
    int mBrightness = 0; // restored if the change isn't applied
};
