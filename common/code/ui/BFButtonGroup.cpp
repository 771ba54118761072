/*
 * Moves the selection of a radio group: the old button returns to its normal or disabled state,
 * then the new one is selected and recorded.
 */
#include "common/code/ui/BFButtonGroup.h"

#include "common/code/ui/BFButton.h"

void BFButtonGroup::Select(BFButton& button, bool withSound)
{
    if (selected) {
        selected->SetState(selected->IsEnabled() ? BFButton::kNormalState : BFButton::kDisabledState);
    }
    // Clicking the selected button again stays silent, as its state has just been reset.
    const bool isReleased = selected && selected->GetState() == BFButton::kNormalState;
    if (isReleased && button.GetState() == BFButton::kHighlightedState && button.IsEnabled()) {
        button.SetClickSound(kSoundChoice);
        if (withSound) {
            button.PlayClickSound();
        }
    }
    selected = &button;
    button.SetState(button.IsEnabled() ? BFButton::kSelectedState : BFButton::kSelectedDisabledState);
}
