#include "code/effects/TestDrawnYard.h"

#include "code/data/ItemData.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/os/Files.h"

namespace {

class OzeEffectsMgrTest : public testing::Test {
protected:
    std::uint32_t CountParticlesAt(float time)
    {
        mEffects.Update(time, nullptr);
        std::uint32_t count = 0;
        for (ParticleEffect* const effect : mEffects.GetActive<ParticleEffect>()) {
            count += effect->GetEmitter().GetAliveCount();
        }
        return count;
    }

    EffectFolder mFolder;
    TestGame mGame;
    EffectManager& mEffects = OzeEffectsMgr::Get()->GetEffects();
};

} // namespace

TEST_F(OzeEffectsMgrTest, GrenadeEffectStartsAndEnds)
{
    const auto explode = [](ExplosionVisual visual, bool onlyInAir) {
        PostToLocalSlot(kMsgExplosionEffect, BFVector3{1, 2, 3}, BFVector3{1, 0, 0}, std::uint8_t(visual),
                        std::uint8_t(0), false, onlyInAir, 0.0f);
    };
    explode(ExplosionVisual::SmokeGrenade, false); // its smoke is a separate effect
    explode(ExplosionVisual::Grenade, true);
    EXPECT_TRUE(mEffects.GetActive<ParticleEffect>().empty());
    explode(ExplosionVisual::Grenade, false);
    ASSERT_EQ(mEffects.GetActive<ParticleEffect>().size(), 5u);
    const ParticleEffect& smoke = *mEffects.GetActive<ParticleEffect>()[0];
    EXPECT_EQ(smoke.mPosition, BFVector3(1, 2, 3.4f)); // slightly raised
    CountParticlesAt(1000);
    EXPECT_GT(CountParticlesAt(1070), 50u);
    for (int hits = 0; hits < 20; ++hits) {
        OzeEffectsMgr::Get()->SpawnComposite({}, "Impact_stone");
    }
    CountParticlesAt(1100);
    EXPECT_EQ(smoke.mPosition, BFVector3(1, 2, 3.4f)); // the hits haven't replaced it
    EXPECT_EQ(CountParticlesAt(6000), 0u);
    EXPECT_TRUE(mEffects.GetActive<ParticleEffect>().empty());
}

TEST_F(OzeEffectsMgrTest, DedicatedServerSimulatesSmokeAndBurningPhosphorus)
{
    const TestClock clock;
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    BFGameStateMgr::Get()->SetFlags(BFGameStateMgr::kServer, true);
    mEffects.CreatePersistentSlots(
        dynamic_cast<const ParticleEffectData&>(*effects.FindDefinition("white_cloud26")));
    effects.AddSmokeCloud(1, {5, 0, 0.5f}, nullptr);
    BFGroupNode grenade;
    effects.SpawnFlareEffect(grenade, nullptr);
    const auto wait = [&effects](int seconds) {
        for (int i = 0; i < 10 * seconds; ++i) {
            TestClock::Wait(100);
            effects.Update();
        }
    };
    wait(5);
    EXPECT_GT(mEffects.GetObscurity({0, 0, 1}, {10, 0, 1}, 1), 0.1f);
    EXPECT_TRUE(mEffects.HasEffectsOn(grenade));
    wait(20);
    EXPECT_FALSE(mEffects.HasEffectsOn(grenade));
}

TEST_F(OzeEffectsMgrTest, NamedEffectsTakeParameters)
{
    for (const char* const name : {"pipe_steam", "pipe_steam, scale=2", "no_such_effect", "camerashake(5)"}) {
        PostToLocalSlot(kMsgSpawnNamedEffect, name, BFVector3{1, 2, 3}, BFVector3{-1, 0, 0},
                        std::uint16_t(0));
    }
    const std::vector<ParticleEffect*>& effects = mEffects.GetActive<ParticleEffect>();
    ASSERT_EQ(effects.size(), 2u);
    EXPECT_EQ(effects[0]->mDirection, BFVector3(0, 0, 1));
    CountParticlesAt(0);
    EXPECT_EQ(effects[1]->GetEmitter().mSize, 2 * effects[0]->GetEmitter().mSize);
}

TEST_F(OzeEffectsMgrTest, EveryDefinitionEmitsParticles)
{
    for (ParticleEffectData& definition : mEffects.GetDatabase().GetAll<ParticleEffectData>()) {
        SCOPED_TRACE(definition.mName.GetText());
        mEffects.PrepareDefinition(definition);
        ParticleEffect* const effect = mEffects.AddParticleEffect(ParticleRequest(definition));
        ASSERT_TRUE(effect);
        CountParticlesAt(0);
        std::uint32_t most = 0;
        for (int i = 0; i <= 10; ++i) { // slightly longer than particles are emitted
            const float time = definition.mDelay + 0.125f * float(i) * effect->GetEmitter().mEmissionEnd;
            most = std::max(most, CountParticlesAt(1000 * time));
        }
        EXPECT_GT(most, 0u);
        mEffects.Stop(*effect);
    }
}

TEST_F(OzeEffectsMgrTest, LightSwitchersRestartWithEachMission)
{
    BFMapScene& scene = BFMapScene::Create();
    BFLightSwitcher& switcher = *scene.mSwitchers.emplace_back(std::make_unique<BFLightSwitcher>());
    switcher.Start(600); // started in the last mission
    PostToLocalSlot(kMsgMissionBuilt);
    scene.UpdateLights(0, BFClockMgr::Get()->GetTime() + 1);
    EXPECT_EQ(switcher.GetLightState(), 1u);
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, RemotePlayersDoNotResetScreenEffects)
{
    BFMapScene::Create();
    OzeDisplayMgr::Get()->SetDisplayMode(64, 48);
    PostToLocalSlot(kMsgMissionBuilt);
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.SetMotionView(true);
    PostToLocalSlot(kMsgPlayerTakesObject, 7, GetSlotOfMachine(1));
    EXPECT_TRUE(effects.IsMotionViewActive());
    PostToLocalSlot(kMsgPlayerTakesObject, 7, GetSlotOfMachine(0));
    EXPECT_FALSE(effects.IsMotionViewActive());
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, SavedGamesOnTheSameMapHaveTheirOwnColours)
{
    BFMapScene::Create();
    SaveFile("data/grey.remap", "<preset><colorremap><Row>0</Row><Scale>1</Scale><Bias>0</Bias><Grey>1</Grey>"
                                "</colorremap><lightbloom/><combine/><timing/></preset>");
    SampleFolder::Scan();
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    display.SetDisplayMode(64, 48);
    const auto getColour = [&display](const char* remap) {
        constexpr std::uint32_t kGreen = 0xFF00FF00;
        OzeEffectsMgr::Get()->Notify(1);
        PostToLocalSlot(kMsgSetColourRemap, "", remap);
        PostToLocalSlot(kMsgMissionBuilt);
        display.GetRenderer()->Clear(gfx::ClearTarget, kGreen);
        display.DrawScreenEffects();
        gfx::Device& device = display.GetRenderer()->GetDevice();
        return gfx::TakePicture(device, *device.GetBackBuffer()).At(0, 0);
    };
    const std::uint32_t usual = getColour("");
    EXPECT_NE(getColour("grey.remap"), usual);
    EXPECT_EQ(getColour(""), usual);
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, NewModsReplaceThePicturesOfEffects)
{
    BFMapScene::Create();
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    const auto countLoaded = [] {
        const BFSurfaceManager& pictures = BFRenderer::Get()->GetSurfaceManager();
        return std::ranges::count_if(
            pictures.CollectTextures(BFPerformanceType::Effect), [](const BFSurface* picture) {
                return picture->GetName() == "frost" || picture->GetName() == "fx_cloud";
            });
    };
    PostToLocalSlot(kMsgMissionBuilt);
    EXPECT_TRUE(effects.CreateEffect(
        ParticleRequest(dynamic_cast<const ParticleEffectData&>(*effects.FindDefinition("white_cloud26")))));
    EXPECT_EQ(countLoaded(), 2);
    effects.ReloadDefinitions();
    EXPECT_EQ(countLoaded(), 0);
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, MapEffectsStartFullyDeveloped)
{
    std::istringstream stream;
    std::uint32_t word = 0;
    ASSERT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
    OzeEffectsMgr::Get()->SetUpMapEffects();
    EXPECT_GT(CountParticlesAt(0), 10u);
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, NewMissionEndsTheLastLightningFlash)
{
    std::istringstream stream;
    std::uint32_t word = 0;
    ASSERT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
    TestDrawnYard yard(32, 24);
    BFRoom& store = *BFMapScene::Get()->FindRoomByName("store");
    for (const bool hasSky : {false, true}) {
        ASSERT_TRUE(!hasSky || BFMapScene::Get()->CreateSky("sky.pob"));
        store.SetLightState(1);
        PostToLocalSlot(kMsgMissionBuilt);
        yard.Draw();
        EXPECT_EQ(store.mLightState, 0u) << hasSky;
    }
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, ShadowsAreAsStrongAsTheSunThatReachesTheCaster)
{
    std::istringstream stream;
    std::uint32_t word = 0;
    ASSERT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
    const TestDrawnYard yard(32, 24);
    BFGameStateMgr::Get()->GetOptions()->mVideo.mCharacterShadowDetail = 4;
    PostToLocalSlot(kMsgMissionBuilt);
    Actor& caster = BFMapScene::Get()->CreateActor();
    caster.mNode = CreateSceneNode();
    caster.mNode->SetPosition({5, 8, 1}); // beyond the reach of the yard's lamp
    caster.mNode->UpdateTransform();
    BFRoom& room = *BFMapScene::Get()->FindRoomByName("yard");
    for (const float sunlight : {0.0f, 0.25f, 1.0f}) {
        EXPECT_FLOAT_EQ(OzeEffectsMgr::Get()->AddShadowCaster(caster, room, sunlight, true), sunlight);
    }
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, RoomsCanTurnOffTheFogOfTheMap)
{
    const TestClock clock;
    std::istringstream stream;
    std::uint32_t word = 0;
    ASSERT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
    TestDrawnYard yard(32, 24);
    const auto draw = [&yard] {
        yard.Draw();
        return gfx::TakePicture(yard.GetDevice(), *yard.GetDevice().GetBackBuffer()).argb;
    };
    const auto clear = draw();
    PostToLocalSlot(kMsgSetFog, true, 255u, 255u, 255u, 0.0f, 10.0f, 1.0f);
    EXPECT_NE(draw(), clear);
    BFMapScene::Get()->FindRoomByName("yard")->mFog = {.isOfMap = false, .isOn = false};
    TestClock::Wait(1000); // the longest that a change takes
    EXPECT_EQ(draw(), clear);
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, MuzzleFlashesFitEachViewOfASplitScreen)
{
    BFMapScene::Create();
    TestDrawnYard yard(32, 24);
    const BFRef<BFGroupNode> gun = CreateSceneNode();
    OzeEffectsMgr::Get()->StartWeaponMuzzleFlash(*gun, {.period = 0.1f});
    TestClock::Wait(50); // brightest now
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    for (const int view : {0, 1}) {
        display.SetCameraPosition({view == 0 ? 100.0f : 0.0f, 0, 0});
        display.RefreshCamera();
        display.RenderScene(false, view, 2);
        EXPECT_FLOAT_EQ(gun->GetChildren().front()->GetLocal().scale, view == 0 ? 4 : 1);
    }
    BFMapScene::Destroy();
}

TEST_F(OzeEffectsMgrTest, EffectsAppearInTheRenderedWorld)
{
    std::istringstream stream;
    std::uint32_t word = 0;
    ASSERT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
    TestDrawnYard yard(320, 240);
    const auto draw = [&yard] {
        yard.Draw();
        return gfx::TakePicture(yard.GetDevice(), *yard.GetDevice().GetBackBuffer());
    };
    constexpr std::uint32_t kStone = 36;
    const gfx::Picture before = draw();
    const auto countChanges = [&] {
        TestClock::Wait(16);
        draw();
        TestClock::Wait(100);
        const gfx::Picture after = draw();
        std::ptrdiff_t count = 0;
        for (std::size_t i = 0; i < after.argb.size(); ++i) {
            count += after.argb[i] != before.argb[i];
        }
        return count;
    };
    PostToLocalSlot(kMsgImpactDecal, BFVector3{5, 8, 1.7f}, BFVector3{-1, 0, 0}, kStone << 8);
    const std::ptrdiff_t dust = countChanges();
    EXPECT_GT(dust, 300);
    PostToLocalSlot(kMsgExplosionEffect, BFVector3{7, 8, 0.5f}, BFVector3(),
                    std::uint8_t(ExplosionVisual::Grenade), std::uint8_t(0), false, false, 0.0f);
    EXPECT_GT(countChanges(), 5 * dust);
    OzeEffectsMgr::Get()->Notify(0);
    EXPECT_EQ(countChanges(), 0);
    BFMapScene::Destroy();
}
