/*
 * Checks a container's drawing order, focus, text input, closing, message routing and teardown
 * with children that log what happens to them. The test classes append lines to the shared gCalls.
 * Calls returns that log and empties it, so an expectation covers what happened since the previous
 * read.
 */
#include "common/code/ui/BFContainer.h"

#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

std::vector<std::string> gCalls;

// The overrides replace the base behaviour with a log line, so Update draws nothing and
// HandleMessage accepts whatever it gets.
class TestChild : public BFComponent {
public:
    explicit TestChild(const char* name, Type type = kPlain) : mType(type)
    {
        mName = name;
        SetSize(10, 10);
        SetFlag(kFocusable, true);
    }
    Type GetComponentType() const override { return mType; }
    bool HandleMessage(const BFGameMessage& message) override
    {
        Note("message " + std::to_string(message.GetID()));
        return true;
    }
    void OnFocusChanged(bool gained) override { Note(gained ? "focused" : "left"); }
    void SetSelected(bool on) override { Note(on ? "active" : "inactive"); }
    void Update() override { Note("drawn"); }
    void Unsubscribe() override { Note("unsubscribed"); }

private:
    void Note(const std::string& what) { gCalls.push_back(std::string(GetName().View()) + ' ' + what); }

    Type mType;
};

class TestContainer : public BFContainer {
public:
    using BFContainer::mBubbleUp;
    void Render() override { gCalls.emplace_back("itself drawn"); }
};

class BFContainerTest : public testing::Test {
protected:
    BFContainerTest()
    {
        // The box takes over the references, so the raw pointers stay valid only while it, or
        // another reference, holds the children. Adding them in this order makes the third one the
        // topmost.
        for (TestChild* const child : {mFirst, mSecond, mThird}) {
            mBox->AddChild(BFRef<BFComponent>::Take(child));
        }
        mBox->SetSize(100, 100);
        gCalls.clear();
    }
    static std::vector<std::string> Calls() { return std::exchange(gCalls, {}); }
    static BFRef<BFGameMessage> Command(std::int32_t code)
    {
        return BFGameMessage::Create(kMsgUiCommand, code);
    }

    // Members are destroyed in reverse order, so the box's reference goes before the screen and
    // the test interface.
    TestInterface mTest;
    BFScreen mRoot;
    BFRef<TestContainer> mBox = BFRef<TestContainer>::Take(new TestContainer);
    TestChild* mFirst = new TestChild("first");
    TestChild* mSecond = new TestChild("second", BFComponent::kTextEntry);
    TestChild* mThird = new TestChild("third", BFComponent::kTextEntry);
};

TEST_F(BFContainerTest, TopmostChildIsHitFirstAndDrawnLast)
{
    // The children are 10 by 10 and overlap, so (5, 5) lies in all three, while (50, 50) lies only
    // in the box.
    EXPECT_EQ(mBox->HitTest(5, 5), mThird);
    mBox->BringToFront(*mFirst);
    EXPECT_EQ(mBox->HitTest(5, 5), mFirst);
    mFirst->SetFlag(BFComponent::kIgnoresPointer, true);
    mThird->SetVisible(false);
    // The order is now second, third, first. The first ignores the pointer and the third is
    // hidden, which leaves the second. The first is still drawn below, because its flag does not
    // stop drawing.
    EXPECT_EQ(mBox->HitTest(5, 5), mSecond);
    EXPECT_EQ(mBox->HitTest(50, 50), mBox.Get());

    mBox->Update();
    EXPECT_THAT(Calls(), ElementsAre("itself drawn", "second drawn", "first drawn"));
    mBox->SetFlag(BFComponent::kOverChildren, true);
    mBox->Update();
    EXPECT_THAT(Calls(), ElementsAre("second drawn", "first drawn", "itself drawn"));
    mBox->SetFlag(BFComponent::kFrozen, true);
    mBox->Update();
    EXPECT_THAT(Calls(), ElementsAre());
}

TEST_F(BFContainerTest, OnlyAnEnabledChildGetsTheFocus)
{
    mBox->SetFocusedChild(mFirst);
    mSecond->SetEnabled(false);
    mBox->SetFocusedChild(mSecond);
    // Refusing the disabled child still takes the focus away from the first.
    EXPECT_EQ(mBox->GetFocusedChild(), nullptr);
    EXPECT_THAT(Calls(), ElementsAre("first focused", "first left"));

    mBox->HandleMessage(*BFGameMessage::Create(kMsgUiActivate)); // no child has the focus
    mBox->HandleMessage(*Command(BFContainer::kNavigate));
    EXPECT_EQ(mBox->GetFocusedChild(), mFirst);
    EXPECT_TRUE(mBox->HandleMessage(*BFGameMessage::Create(kMsgUiActivate)));
    // 1030 is kMsgUiActivate. The kNavigate command is not logged, because it was used up by
    // giving the child the focus.
    EXPECT_THAT(Calls(), ElementsAre("first focused", "first message 1030"));
}

TEST_F(BFContainerTest, TextFieldsReceiveInputInTurn)
{
    mFirst->SetFlag(BFComponent::kFocusable, false);
    // The third round returns to the second child, so the search wraps around. The first child is
    // not a text entry and is passed over.
    for (const TestChild* const next : {mSecond, mThird, mSecond}) {
        mBox->FocusNextEditable();
        EXPECT_EQ(mBox->GetActiveChild(), next);
        EXPECT_EQ(mRoot.GetActiveChild(), next);
    }
    // Drops what the activations logged, so that the character message stands alone.
    Calls();
    EXPECT_TRUE(mBox->HandleMessage(*BFGameMessage::Create(kMsgUiCharacter)));
    EXPECT_THAT(Calls(), ElementsAre("second message 1029"));
}

TEST_F(BFContainerTest, ClosingResetsPressedAndHighlightedChildren)
{
    mBox->Open();
    EXPECT_TRUE(mBox->IsVisible());
    mFirst->SetFlag(BFComponent::kPressed, true);
    mFirst->SetHighlighted(true);
    mBox->Close();
    EXPECT_FALSE(mBox->IsVisible());
    EXPECT_FALSE(mFirst->Has(BFComponent::kPressed));
    EXPECT_FALSE(mFirst->Has(BFComponent::kHighlighted));
    EXPECT_EQ(mBox->GetActiveChild(), nullptr);
}

TEST_F(BFContainerTest, MessagesBubbleUpOnlyIfEnabled)
{
    // With bubbling on, kNavigate is stopped by the bubbling branch itself, while the character
    // goes on to the switch and finds no active child.
    const struct {
        bool bubblesUp;
        BFRef<BFGameMessage> message;
        bool arrives;
    } kCases[] = {{true, BFGameMessage::Create(kMsgUiClicked), true},
                  {true, Command(BFContainer::kTextConfirmed), true},
                  {true, Command(BFContainer::kNavigate), false},
                  {true, BFGameMessage::Create(kMsgUiCharacter), false},
                  {false, BFGameMessage::Create(kMsgUiClicked), false}};
    for (const auto& c : kCases) {
        TestChild parent("parent");
        mBox->mBubbleUp = c.bubblesUp;
        mBox->JoinTree(&parent, 0);
        Calls();
        EXPECT_EQ(mBox->HandleMessage(*c.message), c.arrives);
        // The bool counts as 0 or 1: a message that arrives leaves exactly one line, from the
        // parent.
        EXPECT_EQ(Calls().size(), c.arrives);
        // The parent lives on the stack for one round, so the box must let go of it before the
        // round ends.
        mBox->JoinTree(nullptr, 0);
    }
}

TEST_F(BFContainerTest, ChildrenLeaveTheTreeBeforeDestruction)
{
    // This reference keeps the child alive after the box has gone, so that its parent pointer can
    // still be checked.
    const BFRef<BFComponent> held = mFirst; // e.g. by a message
    mBox = {};
    EXPECT_EQ(held->GetParent(), nullptr);
    EXPECT_THAT(Calls(), ElementsAre("first unsubscribed", "second unsubscribed", "third unsubscribed"));
}

} // namespace
