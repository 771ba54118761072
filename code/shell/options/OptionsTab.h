#pragma once

#include "code/shell/ShellPage.h"

#include <variant>
#include <vector>

class BFBaseOptions;
class BFString;

// A page of the options. Most of its controls show one option each, and need no more than a row in GetLinks.
class OptionsTab : public ShellPage {
public:
    struct Link {
        std::uint32_t child;                         // a box, a slider, a choice or a field
        std::variant<bool*, int*, BFString*> option; // what it shows; a choice by its keys
    };

    void Enter() override { Setup(); }
    bool HandleMessage(const BFGameMessage& message) override;

    virtual void Setup(); // shows the options
    virtual void Apply(); // stores what is shown
    static void SaveOptions();

protected:
    virtual std::vector<Link> GetLinks(BFBaseOptions& options) const = 0;
    virtual void OnButton(const BFComponent& clicked); // or a box; that is a change unless the page says else
    virtual void OnChange(std::uint32_t /*child*/) {}  // of a slider or a choice
    void ShowOptions(BFBaseOptions& options);          // of which the page stores nothing yet
    void EnableApply(bool on = true);                  // of the whole screen, as something has changed
    static BFBaseOptions& GetOptions();
};
