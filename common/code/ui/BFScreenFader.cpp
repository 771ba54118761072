#include "common/code/ui/BFScreenFader.h"

#include "common/code/core/BFBinaryStream.h"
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

const BFHandlerRow<BFScreenFader> BFScreenFader::kRows[] = {
    {kMsgFadeScreen, &BFScreenFader::HandleFade},
    {kMsgStartPlay, &BFScreenFader::HandleStartPlay, -1}, // low priority: the HUD also starts a fade here
    {kMsgResetMission, &BFScreenFader::HandleResetMission},
};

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
    mFade.mode = mode;
    mFade.start = BFClockMgr::Get()->GetTime();
    mFade.hasCovered = mode != kFadeThrough;
    mFade.colour = {0, 0, 0, 1};
    bool isOverText = true;
    switch (mode) {
    case kFadeOut:
    case kFadeIn:
        message.Get(1, mFade.time);
        mFade.colour = ReadColour(message, 2);
        break;
    case kFadeThrough:
        message.Get(1, mFade.time);
        message.Get(2, mFade.holdTime);
        message.Get(3, mFade.outTime);
        break;
    case kFixed:
        mFade.colour = ReadColour(message, 1);
        message.Get(4, mFade.fixedAlpha);
        message.Get(5, isOverText);
        break;
    default:
        isOverText = false;
    }
    mFade.isOverText = isOverText;
    SetFlag(kInSecondPass, isOverText);
    if (mode == kFixed || mode == kStop) {
        if (const BFComponent* const bars = BFRootContainer::Get()->GetChild(BFRootContainer::kLetterbox)) {
            BFRootContainer::Get()->BringToFront(*bars);
        }
    }
}

void BFScreenFader::HandleStartPlay(const BFGameMessage&)
{
    if (mSaved.mode != kIdle) {
        mFade = std::exchange(mSaved, {});
        mFade.start += BFClockMgr::Get()->GetTime();
        SetFlag(kInSecondPass, mFade.isOverText != 0);
        Cover();
    }
}

void BFScreenFader::HandleResetMission(const BFGameMessage&)
{
    mFade.mode = kIdle;
    mSaved = {};
}

void BFScreenFader::ReadState(std::istream& in)
{
    ReadBytes(in, mSaved);
    if (!in || mSaved.mode >= kModeCount) {
        mSaved = {};
        in.setstate(std::ios::failbit);
    }
}

void BFScreenFader::WriteState(std::ostream& out) const
{
    Fade fade = mFade;
    fade.start -= BFClockMgr::Get()->GetTime();
    WriteBytes(out, fade);
}

float BFScreenFader::GetCover(float time)
{
    switch (mFade.mode) {
    case kFadeOut:
        if (time < mFade.time) {
            return 1 - time / mFade.time;
        }
        break;
    case kFadeIn:
        return time < mFade.time ? time / mFade.time : 1;
    case kFadeThrough:
        if (time < mFade.time) {
            return time / mFade.time;
        }
        time -= mFade.time + mFade.holdTime;
        if (time < mFade.outTime) {
            return time <= 0 ? 1 : 1 - time / mFade.outTime;
        }
        break;
    case kFixed:
        return mFade.fixedAlpha;
    default:
        break;
    }
    mFade.mode = kIdle;
    return 0;
}

void BFScreenFader::Update()
{
    const float now = BFClockMgr::Get()->GetTime();
    mFade.start = std::min(mFade.start, now); // the clock may have been set back
    if (!mFade.hasCovered && now - mFade.start >= mFade.time) {
        mFade.hasCovered = true;
        if (sOnCovered) {
            sOnCovered();
        }
    }
    mFade.colour.alpha = GetCover(now - mFade.start);
    if (mFade.mode == kIdle) {
        Close();
    } else {
        BFContainer::Update();
    }
}

void BFScreenFader::BuildGeometry()
{
    BFContainer::BuildGeometry();
    if (mModel) {
        const BFColor colour = mIsBelowMenu ? BFColor{0, 0, 0, 0} : mFade.colour;
        mModel->SetAllColours(colour, colour);
    }
}
