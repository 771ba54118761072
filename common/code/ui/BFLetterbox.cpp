#include "common/code/ui/BFLetterbox.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"

const BFHandlerRow<BFLetterbox> BFLetterbox::kRows[] = {
    {kMsgSetLetterbox, &BFLetterbox::HandleLook},
    {kMsgLetterboxText, &BFLetterbox::HandleCaption},
    {kMsgResetMission, &BFLetterbox::HandleReset},
    {kMsgResetSession, &BFLetterbox::HandleReset},
};

void BFLetterbox::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void BFLetterbox::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void BFLetterbox::Show(bool on, int aspectWidth, int aspectHeight)
{
    mSlidesIn = on;
    mStart = BFClockMgr::Get()->GetTime();
    if (on) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        const float picture = screen.displayWidth / float(aspectWidth) * float(aspectHeight);
        mBarHeight = (screen.displayHeight - picture) / 2 / screen.displayHeight;
        CreateResources();
        SetVisible(true);
    } else {
        ForEachChild([](BFComponent& caption) { caption.SetText({}); });
    }
}

void BFLetterbox::HandleLook(const BFGameMessage& message)
{
    message.Read(mCaptionHeight, mFades);
}

void BFLetterbox::HandleCaption(const BFGameMessage& message)
{
    constexpr std::size_t kColour = 4, kStringId = 11;
    std::int32_t index = -1;
    message.Get(0, index);
    auto* const caption =
        index == 0 || index == 1 ? dynamic_cast<BFLabel*>(GetChild(std::uint32_t(index))) : nullptr;
    if (!caption) {
        return;
    }
    float seconds = 0;
    if (BFAlphaAnimation* const animation = caption->GetAnimation(); animation && message.Get(2, seconds)) {
        animation->SetDelay(seconds);
        animation->Restart();
    }
    if (std::uint8_t alignment = 0; message.Get(3, alignment)) {
        caption->SetTextAlignment(alignment);
    }
    BFColor colour;
    message.Get(kColour, colour.red);
    message.Get(kColour + 1, colour.green);
    message.Get(kColour + 2, colour.blue);
    caption->SetTextColour(colour);

    BFString text;
    std::uint32_t id = kNoString;
    message.Get(kStringId, id);
    if (id == kNoString) {
        message.Get(1, text);
        text.MakeUpper();
    } else {
        text = BFStrMgr::Get()->GetString(id);
    }
    caption->SetText(text);
    if (index == 0) {
        PlaceCaptions(*caption);
    }
}

void BFLetterbox::PlaceCaptions(const BFLabel& first) // the second one below the first
{
    const auto height = int(BFScreenMetrics::Get().displayHeight);
    int y = height - int(float(height) * mCaptionHeight);
    ForEachChild([&](BFComponent& caption) {
        caption.SetRelativePosition({caption.GetRelativePosition().x, std::int16_t(y)});
        caption.UpdateAbsolutePosition();
        y += first.GetLineHeight() / 3 + first.GetTextHeight();
    });
}

void BFLetterbox::HandleReset(const BFGameMessage&)
{
    mSlidesIn = mFades = false;
    mBarHeight = 0; // a menu opened over the scene may show the bars again
    ForEachChild([](BFComponent& caption) { caption.SetText({}); });
    SetVisible(false);
}

void BFLetterbox::Update()
{
    constexpr float kSlideTime = 0.8f;
    const float moved = std::clamp((BFClockMgr::Get()->GetTime() - mStart) / kSlideTime, 0.0f, 1.0f);
    mPart = mSlidesIn ? moved : 1 - moved;
    if (mPart == 0 && !mSlidesIn) {
        SetVisible(false);
    } else {
        BFFontMgr::Get()->FlushText(); // so that the bars cover the text of a hint
        BFContainer::Update();
    }
}

void BFLetterbox::BuildGeometry()
{
    if (!mModel || mExtraRects.size() < 2) {
        return;
    }
    BFArea top = mExtraRects[0], bottom = mExtraRects[1]; // fractions of the screen
    top.bottom = mBarHeight * mPart;
    bottom.top = 1 - mBarHeight * mPart;
    WriteQuad(0, top, {0, 0, 1, 1}, kNoColour);
    WriteQuad(1, bottom, {0, 0, 1, 1}, kNoColour);
    const BFColor black = {0, 0, 0, mFades ? mPart : 1};
    mModel->SetAllColours(black, black);
    mModel->SetQuadCount(2);
}
