#include "code/simulation/camera/SimCamera.h"
#include "code/sound/TestMissionSound.h"

namespace {

TEST(Listeners, TheSecondPlayerOfASplitScreenHearsWhatIsBesideHim)
{
    constexpr std::int32_t kDoorShuts = 0x60006;
    constexpr BFVector3 kHall = {20, 10, 1.5f}, kBeside = {1, 0, 0};
    const TestMissionSound sound({2, 9, 0.1f}); // in the yard: the door between them is shut
    const auto hear = [&](const BFVector3& place) {
        SndMgr::Get()->PlayEmitterAt(kDoorShuts, place);
        return TestMissionSound::Listen();
    };
    const float alone = hear(kHall + kBeside);
    OzeStateMgr::Get()->SetFlags(BFGameStateMgr::kSplitScreen, true);
    OzeSimulationMgr::Get()->QuickStartup();
    OzeSimulationMgr::Get()->GetCamera(1)->SetView({.mPosition = kHall});
    SndMgr::Get()->UpdateListener(kHall, {1, 0, 0}, 1, 2);
    const float beside = hear(kHall + kBeside);
    EXPECT_GT(beside, 0.01f);
    EXPECT_LT(alone, beside / 5);
    EXPECT_GT(hear(SndMgr::Get()->GetListenerPosition() + kBeside), beside / 2) << "and so does the first";
}

} // namespace
