#include "code/ai/OzeAIMgr.h"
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

} // namespace
