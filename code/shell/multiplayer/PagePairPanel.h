#pragma once

#include "code/shell/ShellPage.h"
#include "code/shell/ShellPanel.h"

// Settings for hosting a game: a page with rules and a page with maps.
class PagePairPanel final : public ShellPanel {
public:
    PagePairPanel() : ShellPanel({kRules, kMaps}) {}
    void Enter() override
    {
        if (!EnterOnce()) {
            EnterPage(kMaps); // first, as the rules page fills it
            EnterPage(kRules);
        }
    }
    void Leave() override
    {
        if (auto* const page = LeaveOnce() ? dynamic_cast<ShellPage*>(GetChild(kRules)) : nullptr) {
            page->Leave();
        }
    }

private:
    enum Child : std::uint16_t { kRules = 2, kMaps };
    void EnterPage(std::uint32_t child)
    {
        if (auto* const page = dynamic_cast<ShellPage*>(GetChild(child))) {
            page->Enter();
        }
    }
};
