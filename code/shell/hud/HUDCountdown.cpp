#include "code/shell/hud/HUDCountdown.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ClockText.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFStrMgr.h"

#include <cmath>

void HUDCountdown::Start(float seconds, Caption caption)
{
    mCaption = caption;
    mEnd = BFClockMgr::Get()->GetTime() + seconds;
}

void HUDCountdown::Update(BFLabel& label) const
{
    constexpr float kLastSeconds = 10;
    const float left = mEnd - BFClockMgr::Get()->GetTime();
    label.SetVisible(left > 0);
    if (left <= 0) {
        return;
    }
    label.SetText(GetText(int(std::ceil(left)))); // the last number shown is 1
    if (BFAlphaAnimation* const pulse = label.GetAnimation()) {
        left <= kLastSeconds ? pulse->Start() : pulse->Restart();
    }
}

BFString HUDCountdown::GetText(int seconds) const
{
    constexpr std::uint32_t kStartsIn = TextId(103, 47), kTimeLeft = TextId(104, 25);
    if (mCaption == Caption::kClock) {
        return GetClockText(seconds, 1);
    }
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::string number = std::to_string(seconds);
    const bool isTogether =
        !state.IsMultiplayer() || state.GetGameInfo().mGameType == OzeGameInfo::kCoOpMission;
    return isTogether ? BFStrMgr::Get()->FormatWithText(kStartsIn, number.c_str())
                      : BFStrMgr::Get()->GetString(kTimeLeft) + " " + number;
}
