#include "common/code/ui/BFLetterbox.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

void BFLetterbox::Show(bool on, int aspectWidth, int aspectHeight)
{
    mSlidesIn = on;
    mStart = BFClockMgr::Get()->GetTime();
    if (on) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        const float picture = screen.displayWidth / float(aspectWidth) * float(aspectHeight);
        mHeight = (screen.displayHeight - picture) / 2 / screen.displayHeight;
        CreateResources();
        SetVisible(true);
    } else {
        ForEachChild([](BFComponent& caption) { caption.SetText({}); });
    }
}

void BFLetterbox::Update()
{
    constexpr float kSlideTime = 0.8f;
    const float moved = std::clamp((BFClockMgr::Get()->GetTime() - mStart) / kSlideTime, 0.0f, 1.0f);
    mPart = mSlidesIn ? moved : 1 - moved;
    if (mPart == 0 && !mSlidesIn) {
        SetVisible(false);
    } else {
        BFContainer::Update();
    }
}

void BFLetterbox::BuildGeometry()
{
    if (!mModel || mExtraRects.size() < 2) {
        return;
    }
    BFArea top = mExtraRects[0], bottom = mExtraRects[1]; // parts of the screen
    top.bottom = mHeight * mPart;
    bottom.top = 1 - mHeight * mPart;
    WriteQuad(0, top, {0, 0, 1, 1}, kNoColour);
    WriteQuad(1, bottom, {0, 0, 1, 1}, kNoColour);
    mModel->SetAllColours({0, 0, 0, mPart}, {0, 0, 0, mPart});
    mModel->SetQuadCount(2);
}
