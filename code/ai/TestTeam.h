#pragma once

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/TestHuman.h"

// For tests: an AI-led fire team in the yard of the sample mission.
class TestTeam {
public:
    explicit TestTeam(const BFString& name = "Team")
    {
        OzeAIMgr::Create()->AddCompany(0, "Company");
        OzeAIMgr::Get()->AddPlatoon(0, 0, "Platoon");
        mTeam = OzeAIMgr::Get()->AddFireTeam(0, 0, 0, name);
    }
    ~TestTeam() { OzeAIMgr::Destroy(); }
    TestTeam(const TestTeam&) = delete;
    TestTeam& operator=(const TestTeam&) = delete;

    FireTeamAI& operator*() const { return *mTeam; }
    FireTeamAI* operator->() const { return mTeam; }
    HumanAI& Add(const BFVector3& position, float heading = 0)
    {
        const auto member = std::uint32_t(mTeam->GetMembers().size());
        SimHuman& human = *MakeHuman(position, heading, BFGameObject::kNoSlot);
        human.mTeam = 0;
        human.mRole.mPlatoon = human.mRole.mFireTeam = 0;
        human.mRole.mMember = member;
        human.mState.mLife.mIsLedByAI = true;
        HumanAI& agent = *mTeam->AddMember(member, "Agent", human.GetObjectID());
        agent.AttachSimHuman();
        return agent;
    }
    void Live(float seconds) const
    {
        constexpr std::uint32_t kFrame = 33; // ms
        for (int frames = int(seconds * 1000 / kFrame); frames >= 0; --frames) {
            TestClock::Wait(kFrame);
            for (const BFRef<HumanAI>& member : mTeam->GetMembers()) {
                member->mSimHuman->Update();
            }
            mTeam->Update();
        }
    }

private:
    TestGameData mData;
    TestClock mClock;
    TestYard mYard;
    FireTeamAI* mTeam;
};
