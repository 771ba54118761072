#include "code/ai/OzeAIMgr.h"
#include "code/main/TestMission.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptTable.h"
#include "code/script/TestScript.h"
#include "code/simulation/objects/SimTarget.h"
#include "code/simulation/objects/TestThings.h"

namespace {

std::string GetExample(char type, const char* number)
{
    return type == 's' ? "\"\"" : type == 'b' ? "true" : number;
}

class ScriptResponsesTest : public testing::Test {
protected:
    ScriptResponsesTest()
    {
        OzeAIMgr::Create();
        OzeStateMgr::Get()->SetActiveMission("m01.mis");
    }
    ~ScriptResponsesTest() override
    {
        OzeScriptMgr::Destroy();
        OzeAIMgr::Destroy();
    }
    void Run(const std::string& call)
    {
        ASSERT_TRUE(LoadTestScript(AssembleTestScript("block 1 Tick \n call " + call + "\n end")));
        for (int tenths = 0; tenths < 12; ++tenths) {
            TestClock::Wait(100);
            mScripts.Update();
        }
    }

    TestThings mThings;
    OzeScriptMgr& mScripts = *OzeScriptMgr::Create();
};

TEST_F(ScriptResponsesTest, AffectObjectsOfTheMission)
{
    constexpr const char* kBoard = "yard_board<target>";
    const float lying = TestThings::Find<SimTarget>(kBoard)->GetOrientation().w;
    Run("RaiseTarget 1");
    TestThings::Live(1);
    EXPECT_NE(TestThings::Find<SimTarget>(kBoard)->GetOrientation().w, lying);
}

// Ids that don't exist in this mission, and some that belong to things of another kind.
TEST_F(ScriptResponsesTest, IgnoreInvalidIds)
{
    for (const char* const number : {"99", "1"}) {
        for (const ScriptWord& response : kScriptResponses) {
            SCOPED_TRACE(response.name);
            std::string call(response.name);
            for (const char type : response.arguments) {
                call += " " + GetExample(type, number);
            }
            Run(call);
        }
    }
}

TEST(ScriptSpawning, PeopleJoinTheTeamOfTheirArea)
{
    std::string text = LoadFile("assets/sample/mission/drill.mis");
    const std::string name = "Mercenaries"; // another team may have the same name
    text.replace(text.find(name), name.size(), "Reserve");
    TestMission mission("drill.mis", text);
    ASSERT_TRUE(LoadTestScript(AssembleTestScript("block 1 MissionStarted \n call SpawnTeam 1 \n end")));
    mission.Live(0.1f);
    EXPECT_EQ(OzeAIMgr::Get()->GetFireTeamAI(0, 0, 4)->CountActiveMembers(), 2u);
}

} // namespace
