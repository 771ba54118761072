#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/TestThings.h"

#include <numbers>

namespace {

class InventoryTest : public testing::Test {
protected:
    InventoryTest()
    {
        mPlayer = MakeHuman({2.5f, 6, 0}, 0, 0);
        Loadout loadout;
        loadout.mSlots[0] = {.kind = Loadout::kFirearm, .file = "m36c.gun", .configuration = 1};
        loadout.mSlots[1] = {.kind = Loadout::kFirearm, .file = "m9.gun"};
        loadout.mSlots[2] = {.kind = Loadout::kThrown, .file = "frag.prj"};
        OzeSimulationMgr::Get()->CreateInventoryFromLoadout(mPlayer->GetObjectID(), loadout);
    }

    TestThings mThings;
    SimHuman* mPlayer;
};

TEST_F(InventoryTest, ReloadsOnlyDrainThePoolOfPrimaryWeapons)
{
    for (const std::size_t slot : {0u, 1u}) {
        SCOPED_TRACE(slot);
        Firearm& gun = *mPlayer->mInventory.GetWeapon(slot);
        EXPECT_TRUE(gun.IsMagazineFull());
        const std::uint16_t full = gun.GetMagazine();
        const auto missing = std::uint16_t(full / 2);
        const auto configuration = std::uint32_t(gun.GetConfigurationIndex());
        gun.SetState(std::uint16_t(full - missing), std::uint16_t(missing + 2), 0, configuration);
        gun.ReplenishUses(*mPlayer);
        EXPECT_EQ(gun.GetMagazine(), full);
        EXPECT_EQ(gun.GetPool(), slot == 0 ? 2 : missing + 2);
    }
    Firearm& gun = *mPlayer->mInventory.GetWeapon(0);
    gun.SetState(1, 2, 0, 0);
    gun.ReplenishUses(*mPlayer);
    EXPECT_EQ(gun.GetMagazine(), 3) << "must not load more rounds than are left";
}

TEST_F(InventoryTest, SurvivesASavedGame)
{
    Inventory& inventory = mPlayer->mInventory;
    inventory.GetWeapon(0)->SetState(3, 44, 0, 1);
    std::stringstream stream;
    inventory.WriteBin(stream);
    Inventory read;
    read.ReadBin(stream);
    const Loadout before = inventory.MakeLoadout(), after = read.MakeLoadout();
    for (std::size_t i = 0; i < before.mSlots.size(); ++i) {
        SCOPED_TRACE(i);
        EXPECT_EQ(after.mSlots[i].file, before.mSlots[i].file);
        EXPECT_EQ(after.mSlots[i].magazine, before.mSlots[i].magazine);
        EXPECT_EQ(after.mSlots[i].pool, before.mSlots[i].pool);
        EXPECT_EQ(after.mSlots[i].configuration, before.mSlots[i].configuration);
        EXPECT_EQ(after.mSlots[i].uses, before.mSlots[i].uses);
    }
    EXPECT_EQ(after.mSlots[0].magazine, 3);
}

TEST_F(InventoryTest, NewRifleDoesNotChangeThePistolsFireMode)
{
    const std::int32_t id = mPlayer->GetObjectID();
    PostToLocalSlot(kMsgSelectWeapon, id, std::uint8_t(1));
    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("m36c.gun", 0, 0);
    EXPECT_EQ(mPlayer->mInventory.GetWeapon(0)->GetFireMode(), RateOfFireSelector::kFullAuto);
    EXPECT_EQ(mPlayer->mInventory.GetWeapon(1)->GetFireMode(), RateOfFireSelector::kSingleShot);
}

TEST_F(InventoryTest, NewItemsEndTheUseOfOldOnes)
{
    OzeGameConstants::Create("Test");
    TestListener stops({kMsgWeaponStopped});
    mPlayer->mInventory.GetSelectedItem()->StartUse(*mPlayer);
    mPlayer->mInventory.GetCurrentItem()->StartUse(*mPlayer);
    TestThings::Live(0.5f);
    EXPECT_FALSE(OzeSimulationMgr::Get()->GetThrowArc(*mPlayer).empty());
    EXPECT_TRUE(stops.Take().empty());
    OzeSimulationMgr::Get()->CreateInventoryFromLoadout(mPlayer->GetObjectID(),
                                                        mPlayer->mInventory.MakeLoadout());
    TestThings::Live(0.1f);
    EXPECT_TRUE(OzeSimulationMgr::Get()->GetThrowArc(*mPlayer).empty());
    EXPECT_FALSE(stops.Take().empty());
}

TEST_F(InventoryTest, GunWithAMissingFileIsReplaced)
{
    std::stringstream stream;
    mPlayer->mInventory.WriteBin(stream);
    std::string bytes = stream.str();
    bytes.replace(bytes.find("m36c.gun"), 8, "mods.gun");
    stream.str(bytes);
    Inventory read;
    read.ReadBin(stream);
    EXPECT_TRUE(stream.good());
    const Firearm* const gun = read.GetWeapon(0);
    ASSERT_TRUE(gun);
    EXPECT_LE(gun->GetMagazine(), gun->GetConfiguration().mReload.mClipSize);
    EXPECT_EQ(read.GetWeapon(1)->GetData()->GetKey(), "m9.gun");
}

TEST_F(InventoryTest, ClaymoreNeedsItsDetonatorToGoOff)
{
    OzeGameConstants::Create("Test");
    TestThings::LoadItem<HandHeldItemFile>("claymore.itm");
    const std::int32_t id = mPlayer->GetObjectID();
    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("claymore.itm", 3, 0);
    auto* const mine = dynamic_cast<HandHeldItem*>(mPlayer->mInventory.Get(3));
    ASSERT_TRUE(mine);
    PostToLocalSlot(kMsgSelectItem, id, std::uint8_t(3));
    mine->SetUses(1);
    mine->Place(*mPlayer);
    const std::int32_t charge = mPlayer->mHands.mPlacedCharge;
    const OzeSimController* const placed = OzeSimulationMgr::Get()->GetSimObjectFromID(charge);
    ASSERT_TRUE(placed);
    EXPECT_EQ(mine->GetUsesLeft(), 0);
    EXPECT_TRUE(mine->CanUse(*mPlayer)) << "must still allow setting it off";
    mine->Trigger(*mPlayer);
    mThings.Live(0.1f);
    EXPECT_FALSE(placed->HasFlag(OzeSimController::kOutOfWorld));
    mine->Trigger(*mPlayer);
    mThings.Live(0.1f);
    EXPECT_TRUE(placed->HasFlag(OzeSimController::kOutOfWorld));
    EXPECT_FALSE(mine->CanUse(*mPlayer));
}

// The second press comes before the claymore is in place, and takes the detonator afterwards.
TEST_F(InventoryTest, KeyPressDuringAUseIsBuffered)
{
    OzeGameConstants::Create("Test");
    TestThings::LoadItem<HandHeldItemFile>("claymore.itm");
    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("claymore.itm", 2, 0);
    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("claymore.itm", 3, 0);
    const auto press = [this](int times) {
        for (int i = 0; i < 2 * times; ++i) {
            PostToLocalSlot(kMsgUseItem, mPlayer->GetObjectID(), i % 2 == 0);
        }
        mThings.Live(0.2f);
    };
    const auto& claymore = dynamic_cast<const HandHeldItem&>(*mPlayer->mInventory.Get(3));
    press(2);
    EXPECT_NE(claymore.FindPlacedCharge(*mPlayer), -1);
    EXPECT_FALSE(claymore.IsInUse()) << "the key was released";
    press(1);
    EXPECT_EQ(claymore.FindPlacedCharge(*mPlayer), -1);

    PostToLocalSlot(kMsgUseItem, mPlayer->GetObjectID(), true);
    PostToLocalSlot(kMsgUseItem, mPlayer->GetObjectID(), false);
    PostToLocalSlot(kMsgToggleItem, mPlayer->GetObjectID(), true);
    press(1);
    EXPECT_EQ(mPlayer->mInventory.mItemSlot, 2);
    EXPECT_EQ(claymore.GetUsesLeft(), 0) << "must be placed before the switch";
}

TEST_F(InventoryTest, TripminesOnlyFitOnFlatStaticSurfaces)
{
    constexpr float kWest = std::numbers::pi_v<float>;
    const struct {
        const char* name;
        BFVector3 stand;
        float heading;
        float wall = -1; // x of the mine; -1: can't be placed
        bool isLoaded = false;
        float pitch = 0;
    } kCases[] = {
        {"wall", {1.3f, 9, 0}, kWest, 0},
        {"game saved meanwhile", {1.3f, 9, 0}, kWest, 0, true},
        {"pillar that is only drawn", {1.3f, 7.9f, 0}, kWest, 0.14f},
        {"its edge", {1.3f, 8.2f, 0}, kWest},
        {"wall on the other side", {9.5f, 0.5f, 0}, 0, 10.5f},
        {"side of a van", {6.5f, 3.1f, 0}, -kWest / 2, 6.5f, false, 0.2f},
        {"open shelf", {20.3f, 4.6f, 0}, 0, -1, false, 0.5f},
        {"out of reach", {4, 9, 0}, kWest},
        {"door", {12.9f, 9, 0}, 0},
        {"pane", {12.9f, 4.4f, 0}, 0},
    };
    OzeGameConstants::Create("Test");
    TestThings::LoadItem<HandHeldItemFile>("laser_tripmine.itm");
    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("laser_tripmine.itm", 3, 0);
    const auto getItem = [this] { return dynamic_cast<HandHeldItem*>(mPlayer->mInventory.Get(3)); };
    for (const auto& [name, stand, heading, wall, isLoaded, pitch] : kCases) {
        SCOPED_TRACE(name);
        mPlayer->RequestTeleport(stand, true, heading);
        mPlayer->SetAimPitch(pitch);
        mThings.Live(0.1f);
        EXPECT_EQ(getItem()->CanUse(*mPlayer), wall >= 0);
        getItem()->Reset();
        getItem()->StartUse(*mPlayer);
        if (isLoaded) {
            std::stringstream game;
            mPlayer->mInventory.WriteBin(game);
            mPlayer->mInventory.ReadBin(game);
        }
        getItem()->Place(*mPlayer);
        const SimExplosive* mine = nullptr;
        OzeSimulationMgr::Get()->VisitRing([&mine](const OzeSimController& object) {
            mine = mine ? mine : dynamic_cast<const SimExplosive*>(&object);
        });
        ASSERT_EQ(mine != nullptr, wall >= 0);
        if (mine) {
            EXPECT_NEAR(mine->GetPosition().x, wall, 0.001f);
            const BFVector3 at = mine->GetPosition(), out = mine->GetOrientation().Rotate({1, 0, 0});
            EXPECT_NEAR(out.x, -std::cos(heading), 0.001f);
            EXPECT_FALSE(BFSimScene::Get()->IsSegmentBlocked(at + out * 0.02f, at + out)) << "beam blocked";
            PostToLocalSlot(kMsgLeaveWorld, mine->GetObjectID());
            mThings.Live(0.1f);
        }
    }
}

// Each item only sets off what it has placed itself.
TEST_F(InventoryTest, LockFuserWeldsItsDoorOnTheSecondUse)
{
    OzeGameConstants::Create("Test");
    TestThings::LoadItem<HandHeldItemFile>("claymore.itm");
    TestThings::LoadItem<HandHeldItemFile>("lock_fuser.itm");
    SimHuman& human = *MakeHuman({13, 9, 0}, 0, 1); // in front of the door
    const std::int32_t id = human.GetObjectID();
    Loadout loadout;
    loadout.mSlots[2] = {.kind = Loadout::kHandHeld, .file = "claymore.itm"};
    loadout.mSlots[3] = {.kind = Loadout::kHandHeld, .file = "lock_fuser.itm"};
    OzeSimulationMgr::Get()->CreateInventoryFromLoadout(id, loadout);
    const auto press = [&](std::uint8_t slot) {
        PostToLocalSlot(kMsgSelectItem, id, slot);
        EXPECT_TRUE(human.mInventory.GetCurrentItem()->CanUse(human));
        human.mHands.mIsPlacing = true;
        human.UpdateItemsInUse();
        mThings.Live(0.1f);
    };
    const auto& door = *TestThings::Find<SimDoor>("yard_d_1<door>");
    auto& fuser = dynamic_cast<HandHeldItem&>(*human.mInventory.Get(3));
    fuser.SetUses(1);
    press(2);
    press(3);
    EXPECT_EQ(fuser.GetUsesLeft(), 0);
    EXPECT_FALSE(door.HasFlag(SimDoor::kBlocked));
    press(3);
    EXPECT_TRUE(door.HasFlag(SimDoor::kBlocked));
    EXPECT_FALSE(fuser.CanUse(human));

    auto& claymore = dynamic_cast<HandHeldItem&>(*human.mInventory.Get(2));
    claymore.SetUses(1);
    press(2); // takes the detonator
    PostToLocalSlot(kMsgDeleteGameObject, claymore.FindPlacedCharge(human));
    mThings.Live(0.1f);
    EXPECT_EQ(claymore.FindPlacedCharge(human), -1);
    press(2);
    press(2); // takes the next one's detonator without using it
    EXPECT_NE(claymore.FindPlacedCharge(human), -1);
}

} // namespace
