/*
 * Copies option values to and from the controls of a tab. A derived tab lists pairs of child
 * number and option pointer in GetLinks; Setup visits them with Show, and Apply visits them with
 * Store. User input reaches HandleMessage, which reports a change to the parent menu and calls the
 * OnButton or OnChange hook; storing normally waits until the menu calls Apply.
 */
#include "code/shell/options/OptionsTab.h"

#include "code/shell/ShellHelpers.h"
#include "code/shell/options/OptionsMenu.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

// The pointer type held by the variant picks the overload, and so how the value is shown.
struct Show {
    BFComponent& control;

    void operator()(const bool* option) const { SetTicked(control, *option); }
    void operator()(const BFString* option) const { control.SetText(*option); }
    void operator()(const int* option) const
    {
        // An int is a row's key in a drop-down list, but the plain user value of another control
        // such as a slider.
        if (auto* const choice = dynamic_cast<BFDropDown*>(&control)) {
            choice->SelectByKey(std::uint32_t(*option));
        } else {
            control.SetUserValue(std::uint32_t(*option));
        }
    }
};

struct Store {
    const BFComponent& control;

    void operator()(bool* option) const { *option = IsTicked(control); }
    void operator()(BFString* option) const
    {
        *option = dynamic_cast<const BFTextComponent&>(control).GetText();
    }
    void operator()(int* option) const
    {
        const auto* const choice = dynamic_cast<const BFDropDown*>(&control);
        *option = int(choice ? choice->GetSelectedKey() : control.GetUserValue());
    }
};

} // namespace

BFBaseOptions& OptionsTab::GetOptions()
{
    return *BFGameStateMgr::Get()->GetOptions();
}

void OptionsTab::SaveOptions()
{
    BFGameStateMgr::Get()->SaveOptions();
}

void OptionsTab::ShowOptions(BFBaseOptions& options)
{
    for (const Link& link : GetLinks(options)) {
        // A link without a child is skipped here and in Apply, so its option keeps its value.
        if (BFComponent* const control = GetChild(link.child)) {
            std::visit(Show{*control}, link.option);
        }
    }
}

void OptionsTab::Setup()
{
    ShowOptions(GetOptions());
}

void OptionsTab::Apply()
{
    for (const Link& link : GetLinks(GetOptions())) {
        if (const BFComponent* const control = GetChild(link.child)) {
            std::visit(Store{*control}, link.option);
        }
    }
}

void OptionsTab::EnableApply(bool on)
{
    if (auto* const menu = dynamic_cast<OptionsMenu*>(mParent)) {
        menu->NoteChange(on);
    }
}

void OptionsTab::OnButton(const BFComponent&)
{
    EnableApply();
}

bool OptionsTab::HandleMessage(const BFGameMessage& message)
{
    if (const BFComponent* const clicked = GetClicked(message)) {
        OnButton(*clicked);
        return true;
    }
    if (message.GetID() == kMsgUiValueChanged || message.GetID() == kMsgUiSelectionChanged) {
        // The message carries the number of the changed child. The change is noted before OnChange
        // runs, and the message counts as handled even if no number can be read.
        if (std::uint16_t child = 0; message.Read(child)) {
            EnableApply();
            OnChange(child);
        }
        return true;
    }
    return ShellPage::HandleMessage(message);
}
