#include "code/shell/hud/HUDTextBox.h"

#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr float kFarEdge = 12; // width of the frame's far edges, in pixels
constexpr std::int16_t kNearEdge = 8;

} // namespace

const BFHandlerRow<HUDTextBox> HUDTextBox::kRows[] = {
    {kMsgResetMission, &HUDTextBox::HandleReset},
    {kMsgResetSession, &HUDTextBox::HandleReset},
    {kMsgResetHud, &HUDTextBox::HandleReset},
};

void HUDTextBox::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDTextBox::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDTextBox::ResetImageSize()
{
    HUDPanel::ResetImageSize();
    const BFLabel* const label = GetLabel(0);
    if (BFAlphaAnimation* const fade = label ? label->GetAnimation() : nullptr) {
        fade->SetEndCallback(&HUDTextBox::Hide, this);
    }
}

// On a split screen, the box is to the left of the crosshair, since order menus open to the right of it.
void HUDTextBox::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    constexpr int kWidest = 480, kEdge = 16, kFromMiddle = 36, kMargins = 24;
    HUDPanel::Align(areaWidth, areaHeight);
    BFLabel* const label = GetLabel(0);
    if (!IsScreenSplit() || !label) {
        return;
    }
    const int right = areaWidth / 2 - kFromMiddle, width = std::min(right - kEdge, kWidest);
    SetSize(std::uint16_t(width), GetHeight());
    label->SetSize(std::uint16_t(width - kMargins), label->GetHeight());
    SetRelativePosition({std::int16_t(right - width), mRelative.y});
    UpdateAbsolutePosition();
}

void HUDTextBox::Hide(BFComponent& box)
{
    box.SetVisible(false);
    if (ShellRoot* const root = ShellRoot::Get()) {
        root->LayoutTopBars();
    }
}

void HUDTextBox::HandleReset(const BFGameMessage&)
{
    ShowText(0, "");
    SetVisible(false);
}

bool HUDTextBox::ReadNotice(const BFGameMessage& message, Notice& notice)
{
    std::uint32_t id = kNoString;
    std::optional<BFString> text;
    std::optional<float> seconds;
    std::optional<std::uint32_t> prefix;
    if (!message.Read(id, text, seconds, prefix)) {
        return false;
    }
    notice = {id == kNoString ? text.value_or(BFString()) : BFStrMgr::Get()->GetString(id),
              seconds.value_or(-1)};
    if (prefix.value_or(kNoString) != kNoString) {
        notice.text = BFStrMgr::Get()->GetString(*prefix) + ": " + notice.text;
    }
    return true;
}

bool HUDTextBox::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() != kMsgShowHudText && message.GetID() != kMsgShowTimedText) {
        return HUDPanel::HandleMessage(message);
    }
    if (Notice notice; ReadNotice(message, notice)) {
        Show(notice);
    }
    return true;
}

void HUDTextBox::Show(const Notice& notice)
{
    BFLabel* const label = GetLabel(0);
    if (!label) {
        return;
    }
    if (BFAlphaAnimation* const fade = label->GetAnimation()) {
        if (notice.seconds >= 0) {
            fade->SetDelay(notice.seconds);
        }
        fade->Restart();
    }
    ShowText(0, notice.text);
    const int height = label->GetTextHeight();
    label->SetSize(label->GetWidth(), std::uint16_t(height + 2)); // otherwise the last line isn't drawn
    SetSize(GetWidth(), std::uint16_t(kNearEdge + height + int(kFarEdge)));
    CreateResources();
    SetVisible(true);
    if (ShellRoot* const root = ShellRoot::Get()) {
        root->LayoutTopBars();
    }
}

void HUDTextBox::Refresh()
{
    BFLabel* const label = GetLabel(0);
    BFAlphaAnimation* const fade = label ? label->GetAnimation() : nullptr;
    mFade = fade ? fade->Evaluate() : 1;
    if (label) {
        label->SetTextColour(GetForegroundColor());
    }
}

void HUDTextBox::DrawPieces()
{
    if (const BFLabel* const label = GetLabel(0)) {
        BFColor colour = GetBackgroundColor();
        colour.alpha = std::min(colour.alpha, mFade);
        PutFrame({float(kNearEdge), float(kNearEdge), float(mWidth) - kNearEdge - kFarEdge,
                  float(label->GetTextHeight())},
                 kFarEdge, colour);
    }
}
