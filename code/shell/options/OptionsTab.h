#pragma once

#include "code/shell/ShellPage.h"

#include <variant>
#include <vector>

class BFBaseOptions;
class BFString;

// A tab of the options. Most of its controls show one option each and only need an entry in GetLinks.
class OptionsTab : public ShellPage {
public:
    struct Link {
        std::uint32_t child;                         // a check box, slider, drop-down list or text field
        std::variant<bool*, int*, BFString*> option; // for a drop-down list, the key of its selected row
    };

    void Enter() override { Setup(); }
    bool HandleMessage(const BFGameMessage& message) override;

    virtual void Setup(); // shows the options
    virtual void Apply(); // stores the shown values
    static void SaveOptions();

protected:
    virtual std::vector<Link> GetLinks(BFBaseOptions& options) const = 0;
    virtual void OnButton(const BFComponent& clicked); // also for check boxes; counts as a change by default
    virtual void OnChange(std::uint32_t /*child*/) {}  // a slider or drop-down list has changed
    void ShowOptions(BFBaseOptions& options);          // without storing them
    void EnableApply(bool on = true); // marks the options as changed; `on` enables the menu's button
    static BFBaseOptions& GetOptions();
};
