#include "code/shell/hud/HUDChatPanel.h"

#include "code/main/TestGame.h"
#include "code/shell/hud/ChatFilter.h"
#include "code/shell/hud/TestHud.h"
#include "common/code/ui/BFLabel.h"

#include <gmock/gmock.h>

namespace {

TEST(ChatFilterTest, OnlyWholeWordsCountUnlessTheListSaysOtherwise)
{
    const std::array<BFString, 4> words = {"badge", "!moron", "#comment", "ab"};
    const struct {
        const char *text, *shown;
    } kCases[] = {
        {"Badges and a BADGE.", "Badges and a *****."},
        {"oxymorons", "oxy*****s"},
        {"a comment, ab", "a comment, ab"},
        {"badge badge", "***** *****"},
        {"ab", "ab"},
    };
    for (const auto& c : kCases) {
        BFString text = c.text;
        EXPECT_EQ(CoverWords(text, words), BFString(c.text) != c.shown);
        EXPECT_EQ(text, c.shown);
    }
}

class HUDChatPanelTest : public testing::Test {
protected:
    HUDChatPanelTest()
    {
        OzeStateMgr& state = mHud.data.state;
        state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost, 0));
        const char* const names[] = {"Own", "", "Friend", "", "Enemy", "", "Dead"};
        const std::uint32_t teams[] = {1, 0, 1, 0, 2, 0, 1};
        for (std::uint8_t slot = 0; slot < 8; slot += 2) {
            state.GetPlayer(slot).mDetails.mName = names[slot];
            state.GetGameInfo().SetSlotTeam(teams[slot], slot);
        }
    }
    std::vector<std::string> GetLines()
    {
        std::vector<std::string> lines;
        BFComponent& panel = *ShellRoot::Get()->GetChild(BFHudContainer::kChat);
        for (std::uint32_t i = 2; panel.GetChild(i); ++i) {
            const auto& line = dynamic_cast<BFLabel&>(*panel.GetChild(i));
            if (!line.GetText().IsEmpty()) {
                lines.emplace_back(line.GetText().View());
            }
        }
        return lines;
    }
    static void Say(const char* text, std::uint8_t sender, std::uint8_t kind, std::uint8_t addressee = 255)
    {
        PostToLocalSlot(kMsgChatLine, BFComponent::kNoString, text, sender, addressee, kind);
    }

    TestHud mHud;
};

TEST_F(HUDChatPanelTest, LinesReachThoseWhomTheyAreFor)
{
    const struct {
        const char* name;
        std::uint8_t sender, kind, addressee;
        const char* shown; // null: nothing
    } kCases[] = {
        {"the host", 255, 0, 255, "hello"},
        {"to all", 4, 1, 255, "<All> Enemy: hello"},
        {"to all, from the dead", 6, 1, 255, nullptr},
        {"a macro of the dead", 6, 0, 255, "Dead: hello"},
        {"to the team", 2, 2, 255, "<Team> Friend: hello"},
        {"to the other team", 4, 2, 255, nullptr},
        {"in private", 4, 3, 0, "<Private> Enemy: hello"},
        {"in private to somebody else", 4, 3, 2, nullptr},
        {"in private to nobody", 4, 3, 255, nullptr},
        {"from no slot", 77, 0, 255, nullptr},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        PostToLocalSlot(kMsgResetMission, false, false);
        mHud.data.state.GetPlayer(6).mDetails.mIsOut = 1;
        Say("hello", c.sender, c.kind, c.addressee);
        EXPECT_EQ(GetLines(), c.shown ? std::vector<std::string>{c.shown} : std::vector<std::string>());
    }
}

TEST_F(HUDChatPanelTest, NewLinesPushOldOnesOut)
{
    for (const char* text : {"1", "2", "3", "4", "5`\n6"}) {
        Say(text, 255, 0);
    }
    EXPECT_THAT(GetLines(), testing::ElementsAre("2", "3", "4", "5  6"));
}

TEST_F(HUDChatPanelTest, WhoPlaysAndWhoWaitsReadEachOther)
{
    ShellRoot& root = *ShellRoot::Get();
    PostToLocalSlot(kMsgStartPlay);
    root.GetChild(ShellRoot::kHud)->SetVisible(false); // below the menu of the match, which he may have open
    using State = BFGameStateMgr;
    for (const auto type : {State::kTypeLoading, State::kTypePlaying, State::kTypeFrontEnd}) {
        mHud.data.state.SetState(State::MakeState(type, State::kHost, 0));
        Say(type == State::kTypeFrontEnd ? "Enemy has left" : "Enemy joins", 255, 0);
        Say("hello", 4, 1);
        PostToLocalSlot(kMsgSendChatLine, "hi", std::uint8_t(2)); // by who waits
    }
    const auto& log = dynamic_cast<BFLabel&>(*root.GetChild(ShellRoot::kChatPanel)->GetChild(2));
    EXPECT_EQ(log.GetText().View(), "Enemy has left` <All> Enemy: hello` Friend: hi` ");
    EXPECT_THAT(GetLines(), testing::IsSupersetOf({"<All> Enemy: hello", "<All> Friend: hi"}));
}

TEST(HUDChatPanelEntry, KeepsItsKeysWhenWhoIsWatchedDies)
{
    constexpr int kEscape = 1, kReturn = 0x1C, kLeftOfOne = 0x29; // scan codes
    const SampleFolder folder;
    TestGame game;
    const auto tap = [&game](int key) {
        for (const bool isDown : {true, false}) {
            game.input.Key(key, isDown);
            for (win::Event event; win::PeekMessage(event);) {
            }
            game.game.Update();
        }
    };
    PostToLocalSlot(kMsgSetGameState,
                    BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost));
    game.game.Update();
    PostToLocalSlot(kMsgStartPlay);
    const BFComponent& entry = *ShellRoot::Get()->GetChild(BFHudContainer::kChat)->AsContainer()->GetChild(0);
    for (const int key : {kEscape, kReturn}) {
        SCOPED_TRACE(key);
        SendLocalNotification(kInputSpectating);
        game.game.Update();
        HUDStatus::Set({.context = kInputSpectating});
        PostToLocalSlot(kMsgChatToAll);
        EXPECT_TRUE(entry.IsVisible());
        SendLocalNotification(kInputSpectating); // as the camera does when it shows somebody else
        tap(kLeftOfOne);
        EXPECT_FALSE(ShellRoot::Get()->GetChild(ShellRoot::kConsole)->IsVisible());
        tap(key);
        EXPECT_FALSE(entry.IsVisible());
    }
}

} // namespace
