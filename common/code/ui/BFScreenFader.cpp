#include "common/code/ui/BFScreenFader.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

BFColor ReadColour(const BFGameMessage& message, std::size_t first)
{
    BFColor colour = {0, 0, 0, 1};
    message.Get(first, colour.red);
    message.Get(first + 1, colour.green);
    message.Get(first + 2, colour.blue);
    return colour;
}

std::function<void()> sOnCovered;

} // namespace

const BFHandlerRow<BFScreenFader> BFScreenFader::kRows[] = {{kMsgFadeScreen, &BFScreenFader::HandleFade}};

void BFScreenFader::SetCoveredCallback(std::function<void()> callback)
{
    sOnCovered = std::move(callback);
}

void BFScreenFader::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void BFScreenFader::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void BFScreenFader::Cover()
{
    if (!IsVisible()) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        SetSize(std::uint16_t(screen.displayWidth), std::uint16_t(screen.displayHeight));
        Open();
    }
    BFRootContainer::Get()->BringToFront(*this);
}

void BFScreenFader::HandleFade(const BFGameMessage& message)
{
    std::uint8_t mode = kModeCount;
    message.Get(0, mode);
    if (mode >= kModeCount) {
        return;
    }
    Cover();
    mMode = mode;
    mStart = BFClockMgr::Get()->GetTime();
    mHasCovered = mode != kFadeThrough;
    mColour = {0, 0, 0, 1};
    bool isOverText = true;
    switch (mode) {
    case kFadeOut:
    case kFadeIn:
        message.Get(1, mFadeTime);
        mColour = ReadColour(message, 2);
        break;
    case kFadeThrough:
        message.Get(1, mFadeTime);
        message.Get(2, mHoldTime);
        message.Get(3, mFadeOutTime);
        break;
    case kFixed:
        mColour = ReadColour(message, 1);
        message.Get(4, mFixedAlpha);
        message.Get(5, isOverText);
        break;
    default:
        isOverText = false;
    }
    SetFlag(kInSecondPass, isOverText);
    if (mode == kFixed || mode == kStop) {
        if (const BFComponent* const bars = BFRootContainer::Get()->GetChild(BFRootContainer::kLetterbox)) {
            BFRootContainer::Get()->BringToFront(*bars);
        }
    }
}

float BFScreenFader::GetCover(float time)
{
    switch (mMode) {
    case kFadeOut:
        if (time < mFadeTime) {
            return 1 - time / mFadeTime;
        }
        break;
    case kFadeIn:
        return time < mFadeTime ? time / mFadeTime : 1;
    case kFadeThrough:
        if (time < mFadeTime) {
            return time / mFadeTime;
        }
        time -= mFadeTime + mHoldTime;
        if (time < mFadeOutTime) {
            return time <= 0 ? 1 : 1 - time / mFadeOutTime;
        }
        break;
    case kFixed:
        return mFixedAlpha;
    default:
        break;
    }
    mMode = kIdle;
    return 0;
}

void BFScreenFader::Update()
{
    const float now = BFClockMgr::Get()->GetTime();
    mStart = std::min(mStart, now); // the clock may have been set back
    if (!mHasCovered && now - mStart >= mFadeTime) {
        mHasCovered = true;
        if (sOnCovered) {
            sOnCovered();
        }
    }
    mColour.alpha = GetCover(now - mStart);
    if (mMode == kIdle) {
        Close();
    } else {
        BFContainer::Update();
    }
}

void BFScreenFader::BuildGeometry()
{
    BFContainer::BuildGeometry();
    if (mModel) {
        mModel->SetAllColours(mColour, mColour);
    }
}
