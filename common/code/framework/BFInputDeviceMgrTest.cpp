#include "common/code/framework/BFInputDeviceMgr.h"

#include "platform/input/InputProbe.h"

#include <gtest/gtest.h>
#include <tuple>

namespace {

using Reported = std::vector<std::tuple<int, int, int>>; // action, key code, value

constexpr int kScanA = 0x1E;

class BFInputDeviceMgrTest : public testing::Test {
protected:
    BFInputDeviceMgrTest()
    {
        mMgr.ClearAllBindings();
        EXPECT_TRUE(mMgr.Initialize(mProbe.window));
        Poll(); // the first poll only sets the baseline
    }
    ~BFInputDeviceMgrTest() override
    {
        mMgr.Shutdown();
        mMgr.SetContext(-1);
    }

    Reported Poll()
    {
        mMgr.Update();
        Reported reported;
        for (const BFInputEvent& event : mMgr.GetEvents()) {
            reported.emplace_back(event.mAction, event.mKeyCode, event.mValue);
        }
        return reported;
    }

    InputProbe mProbe;
    BFInputDeviceMgr& mMgr = BFInputDeviceMgr::Instance();
};

TEST_F(BFInputDeviceMgrTest, BindingFlagsSelectWhatAKeyReports)
{
    const struct {
        std::uint32_t flags;
        int alternate;
        Reported press, release;
    } kCases[] = {
        {0, 8, {{7, kKeyA, 128}}, {{7, kKeyA, 0}}},
        {kBindPressAndRelease, -1, {{7, kKeyA, 128}}, {{7, kKeyA, 0}}},
        {kBindPressAndRelease, 8, {{7, kKeyA, 128}}, {{8, kKeyA, 0}}},
        {kBindPressOnly, 8, {{7, kKeyA, 128}}, {}},
        {kBindReleaseOnly, 8, {}, {{7, kKeyA, 0}}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.flags);
        mMgr.SetBinding(kKeyA, 7, c.flags, c.alternate);
        mProbe.Key(kScanA, true);
        EXPECT_EQ(Poll(), c.press);
        EXPECT_EQ(mMgr.GetPressedKey(), kKeyA);
        EXPECT_EQ(Poll(), Reported());
        mProbe.Key(kScanA, false);
        EXPECT_EQ(Poll(), c.release);
        EXPECT_EQ(mMgr.GetPressedKey(), 0);
    }
    mMgr.ClearBinding(kKeyA);
    mProbe.Key(kScanA, true);
    mProbe.Key(kScanA, false);
    EXPECT_EQ(Poll(), Reported());
}

TEST_F(BFInputDeviceMgrTest, KeyHeldWhenTheFocusReturnsIsNotPressedAgain)
{
    mMgr.SetBinding(kKeyA, 7, 0);
    mProbe.Focus(false);
    mProbe.Key(kScanA, true);
    EXPECT_EQ(Poll(), Reported());
    mProbe.Focus(true);
    EXPECT_EQ(Poll(), Reported());
    mProbe.Key(kScanA, false);
    EXPECT_EQ(Poll(), (Reported{{7, kKeyA, 0}}));
}

TEST_F(BFInputDeviceMgrTest, TapsDuringAPauseAreNotReported)
{
    mMgr.SetBinding(kKeyA, 7, 0);
    mMgr.SetBinding(kKeyLeftMouse, 8, 0);
    const auto tap = [this] {
        for (const bool down : {true, false}) {
            mProbe.Key(kScanA, down);
            mProbe.Button(SDL_BUTTON_LEFT, down);
        }
    };
    tap();
    EXPECT_EQ(Poll(), (Reported{{7, kKeyA, 128}, {8, kKeyLeftMouse, 128}}));
    EXPECT_EQ(Poll(), (Reported{{7, kKeyA, 0}, {8, kKeyLeftMouse, 0}}));
    mMgr.Pause();
    tap();
    EXPECT_EQ(Poll(), Reported());
    EXPECT_EQ(Poll(), Reported());
}

TEST_F(BFInputDeviceMgrTest, WheelReportsStartAndEndOfATurn)
{
    const struct {
        std::uint32_t flags;
        Reported up, down, rest;
    } kCases[] = {
        {0,
         {{1, kKeyWheelUp, 1}, {1, kKeyWheelUp, 0}, {1, kKeyWheelUp, 1}},
         {{1, kKeyWheelUp, 0}, {2, kKeyWheelDown, 1}},
         {{2, kKeyWheelDown, 0}}},
        {kBindReleaseOnly, {{1, kKeyWheelUp, 0}}, {{1, kKeyWheelUp, 0}}, {{2, kKeyWheelDown, 0}}},
        {kBindPressOnly, {{1, kKeyWheelUp, 1}, {1, kKeyWheelUp, 1}}, {{2, kKeyWheelDown, 1}}, {}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.flags);
        mMgr.SetBinding(kKeyWheelUp, 1, c.flags);
        mMgr.SetBinding(kKeyWheelDown, 2, c.flags);
        mProbe.Wheel(2);
        EXPECT_EQ(Poll(), c.up);
        EXPECT_EQ(mMgr.GetPressedKey(), kKeyWheelUp);
        mProbe.Wheel(-1);
        EXPECT_EQ(Poll(), c.down);
        EXPECT_EQ(Poll(), c.rest);
        EXPECT_EQ(mMgr.GetPressedKey(), 0);
    }
    mProbe.Wheel(1);
    Poll();
    mMgr.Pause();
    Poll();
    EXPECT_EQ(mMgr.GetPressedKey(), 0);
}

TEST_F(BFInputDeviceMgrTest, MouseEventsCarryFlagsAndContext)
{
    mMgr.SetContext(2);
    mMgr.SetBinding(kKeyMouseX, 2000, 0x102000);
    mMgr.SetBinding(kKeyRightMouse, 1006, 0x4100, 1007);
    mProbe.Move(-4, 9); // nothing is bound to the other axis
    mProbe.Button(SDL_BUTTON_RIGHT, true);
    mMgr.Update();
    const std::span<const BFInputEvent> events = mMgr.GetEvents();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(std::tuple(events[0].mAction, events[0].mValue, events[0].mFlags, events[0].mContext),
              std::tuple(2000, -4, 0x1102000u, 2));
    EXPECT_EQ(std::tuple(events[1].mAction, events[1].mValue, events[1].mFlags, events[1].mContext),
              std::tuple(1006, 128, 0x4100u, 2));
    EXPECT_TRUE(mMgr.GetEvents().empty());
}

TEST_F(BFInputDeviceMgrTest, FullQueueDropsTheRestOfThePoll)
{
    for (int keyCode = kKeyEscape; keyCode <= kKeyNumpadDecimal; ++keyCode) {
        mMgr.SetBinding(keyCode, keyCode, 0);
        mProbe.Key(keyCode - 70, true);
    }
    const Reported reported = Poll();
    ASSERT_EQ(reported.size(), 64u);
    EXPECT_EQ(reported.back(), std::tuple(134, 134, 128));
    EXPECT_EQ(Poll(), Reported());
    for (int scanCode = 1; scanCode <= 83; ++scanCode) {
        mProbe.Key(scanCode, false);
    }
}

TEST_F(BFInputDeviceMgrTest, ScanCodesMatchKeyCodes)
{
    const std::tuple<int, int, const char*> kCases[] = {
        {0x01, kKeyEscape, "Escape"},      {0x2C, kKeyZ, "Z"},
        {0x56, kKeyOem102, nullptr},       {0x58, kKeyF12, "F12"},
        {0xB8, kKeyRightAlt, "Right Alt"}, {0xD3, kKeyDelete, "Delete"},
    };
    for (const auto& [scanCode, keyCode, name] : kCases) {
        mProbe.Key(scanCode, true);
        mMgr.Update();
        EXPECT_EQ(mMgr.GetPressedKey(), keyCode);
        EXPECT_EQ(mMgr.IsAltDown(), keyCode == kKeyRightAlt);
        if (name) {
            EXPECT_EQ(mMgr.GetKeyName(keyCode), name);
        }
        mProbe.Key(scanCode, false);
    }
    EXPECT_EQ(mMgr.GetKeyName(kKeyLeftMouse), "");
    EXPECT_EQ(mMgr.GetKeyName(-1), "");
}

} // namespace
