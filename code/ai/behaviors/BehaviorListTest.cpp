/*
 * Tests how a list copes with steps that change it and how a composite reflects its current part.
 * Each Step logs its name when it runs and again with "gone" when its list removes it, so the
 * expected sequences show both the order and the number of calls. The log is shared and is cleared
 * before each processing step.
 */
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

std::vector<std::string> sEvents;

class Step : public BehaviorOf<BehaviorInfo{
                 .type = 90, .priority = Behavior::kGuard, .answers = BehaviorInfo::kDivertible}> {
public:
    Step(
        std::string name, std::function<BehaviorOutcome(HumanAI&)> act = [](HumanAI&) { return true; })
        : mName(std::move(name)), mAct(std::move(act))
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override
    {
        sEvents.push_back(mName);
        return mAct(agent);
    }
    void OnRemoved() override { sEvents.push_back(mName + " gone"); }

private:
    std::string mName;
    std::function<BehaviorOutcome(HumanAI&)> mAct;
};

std::vector<std::string> Process(HumanAI& agent)
{
    sEvents.clear();
    agent.mBehaviors.ProcessAgent(agent);
    // Returns a copy, which the next call can't change. Removals between two calls don't appear in
    // it.
    return sEvents;
}

TEST(BehaviorList, StepMayChangeItsOwnList)
{
    HumanAI agent;
    BehaviorList& list = agent.mBehaviors;
    list.PushBack(MakeBehavior<Step>("clears", [](HumanAI& owner) {
        // The step removes itself while it runs; the reference held by the list's Process keeps
        // this lambda alive. "clears gone" must appear only once although the step also returns
        // true, and that result must not end "new".
        owner.mBehaviors.Clear();
        owner.mBehaviors.PushFront(MakeBehavior<Step>("new"));
        return true;
    }));
    list.PushBack(MakeBehavior<Step>("never"));
    EXPECT_THAT(Process(agent), ElementsAre("clears", "clears gone", "never gone"));
    EXPECT_THAT(Process(agent), ElementsAre("new", "new gone")) << "must not be removed";
    EXPECT_TRUE(list.IsEmpty());

    // Not done but with a follower: "first" stays in the list without a "gone" and waits until the
    // follower has ended.
    list.PushBack(MakeBehavior<Step>(
        "first", [](HumanAI&) -> BehaviorOutcome { return {false, MakeBehavior<Step>("follower")}; }));
    EXPECT_THAT(Process(agent), ElementsAre("first"));
    EXPECT_THAT(Process(agent), ElementsAre("follower", "follower gone"));
    EXPECT_THAT(Process(agent), ElementsAre("first")) << "resumed";
}

TEST(BehaviorList, CompositeHasThePropertiesOfItsCurrentPart)
{
    HumanAI agent;
    const auto composite = MakeBehavior<Behavior>();
    EXPECT_TRUE(composite->KeepsCrouchMode());
    EXPECT_FALSE(composite->AllowsDiversion());
    composite->mSubList.PushBack(MakeBehavior<Step>("a"));
    composite->mSubList.PushBack(MakeBehavior<Step>("b"));
    agent.mBehaviors.PushBack(composite);
    EXPECT_TRUE(composite->AllowsDiversion() && composite->AllowsRegroup());
    EXPECT_EQ(composite->GetPriority(), Behavior::kGuard);
    EXPECT_TRUE(agent.HasBehaviorType(90));
    // Takes away "a" only; the composite stays because "b" is left.
    agent.mBehaviors.RemoveFront();
    EXPECT_EQ(composite->mSubList.GetSize(), 1u);
    // The end of "b" empties the sub-list, so the composite reports done and leaves the agent's
    // list in the same call.
    EXPECT_THAT(Process(agent), ElementsAre("b", "b gone"));
    EXPECT_TRUE(agent.mBehaviors.IsEmpty());
}

} // namespace
