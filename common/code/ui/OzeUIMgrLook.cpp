#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/ui/OzeUIMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kDeadZone = 50, kStickRange = 950;

float MouseLookAngle(int delta, bool vertical) // in radians
{
    const BFInputOptions& options = BFGameStateMgr::Get()->GetOptions()->mInput;
    const float sensitivity =
        vertical ? options.mLookVerticalSensitivity : options.mLookHorizontalSensitivity;
    float steps = float(options.mMouseLookSensitivity * delta) / 15;
    if (sensitivity > 0) {
        steps *= sensitivity;
    }
    return std::atan(steps * options.mMouseRadiansPerPixel);
}

float JoystickAxisValue(int value) // -1 to 1
{
    const int beyond = value > 0 ? std::max(value - kDeadZone, 0) : std::min(value + kDeadZone, 0);
    return std::clamp(float(beyond) / kStickRange, -1.0f, 1.0f);
}

void PostLook(std::uint16_t id, std::int32_t object, float value)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->AddInt(object);
    message->AddFloat(value);
    PostToLocalSlot(*message);
}

} // namespace

void OzeUIMgr::HandleEnableLookInput(const BFGameMessage& message)
{
    message.GetBool(0, mTranslatesLook);
}

void OzeUIMgr::HandleMouseLook(const BFGameMessage& message)
{
    std::int32_t object = 0, delta = 0;
    if (!mTranslatesLook || !message.GetInt(0, object) || !message.GetInt(1, delta)) {
        return;
    }
    if (message.GetID() == kMsgMouseLookX) {
        PostLook(kMsgLookYaw, object, -MouseLookAngle(delta, false));
        return;
    }
    const bool isReversed = BFGameStateMgr::Get()->GetOptions()->mInput.mMouseLookReverseY;
    const float aspect = BFDisplayMgr::Get()->GetCamera().mAspect;
    PostLook(kMsgLookPitch, object, MouseLookAngle(isReversed ? -delta : delta, true) / aspect);
}

void OzeUIMgr::HandleStick(const BFGameMessage& message)
{
    std::int32_t object = 0, value = 0;
    if (!mTranslatesLook || !message.GetInt(0, object) || !message.GetInt(1, value)) {
        return;
    }
    if (message.GetID() == kMsgStickForward) {
        PostLook(kMsgAxisForward, object, JoystickAxisValue(-value));
    } else {
        PostLook(kMsgAxisSide, object, JoystickAxisValue(value));
    }
}
