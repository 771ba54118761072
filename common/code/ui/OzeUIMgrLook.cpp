#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/OzeUIMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kDeadZone = 50, kStickRange = 950;

// A scope slows turning by more than its magnification.
float GetZoomSlowness(std::int32_t human)
{
    constexpr float kMore = 0.6f;
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    const float zoom = state.TestFlags(BFGameStateMgr::kSplitScreen)
                           ? display.GetViewZoom(human == state.GetLocalPlayerObjectID(1) ? 1 : 0)
                           : display.GetCameraZoom();
    return zoom + kMore * (zoom - 1);
}

float LookAngle(std::int32_t human, float delta, bool vertical) // in radians
{
    const BFInputOptions& options = BFGameStateMgr::Get()->GetOptions()->mInput;
    const bool hasOwn = vertical && options.mLookVerticalSensitivity > 0;
    const float sensitivity = hasOwn ? options.mLookVerticalSensitivity : options.mLookHorizontalSensitivity;
    float steps = float(options.mMouseLookSensitivity) * delta / 15;
    if (sensitivity > 0) {
        steps *= sensitivity;
    }
    return std::atan(steps * options.mMouseRadiansPerPixel / GetZoomSlowness(human));
}

float AxisValue(int value) // -1 to 1
{
    const int beyond = value > 0 ? std::max(value - kDeadZone, 0) : std::min(value + kDeadZone, 0);
    return std::clamp(float(beyond) / kStickRange, -1.0f, 1.0f);
}

} // namespace

void OzeUIMgr::HandleEnableLookInput(const BFGameMessage& message)
{
    message.Read(mTranslatesLook);
}

void OzeUIMgr::HandleMouseLook(const BFGameMessage& message)
{
    std::int32_t object = 0, delta = 0;
    if (!mTranslatesLook || !message.Read(object, delta)) {
        return;
    }
    if (message.GetID() == kMsgMouseLookX) {
        PostToLocalSlot(kMsgLookYaw, object, -LookAngle(object, float(delta), false));
        return;
    }
    const float direction = BFGameStateMgr::Get()->GetOptions()->mInput.mMouseLookReverseY ? -1.0f : 1.0f;
    const float aspect = BFDisplayMgr::Get()->GetCamera().mAspect;
    PostToLocalSlot(kMsgLookPitch, object, LookAngle(object, direction * float(delta), true) / aspect);
}

void OzeUIMgr::HandleStick(const BFGameMessage& message)
{
    std::int32_t object = 0, value = 0;
    if (!mTranslatesLook || !message.Read(object, value)) {
        return;
    }
    if (message.GetID() == kMsgStickForward) {
        PostToLocalSlot(kMsgAxisForward, object, -AxisValue(value));
    } else {
        PostToLocalSlot(kMsgAxisSide, object, AxisValue(value));
    }
}
