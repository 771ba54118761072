/*
 * Ties the gameplay options to their controls, with extra steps when they are applied or reset.
 */
#pragma once

#include "code/shell/options/OptionsTab.h"

class OptionsTabGame final : public OptionsTab {
public:
    void ResetImageSize() override;
    void Apply() override;

private:
    std::vector<Link> GetLinks(BFBaseOptions& options) const override;
    void OnButton(const BFComponent& clicked) override;
    void RestoreDefaults();
};
