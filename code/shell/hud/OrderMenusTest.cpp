#include "code/shell/hud/OrderMenus.h"

#include "code/shell/hud/TestHud.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/TestWidgets.h"

namespace {

class OpeningListener { // records how the door is to be opened
public:
    OpeningListener()
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgOrderClearRoomFlash,
                                              BFMemberCallback(this, &OpeningListener::Note));
    }
    ~OpeningListener() { OzeMessageMgr::Get()->UnregisterObject(this); }

    std::int32_t mOpening = -1;

private:
    void Note(const BFGameMessage& message) { message.Read(mOpening); }
};

class OrderMenusTest : public testing::Test {
protected:
    OrderMenusTest()
    {
        HUDStatus::Set({.human = mHuman.Get(), .health = 3});
        PostToLocalSlot(kMsgStartPlay);
    }
    BFContainer& GetMenu(std::uint32_t child) { return *ShellRoot::Get()->GetHUDChild(child)->AsContainer(); }
    bool IsOpen(std::uint32_t child) { return dynamic_cast<HUDPopupMenu&>(GetMenu(child)).IsOpen(); }
    std::string GetOffered(std::uint32_t child) // the numbers of the enabled choices
    {
        std::string offered;
        for (std::uint32_t i = 0; i < GetMenu(child).GetChildCount(); ++i) {
            offered += GetMenu(child).GetChild(i)->IsEnabled() ? std::to_string(i) : "";
        }
        return offered;
    }

    TestHud mHud;
    BFRef<SimHuman> mHuman = BFRef<SimHuman>::Take(new SimHuman);
};

TEST_F(OrderMenusTest, OffersOrdersForTheObjectInView)
{
    using H = BFHudContainer;
    const struct {
        const char* name;
        std::int32_t kind;
        std::uint32_t options;
        const char* offered; // empty: no menu
        std::uint16_t order; // sent by the first choice; 0: opens the next menu
    } kCases[] = {
        {"open door", HumanUse::kDoor, kShutDoor, "04", kMsgOrderMemberUseDoor},
        {"door from a bad place", HumanUse::kDoor, kOpenDoor | kStormByHand, "04", kMsgOrderMemberOpenDoor},
        {"door to storm", HumanUse::kDoor, kStormByHand | kShootDoor | kBlowDoor, "0134", 0},
        {"door with nobody to do it", HumanUse::kDoor, kClearRoom, "", 0},
        {"ladder", HumanUse::kLadder, 0, "04", kMsgOrderTakeCover},
        {"bomb", HumanUse::kCharge, 0, "04", kMsgOrderUseObject},
        {"nothing", HumanUse::kNothing, 0, "", 0},
    };
    TestListener orders(
        {kMsgOrderMemberUseDoor, kMsgOrderMemberOpenDoor, kMsgOrderTakeCover, kMsgOrderUseObject});
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        mHuman->mUse.mPromptOptions = c.options;
        PostToLocalSlot(kMsgShowOrderPrompt, c.kind, c.options, 0);
        PostToLocalSlot(kMsgOpenOrderMenu);
        ASSERT_EQ(IsOpen(H::kOrderMenu), *c.offered != '\0');
        if (IsOpen(H::kOrderMenu)) {
            EXPECT_EQ(GetOffered(H::kOrderMenu), c.offered);
            const auto& second = dynamic_cast<BFButton&>(*GetMenu(H::kOrderMenu).GetChild(1));
            EXPECT_EQ(second.GetText().IsEmpty(), c.order != 0) << "kept from another menu";
            GetMenu(H::kOrderMenu).ClickComponent(0);
            EXPECT_EQ(IsOpen(H::kClearRoomMenu), c.order == 0);
            EXPECT_EQ(IsOpen(H::kOrderMenu), c.order == 0);
        }
        EXPECT_EQ(orders.Take(), c.order ? std::vector{c.order} : std::vector<std::uint16_t>());
        PostToLocalSlot(kMsgClearOrderPrompt);
        EXPECT_FALSE(IsOpen(H::kOrderMenu) || IsOpen(H::kClearRoomMenu));
    }
}

TEST_F(OrderMenusTest, DoorClosedWhileTheMenuIsOpenStaysClosed)
{
    using H = BFHudContainer;
    TestListener orders({kMsgOrderMemberUseDoor});
    PostToLocalSlot(kMsgShowOrderPrompt, std::int32_t(HumanUse::kDoor), std::uint32_t(kShutDoor), 0);
    PostToLocalSlot(kMsgOpenOrderMenu);
    mHuman->mUse.mPromptOptions = kStormByHand;
    GetMenu(H::kOrderMenu).ClickComponent(0);
    EXPECT_FALSE(IsOpen(H::kOrderMenu));
    EXPECT_TRUE(orders.Take().empty());
}

TEST_F(OrderMenusTest, BothMenusDecideHowToClearARoom)
{
    using H = BFHudContainer;
    const OpeningListener order;
    PostToLocalSlot(kMsgShowOrderPrompt, std::int32_t(HumanUse::kDoor),
                    std::uint32_t(kStormByHand | kBlowDoor | kClearRoom | kFlashAndClear), 0);
    PostToLocalSlot(kMsgOpenOrderMenu);
    GetMenu(H::kOrderMenu).ClickComponent(3);
    EXPECT_EQ(GetOffered(H::kClearRoomMenu), "024");
    GetMenu(H::kClearRoomMenu).ClickComponent(2);
    EXPECT_EQ(order.mOpening, 1); // with a charge
    EXPECT_FALSE(IsOpen(H::kOrderMenu) || IsOpen(H::kClearRoomMenu));
}

TEST_F(OrderMenusTest, SecondPlayerHasSeparateMenus)
{
    using H = BFHudContainer;
    mHud.data.state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    ShellRoot::Get()->FitToDisplay();
    HUDStatus::Set({.human = mHuman.Get(), .health = 3}, 1);
    TestListener orders({kMsgOrderUseObject});
    PostToLocalSlot(kMsgShowOrderPrompt, std::int32_t(HumanUse::kCharge), 0u, 1);
    for (const int steps : {0, 1}) { // the choice after the first one is "Cancel"
        PostToLocalSlot(kMsgOpenOrderMenu, 1);
        PostToLocalSlot(kMsgClearOrderPrompt, 0); // the first player looks elsewhere
        EXPECT_TRUE(IsOpen(H::kSecondOrderMenu));
        EXPECT_FALSE(IsOpen(H::kOrderMenu));
        auto& menu = dynamic_cast<HUDPopupMenu&>(GetMenu(H::kSecondOrderMenu));
        EXPECT_GE(menu.GetPosition().y, 300);
        if (steps != 0) {
            menu.Steer(steps);
        }
        menu.Steer(0);
        EXPECT_FALSE(IsOpen(H::kSecondOrderMenu));
        EXPECT_EQ(orders.Take().size(), steps == 0 ? 1u : 0u);
    }
    PostToLocalSlot(kMsgOpenOrderMenu, 1);
    TestListener contexts({kMsgSetInputContext});
    ShellRoot::Get()->GetChild(ShellRoot::kHud)->SetVisible(false); // as the in-game menu does
    EXPECT_EQ(contexts.Take().size(), 1u) << "the player must get the controls back";
    HUDStatus::Set({}, 1);
}

TEST_F(OrderMenusTest, NoOrdersWhenDeadOrInAMenu)
{
    using H = BFHudContainer;
    const auto open = [] {
        PostToLocalSlot(kMsgShowOrderPrompt, std::int32_t(HumanUse::kCharge), 0u, 0);
        PostToLocalSlot(kMsgOpenOrderMenu);
    };
    HUDStatus::Set({.human = mHuman.Get(), .health = 0});
    open();
    EXPECT_FALSE(IsOpen(H::kOrderMenu));
    HUDStatus::Set({.human = mHuman.Get(), .health = 3});
    open();
    EXPECT_TRUE(IsOpen(H::kOrderMenu));
    ShellRoot::Get()->GetChild(ShellRoot::kHud)->SetVisible(false); // as the in-game menu does
    EXPECT_FALSE(IsOpen(H::kOrderMenu));
}

} // namespace
