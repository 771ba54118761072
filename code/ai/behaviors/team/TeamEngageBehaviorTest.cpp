#include "code/ai/TestTeam.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/simulation/senses/MentalImage.h"

#include <gtest/gtest.h>

namespace {

TEST(TeamEngageBehavior, DoesNotChaseAnEnemyOutOfSight)
{
    constexpr BFVector3 kEnemy = {10, 9, 0};
    TestTeam team;
    const HumanAI& mate = team.Add({2.5f, 10, 0});
    HumanAI& watcher = team.Add({2.5f, 8, 0});
    const SimHuman& enemy = *MakeHuman(kEnemy, 0, BFGameObject::kNoSlot);
    team->mAlertLevel = FireTeamAI::kAlert;
    watcher.RecordStimulus(enemy.GetObjectID(), kEnemy); // the two have fought
    for (const bool isSeen : {false, true}) {
        bool advances = false;
        for (int i = 0; i < 100 && !advances; ++i) {
            team->AddThreat(
                {.mHuman = enemy.GetObjectID(), .mPosition = kEnemy, .mTime = BFClockMgr::Get()->GetTime()});
            if (isSeen) {
                MentalImage& image = *watcher.mSimHuman->GetMentalImage();
                image.SeeObjectPoint(enemy, kEnemy, true, 0, Awareness::kSeen);
                watcher.mAwareness->AddContact(*image.FindEntry(enemy.GetObjectID()), enemy);
            }
            team.Live(0.1f);
            advances = mate.IsCurrentBehaviorType(AdvanceBehavior::kType);
        }
        EXPECT_EQ(advances, isSeen);
    }
}

} // namespace
