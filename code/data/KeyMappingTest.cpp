#include "code/data/KeyMapping.h"

#include "common/code/framework/BFInputDeviceMgr.h"
#include "platform/input/InputProbe.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

constexpr DefaultKeyBinding kDefaults[] = {
    {kKeyW, kKeyUp, 1, true, 0}, {kKeyEscape, -1, 900, false, 0}, {kKeyS, -1, 2, true, 0}};

TEST(KeyMapping, ReadsNamesAndKeepsTheFirstBinding)
{
    const TestFolder folder;
    TestFolder::Write("keys.xml", R"(<KeyMapping>
        <Actions><bind action="FIRE_WEAPON" key1="key_left_mouse"/><bind action="dance" key1="key_a"/></Actions>
        <Actions><bind action="fire_weapon" key1="key_a" key2="any"/><note action="run"/></Actions>
    </KeyMapping>)");
    KeyMapping mapping;
    ASSERT_TRUE(mapping.Load("keys.xml"));
    ASSERT_EQ(mapping.mBindings.GetSize(), 2);
    std::int32_t key1 = 0, key2 = 0;
    EXPECT_TRUE(mapping.FindBinding(2007, key1, key2));
    EXPECT_EQ(key1, kKeyLeftMouse);
    EXPECT_EQ(key2, -1);
    EXPECT_FALSE(mapping.FindBinding(11, key1, key2));

    mapping.FillDefaultsIfEmpty(kDefaults);
    EXPECT_EQ(mapping.mBindings.GetSize(), 2);
    mapping.ResetToDefaults();
    mapping.FillDefaultsIfEmpty(kDefaults);
    EXPECT_EQ(mapping.mBindings.GetSize(), 2);
    mapping.AddBinding(kKeyA, -1, 12345); // has no name, so it can't be saved
    ASSERT_TRUE(mapping.Save("keys.xml") && mapping.Load("keys.xml"));
    EXPECT_EQ(mapping.mBindings.GetSize(), 2);
}

TEST(KeyMapping, ReassignedKeysAreTakenFromOtherActions)
{
    KeyMapping before, now, stored;
    before.AddBinding(kKeyW, kKeyUp, 1);
    before.AddBinding(kKeyS, -1, 2);
    before.AddBinding(kKeyW, -1, 3); // this action belongs to another view
    now = stored = before;
    now.mBindings[1].mKey1 = kKeyI;
    stored.mBindings[0].mKey2 = kKeyI;
    stored.mBindings[2].mKey1 = kKeyJ;
    stored.TakeChanges(before, now);
    const int kKeys[][2] = {{kKeyW, -1}, {kKeyI, -1}, {kKeyJ, -1}};
    for (std::uint32_t i = 0; i < 3; ++i) {
        EXPECT_EQ(stored.mBindings[i].mKey1, kKeys[i][0]) << i;
        EXPECT_EQ(stored.mBindings[i].mKey2, kKeys[i][1]) << i;
    }
}

TEST(KeyMapping, AppliesPlayerKeysToBindableActionsOnly)
{
    const InputProbe probe;
    BFInputDeviceMgr& devices = BFInputDeviceMgr::Instance();
    devices.ClearAllBindings();
    ASSERT_TRUE(devices.Initialize(probe.window));
    KeyMapping mapping;
    mapping.AddBinding(kKeyQ, -1, 1);
    mapping.AddBinding(kKeyQ, -1, 900);
    for (const DefaultKeyBinding& binding : kDefaults) {
        mapping.ApplyBinding(binding);
    }
    devices.Update();
    for (const int key : {kKeyQ, kKeyW, kKeyEscape, kKeyS}) {
        probe.Key(key - kKeyEscape + 1, true); // key codes of the main block follow the scan codes
    }
    devices.Update();
    std::vector<int> actions;
    for (const BFInputEvent& event : devices.GetEvents()) {
        actions.push_back(event.mAction);
    }
    std::ranges::sort(actions);
    EXPECT_EQ(actions, std::vector<int>({1, 2, 900}));
    devices.ClearAllBindings();
    devices.Shutdown();
}

} // namespace
