// Objects and people of the sample mission in a running game.
#include "code/data/ZoneEntries.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/TestMission.h"
#include "code/script/TestScript.h"
#include "code/shell/hud/HUDAimPanel.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimHelicopter.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <functional>
#include <gmock/gmock.h>
#include <set>

namespace {

class ThingsInPlay : public testing::Test {
protected:
    static void SetUpTestSuite() // shared by all tests, as the game takes long to start
    {
        constexpr std::string_view kList = "<MissionObjectList>";
        std::string text = LoadFile("assets/sample/mission/m01.mis");
        text.insert(text.find(kList) + kList.size(), // adds a flag, which otherwise only matches have
                    R"(<MissionObject VeskId="33" ScriptId="4" Name="Flag" Type="6" ModelFile="ctf_pole.pob")"
                    R"( Pos="11.6;6.6;0;" Facing="0;0;0;1;" ManipulationTime="0"/>)");
        constexpr std::string_view kNames = "<DependencyList>"; // lets scripts use the rope
        text.insert(text.find(kNames) + kNames.size(),
                    R"x(<Object Tag="yard_cloth&lt;sb&gt;rope(1)" ScriptId="3"/>)x");
        sMission = std::make_unique<TestMission>("m01.mis", text);
        PostToLocalSlot(kMsgSetBlindAI, true); // prevents fights
    }
    static void TearDownTestSuite() { sMission = nullptr; }
    static SimHuman& GetPlayer()
    {
        return *SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetLocalPlayerObjectID());
    }
    static SimHuman* FindEnemy()
    {
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            auto* const human = dynamic_cast<SimHuman*>(object.Get());
            if (human && human->mTeam != GetPlayer().mTeam && !human->IsDead() &&
                human->mInventory.GetSelectedWeapon()) {
                return human;
            }
        }
        return nullptr;
    }
    static void SendSquadAway() // the members soon come back
    {
        BFVector3 place = {1.5f, 2, 0};
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            auto* const human = dynamic_cast<SimHuman*>(object.Get());
            if (human && human != &GetPlayer() && human->IsOfPlayersTeam()) {
                human->RequestTeleport(place, true, 0);
                place.y += 1;
            }
        }
    }
    template <class Thing> static Thing* Find()
    {
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            if (auto* const thing = dynamic_cast<Thing*>(object.Get())) {
                return thing;
            }
        }
        return nullptr;
    }

    static inline std::unique_ptr<TestMission> sMission;
};

TEST_F(ThingsInPlay, MinesTriggerOnEnemies)
{
    const struct {
        const char* file;
        BFVector3 place;
        bool isDeadly;
    } kMines[] = {{"proximity_flash_mine.itm", {3.5f, 3, 0}, false},
                  {"laser_tripmine.itm", {0.05f, 3, 0.7f}, true}};
    GetPlayer().RequestTeleport({14.5f, 8, 0}, true, 0); // behind a wall
    for (const auto& [file, place, isDeadly] : kMines) {
        SCOPED_TRACE(file);
        SimHuman* const victim = FindEnemy();
        ASSERT_TRUE(victim);
        victim->RequestTeleport({12.5f, 9, 0}, true, 0);
        const std::int32_t id =
            OzeSimulationMgr::PlaceItem(file, place, {}, GetPlayer().GetObjectID(), -1, -1);
        const auto* const mine = dynamic_cast<SimExplosive*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
        ASSERT_TRUE(mine);
        sMission->Live(2.5f);
        EXPECT_TRUE(mine->IsInWorld());
        victim->RequestTeleport({2.5f, 3, 0}, true, 0);
        EXPECT_TRUE(sMission->LiveUntil([mine] { return !mine->IsInWorld(); }, 2));
        EXPECT_EQ(victim->IsDead(), isDeadly);
        EXPECT_TRUE(isDeadly || victim->GetStunFactor() > 0);
    }
}

TEST_F(ThingsInPlay, MuzzleFlashAppearsAtTheHeldGun)
{
    const SimHuman* const enemy = FindEnemy();
    ASSERT_TRUE(enemy);
    const auto& gun = dynamic_cast<const Firearm&>(*enemy->mInventory.GetSelectedWeapon());
    gun.GetModel()->SetPosition({50, 0, 0}); // several people share it: it stays where it was last drawn
    gun.GetModel()->UpdateTransform();
    OzeEffectsMgr::Get()->StartGunFlash(*enemy, gun);
    const BFGroupNode& hand = *enemy->mHands.mWeaponNode->AsGroup();
    const BFVector3 flash = hand.GetChildren().back()->GetWorld().position;
    EXPECT_LT(BFVector3::Distance(flash, enemy->GetTargetPoint()), 2);
    gun.GetModel()->SetPosition({});
}

TEST_F(ThingsInPlay, RamIsInHandWhenTheDoorFliesOpen)
{
    constexpr std::size_t kHandsAndGun = 3, kRamInHand = 1;
    SimHuman& player = GetPlayer();
    SimDoor& door = *Find<SimDoor>();
    FPWMotionControlMixer& view = OzeSimulationMgr::Get()->GetCamera(0)->GetWeaponView();
    const auto liveUntil = [&](const auto& test, float seconds) {
        return sMission->LiveUntil(
            [&] { // the game does this when it draws
                view.Follow(player);
                view.Update(BFClockMgr::Get()->GetFrameTime());
                return test();
            },
            seconds);
    };
    const auto isInView = [&view](ViewMotionSlot slot) { return view.IsControllerActive(std::size_t(slot)); };
    const auto isResting = [&] { return isInView(ViewMotionSlot::kIdle); };
    const auto getMuzzle = [&view] {
        BFVector3 muzzle;
        view.GetPointInView("muzzleflashpoint_attachment", muzzle);
        return muzzle;
    };
    const auto press = [&](std::uint16_t key) {
        for (const bool isDown : {true, false}) {
            PostToLocalSlot(key, player.GetObjectID(), isDown);
        }
    };
    TestListener hits{kMsgDoorBattered};
    OzeSimulationMgr::Get()->CreateInventoryForHuman(player.GetObjectID(), "squad_3.wsf");
    PostToLocalSlot(kMsgSelectItem, player.GetObjectID(), std::uint8_t(Inventory::kFirstItem + 1));
    player.RequestTeleport({12.9f, 9, 0}, true, 0);
    for (const char* const gun : {"rifle", "pistol"}) {
        SCOPED_TRACE(gun);
        SendSquadAway(); // they may block the door
        press(kMsgToggleWeaponZoom);
        EXPECT_TRUE(liveUntil(isResting, 2));
        door.Reset();
        const BFVector3 muzzle = getMuzzle();
        press(kMsgUseItem);
        liveUntil([] { return true; }, 1); // a single frame
        EXPECT_LT(BFVector3::Distance(getMuzzle(), muzzle), 0.1f) << "must not jump down from the sight";
        press(kMsgUseItem); // a second press in haste
        const auto isHit = [&] {
            if (!hits.Take().empty()) {
                return true;
            }
            if (door.GetOpeningAngle() > 0) { // opened by a guard
                door.Reset();
            }
            return false;
        };
        ASSERT_TRUE(liveUntil(isHit, 2));
        EXPECT_TRUE(isInView(ViewMotionSlot::kUseRam));
        EXPECT_EQ(view.GetNode().GetChildren().size(), kHandsAndGun + kRamInHand);
        EXPECT_FALSE(player.mHands.mWeaponNode) << "the ram needs both hands";
        view.Follow(*FindEnemy());
        EXPECT_TRUE(liveUntil([] { return true; }, 1));
        EXPECT_TRUE(isInView(ViewMotionSlot::kUseRam)) << "must also play after switching to the player";
        EXPECT_TRUE(liveUntil(isResting, 2));
        EXPECT_EQ(view.GetNode().GetChildren().size(), kHandsAndGun);
        EXPECT_TRUE(player.mHands.mWeaponNode);
        press(kMsgToggleWeapon);
        liveUntil([] { return false; }, 1);
    }
    door.Reset();
}

// The second attempt begins while the player's hand is still moving back from the first.
TEST_F(ThingsInPlay, InterruptedDefusingRestartsAtOnceUnlessASceneBegins)
{
    SimHuman& player = GetPlayer();
    const auto press = [&player](bool on) {
        PostToLocalSlot(kMsgPerformAction, player.GetObjectID(), on);
        sMission->Live(0.1f);
    };
    PostToLocalSlot(kMsgToggleSquadHold, player.GetObjectID(), true); // keeps the squad away from the bomb
    player.RequestTeleport({5, 9, 0}, true, 0);
    player.SetAimPitch(1.2f);
    const std::int32_t id = OzeSimulationMgr::PlaceItem("c4.itm", {5.4f, 9, 0}, {}, -1, -1, -1);
    const auto* const bomb = OzeSimulationMgr::Get()->GetSimObjectFromID(id);
    for (const bool hasScene : {true, false}) {
        SCOPED_TRACE(hasScene);
        press(true);
        sMission->Live(1);
        press(false);
        PostToLocalSlot(kMsgPerformAction, player.GetObjectID(), true);
        if (hasScene) {
            player.SetCinematicScripted(true);
            press(false);
            player.SetCinematicScripted(false);
        }
        sMission->Live(OzeGameConstants::kExplosiveUseTime + 1);
        EXPECT_EQ(bomb->IsInWorld(), hasScene);
    }
    press(false);
}

TEST_F(ThingsInPlay, ScriptSendsPassengersDownTheRope)
{
    SimHuman& player = GetPlayer();
    PostToLocalSlot(kMsgBoardHelicopter, Find<SimHelicopter>()->GetObjectID(), player.GetObjectID());
    ASSERT_TRUE(LoadTestScript(AssembleTestScript("block 1 Tick once \n call SlideDownRope -1 3 \n end")));
    const HumanControls& controls = player.mState.mControls;
    const Item& gun = *player.mInventory.GetSelectedWeapon();
    sMission->GetInput().Button(1, true);
    EXPECT_TRUE(sMission->LiveUntil([&] { return gun.IsInUse(); }, 0.5f));
    EXPECT_TRUE(sMission->LiveUntil([&] { return controls.mIsOnRope; }, 2));
    EXPECT_FALSE(gun.IsInUse()) << "hands are on the rope";
    sMission->GetInput().Button(1, false);
    EXPECT_FALSE(player.mSeat.IsTaken());
    EXPECT_GT(controls.mPosition.z, 4);
    constexpr float kLongest = 8; // usually 1 s, but the rope may still swing after another test
    EXPECT_TRUE(sMission->LiveUntil([&] { return !controls.IsClimbing(); }, kLongest));
    sMission->Live(0.5f);
    EXPECT_NEAR(player.GetPosition().z, 0, 0.1f);
}

TEST_F(ThingsInPlay, RopeSoundEndsWithTheSlide)
{
    auto* const rope = dynamic_cast<SimSoftBody*>(OzeScriptMgr::Get()->FindObject(3));
    SimHuman& human = *FindEnemy();
    const std::function<void()> kEnds[] = {[&] { human.RequestTeleport({3, 7, 0}, false, 0); },
                                           [&] { rope->Furl(true); },
                                           [&] { human.ApplyDamage({.mKind = kFatalDamage}); }};
    for (const auto& end : kEnds) {
        rope->Furl(false);
        PostToLocalSlot(kMsgSetPosition, human.GetObjectID(), rope->GetCloth().GetPoints()[0],
                        rope->GetRoom()->GetID(), true);
        PostToLocalSlot(kMsgSetRopeState, human.GetObjectID(), true);
        sMission->Live(0.1f);
        EXPECT_TRUE(human.mUseSound);
        end();
        EXPECT_TRUE(sMission->LiveUntil([&] { return !human.mUseSound; }, 2));
        PostToLocalSlot(kMsgSetRopeState, human.GetObjectID(), false);
    }
}

TEST_F(ThingsInPlay, HelicopterCarriesThePlayerAndFires)
{
    struct Marks { // counts impacts near the target
        Marks() { OzeMessageMgr::Get()->RegisterHandler(kMsgImpactDecal, {this, &Marks::Hear}); }
        ~Marks() { OzeMessageMgr::Get()->UnregisterHandler(kMsgImpactDecal, this); }
        void Hear(const BFGameMessage& message)
        {
            BFVector3 point;
            count += message.Get(0, point) && BFVector3::Distance(point, target) < 2;
        }
        BFVector3 target = {4, 10, 0};
        int count = 0;
    } marks;
    auto* const helicopter = Find<SimHelicopter>();
    ASSERT_TRUE(helicopter);
    ASSERT_GE(helicopter->CountSeats(), 1u);
    SimHuman& player = GetPlayer();
    const std::int32_t id = helicopter->GetObjectID();
    PostToLocalSlot(kMsgBoardHelicopter, id, player.GetObjectID());
    PostToLocalSlot(kMsgHelicopterTarget, id, marks.target);
    PostToLocalSlot(kMsgHelicopterStartShooting, id);
    sMission->Live(1);
    EXPECT_GE(marks.count, 5);
    PostToLocalSlot(kMsgHelicopterStopShooting, id);
    const BFVector3 start = player.GetPosition();
    EXPECT_GT(start.z, 7);
    PostToLocalSlot(kMsgContinueHelicopterPath, id);
    const std::uint16_t sits = player.mMixer->GetMotionId(HumanMotionSlot::kIdle);
    float farthest = 0;
    for (int i = 0; i < 10; ++i) {
        sMission->Live(0.5f);
        farthest = std::max(farthest, BFVector3::Distance(player.GetPosition(), start));
        EXPECT_EQ(player.mMixer->GetMotionId(HumanMotionSlot::kIdle), sits) << "must stay seated";
        EXPECT_LT(BFVector3::Distance(player.GetPosition(), helicopter->GetSeatPosition(0)), 0.5f);
    }
    EXPECT_GT(farthest, 3);
    player.RequestTeleport({2.5f, 9.5f, 0}, true, 0);
    sMission->Live(1);
    EXPECT_LT(BFVector3::Distance(player.GetPosition(), {2.5f, 9.5f, 0}), 0.5f);
    EXPECT_FALSE(player.mSeat.IsTaken());
    EXPECT_FALSE(player.IsDead());
}

TEST_F(ThingsInPlay, BloodKeepsTheBodyMeshConsistent)
{
    const SimHuman& guard = *FindEnemy();
    std::vector<BFModelNode*> models;
    guard.mNode->AsGroup()->CollectModels(models, true, false);
    const auto visitParts = [&models](const auto& visit) {
        for (BFModelNode* const each : models) {
            const auto* const model = dynamic_cast<const BFPolygonalModelBase*>(each);
            for (std::uint32_t i = 0; model && i < model->GetSubMeshCount(); ++i) {
                visit(model->GetPart(i));
            }
        }
    };
    int before = 0, after = 0;
    visitParts([&before](const BFPolygonalGeometry&) { ++before; });
    for (const HumanBone bone : {HumanBone::Stomach, HumanBone::Head}) {
        OzeEffectsMgr::Get()->SpawnBloodHit(guard, std::size_t(bone), guard.GetBonePoint(bone), {1, 0, 0});
    }
    visitParts([&after](const BFPolygonalGeometry& part) {
        const std::size_t planes = part.Get<kFacePlanes>().size();
        EXPECT_TRUE(planes == 0 || planes == part.GetFaceCount());
        ++after;
    });
    EXPECT_GT(after, before);
}

TEST_F(ThingsInPlay, BloodShowsAtAllLevelsOfDetailUntilRemoved)
{
    const SimHuman& guard = *FindEnemy();
    const auto countParts = [&guard](std::size_t levelOfDetail) {
        guard.mMixer->SetLevelOfDetail(levelOfDetail);
        return guard.mMixer->GetManager().GetCharacter(0, 0)->GetSubMeshCount();
    };
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.RemoveNodeDecals(*guard.mNode->AsGroup());
    const std::uint32_t clean = countParts(0);
    countParts(1);
    const auto bone = HumanBone::Stomach;
    effects.SpawnBloodHit(guard, std::size_t(bone), guard.GetBonePoint(bone), {1, 0, 0});
    EXPECT_GT(countParts(0), clean);
    countParts(1);
    effects.RemoveNodeDecals(*guard.mNode->AsGroup());
    EXPECT_EQ(countParts(0), clean);
}

TEST_F(ThingsInPlay, SteamStopsWhileItsObjectIsOutOfTheWorld)
{
    auto* const box =
        dynamic_cast<SimDynamic*>(OzeSimulationMgr::Get()->FindControllerByName("yard_box<dyn>"));
    ASSERT_TRUE(box);
    const EffectManager& effects = OzeEffectsMgr::Get()->GetEffects();
    std::vector<BFHelperPoint>& points = box->mNode->AsGroup()->FindFirstModel(true)->GetHelperPoints();
    points.push_back({"pipe_steam"});
    const auto steams = [&] { return effects.HasEffectsOn(*box->mNode); };
    const auto tell = [box](std::uint16_t id) { PostToLocalSlot(id, box->GetObjectID()); };
    tell(kMsgEnterWorld);
    EXPECT_TRUE(steams());
    std::stringstream saved;
    box->WriteBin(saved);
    tell(kMsgLeaveWorld);
    EXPECT_FALSE(steams());
    box->ReadBin(saved);
    EXPECT_TRUE(steams());
    points.back().name = "[a]pipe_steam";
    tell(kMsgEnterWorld);
    EXPECT_FALSE(steams());
    tell(kMsgStartObjectAnimating);
    EXPECT_TRUE(steams());
    points.pop_back();
    tell(kMsgStopObjectAnimating);
}

TEST_F(ThingsInPlay, BlownOffDoorKeepsItsBulletHoles)
{
    auto* const door = Find<SimDoor>();
    ASSERT_TRUE(door);
    constexpr std::uint32_t kBrick = 40;
    const BFVector3 centre = door->mBox.GetCenter();
    DamageInfo shot;
    shot.mKind = kBulletDamage;
    shot.mPart = kBrick << 8;
    shot.mPoint = {door->mBox.min.x, centre.y, centre.z};
    shot.mNormal = {-1, 0, 0};
    door->OnDamage(shot);
    BFGroupNode& whole = *door->mNode->AsGroup();
    std::vector<BFGroupNode*> holes;
    whole.CollectGroupsNamed("managed_decal", holes, true);
    ASSERT_EQ(holes.size(), 1u);
    const BFRef<BFGroupNode> hole(holes[0]);
    door->BreachByHuman(GetPlayer());
    EXPECT_TRUE(door->IsDead());
    ASSERT_TRUE(hole->GetParent());
    EXPECT_NE(hole->GetParent(), &whole);
}

TEST_F(ThingsInPlay, HudGraphicsAreLoaded)
{
    OzeUIDataMgr& data = *OzeUIDataMgr::Get();
    for (const int side : {1, 2}) {
        EXPECT_TRUE(data.GetTeamGraphic(side));
    }
    EXPECT_NE(data.GetTeamGraphic(1), data.GetTeamGraphic(2));
    EXPECT_TRUE(data.GetSniperIndicator());
}

TEST_F(ThingsInPlay, SavedGameKeepsTheFlagCarrierAndScriptedChanges)
{
    const auto getZone = []() -> SetupFileZoneEntry& {
        return *OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileZoneEntry>().begin();
    };
    const BFVector3 moved = {1, 2, 3};
    getZone().mPos0 = moved;
    getZone().mDeathDirection = true;
    OzeRulesMgr::Get()->SetGameTimer(100);
    PostToLocalSlot(kMsgSetDesignatedTarget, FindEnemy()->GetObjectID());
    const std::int32_t id = Find<SimCTFObject>()->GetObjectID();
    PostToLocalSlot(kMsgReturnCaptureObject, id, true); // a squad member may have taken it
    const BFVector3 home = Find<SimCTFObject>()->GetPosition();
    PostToLocalSlot(kMsgManipulateObject, id, GetPlayer().GetObjectID(), std::uint8_t(kUseStarted));
    ASSERT_EQ(Find<SimCTFObject>()->GetCarrier(), GetPlayer().GetObjectID());
    GetPlayer().RequestTeleport({3, 9, 0}, true, 0);
    sMission->Live(1);
    OzeStateMgr& state = *OzeStateMgr::Get();
    ASSERT_TRUE(state.SaveGame("Flag", "flag.sav"));
    Find<SimCTFObject>()->DropByCarrier(GetPlayer().GetObjectID());
    sMission->Live(0.1f);

    ASSERT_TRUE(state.LoadGame("flag.sav"));
    state.EnterLoadedGame();
    TestListener hud{kMsgStartHudTimer, kMsgSetDesignatedTarget};
    PostToLocalSlot(kMsgLoadGameFromBuffer); // in the game, the loading screen sends this
    sMission->Live(1);
    EXPECT_EQ(getZone().mPos0, moved);
    EXPECT_TRUE(getZone().mDeathDirection);
    EXPECT_THAT(hud.Take(), testing::UnorderedElementsAre(kMsgStartHudTimer, kMsgSetDesignatedTarget));
    OzeRulesMgr::Get()->SetGameTimer(0);
    const SimCTFObject& flag = *Find<SimCTFObject>();
    EXPECT_EQ(flag.GetCarrier(), GetPlayer().GetObjectID());
    GetPlayer().RequestTeleport({3, 6, 0}, true, 0);
    sMission->Live(0.5f);
    EXPECT_LT(BFVector3::Distance(flag.GetPosition(), GetPlayer().GetPosition()), 2) << "must be carried";
    PostToLocalSlot(kMsgReturnCaptureObject, flag.GetObjectID(), true);
    EXPECT_LT(BFVector3::Distance(flag.GetPosition(), home), 0.1f);
}

TEST_F(ThingsInPlay, RocketsStillTrailSmokeAfterALoad)
{
    auto& file = *OzeDataMgr::Get()->FindDataFile<ProjectileFile>("frag.prj");
    const ProjectileClass usual = std::exchange(file.mProjectileClass, ProjectileClass::NotGrenade);
    const std::int32_t id =
        OzeSimulationMgr::LaunchProjectile("frag.prj", {5, 9, 1}, {0, 0, 3}, -1, *GetPlayer().GetRoom());
    const auto smokes = [id] {
        const BFXformObject& rocket = *OzeSimulationMgr::Get()->GetSimObjectFromID(id)->mNode;
        return OzeEffectsMgr::Get()->GetEffects().HasEffectsOn(rocket);
    };
    EXPECT_TRUE(smokes());
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_TRUE(smokes());
    PostToLocalSlot(kMsgReturnToPool, id);
    file.mProjectileClass = usual;
}

TEST_F(ThingsInPlay, EachGunAttachmentHasItsOwnViewModel)
{
    OzeUIDataMgr& data = *OzeUIDataMgr::Get();
    for (const auto& entry : std::filesystem::directory_iterator("data/equip")) {
        const auto* const gun = OzeDataMgr::Get()->FindDataFile<GunFile>(entry.path().filename().c_str());
        std::set<int> models = {-1};
        for (std::size_t i = 0; gun && i < gun->mAttachments.size(); ++i) {
            const ItemConstants::RenderData& render = gun->mAttachments[i].mRender;
            if (gun->mAttachments[i].mAvailable &&
                AttachmentSlot(i) != AttachmentSlot::SniperScope) { // sniper rifles always have one
                const int model = data.CreateFPItem({.file = render.mFPModelFile,
                                                     .motionSet = render.mFPMotionSetDir,
                                                     .hasOneLevel = !gun->mIsPrimary});
                EXPECT_TRUE(models.insert(model).second) << entry.path() << ": " << i;
            }
        }
    }
}

TEST_F(ThingsInPlay, RedDotLightsUpOnceTheGunIsRaised)
{
    const SimHuman& player = GetPlayer();
    const std::int32_t id = player.GetObjectID();
    const auto isLit = [&player] {
        FPWMotionControlMixer& view = OzeSimulationMgr::Get()->GetCamera(0)->GetWeaponView();
        view.Follow(player); // the game does this when it draws
        view.Update(BFClockMgr::Get()->GetFrameTime());
        HUDStatus::Refresh();
        return HUDStatus::Get().looksThroughRedDot;
    };
    sMission->Live(1.5f); // the player may still be changing weapons
    Inventory::SendMessageAdd(id, 0, *OzeDataMgr::Get()->FindDataFile<GunFile>("as9.gun"), Firearm::kClassID,
                              std::uint32_t(AttachmentSlot::RedDot));
    PostToLocalSlot(kMsgSelectWeapon, id, std::uint8_t(0));
    EXPECT_FALSE(sMission->LiveUntil(isLit, 1));
    PostToLocalSlot(kMsgToggleWeaponZoom, id, true);
    EXPECT_FALSE(sMission->LiveUntil(isLit, 0.15f)) << "the gun is still coming up";
    EXPECT_TRUE(sMission->LiveUntil(isLit, 0.2f));
    PostToLocalSlot(kMsgToggleWeaponZoom, id, true);
}

TEST_F(ThingsInPlay, HeldGunIsOnlyBrightInTheSun)
{
    FPWMotionControlMixer& view = OzeSimulationMgr::Get()->GetCamera(0)->GetWeaponView();
    const auto getLight = [&view](const BFVector3& place) {
        GetPlayer().RequestTeleport(place, true, 0);
        sMission->LiveUntil(
            [&view] {
                view.Follow(GetPlayer());
                view.Update(BFClockMgr::Get()->GetFrameTime());
                return false;
            },
            3);
        return view.GetNode().GetPassEntries().back().light->mDiffuse.red;
    };
    EXPECT_GT(getLight({6.5f, 9.5f, 0}), 1);
    EXPECT_LT(getLight({12, 9, 0}), 1) << "only the lamp by the door must light it";
}

TEST_F(ThingsInPlay, ScopeMeasuresThroughPanesButNotThroughShutDoors)
{
    struct Panel : HUDAimPanel {
        using HUDAimPanel::Refresh;
    } panel;
    panel.AddChild(BFRef<BFComponent>::Take(new BFLabel));
    const struct {
        BFVector3 place;
        const char* text;
    } kCases[] = {{{12, 4.4f, 0}, "10M"}, {{11.5f, 9, 0}, "2M"}};
    Find<SimDoor>()->Reset();
    for (const auto& [place, text] : kCases) {
        GetPlayer().RequestTeleport(place, true, 0);
        sMission->Live(0.5f);
        HUDStatus::Refresh();
        panel.Refresh();
        EXPECT_EQ(dynamic_cast<BFLabel&>(*panel.GetChild(0)).GetText(), text);
    }
}

// Whatever the player does next, the gun must never jump, and it must kick when fired.
TEST_F(ThingsInPlay, HeldGunMovesSmoothlyBetweenActions)
{
    constexpr float kFarthest = 0.1f; // movement in one frame
    const std::int32_t id = GetPlayer().GetObjectID();
    FPWMotionControlMixer& view = OzeSimulationMgr::Get()->GetCamera(0)->GetWeaponView();
    BFVector3 muzzle;
    float step = 0;
    const auto look = [&] { // the game does this when it draws
        const BFVector3 last = muzzle;
        view.Follow(GetPlayer());
        view.Update(BFClockMgr::Get()->GetFrameTime());
        view.GetPointInView("muzzleflashpoint_attachment", muzzle);
        step = std::max(step, BFVector3::Distance(muzzle, last));
        return false;
    };
    const auto isInView = [&view](ViewMotionSlot slot) { return view.IsControllerActive(std::size_t(slot)); };
    const auto press = [id](std::uint16_t key, bool isDown = true) { PostToLocalSlot(key, id, isDown); };
    Inventory::SendMessageAdd(id, 0, *OzeDataMgr::Get()->FindDataFile<GunFile>("as9.gun"), Firearm::kClassID,
                              std::uint32_t(AttachmentSlot::RedDot));
    Inventory::SendMessageAdd(id, Inventory::kFirstItem,
                              *OzeDataMgr::Get()->FindDataFile<ProjectileFile>("smokemulti.prj"),
                              ProjectileItem::kClassID, 0);
    PostToLocalSlot(kMsgSelectWeapon, id, std::uint8_t(0));
    PostToLocalSlot(kMsgSelectItem, id, std::uint8_t(Inventory::kFirstItem));
    sMission->LiveUntil(look, 2);
    Firearm& gun = *GetPlayer().mInventory.GetSelectedWeapon();
    gun.SetState(10, 90, RateOfFireSelector::kFullAuto, std::uint32_t(AttachmentSlot::RedDot));
    step = 0;

    press(kMsgFireWeapon);
    sMission->LiveUntil(look, 0.2f);
    press(kMsgToggleWeaponZoom);
    sMission->LiveUntil(look, 0.4f);
    EXPECT_TRUE(isInView(ViewMotionSlot::kFireOn)) << "must still be firing";
    press(kMsgFireWeapon, false);
    for (const float wait : {0.1f, 0.1f, 0.1f, 0.5f}) { // in quick succession; the last one raises the gun
        press(kMsgToggleWeaponZoom);
        sMission->LiveUntil(look, wait);
    }
    const Item& grenades = *GetPlayer().mInventory.GetCurrentItem();
    const int uses = grenades.GetUsesLeft();
    press(kMsgUseItem);
    press(kMsgUseItem, false);
    sMission->LiveUntil(look, 0.5f);
    EXPECT_TRUE(isInView(ViewMotionSlot::kReady)) << "must be throwing";
    press(kMsgUseItem); // waits until the arm is free
    press(kMsgUseItem, false);
    ASSERT_TRUE(sMission->LiveUntil([&] { return look() || grenades.GetUsesLeft() == uses - 2; }, 3));
    EXPECT_TRUE(isInView(ViewMotionSlot::kReady)) << "must be throwing again";
    press(kMsgFireWeapon); // waits, too
    ASSERT_TRUE(sMission->LiveUntil([&] { return look() || gun.IsInUse(); }, 1));
    EXPECT_TRUE(isInView(ViewMotionSlot::kFireOn)) << "must fire straight after throwing";
    press(kMsgFireWeapon, false);
    sMission->LiveUntil(look, 1);

    press(kMsgReload);
    ASSERT_TRUE(sMission->LiveUntil([&] { return look() || gun.IsMagazineFull(); }, 4));
    EXPECT_TRUE(isInView(ViewMotionSlot::kReload));
    press(kMsgFireWeapon);
    sMission->LiveUntil(look, 0.1f);
    EXPECT_TRUE(isInView(ViewMotionSlot::kFireOn)) << "must fire as soon as possible";
    press(kMsgFireWeapon, false);
    EXPECT_LT(step, kFarthest);

    gun.SetState(10, 90, RateOfFireSelector::kSingleShot, std::uint32_t(AttachmentSlot::RedDot));
    press(kMsgToggleWeaponZoom);
    sMission->LiveUntil(look, 0.05f);
    press(kMsgReload);
    ASSERT_TRUE(sMission->LiveUntil([&] { return look() || gun.IsMagazineFull(); }, 4));
    press(kMsgFireWeapon);
    sMission->LiveUntil(look, 0.1f);
    EXPECT_TRUE(isInView(ViewMotionSlot::kFire)) << "must fire straight after aiming, too";
    press(kMsgFireWeapon, false);
    press(kMsgToggleWeaponZoom);

    press(kMsgReload);
    sMission->LiveUntil(look, 0.5f);
    view.LookAway(); // as during a scene
    sMission->Live(4);
    look();
    EXPECT_TRUE(isInView(ViewMotionSlot::kIdle));
}

TEST_F(ThingsInPlay, PeopleDropStraightDownFromAFlyingHelicoptersRope)
{
    const SimHuman& player = GetPlayer();
    ASSERT_TRUE(
        LoadTestScript(AssembleTestScript("block 1 Tick once \n call HelicopterContinuePath 2 \n"
                                          "call StartTimer 1 2 \n end \n"
                                          "block 1 TimerExpired 1 \n call SlideDownRope -1 3 \n end")));
    ASSERT_TRUE(sMission->LiveUntil([&] { return player.mState.mControls.mIsOnRope; }, 4));
    sMission->Live(3);
    dynamic_cast<SimSoftBody*>(OzeScriptMgr::Get()->FindObject(3))->Furl(true);
    const BFVector3 place = player.GetPosition();
    EXPECT_TRUE(sMission->LiveUntil([&] { return !player.mState.mControls.IsClimbing(); }, 3));
    const BFVector3 end = player.GetPosition();
    EXPECT_NEAR(end.x, place.x, 0.5f);
    EXPECT_NEAR(end.y, place.y, 0.5f) << "must not return to where the slide began";
}

TEST_F(ThingsInPlay, FirstPersonModelsAreReloadedForEachMission) // a mod may have replaced them
{
    OzeUIDataMgr& data = *OzeUIDataMgr::Get();
    const BFString gun = "fp_rifle.chr";
    std::uint32_t index = 0;
    EXPECT_GE(data.CreateFPItem({.file = gun, .motionSet = "rifle"}), 0);
    EXPECT_TRUE(data.FindFPItem(gun, index));
    PostToLocalSlot(kMsgResetMission, false, false); // ends the mission, so this test comes last
    EXPECT_FALSE(data.FindFPItem(gun, index));
}

} // namespace
