#include "common/code/ui/BFRootContainer.h"

#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/ui/TestInterface.h"
#include "platform/window/Window.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

std::vector<std::string> gCalls;

class TestButton : public BFComponent {
public:
    TestButton(const char* name, std::int16_t x)
    {
        mName = name;
        mPosition = {x, 0};
        SetSize(10, 10);
        SetFlag(kFocusable, true);
    }
    void OnClick(int, int, bool) override { Note("clicked"); }
    void OnFocusChanged(bool gained) override { Note(gained ? "focused" : "left"); }
    bool HandleMessage(const BFGameMessage& message) override
    {
        std::int32_t code = 0;
        message.GetInt(0, code);
        Note(std::to_string(message.GetID()) + ' ' + std::to_string(code));
        return true;
    }

private:
    void Note(const std::string& what) { gCalls.push_back(std::string(mName.View()) + ' ' + what); }
};

class BFRootContainerTest : public testing::Test {
protected:
    BFRootContainerTest()
    {
        mRoot.Subscribe();
        for (TestButton* const button : {mLeft, mRight}) {
            mScreen->AddChild(BFRef<BFComponent>::Take(button));
        }
        mScreen->SetSize(100, 100);
        mRoot.AddChild(mScreen);
    }
    ~BFRootContainerTest() override { BFRootContainer::Destroy(); }

    static std::vector<std::string> Calls() { return std::exchange(gCalls, {}); }
    static void Post(std::uint16_t id, int x, int y = 5) { PostToLocalSlot(id, x, y); }
    static void Key(int code, bool isPressed) { PostToLocalSlot(kMsgUiKey, code, isPressed); }
    void WaitAndDraw(float seconds)
    {
        BFClockMgr::Get()->GetGameTimer().SetFrameTime(seconds);
        mRoot.Update();
    }

    TestInterface mTest;
    BFRootContainer& mRoot = *BFRootContainer::Create();
    BFRef<BFContainer> mScreen = BFRef<BFContainer>::Take(new BFContainer);
    TestButton* mLeft = new TestButton("left", 0);
    TestButton* mRight = new TestButton("right", 20);
};

TEST_F(BFRootContainerTest, ReleaseDeterminesTheClickedComponent)
{
    Post(kMsgUiPrimaryDown, 5);
    EXPECT_TRUE(mLeft->Has(BFComponent::kPressed));
    mRoot.MovePointer(25, 5);
    EXPECT_FALSE(mLeft->Has(BFComponent::kPressed));
    mRoot.MovePointer(5, 5);
    EXPECT_TRUE(mLeft->Has(BFComponent::kPressed));
    Post(kMsgUiPrimaryUp, 25);
    EXPECT_FALSE(mLeft->Has(BFComponent::kPressed));
    EXPECT_THAT(Calls(), ElementsAre("left focused", "left left", "right focused", "right left",
                                     "left focused", "left left", "right focused", "right clicked"));

    mRight->SetEnabled(false);
    Post(kMsgUiPrimaryUp, 25);
    EXPECT_THAT(Calls(), ElementsAre());
}

TEST_F(BFRootContainerTest, DoubleClickDoesNotHitAReplacement)
{
    const auto click = [](int x) {
        Post(kMsgUiPrimaryDown, x);
        Post(kMsgUiPrimaryUp, x);
    };
    click(5);
    click(5);                  // the target is still there
    mRight->SetPosition(0, 0); // covers the target, as a dialog does
    Calls();
    click(6);
    EXPECT_THAT(Calls(), ElementsAre());
    BFClockMgr::Get()->GetSystemTimer().SetFrameTime(0.4f);
    mRoot.Update();
    click(6);
    EXPECT_THAT(Calls(), ElementsAre("left left", "right focused", "right clicked"));
}

TEST_F(BFRootContainerTest, DraggedComponentFollowsThePointerWithoutClicks)
{
    mLeft->SetStyle(BFComponent::kDraggable, true);
    mLeft->SetRelativePosition({1, 50});
    mLeft->UpdateAbsolutePosition();
    Post(kMsgUiPrimaryDown, 5, 52);
    for (const auto& [pointer, place] : {std::pair(-40, 1), std::pair(12, 10)}) { // far out, and back
        mRoot.MovePointer(5, pointer);
        EXPECT_EQ(mLeft->GetRelativePosition().y, place);
    }
    Calls();
    Post(kMsgUiPrimaryUp, 25);
    EXPECT_THAT(Calls(), ElementsAre("right focused"));
}

TEST_F(BFRootContainerTest, HeldButtonRepeatsItsClick)
{
    mLeft->SetFlag(BFComponent::kRepeats, true);
    Post(kMsgUiPrimaryDown, 5);
    Calls();
    for (const float seconds : {0.2f, 0.06f, 0.04f, 0.02f}) {
        WaitAndDraw(seconds);
    }
    EXPECT_THAT(Calls(), ElementsAre("left clicked", "left clicked"));
    mScreen->SetVisible(false);
    WaitAndDraw(1);
    mScreen->SetVisible(true);
    WaitAndDraw(1);
    EXPECT_THAT(Calls(), ElementsAre("left left"));
}

TEST_F(BFRootContainerTest, EnterClicksOnlyTheHighlightedButton)
{
    mRoot.MovePointer(25, 5);
    Calls();
    PostToLocalSlot(kMsgUiActivate);
    mRoot.MovePointer(300, 300);
    PostToLocalSlot(kMsgUiActivate);
    EXPECT_THAT(Calls(), ElementsAre("right clicked", "right left"));
}

TEST_F(BFRootContainerTest, MenuHandlesEnterUnlessKeysMovedTheFocus)
{
    class Menu : public BFContainer { // like one with a chat
    public:
        bool HandleMessage(const BFGameMessage& message) override
        {
            gCalls.push_back("menu " + std::to_string(message.GetID()));
            return message.GetID() == kMsgUiActivate;
        }
    };
    const BFRef<BFContainer> menu = BFRef<BFContainer>::Take(new Menu);
    mRoot.AddChild(menu);
    mRoot.OpenChild(menu.Get(), false);
    mRoot.MovePointer(25, 5);
    PostToLocalSlot(kMsgUiActivate);
    Key(kKeyLeft, true);
    PostToLocalSlot(kMsgUiActivate);
    EXPECT_THAT(Calls(),
                ElementsAre("right focused", "menu 1030", "right left", "left focused", "left clicked"));
}

TEST_F(BFRootContainerTest, ClickOnEmptySpaceDoesNotKeepTheRootAlive)
{
    static bool isGone;
    class Witness : public BFComponent {
    public:
        ~Witness() override { isGone = true; }
    };
    isGone = false;
    mRoot.SetSize(640, 480);
    mRoot.AddChild(BFRef<BFComponent>::Take(new Witness));
    mRoot.MovePointer(300, 300);
    Post(kMsgUiPrimaryDown, 300, 300);
    Post(kMsgUiPrimaryUp, 300, 300);
    BFRootContainer::Destroy();
    EXPECT_TRUE(isGone);
}

TEST_F(BFRootContainerTest, ModalScreenTakesAllClicks)
{
    const BFRef<BFContainer> box = BFRef<BFContainer>::Take(new BFContainer);
    box->SetFlag(BFComponent::kModal, true);
    box->SetPosition(200, 200);
    box->SetSize(50, 50);
    mRoot.AddChild(box);
    mRoot.OpenChild(box.Get(), false);
    Post(kMsgUiPrimaryUp, 5);
    EXPECT_THAT(Calls(), ElementsAre());
    mRoot.CloseModal();
    Post(kMsgUiPrimaryUp, 5);
    EXPECT_THAT(Calls(), ElementsAre("left focused", "left clicked"));
}

TEST_F(BFRootContainerTest, LaterMenuDoesNotCoverAQuestion)
{
    const BFRef<BFContainer> box = BFRef<BFContainer>::Take(new BFContainer);
    box->SetFlag(BFComponent::kModal, true);
    box->SetSize(50, 50);
    mRoot.AddChild(box);
    mRoot.OpenChild(box.Get(), false);
    mRoot.OpenChild(mScreen.Get(), false);
    EXPECT_EQ(mRoot.BFContainer::HitTest(5, 5), box.Get());
}

TEST_F(BFRootContainerTest, GameKeysGoToTheScreenAndWindowKeysToTheActiveChild)
{
    mRight->SetFlag(BFComponent::kTakesKeys, true);
    Key(kKeyDown, true);
    Key(kKeyDown, false);
    Key(kKeyNumpadPlus, true);
    Key(kKeyA, true);
    EXPECT_THAT(Calls(), ElementsAre("right 1026 1", "right 1026 7", "right 1028 " + std::to_string(kKeyA)));

    const win::Event kEvents[] = {{nullptr, win::WM_KEYDOWN, 65, 1},
                                  {nullptr, win::WM_CHAR, 97, 1},
                                  {nullptr, win::WM_KEYUP, 65, 1},
                                  {nullptr, win::WM_SETFOCUS, 1, 1}};
    for (const win::Event& event : kEvents) {
        mRoot.HandleWindowMessage(event); // no child is active
    }
    EXPECT_THAT(Calls(), ElementsAre());
    mRoot.SetActiveChild(mLeft);
    for (const win::Event& event : kEvents) {
        mRoot.HandleWindowMessage(event);
    }
    EXPECT_THAT(Calls(), ElementsAre("left 1027 65", "left 1029 97", "left 1028 65"));
}

TEST(BFDialogBox, KeyThatConfirmsTextClicksNothing)
{
    TestInterface test;
    TestInterface::CopySampleData();
    ShellRoot& root = *ShellRoot::Create();
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    std::string typed;
    const auto askForText = [&] {
        return root.ShowTextEntryBox(BFComponent::kNone, 20,
                                     [&](BFDialogBox&, const BFString& text) { typed += text.View(); });
    };
    BFDialogBox* const question = root.ShowQuestionBox({.text = "Below it"});
    ASSERT_TRUE(askForText());
    const auto type = [&root](int character) {
        root.HandleWindowMessage({nullptr, win::WM_KEYDOWN, character, 1});
        root.HandleWindowMessage({nullptr, win::WM_CHAR, character, 1});
    };
    type('a');
    type(13);
    PostToLocalSlot(kMsgUiActivate); // when the key is released
    EXPECT_TRUE(question->IsVisible());
    type('b'); // no text field is active any more
    type(13);
    EXPECT_EQ(typed, "a");
    PostToLocalSlot(kMsgUiActivate);
    EXPECT_FALSE(question->IsVisible());

    askForText();
    root.ShowMessageBox("Over it", BFComponent::kNone);
    type('c');
    PostToLocalSlot(kMsgUiActivate); // the typed key is released
    type(13);
    PostToLocalSlot(kMsgUiActivate);
    type('d'); // typing continues in the text box
    type(13);
    EXPECT_EQ(typed, "ad");
    ShellRoot::Destroy();
}

TEST(BFDialogBox, ReportsTheAnswerOnceAndReturnsToItsOwner)
{
    const struct {
        const char* name;
        const char* button; // null: the back key
        bool canGoBack;
        const char* answer;
        bool isAnswered;
    } kCases[] = {{"yes", "Yes", false, "yes", true},
                  {"no", "No", false, "no", true},
                  {"the back key", nullptr, false, "no", true},
                  {"back without an answer", nullptr, true, "", false}};
    TestInterface test;
    TestInterface::CopySampleData();
    ShellRoot& root = *ShellRoot::Create();
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    BFComponent* const menu = root.GetChild(ShellRoot::kWelcomePanel);
    root.OpenChild(menu, false);
    TestListener activated({kMsgUiScreenActivated});
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        std::string answer;
        BFDialogBox* const box = root.ShowQuestionBox({.text = "Quit?",
                                                       .onYes = [&](BFDialogBox&) { answer += "yes"; },
                                                       .onNo = [&](BFDialogBox&) { answer += "no"; },
                                                       .canGoBack = c.canGoBack});
        ASSERT_TRUE(box);
        EXPECT_EQ(root.GetTopPopup(), box);
        EXPECT_EQ(box->GetFocusedChild(), box->FindChildByName("No"));
        if (c.button) {
            box->FindChildByName(c.button)->Click();
        } else {
            PostToLocalSlot(kMsgMenuKey, false);
        }
        EXPECT_EQ(answer, c.answer);
        EXPECT_FALSE(box->IsVisible());
        EXPECT_EQ(activated.Take().size(), c.isAnswered ? 1u : 0u);
    }
    root.CloseAll();
    ShellRoot::Destroy();
}

} // namespace
