/*
 * Checks the drop-down list by clicking its buttons and by calling it directly. LoadBox builds a
 * list with a main button, two items and a button that is no part of it. The messages that the
 * list passes up are read back from mOwner.
 */
#include "common/code/ui/BFDropDown.h"

#include "common/code/ui/BFButton.h"
#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

class BFDropDownTest : public WidgetTest {
protected:
    // An empty firstItem leaves the list without an initial selection, because Select refuses an
    // item without text.
    BFDropDown& LoadBox(const char* firstItem = "low")
    {
        return Load<BFDropDown>({.kind = 7,
                                 .name = "box",
                                 .children = {TestButton("cbmain"), TestButton("cb0", firstItem),
                                              TestButton("cb1", "high"), TestButton("help")}});
    }
};

TEST_F(BFDropDownTest, ChoiceClosesTheListAndNotifiesTheParent)
{
    BFDropDown& box = LoadBox();
    const auto& choice = dynamic_cast<BFButton&>(*box.FindChildByName("cbmain"));
    EXPECT_EQ(choice.GetText(), "low");
    Click(*box.FindChildByName("cbmain"));
    EXPECT_EQ(BFDropDown::GetOpen(), &box);
    Click(*box.FindChildByName("cb1"));
    EXPECT_EQ(BFDropDown::GetOpen(), nullptr);
    EXPECT_FALSE(box.FindChildByName("cb1")->IsVisible());
    EXPECT_EQ(choice.GetText(), "high");
    Click(*box.FindChildByName("help"));
    // 1048 is kMsgUiSelectionChanged and 1022 is the click on "help", which is passed up because
    // it is not an item. The clicks on the main button and on "cb1" stay inside the list.
    EXPECT_THAT(mOwner->Take(), ElementsAre("1048 child 0", "1022 help"));
}

TEST_F(BFDropDownTest, OnlyOneListIsOpenAtATime)
{
    BFDropDown &first = LoadBox(), &second = LoadBox();
    first.OpenList();
    second.OpenList();
    EXPECT_EQ(BFDropDown::GetOpen(), &second);
    EXPECT_FALSE(first.FindChildByName("cb0")->IsVisible());
    // Hiding the owner reaches the list through OnHide, which closes it.
    mOwner->SetVisible(false);
    EXPECT_EQ(BFDropDown::GetOpen(), nullptr);
}

TEST_F(BFDropDownTest, ItemsAreFoundByKey)
{
    BFDropDown& box = LoadBox("");
    EXPECT_EQ(box.GetSelectedText(), "");
    box.SetItem(0, "one", 7);
    box.SetItem(1, "two", 9);
    // There are only items 0 and 1, so this call is ignored. Key 11 is then not found below, and
    // the selection stays at "two".
    box.SetItem(2, "beyond", 11);
    for (const std::uint32_t key : {9, 11}) {
        box.SelectByKey(key);
        EXPECT_EQ(box.GetSelectedText(), "two");
    }
    box.EnableByKey(7, false);
    EXPECT_FALSE(box.FindChildByName("cb0")->IsEnabled());
    box.ClearItems();
    box.SelectByKey(0); // this item is empty now
    EXPECT_EQ(box.GetSelectedText(), "");
}

} // namespace
