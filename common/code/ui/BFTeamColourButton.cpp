#include "common/code/ui/BFTeamColourButton.h"

#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"

namespace {

constexpr std::uint16_t kUsualColour = 0x2000; // used until the player's colours are known

BFColor WithAlpha(BFColor colour, float alpha)
{
    colour.alpha = alpha;
    return colour;
}

BFColor ReadColour(const BFGameMessage& message)
{
    std::uint32_t argb = 0;
    message.GetUInt(0, argb);
    BFColor colour;
    colour.SetFromARGB(argb);
    return colour;
}

} // namespace

const BFHandlerRow<BFTeamColourButton> BFTeamColourButton::kRows[] = {
    {kMsgHudForegroundColour, &BFTeamColourButton::HandleForeground, -2},
    {kMsgHudBackgroundColour, &BFTeamColourButton::HandleBackground, -2},
};

void BFTeamColourButton::Read(std::istream& in)
{
    BFButton::Read(in);
    mForeground = mHighlight = BFColorTable::Get().GetColor(kUsualColour);
    mNormal = WithAlpha(mHighlight, 0.4f);
}

void BFTeamColourButton::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void BFTeamColourButton::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
}

void BFTeamColourButton::HandleForeground(const BFGameMessage& message)
{
    mForeground = ReadColour(message);
    mDisabledForeground = WithAlpha(mForeground, 0.6f);
}

void BFTeamColourButton::HandleBackground(const BFGameMessage& message)
{
    mHighlight = ReadColour(message);
    mNormal = WithAlpha(mHighlight, 0.6f);
}

BFColor BFTeamColourButton::GetColor() const
{
    return mState == kHighlightedState || mState == kSelectedState ? mHighlight
           : mState == kPressedState                               ? mForeground
                                                                   : mNormal;
}

BFColor BFTeamColourButton::Fade(BFColor colour) const
{
    if (mAnimation && mAnimation->IsRunning()) {
        colour.alpha *= mAnimation->Evaluate();
    }
    return colour;
}

void BFTeamColourButton::UpdateScreenRect()
{
    BFComponent::UpdateScreenRect();
    mFaceColour = Fade(GetListColor(mState));
}

void BFTeamColourButton::UpdateLabelColour()
{
    mLabelColour = Fade(mState == kDisabledState ? mDisabledForeground : mForeground);
}
