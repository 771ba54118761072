#include "code/shell/hud/HUDPopupMenu.h"

#include "code/main/OzeInputMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <cmath>

BFButton* HUDPopupMenu::GetButton(std::uint32_t index) const
{
    return index < GetChildCount() ? dynamic_cast<BFButton*>(mChildren[index].Get()) : nullptr;
}

void HUDPopupMenu::Offer(std::uint32_t choice, bool on)
{
    if (BFButton* const button = GetButton(choice)) {
        button->SetEnabled(on);
        button->SetState(on ? BFButton::kNormalState : BFButton::kDisabledState);
    }
}

void HUDPopupMenu::Offer(std::uint32_t choice, std::uint32_t text, bool on)
{
    if (BFButton* const button = GetButton(choice)) {
        button->SetTextId(text);
    }
    Offer(choice, on);
}

void HUDPopupMenu::OfferOnly(std::uint32_t text)
{
    Offer(0, text);
    for (std::uint32_t choice = 1; choice < kChoices; ++choice) {
        Offer(choice, false);
        if (BFButton* const button = GetButton(choice)) {
            button->SetText({}); // it may still name a choice of the last menu
        }
    }
}

void HUDPopupMenu::MarkChosen(std::uint32_t choice)
{
    for (std::uint32_t i = 0; i < kChoices; ++i) {
        if (BFButton* const button = GetButton(i); button && button->IsEnabled()) {
            button->SetState(i == choice ? BFButton::kSelectedState : BFButton::kNormalState);
        }
    }
}

void HUDPopupMenu::TakePointer()
{
    OzeInputMgr* const input = OzeInputMgr::Get();
    std::uint32_t first = 0;
    while (first < kCancel && !(GetButton(first) && GetButton(first)->IsEnabled())) {
        ++first;
    }
    BFButton* const button = GetButton(first);
    if (GetView() != 0) {
        mChoice = first;
        SetFocusedChild(nullptr); // it may be the same button as before
        SetFocusedChild(button);
    } else if (input && button) {
        const Point place = button->GetPosition();
        input->SetCursor(0, place.x + button->GetWidth() / 2, place.y + button->GetHeight() / 2);
    }
}

void HUDPopupMenu::Steer(int step)
{
    if (step == 0) {
        ClickComponent(mChoice);
        return;
    }
    constexpr std::uint32_t kCount = kCancel + 1;
    do { // "Cancel" can always be chosen
        mChoice = (mChoice + std::uint32_t(int(kCount) + step)) % kCount;
    } while (mChoice != kCancel && !(GetButton(mChoice) && GetButton(mChoice)->IsEnabled()));
    SetFocusedChild(GetButton(mChoice));
}

void HUDPopupMenu::SetVisible(bool on)
{
    if (on == mIsOpen) {
        return;
    }
    mIsOpen = on;
    if (mAnimation) {
        mAnimation->Restart();
        mAnimation->Start();
        mAnimation->SetFlags(BFAlphaAnimation::kReversed, !on);
    }
    if (on) {
        BFContainer::SetVisible(true);
        OnOpen();
    }
}

void HUDPopupMenu::Update()
{
    float part = mIsOpen;
    if (mAnimation && mAnimation->IsRunning()) {
        part = mAnimation->Evaluate();
    }
    if (part == 0 && !mIsOpen) {
        BFContainer::SetVisible(false);
        return;
    }
    const auto unfolded = std::uint32_t(std::ceil(part * (kCancel + 1)));
    for (std::uint32_t i = 0; i <= kCancel; ++i) {
        if (BFButton* const button = GetButton(i)) {
            button->SetFlag(kVisible, i < unfolded);
        }
    }
    BFContainer::Update();
}

bool HUDPopupMenu::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || !mIsOpen) {
        return BFContainer::HandleMessage(message);
    }
    if (clicked->GetId() >= kCancel || Choose(clicked->GetId())) {
        PostToLocalSlot(mCloseMessage, false, std::int32_t(GetView()));
    }
    return true;
}
