/*
 * Slides a panel between its resting place and a point outside the view, and switches its tab
 * pages. Open and SlideOut start the animation through Slide; Update then evaluates it and places
 * the panel by the result. When a slide out ends, the end callback FinishClose calls Leave and has
 * the screen close the panel. Clicks on tabs reach ShowTabPage through HandleMessage.
 */
#include "code/shell/ShellPanel.h"

#include "code/shell/ShellRoot.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFInterfaceSound.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::uint32_t kSoundIn = 4, kSoundOut = 5;

bool IsTab(const BFComponent& child)
{
    return child.GetName().StartsWith("Tab");
}

} // namespace

void ShellPanel::Read(std::istream& in)
{
    // The flag is a 32-bit word in front of the container's own data, so it must be read first.
    mIsBusy = ReadBytes<std::uint32_t>(in) != 0;
    BFContainer::Read(in);
}

void ShellPanel::Open()
{
    BFContainer::Open();
    UpdateAbsolutePosition(); // it may have been closed while sliding
    if (mAnimation) {
        mAnimation->Restart();
        // Drops the callback of a slide out that was cut short, which could otherwise close the
        // panel just opened.
        mAnimation->SetEndCallback(nullptr, nullptr);
        if (mSlidesIn) {
            Slide(true);
        }
    }
    mSlidesIn = true;
    ClickFirstTab();
}

void ShellPanel::SlideOut()
{
    if (mAnimation) {
        Slide(false);
    } else {
        FinishClose(*this);
    }
}

void ShellPanel::End()
{
    if (mOwner) {
        mOwner->ClearSelection();
    }
    SlideOut();
}

void ShellPanel::Slide(bool in)
{
    mAnimation->Restart();
    mAnimation->Start();
    mAnimation->SetFlags(BFAlphaAnimation::kReversed, !in);
    mAnimation->SetEndCallback(in ? nullptr : &ShellPanel::FinishClose, this);
    PlayInterfaceSound(in ? kSoundIn : kSoundOut);
}

void ShellPanel::FinishClose(BFComponent& panel)
{
    auto& self = static_cast<ShellPanel&>(panel);
    self.Leave();
    BFScreen::Get()->CloseChild(self, true);
}

// A part of 1 gives the resting place, 0 a place one full view size off the edge. With x = 40 in a
// view 640 wide, a part of 0.5 gives 0.5 * 680 - 640 = -300 for the left edge and 40 + 600 * 0.5 =
// 340 for the right.
ShellPanel::Point ShellPanel::GetSlidePlace(float part) const
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float width = screen.GetViewWidth(), height = screen.GetViewHeight();
    const float x = mRelative.x, y = mRelative.y;
    switch (GetAuxValue()) {
    case kLeftEdge:
        return {std::int16_t(part * (x + width) - width), mRelative.y};
    case kRightEdge:
        return {std::int16_t(x + (width - x) * (1 - part)), mRelative.y};
    case kTopEdge:
        return {mRelative.x, std::int16_t(part * (y + height) - height)};
    case kBottomEdge:
        return {mRelative.x, std::int16_t(y + (height - y) * (1 - part))};
    default:
        return mRelative;
    }
}

void ShellPanel::Update()
{
    if (IsVisible() && mAnimation && mAnimation->IsRunning()) {
        const float part = mAnimation->Evaluate(); // closes the panel once it has slid out
        if (!IsVisible()) {
            return;
        }
        // mRelative holds the slide place only while the absolute position is computed. Left
        // there, it would become the resting place from which the next update calculates.
        const Point home = std::exchange(mRelative, GetSlidePlace(part));
        UpdateAbsolutePosition();
        mRelative = home;
    }
    BFContainer::Update();
}

void ShellPanel::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    HideTabPages();
    if (ShellRoot* const root = ShellRoot::Get(); root && !on) {
        root->SetStatusText({}); // it may show the help text of a button
    }
}

void ShellPanel::HideTabPages()
{
    for (const std::uint16_t id : mTabPages) {
        if (BFComponent* const page = GetChild(id); page && page->IsVisible()) {
            page->SetVisible(false);
        }
    }
}

void ShellPanel::ShowTabPage(std::uint32_t page)
{
    HideTabPages();
    // An index past the end leaves all pages hidden.
    if (BFComponent* const shown = page < mTabPages.size() ? GetChild(mTabPages[page]) : nullptr) {
        shown->SetVisible(true);
    }
}

void ShellPanel::ClickFirstTab()
{
    const auto tab =
        std::ranges::find_if(mChildren, [](const auto& child) { return child && IsTab(*child); });
    if (!mTabPages.empty() && tab != mChildren.end()) {
        BFRef(*tab)->Click();
    }
}

bool ShellPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return BFContainer::HandleMessage(message);
    }
    if (IsTab(*clicked)) {
        ShowTabPage(clicked->GetUserValue());
    }
    // Clicks on other children end here too, so a derived class must handle its own buttons before
    // calling this.
    return true;
}
