#include "code/shell/hud/ActionTextPanel.h"

#include "code/data/HandHeldItemFile.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

// Mercenaries can arm a mission's bomb, but not a charge that was placed.
TEST(ActionTextPanel, PlacedChargesCanOnlyBeDefused)
{
    constexpr std::uint32_t kArmIt = TextId(103, 222), kDefuseIt = TextId(103, 223);
    const TestThings things;
    SimHuman* const human = MakeHuman({5, 9, 0}, 0, 0);
    TestThings::LoadItem<HandHeldItemFile>("c4.itm");
    const std::int32_t charge = OzeSimulationMgr::PlaceItem("c4.itm", {5.5f, 9, 0}, {}, -1, -1, -1);
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost, 0));
    state.GetPlayer(0).mObjectID = human->GetObjectID();
    HUDStatus::Set({.human = human, .health = 3});
    const ActionTextPanel panel;
    const auto getText = [&](std::uint32_t team, std::int32_t target) {
        state.GetGameInfo().SetSlotTeam(team, 0);
        human->mUse.mKind = HumanUse::kCharge;
        human->mUse.mTarget = target;
        human->mUse.mPoint = human->GetViewPoint();
        return panel.GetActionTextId();
    };
    EXPECT_EQ(getText(OzeGameInfo::kCorvale, charge), kDefuseIt);
    EXPECT_EQ(getText(OzeGameInfo::kMercenaries, charge), kDefuseIt);
    EXPECT_EQ(getText(OzeGameInfo::kCorvale, -1), kDefuseIt);
    EXPECT_EQ(getText(OzeGameInfo::kMercenaries, -1), kArmIt);
    HUDStatus::Set({});
}

} // namespace
