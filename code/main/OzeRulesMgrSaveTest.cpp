#include "code/main/Company.h"
#include "code/main/TestGameData.h"
#include "code/simulation/FireTeamPosition.h"
#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/TestClock.h"

#include <gtest/gtest.h>

namespace {

std::string Write(const OzeRulesMgr& rules)
{
    std::ostringstream out;
    rules.WriteBin(out);
    return out.str();
}

TEST(OzeRulesMgrSave, RestoresOnlyCompleteState)
{
    TestGameData game;
    TestClock clock;
    OzeGameConstants::Create("Test");
    game.Start();
    OzeRulesMgr& rules = game.rules;
    game.state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kAlone));
    PostToLocalSlot(kMsgAddCompany, "Guards", 0u, false);
    PostToLocalSlot(kMsgAddPlatoon, "Day", 0u, 0u);
    PostToLocalSlot(kMsgAddFireTeam, "Hall", 0u, 0u, 0u, "default.acm");
    PostToLocalSlot(kMsgSetFireTeamSize, 0u, 0u, 0u, 2u);
    rules.GetFireTeam(0, 0, 0)->SetMember(1, 33);
    PostToLocalSlot(kMsgAddObjective, 4);
    PostToLocalSlot(kMsgAddObjective, 5);
    PostToLocalSlot(kMsgFailObjective, 5);
    PostToLocalSlot(kMsgToggleGodMode);
    rules.SetGameTimer(60);
    TestClock::Wait(100);
    const std::string saved = Write(rules);

    PostToLocalSlot(kMsgResetMission, true, false);
    PostToLocalSlot(kMsgRemoveObjective, 5);
    EXPECT_NE(Write(rules), saved);
    std::istringstream in(saved);
    rules.ReadBin(in);
    EXPECT_EQ(rules.GetCompany(0)->mName, "Guards");
    EXPECT_EQ(rules.GetTeamMember(0, 0, 0, 1), 33);
    EXPECT_TRUE(rules.GetFireTeam(0, 0, 0)->mCombatModel);
    EXPECT_EQ(rules.GetObjectiveState(4), OzeRulesMgr::kOpen);
    EXPECT_EQ(rules.GetObjectiveState(5), OzeRulesMgr::kFailed);
    EXPECT_EQ(Write(rules), saved);

    for (std::size_t length = 0; length + 2 < saved.size(); ++length) { // the first two bytes are the length
        PostToLocalSlot(kMsgRestoreRulesState, BFBinaryPayloadObject::Create(saved.substr(2, length)));
        EXPECT_EQ(rules.GetCompanyCount(), 0u) << length;
    }
}

} // namespace
