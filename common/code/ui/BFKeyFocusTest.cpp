#include "common/code/ui/BFKeyFocus.h"

#include "code/main/TestGameData.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFNumberBox.h"
#include "common/code/ui/BFPagedList.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/OzeUIDataMgr.h"
#include "common/code/ui/TestWidgets.h"

#include <map>

namespace {

using testing::ElementsAre;

class BFKeyFocusTest : public WidgetTest {
protected:
    BFComponent& Place(TestRecord record, std::int16_t x, std::int16_t y)
    {
        record.at = {x, y};
        record.flags |= BFComponent::kFocusable;
        return Load(record);
    }
    std::string Move(int direction)
    {
        EXPECT_TRUE(mFocus.Move(direction));
        return mFocus.Get() ? std::string(mFocus.Get()->GetName().View()) : "nothing";
    }

    BFKeyFocus mFocus{mRoot};
};

TEST_F(BFKeyFocusTest, ArrowKeysContinueFromThePointer)
{
    BFComponent& first = Place(TestButton("first"), 10, 10);
    Place(TestButton("second"), 10, 30);
    BFComponent& third = Place(TestButton("third"), 10, 50);
    EXPECT_EQ(Move(kArrowUp), "first");
    EXPECT_TRUE(mFocus.CameByKeys());
    mFocus.SetByPointer(&third);
    EXPECT_FALSE(mFocus.CameByKeys() || first.Has(BFComponent::kHighlighted));
    EXPECT_EQ(Move(kArrowUp), "second");
    EXPECT_FALSE(mFocus.Move(kArrowRight));
    mFocus.SetByPointer(nullptr);
    EXPECT_FALSE(mFocus.Get());
    mFocus.SetByPointer(&third);
    third.SetEnabled(false);
    EXPECT_FALSE(mFocus.Get());
}

TEST_F(BFKeyFocusTest, OpenDropDownKeepsTheArrowKeys)
{
    TestRecord record = {.kind = 7,
                         .name = "box",
                         .children = {TestButton("cbmain"), TestButton("cb0", "low"), TestButton("cb1"),
                                      TestButton("cb2", "high")}};
    record.children[0].flags |= BFComponent::kFocusable;
    auto& box = Load<BFDropDown>(record);
    Place(TestButton("other"), 0, 20);
    EXPECT_EQ(Move(kArrowDown), "cbmain");
    mFocus.Get()->Click();
    EXPECT_EQ(Move(kArrowDown), "cb0");
    EXPECT_EQ(Move(kArrowDown), "cb2"); // skips the empty item
    EXPECT_EQ(Move(kArrowDown), "cb2");
    mFocus.Get()->Click();
    EXPECT_EQ(box.GetSelectedText(), "high");
    EXPECT_EQ(mFocus.Get(), box.FindChildByName("cbmain"));
    EXPECT_EQ(Move(kArrowDown), "other");
}

using Place = std::vector<std::uint16_t>; // indices of screen, child and so on

// Screens that the game opens together.
struct Scene {
    const char* name;
    Place screens;
    Place part = {};   // a component to show as well
    Place hidden = {}; // children of `part` that others replace
};

const Scene kScenes[] = {
    {"main menu", {20, 31}},
    {"missions", {21, 32}},
    {"all missions", {76}},
    {"briefing", {21, 33}},
    {"squad", {21, 37, 40, 41, 42, 44, 45, 43}},
    {"load-outs", {21, 46}, {46}, {4}},
    {"over a mission", {25, 63, 66}},
    {"saved games", {20, 71, 72}},
    {"characters", {20, 75, 74}},
    {"mods", {20, 67, 68}},
    {"credits", {20, 70}},
    {"picture", {20, 69}, {69, 5}, {1,  7,  9,  10, 11, 12, 13, 14, 15, 16, 17, 18, 19,
                                    20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32}},
    {"details of the picture", {20, 69}, {69, 5}, {0, 2, 3, 4, 6}},
    {"sound", {20, 69}, {69, 6}},
    {"game", {20, 69}, {69, 7}},
    {"keys", {20, 69}, {69, 8}},
    {"several players", {20, 69}, {69, 9}},
    {"match", {27, 57, 53}},
    {"end of a round", {29, 57, 55, 60, 61, 62, 73}, {73}, {1}},
    {"ready room", {30, 50, 49, 73}, {73}, {1}},
    {"equipment of a match", {30, 37, 38, 41, 42, 44, 45, 43, 39}, {37}, {3}},
    {"list of games", {24, 48, 49}, {48, 2}},
    {"filter", {24, 48, 49}, {48, 3}},
    {"game to host", {24, 47}, {47, 2}},
    {"its maps", {24, 47}, {47, 3}},
    {"account", {22, 34}},
    {"ladder", {23, 35}, {35, 2}},
    {"friends", {23, 35}, {35, 3}},
    {"record of a player", {23, 36}},
};

class Walk {
public:
    Walk(BFScreen& root, const Scene& scene) : mFocus(root)
    {
        for (const std::uint16_t id : scene.screens) {
            Show(*root.GetChild(id));
            CollectStops(*root.GetChild(id), {id}, scene);
        }
    }

    void FollowEachKey()
    {
        for (BFComponent* const from : mStops) {
            for (const int direction : {kArrowLeft, kArrowRight, kArrowUp, kArrowDown}) {
                mFocus.SetByPointer(from);
                for (int times = 0; mFocus.Get() == from && times < 50; ++times) { // sliders use keys
                    mFocus.Move(direction);
                }
                mWays.emplace(from, mFocus.Get());
                mWaysBack.emplace(mFocus.Get(), from);
            }
        }
    }
    std::vector<std::string> GetUnreached() const { return GetOthers(mWays); }
    std::vector<std::string> GetLost() const { return GetOthers(mWaysBack); } // stops without a way back
    std::size_t CountStops() const { return mStops.size(); }

private:
    using Ways = std::multimap<BFComponent*, BFComponent*>;

    static void Show(BFComponent& component) { component.SetFlag(BFComponent::kVisible, true); }

    void CollectStops(BFComponent& component, const Place& place, const Scene& scene)
    {
        if (place == scene.part) {
            Show(component);
        }
        if (!component.IsVisible()) {
            return;
        }
        component.SetFlag(BFComponent::kEnabled, true); // it may be enabled at some point
        BFContainer* const container = component.AsContainer();
        if (auto* const table = dynamic_cast<BFTable*>(&component)) {
            table->AddRow(0);
            mStops.push_back(table);
            for (std::uint32_t i = 0; i < table->GetChildCount(); ++i) { // the column heads
                if (table->GetChild(i)->Has(BFComponent::kFocusable)) {
                    mStops.push_back(table->GetChild(i));
                }
            }
        } else if (auto* const list = dynamic_cast<BFPagedList*>(&component)) {
            list->AddItem("", 0);
            mStops.push_back(list);
        } else if (dynamic_cast<BFNumberBox*>(&component) || component.Has(BFComponent::kFocusable)) {
            mStops.push_back(&component);
        } else if (container) {
            for (std::uint16_t i = 0; i < container->GetChildCount(); ++i) {
                BFComponent& child = *container->GetChild(i);
                if (place == scene.part && std::ranges::count(scene.hidden, i) > 0) {
                    child.SetFlag(BFComponent::kVisible, false);
                }
                Place below = place;
                below.push_back(i);
                CollectStops(child, below, scene);
            }
        }
    }
    std::vector<std::string> GetOthers(const Ways& ways) const // stops that can't be reached from the first
    {
        std::vector<BFComponent*> reached = {mStops.front()};
        for (std::size_t i = 0; i < reached.size(); ++i) {
            const auto [first, last] = ways.equal_range(reached[i]);
            for (auto way = first; way != last; ++way) {
                if (std::ranges::count(reached, way->second) == 0) {
                    reached.push_back(way->second);
                }
            }
        }
        std::vector<std::string> others;
        for (const BFComponent* stop : mStops) {
            if (std::ranges::count(reached, stop) == 0) {
                others.push_back(std::to_string(stop->GetParent()->GetId()) + '.' +
                                 std::to_string(stop->GetId()) + ' ' + std::string(stop->GetName().View()));
            }
        }
        return others;
    }

    BFKeyFocus mFocus;
    std::vector<BFComponent*> mStops;
    Ways mWays, mWaysBack;
};

TEST(ShellKeys, ReachEveryControlAndLeadBack)
{
    TestGameData data; // keys change options and what a character looks like
    data.Start();
    OzeUIDataMgr::Create();
    BFStrMgr::Create();
    BFFontMgr::Create()->Initialize(-1);
    BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres");
    for (const Scene& scene : kScenes) {
        SCOPED_TRACE(scene.name);
        BFScreen root;
        ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
        Walk walk(root, scene);
        ASSERT_GT(walk.CountStops(), 0u);
        walk.FollowEachKey();
        EXPECT_THAT(walk.GetUnreached(), ElementsAre());
        EXPECT_THAT(walk.GetLost(), ElementsAre());
    }
    BFFontMgr::Destroy();
    BFStrMgr::Destroy();
    OzeUIDataMgr::Destroy();
}

} // namespace
