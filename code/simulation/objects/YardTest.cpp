#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimFluidContainer.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimHelicopter.h"
#include "code/simulation/objects/SimTarget.h"
#include "code/simulation/objects/TestThings.h"

#include <algorithm>
#include <ranges>

namespace {

// Breaks, opens or starts everything in the yard. Loading a saved game must restore that, and a restart must
// repair it.
class YardTest : public testing::Test {
protected:
    static std::vector<SimDynamic*> GetThings()
    {
        std::vector<SimDynamic*> things;
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            if (auto* const thing = dynamic_cast<SimDynamic*>(object.Get())) {
                things.push_back(thing);
            }
        }
        return things;
    }
    void BreakAll()
    {
        for (SimDynamic* const thing : GetThings()) {
            for (int i = 0; i < 30 && !thing->IsDead(); ++i) { // a door only loses its hinge
                thing->ApplyMinorHit(thing->GetBoundsCentre(), {1, 0, 0}, 0.1f);
            }
        }
        PostToLocalSlot(kMsgRaiseTarget, TestThings::Find<SimTarget>("yard_board<target>")->GetObjectID());
        TestThings::Find<SimFluidContainer>("yard_butt<fluid>")->AddLeak({1.25f, 5.3f, 0.4f}, {0, -1, 0});
        PostToLocalSlot(kMsgContinueHelicopterPath,
                        TestThings::Find<SimHelicopter>("yard_heli<helicopter>")->GetObjectID());
        mThings.Live(1);
    }
    static std::string Describe(const SimDynamic& thing)
    {
        std::ostringstream text;
        text.precision(3);
        text << thing.mName << (thing.IsDead() ? " dead" : "") << (thing.IsInWorld() ? "" : " gone") << " at "
             << thing.GetPosition() << ' ' << thing.GetOrientation();
        return text.str();
    }

    TestThings mThings;
};

TEST_F(YardTest, LoadRestoresTheDamageAndRestartRepairsIt)
{
    std::vector<std::string> whole, broken;
    const std::vector<SimDynamic*> things = GetThings();
    ASSERT_GE(things.size(), 8u);
    for (const SimDynamic* const thing : things) {
        whole.push_back(Describe(*thing));
    }
    BreakAll();
    std::vector<std::stringstream> saved(things.size());
    for (std::size_t i = 0; i < things.size(); ++i) {
        things[i]->WriteBin(saved[i]);
        broken.push_back(Describe(*things[i]));
    }
    EXPECT_GE(std::ranges::count_if(std::views::iota(std::size_t(0), things.size()),
                                    [&](std::size_t i) { return broken[i] != whole[i]; }),
              6);
    TestThings::Restart();
    for (std::size_t i = 0; i < things.size(); ++i) {
        EXPECT_EQ(Describe(*things[i]), whole[i]);
    }
    for (std::size_t i = 0; i < things.size(); ++i) {
        things[i]->ReadBin(saved[i]);
        EXPECT_TRUE(saved[i]) << things[i]->mName;
        EXPECT_EQ(saved[i].peek(), EOF) << things[i]->mName;
        EXPECT_EQ(Describe(*things[i]), broken[i]);
    }
    mThings.Live(1);
    TestThings::Restart();
    for (std::size_t i = 0; i < things.size(); ++i) {
        EXPECT_EQ(Describe(*things[i]), whole[i]);
    }
}

} // namespace
