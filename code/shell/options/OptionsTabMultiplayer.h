#pragma once

#include "code/shell/options/OptionsTab.h"

#include "common/code/core/BFString.h"

// The player's name, and the chat messages that can be sent with a single key.
class OptionsTabMultiplayer final : public OptionsTab {
public:
    void SetVisible(bool on) override;
    void Update() override;
    void Setup() override;
    void Apply() override;

private:
    using Texts = std::array<BFString, 5>; // the name comes first

    std::vector<Link> GetLinks(BFBaseOptions& options) const override;
    void OnButton(const BFComponent& clicked) override;
    void RestoreDefaults();
    Texts GetTexts() const;
    bool HasOwnName() const; // false while signed in, when the account's name is used

    Texts mOldTexts;
};
