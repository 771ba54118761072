#include "code/shell/hud/HUDStatusLine.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <cstdio>

namespace {

BFString ReadText(std::uint32_t table, std::uint32_t entry)
{
    return BFStrMgr::Get()->GetString(TextId(table, entry));
}

BFString FormatTime(float seconds)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", double(seconds));
    return text;
}

BFString GetCameraText(const SimHuman& human)
{
    constexpr std::uint32_t kReady = 243, kGasIn = 244;
    const auto* const camera = BFGameObjectMgr::Find<SimSecurityCamera>(human.mVision.mCamera);
    const float pause = camera ? camera->GetGasPause() : 0;
    return !camera     ? BFString()
           : pause > 0 ? ReadText(103, kGasIn) + " " + FormatTime(pause)
                       : ReadText(103, kReady);
}

BFString GetLadderText(std::uint32_t step)
{
    constexpr std::uint32_t kSomebodyBelow = 114, kSomebodyAbove = 115, kOnLadder = 232;
    switch (step) {
    case kOnlyUp:
        return ReadText(103, kSomebodyBelow);
    case kOnlyDown:
        return ReadText(103, kSomebodyAbove);
    case kHangOn:
    case kClimbUp:
    case kClimbDown:
        return ReadText(103, kOnLadder);
    default: // getting on or off
        return {};
    }
}

// The text names the key, and the second player of a split screen has a game pad.
BFString GetEntryText(float delay, std::size_t view)
{
    constexpr std::uint32_t kEnter = 22, kEnterByPad = 21;
    const BFString text = ReadText(104, view == 0 ? kEnter : kEnterByPad);
    return delay > 0 ? text + " (" + FormatTime(delay) + ")" : text;
}

} // namespace

void HUDStatusLine::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    const int height = IsScreenSplit() ? areaHeight / 2 : areaHeight;
    HUDPanel::Align(areaWidth, std::uint16_t(height));
    SetRelativePosition({mRelative.x, std::int16_t(mRelative.y + int(GetView()) * height)});
    UpdateAbsolutePosition();
}

BFString HUDStatusLine::GetText() const
{
    const HUDStatus& status = GetStatus();
    const bool isOut = status.context == kInputRespawn || status.context == kInputSpectating;
    if (GetView() == 0 && isOut != (GetId() == BFHudContainer::kSpectatorLine)) {
        return {};
    }
    if (isOut) {
        const bool mayEnter = status.context == kInputRespawn && OzeStateMgr::Get()->IsMultiplayerOrMode5();
        return mayEnter ? GetEntryText(status.respawnDelay, GetView()) : BFString();
    }
    if (!status.human || status.useDone >= 0) {
        return {};
    }
    return status.context == kInputSecurityCamera ? GetCameraText(*status.human)
           : status.isOnLadder ? GetLadderText(status.human->mState.mControls.mMotionRequest)
                               : BFString();
}
