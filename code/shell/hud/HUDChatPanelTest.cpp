#include "code/shell/hud/HUDChatPanel.h"

#include "code/main/TestGame.h"
#include "code/shell/hud/ChatFilter.h"
#include "code/shell/hud/TestHud.h"
#include "common/code/ui/BFLabel.h"

#include <gmock/gmock.h>

namespace {

TEST(ChatFilterTest, CoversOnlyWholeWordsUnlessMarked)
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
        state.GetGameInfo().SetSlotTeam(1, 1); // the second player of a split screen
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

TEST_F(HUDChatPanelTest, ShowsOnlyLinesForThePlayer)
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
        {"in private to the second player", 4, 3, 1, "<Private> Enemy: hello"},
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

TEST_F(HUDChatPanelTest, ChatReachesMatchAndReadyRoom)
{
    ShellRoot& root = *ShellRoot::Get();
    PostToLocalSlot(kMsgStartPlay);
    root.GetChild(ShellRoot::kHud)->SetVisible(false); // as while the in-game menu is open
    using State = BFGameStateMgr;
    for (const auto type : {State::kTypeLoading, State::kTypePlaying, State::kTypeFrontEnd}) {
        mHud.data.state.SetState(State::MakeState(type, State::kHost, 0));
        Say(type == State::kTypeFrontEnd ? "Enemy has left" : "Enemy joins", 255, 0);
        Say("hello", 4, 1);
        PostToLocalSlot(kMsgSendChatLine, "hi", std::uint8_t(2)); // as sent from the ready room
    }
    const auto& log = dynamic_cast<BFLabel&>(*root.GetChild(ShellRoot::kChatPanel)->GetChild(2));
    EXPECT_EQ(log.GetText().View(), "Enemy has left` <All> Enemy: hello` Friend: hi` ");
    EXPECT_THAT(GetLines(), testing::IsSupersetOf({"<All> Enemy: hello", "<All> Friend: hi"}));
}

class HUDChatPanelEntry : public testing::Test {
protected:
    HUDChatPanelEntry()
    {
        PostToLocalSlot(kMsgSetGameState,
                        BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost));
        mGame.game.Update();
        PostToLocalSlot(kMsgStartPlay);
    }
    void Watch()
    {
        SendLocalNotification(kInputSpectating);
        mGame.game.Update();
        HUDStatus::Set({.context = kInputSpectating});
    }
    void Tap(int key)
    {
        for (const bool isDown : {true, false}) {
            mGame.input.Key(key, isDown);
            for (win::Event event; win::PeekMessage(event);) {
            }
            mGame.game.Update();
        }
    }
    static BFContainer& GetPanel()
    {
        return *ShellRoot::Get()->GetChild(BFHudContainer::kChat)->AsContainer();
    }
    static bool IsOpen() { return GetPanel().GetChild(0)->IsVisible(); }

    static constexpr int kEscape = 1, kReturn = 0x1C; // scan codes
    const SampleFolder mFolder;
    TestGame mGame;
};

TEST_F(HUDChatPanelEntry, KeepsReceivingKeysWhenTheWatchedPlayerDies)
{
    constexpr int kLeftOfOne = 0x29, kNumpadEnter = 0x9C;
    for (const int key : {kEscape, kReturn, kNumpadEnter}) {
        SCOPED_TRACE(key);
        Watch();
        PostToLocalSlot(kMsgChatToAll);
        EXPECT_TRUE(IsOpen());
        SendLocalNotification(kInputSpectating); // as the camera does when it switches to another player
        Tap(kLeftOfOne);
        EXPECT_FALSE(ShellRoot::Get()->GetChild(ShellRoot::kConsole)->IsVisible());
        Tap(key);
        EXPECT_FALSE(IsOpen());
    }
}

TEST_F(HUDChatPanelEntry, SendsLinesToTheChosenAddressee)
{
    constexpr std::uint8_t kBen = 2, kOther = 4, kNobody = kNoPlayerSlot;
    enum Kind : std::uint8_t { kNothing, kAll, kTeam, kPrivate };
    const struct {
        std::uint16_t opens;
        const char* text;
        bool isCidHere; // true: Cid has the slot and whispers first; false: Dee has it
        bool isFreeForAll;
        std::uint8_t kind, addressee;
    } kLines[] = {
        {kMsgChatWhisper, "ben:2: hello", true, false, kPrivate, kBen},
        {kMsgEnterChat, "are you there?", true, false, kPrivate, kBen},
        {kMsgChatReply, "not you", true, false, kPrivate, kOther},
        {kMsgChatReply, "nor you", false, false, kNothing, kNobody},
        {kMsgChatToTeam, "attack!", false, false, kTeam, kNobody},
        {kMsgEnterChat, "now!", false, false, kTeam, kNobody},
        {kMsgEnterChat, "each for himself", false, true, kAll, kNobody},
    };
    OzeStateMgr& state = *OzeStateMgr::Get();
    const auto enter = [&state](std::uint8_t slot, const char* name) {
        state.GetPlayer(slot).mIsOccupied = true;
        state.GetPlayer(slot).mDetails.mName = name;
        state.GetGameInfo().SetSlotTeam(OzeGameInfo::kCorvale, slot);
    };
    enter(GetOwnSlot(), "Ann");
    enter(kBen, "Ben:2"); // names may have colons
    struct Ear {
        void Hear(const BFGameMessage& message)
        {
            message.Get(3, addressee);
            message.Get(4, kind);
        }
        std::uint8_t kind = kNothing, addressee = kNobody;
    } ear;
    for (const auto& line : kLines) {
        SCOPED_TRACE(line.text);
        enter(kOther, line.isCidHere ? "Cid" : "Dee");
        state.GetGameInfo().mGameType =
            line.isFreeForAll ? OzeGameInfo::kFreeForAll : OzeGameInfo::kTeamAdversarial;
        if (line.isCidHere) {
            PostToLocalSlot(kMsgChatLine, BFComponent::kNoString, "psst", kOther, GetOwnSlot(), kPrivate);
        }
        Watch();
        PostToLocalSlot(line.opens);
        ear = {};
        OzeMessageMgr::Get()->RegisterHandler(kMsgChatLine, BFMemberCallback(&ear, &Ear::Hear));
        for (const char* letter = line.text; *letter != 0; ++letter) {
            GetPanel().HandleMessage(*BFGameMessage::Create(kMsgUiCharacter, std::int32_t(*letter)));
        }
        GetPanel().HandleMessage(*BFGameMessage::Create(kMsgUiCharacter, std::int32_t('\r')));
        OzeMessageMgr::Get()->UnregisterHandler(kMsgChatLine, &ear);
        EXPECT_EQ(ear.kind, line.kind);
        EXPECT_EQ(ear.addressee, line.addressee);
        Tap(kReturn);
        EXPECT_EQ(IsOpen(), line.kind == kNothing) << "must stay open for correction";
        if (IsOpen()) {
            Tap(kEscape);
        }
    }
}

} // namespace
