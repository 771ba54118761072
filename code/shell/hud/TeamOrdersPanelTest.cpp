#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/main/TestGameData.h"
#include "common/code/ui/BFStrMgr.h"

#include <gtest/gtest.h>

namespace {

TEST(TeamOrdersPanel, ShowsTheOrderWhileTheSquadEscapesFromAGrenade)
{
    using C = ClearRoomBehavior;
    const TestGameData data;
    OzeAIMgr::Create()->AddCompany(0, "Company");
    OzeAIMgr::Get()->AddPlatoon(0, 0, "Platoon");
    FireTeamAI& squad = *OzeAIMgr::Get()->AddFireTeam(0, 0, 0, "Squad");
    const auto clear = [](C::Grenade grenade) { return MakeBehavior<C>("", -1, 0, grenade); };
    const struct {
        const char* name;
        BFRef<Behavior> order;
        std::uint32_t text;
    } kCases[] = {
        {"none", {}, TextId(103, 39)},
        {"go there", MakeBehavior<TeamMoveToBehavior>(), TextId(103, 64)},
        {"clear", clear(C::kNoGrenade), TextId(2, 46)},
        {"flash and clear", clear(C::kFlash), TextId(2, 46)},
        {"look around", clear(C::kSearch), TextId(2, 47)},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        if (c.order) {
            squad.mBehaviors.PushFront(c.order);
        }
        EXPECT_EQ(TeamOrdersPanel::GetTextId(squad), c.text);
        squad.mBehaviors.PushFront(MakeBehavior<TeamWatchDirectionBehavior>());
        EXPECT_EQ(TeamOrdersPanel::GetTextId(squad), c.text);
        squad.mBehaviors.Clear();
    }
    OzeAIMgr::Destroy();
}

} // namespace
