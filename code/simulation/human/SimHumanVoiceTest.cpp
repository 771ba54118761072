#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "code/simulation/senses/MentalImage.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class SimHumanVoiceTest : public testing::Test {
protected:
    SimHumanVoiceTest()
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgPlayActorStream,
                                              BFMemberCallback(this, &SimHumanVoiceTest::Note));
        OzeMessageMgr::Get()->RegisterHandler(kMsgEnemyVoiceCue,
                                              BFMemberCallback(this, &SimHumanVoiceTest::Note));
    }
    ~SimHumanVoiceTest() override { OzeMessageMgr::Get()->UnregisterObject(this); }
    static SimHuman& Add(const BFVector3& place, std::uint32_t state)
    {
        SimHuman& human = *MakeHuman(place, 0, BFGameObject::kNoSlot);
        human.mRole.mActorState = state;
        human.mVoice.mNumber = 2;
        return human;
    }
    std::vector<std::string> Hear(float seconds)
    {
        mHeard.clear();
        mThings.Live(seconds);
        return mHeard;
    }

    TestThings mThings;

private:
    void Note(const BFGameMessage& message)
    {
        BFString cue;
        std::int32_t code = 0;
        if (message.Get(0, cue)) {
            mHeard.emplace_back(cue.View());
        } else if (message.Get(1, code)) {
            mHeard.push_back(std::to_string(code));
        }
    }

    std::vector<std::string> mHeard;
};

TEST_F(SimHumanVoiceTest, WoundedEnemyCriesOutOnceAfterADelay)
{
    SimHuman& guard = Add({2.5f, 6, 0}, std::uint32_t(ActorSide::Terrorist));
    mThings.Live(0.1f);
    DamageInfo wound;
    wound.mAmount = 1;
    guard.ApplyDamage(wound);
    mThings.Live(0.1f);
    guard.ApplyDamage(wound);
    EXPECT_THAT(Hear(1.8f), ElementsAre());
    EXPECT_THAT(Hear(2.5f), ElementsAre("11"));
}

TEST_F(SimHumanVoiceTest, GuardUrgesTheOthersOnAfterALoss)
{
    OzeAIMgr& ai = *OzeAIMgr::Create();
    ai.AddCompany(0, "Guards");
    ai.AddPlatoon(0, 0, "Platoon");
    FireTeamAI& team = *ai.AddFireTeam(0, 0, 0, "Team");
    for (const std::uint32_t member : {0, 1}) {
        SimHuman& guard = Add({2.5f, 6 + 2 * float(member), 0}, std::uint32_t(ActorSide::Terrorist));
        guard.mTeam = 0;
        guard.mRole.mPlatoon = guard.mRole.mFireTeam = 0;
        guard.mRole.mMember = member;
        team.AddMember(member, "Guard", guard.GetObjectID())->AttachSimHuman();
    }
    mThings.Live(0.1f);
    team.GetMember(0)->mMood.mSurrenderState = AgentMood::kGivenUp;
    team.GetMember(0)->mSimHuman->ApplyDamage({.mAmount = 1});
    team.mAliveCount = 50; // many losses, as not every loss causes a shout
    team.CountMembers();
    EXPECT_THAT(Hear(4.1f), ElementsAre("12")) << "only the guard who still fights";
    OzeAIMgr::Destroy();
}

TEST_F(SimHumanVoiceTest, CiviliansAndHostagesCommentOnWhatTheyKnow)
{
    SimHuman& clerk = Add({2.5f, 6, 0}, std::uint32_t(ActorSide::Hostage));
    SimHuman& hostage = Add({2.5f, 8, 0}, HumanRole::kHeldHostage);
    const SimHuman& soldier = Add({1, 7, 0}, std::uint32_t(ActorSide::Corvale)); // behind them
    mThings.Live(0.1f);
    hostage.ArmCaptureCue();
    EXPECT_THAT(Hear(1.1f), ElementsAre()) << "must not speak so soon";
    clerk.mVoice.mNextCue = BFClockMgr::Get()->GetTime();
    clerk.mMemory->AddNearMiss(soldier, soldier.GetMuzzlePoint());
    clerk.mMemory->SeeObjectPoint(soldier, soldier.GetTargetPoint(), true, 0, Awareness::kSeen);
    EXPECT_THAT(Hear(0.1f), ElementsAre("c_m2_see_corvale_scared"));
    hostage.mVoice.mLastCue = -10;
    EXPECT_THAT(Hear(0.1f), ElementsAre("h_m2_m_rescue_capture"));
}

} // namespace
