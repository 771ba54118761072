#include "code/ai/behaviors/agent/CaptiveBehavior.h"

#include "code/ai/TestTeam.h"

namespace {

TEST(CaptiveBehavior, FollowsTheRescuerOrElseALivingPlayer)
{
    TestTeam team;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone));
    std::array<HumanAI*, 4> people = {};
    for (std::size_t i = 0; i < people.size(); ++i) {
        people[i] = &team.Add({3, 4 + float(i), 0});
    }
    const auto& [first, second, mate, captive] = people;
    for (std::uint8_t player = 0; player < 2; ++player) {
        state.GetPlayer(GetOwnSlot(player)).mObjectID = people[player]->mSimHumanId;
        people[player]->mSimHuman->mState.mLife.mIsLedByAI = false;
    }
    const struct {
        const char* name;
        const HumanAI* rescuer;
        std::vector<HumanAI*> dead;
        const HumanAI* leader;
    } kCases[] = {
        {"the first", first, {}, first},
        {"the second", second, {}, second},
        {"the second alone", second, {first}, second},
        {"a mate", mate, {}, first},
        {"a mate of the second", mate, {first}, second},
        {"a mate whom nobody leads", mate, {first, second}, nullptr},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        for (HumanAI* const human : people) {
            human->mSimHuman->mState.mLife.mTimeOfDeath =
                std::ranges::count(c.dead, human) > 0 ? 0 : HumanLife::kAlive;
        }
        captive->mEscortLeader = {};
        CaptiveBehavior behavior;
        behavior.Free(c.rescuer);
        EXPECT_EQ(behavior.ProcessAgent(*captive).done, c.leader != nullptr);
        EXPECT_EQ(captive->mEscortLeader.Get(), c.leader);
        EXPECT_EQ(behavior.IsFreed(), c.leader != nullptr) << "otherwise can be freed again";
    }
}

} // namespace
