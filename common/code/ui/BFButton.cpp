#include "common/code/ui/BFButton.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFFont.h"
#include "common/code/ui/BFScreen.h"

BFButton::BFButton()
{
    mInset = {1, 1};
    mClickSound = kSoundClick;
    mStateColourIds.fill(kNone);
}

void BFButton::Initialize()
{
    BFComponent::Initialize();
    SetFlag(kVisible | kEnabled | kHighlighted | kFocusable, true);
    SetState(kNormalState);
}

void BFButton::Read(std::istream& in)
{
    BFTextComponent::Read(in);
    ReadText(in);
    ReadBytes(in, mStateColourIds);
    ReadBytes(in, mInset);
    const auto group = ReadBytes<std::uint16_t>(in);
    const bool isSelected = ReadBytes<std::uint8_t>(in) != 0;
    mFadesColours = ReadBytes<std::uint8_t>(in) != 0;
    if (!in || group == kNone) {
        return;
    }
    mGroup = BFScreen::Get()->GetButtonGroup(group);
    if (!mGroup) {
        in.setstate(std::ios::failbit);
    } else if (isSelected) {
        mGroup->Select(*this, true);
    }
}

void BFButton::LeaveTree()
{
    if (mGroup && mGroup->selected == this) {
        mGroup->selected = nullptr;
    }
    mGroup = nullptr;
    BFTextComponent::LeaveTree();
}

bool BFButton::TakesClicks() const
{
    return IsEnabled() && !Has(kIgnoresPointer) && mState != kSelectedDisabledState;
}

bool BFButton::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() != kMsgUiActivate || !TakesClicks()) {
        return false;
    }
    SendClick();
    return true;
}

void BFButton::OnClick(int, int, bool withSound)
{
    if (!TakesClicks()) {
        return;
    }
    if (mGroup) {
        mGroup->Select(*this, withSound);
        withSound = withSound && !HasStyle(kToggles);
    } else {
        if (HasStyle(kToggles)) {
            mClickSound = kSoundChoice;
            SetState(mState == kSelectedState ? kNormalState : kSelectedState);
        }
        withSound = withSound && !(mParent && mParent->GetName() == "scrollbar");
    }
    if (withSound) {
        PlayClickSound();
    }
    SendClick();
}

void BFButton::OnFocusChanged(bool gained)
{
    if (mState != kSelectedState) {
        SetHighlighted(gained);
    }
}

void BFButton::SetFlag(std::uint16_t mask, bool on)
{
    BFTextComponent::SetFlag(mask, on);
    const bool isSelected = mState == kSelectedState || mState == kSelectedDisabledState;
    const bool staysAsItIs = isSelected || mState == kDisabledState; // regardless of the pointer
    if (mask == kEnabled && !on) {
        mState = isSelected && HasStyle(kToggles) ? kSelectedDisabledState : kDisabledState;
    } else if (mask == kEnabled && staysAsItIs) {
        mState = isSelected ? kSelectedState : kNormalState;
    } else if (mask == kHighlighted && !staysAsItIs) {
        mState = on ? kHighlightedState : kNormalState;
    } else if (mask == kPressed && !staysAsItIs && !HasStyle(kToggles)) {
        mState = on ? kPressedState : kNormalState;
    }
}

void BFButton::SetVisible(bool on)
{
    if (!mAnimation || mAnimation->GetCurve() != BFAlphaAnimation::kFadeNotice) {
        SetFlag(kVisible, on);
        return;
    }
    mAnimation->Restart();
    mAnimation->Start();
    if (on) {
        mAnimation->SetEndCallback(nullptr, nullptr);
        SetFlag(kVisible, true);
    } else {
        mAnimation->SetEndCallback([](BFComponent& button) { button.HideAfterFade(); }, this);
        mAnimation->SetFlags(BFAlphaAnimation::kReversed, true);
    }
}

void BFButton::SetHighlighted(bool on)
{
    if (on && !IsEnabled()) {
        return;
    }
    SetFlag(kHighlighted, on);
    if (mFadesColours && mAnimation) {
        mAnimation->Restart();
        if (on) {
            mAnimation->Start();
        }
    }
}

void BFButton::ReleaseResources()
{
    BFTextComponent::ReleaseResources();
    RestartAnimation();
}

template <class ColourOf> BFColor BFButton::GetColourNow(ColourOf colourOf) const
{
    const bool isFading = mAnimation && mAnimation->IsRunning();
    const float highlight = isFading ? mAnimation->Evaluate() : 0; // also ends the fade of a hidden button
    return isFading && mFadesColours && IsEnabled()
               ? (1 - highlight) * colourOf(kNormalState) + highlight * colourOf(kHighlightedState)
               : colourOf(mState);
}

void BFButton::UpdateScreenRect()
{
    BFTextComponent::UpdateScreenRect();
    mFaceColour = GetColourNow([this](std::size_t state) { return GetListColor(state); });
}

void BFButton::UpdateLabelColour()
{
    mLabelColour = GetColourNow([this](std::size_t state) { return GetStateColour(state); });
}

BFColor BFButton::GetStateColour(std::size_t state) const
{
    const std::uint16_t id = state < mStateColourIds.size() ? mStateColourIds[state] : kNone;
    return id == kNone ? BFColor() : BFColorTable::Get().GetColor(id);
}

void BFButton::DrawLabel()
{
    if (mText.IsEmpty() || !IsVisible()) { // a fade may just have hidden it
        return;
    }
    UpdateLabelColour();
    const Point place = PlaceText(GetFont().GetTextWidth(mText), GetFont().GetHeight(), mInset);
    DrawText(mText, place, mLabelColour, HasStyle(kShadow) ? 1 : 0);
}

bool BFButton::ContainsLocalPoint(std::int16_t x, std::int16_t y) const
{
    const int textWidth = HasStyle(kHitByText) ? GetFont().GetTextWidth(mText) + mInset.x : 0;
    return x >= 0 && y >= 0 && x < mWidth + textWidth && y < mHeight;
}
