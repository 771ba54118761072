#include "code/simulation/camera/SimCamera.h"

#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

namespace {

TEST(SimCamera, LooksFromTheEyesOfItsHuman)
{
    const TestHuman human({2.5f, 9.5f, 0.1f}, 1);
    OzeDisplayMgr& display = *OzeDisplayMgr::Create();
    SimCamera camera(0);
    PostToLocalSlot(kMsgPlayerTakesObject, human->GetObjectID(), std::uint8_t(0));
    EXPECT_EQ(camera.GetHuman(), &*human);
    camera.Update();
    EXPECT_NEAR(display.GetCameraPosition().z, kEyeHeight, 1e-3f);
    EXPECT_NEAR(display.GetCamera().mLookDirection.y, std::sin(1.0f), 1e-3f);
    EXPECT_EQ(display.GetCamera().mRoom, human->GetRoom()->mRoom);

    human.Press(kMsgToggleStance, true);
    human.Live(0.016f);
    camera.Update();
    EXPECT_NEAR(display.GetCameraPosition().z, kCrouchedHeight * kHumanScale, 1e-3f);
    OzeDisplayMgr::Destroy();
}

} // namespace
