#include "common/code/effects/EffectManager.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/view/TestRenderer.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>

namespace {

std::string MakeEmitterFile(std::uint32_t particles)
{
    constexpr std::uint32_t kGroup = 47, kEmitter = 51, kTreeVersion = 5;
    const auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    emitter->mGeometryKind = BFParticleSettings::kSprites;
    emitter->mLifetime = 1;
    emitter->mSize = 2;
    emitter->mEmissionEnd = 0.1f;
    emitter->mTimeSpanEnd = 10;
    emitter->SetRange(0, 10);
    emitter->AllocateParticles(particles);
    std::ostringstream chunk;
    emitter->SaveChunk(chunk);
    const std::string node =
        Chunk(kEmitter, BFParticleEmitter::kChunkVersion, "emitter", Bytes(std::uint8_t(0), chunk.str()));
    const std::string root =
        Chunk(kGroup, 1, "root",
              Bytes(BFString(), std::array<float, 12>{1, 0, 0, 0, 1, 0, 0, 0, 1}, std::uint32_t(1), node));
    const std::string tree = Bytes(std::uint32_t(1), Chunk(kNodeTreeChunk, 1, "nodes", {}), root);
    return Bytes(BFString("BeginPOB"), std::uint64_t(0), BFString("BeginModel"),
                 Chunk(kMaterialListChunk, 2, "materials", Bytes(std::uint64_t(0))),
                 Chunk(kGeometryListChunk, 1, "geometry", Bytes(std::uint32_t(0))), BFString("EndModel"),
                 Chunk(kNodeTreeChunk, kTreeVersion, "tree", tree));
}

class EffectManagerTest : public testing::Test {
protected:
    EffectManagerTest()
    {
        BFRandom::GetShared().Seed(1);
        TestFolder::Write("data/few.pob", MakeEmitterFile(10));
        TestFolder::Write("data/many.pob", MakeEmitterFile(97));
        EffectDB database;
        for (const char* const name : {"few", "many"}) {
            ParticleEffectData definition;
            definition.mName = name;
            definition.mEmitter = definition.mName + ".pob";
            definition.mDuration = 2;
            database.GetAll<ParticleEffectData>().Append(definition);
        }
        CompositeEffectData impact;
        impact.mTypes.Append(EffectDB::GetTypeCode(22));
        impact.mParts.Append({.mName = "few"});
        database.GetAll<CompositeEffectData>().Append(impact);
        std::ostringstream file;
        database.WriteBin(file);
        TestFolder::Write("data/effectdb.edb", file.str());
        BFFileSystem::Get().BuildRoots("data/");
        EXPECT_TRUE(mManager.LoadEffectDatabase("effectdb.edb"));
        mManager.BuildEffectTables();
        mManager.MarkSharedResources();
    }

    ParticleEffectData& Get(const char* name)
    {
        return dynamic_cast<ParticleEffectData&>(*mManager.GetDatabase().FindByName(name));
    }
    ParticleRequest Prepare(const char* name)
    {
        mManager.PrepareDefinition(Get(name));
        return ParticleRequest(Get(name));
    }
    std::size_t CountAt(float time)
    {
        mManager.Update(time, nullptr);
        return mManager.GetActive<ParticleEffect>().size();
    }

    TestLog mLog;
    TestFolder mFolder;
    TestRenderer mRenderer;
    EffectManager mManager;
};

} // namespace

TEST_F(EffectManagerTest, EffectsWaitRespawnAndEnd)
{
    ParticleRequest request = Prepare("few");
    request.mDelay = 500;
    request.mScale = 3;
    request.mRespawnCount = 1;
    request.mRespawnMinTime = request.mRespawnMaxTime = 100;
    ParticleEffect* const effect = mManager.AddParticleEffect(request);
    ASSERT_TRUE(effect);
    const BFParticleEmitter& emitter = effect->GetEmitter();
    CountAt(1000);
    CountAt(1400);
    EXPECT_EQ(emitter.GetAliveCount(), 0u);
    CountAt(1500);
    CountAt(1700); // all particles spawn within one frame
    EXPECT_GE(emitter.GetAliveCount(), 9u);
    EXPECT_EQ(emitter.mSize, 6);
    CountAt(3000);
    EXPECT_EQ(CountAt(3600), 1u); // respawns
    EXPECT_EQ(emitter.GetAliveCount(), 0u);
    CountAt(3700);
    CountAt(3800);
    CountAt(3900);
    EXPECT_GE(emitter.GetAliveCount(), 9u);
    EXPECT_EQ(CountAt(5600), 1u);
    EXPECT_EQ(CountAt(5800), 0u);
}

TEST_F(EffectManagerTest, EffectMayHaveBegunInThePast)
{
    ParticleRequest request = Prepare("few");
    const auto countAfter = [&](float time) {
        request.mDelay = -time;
        const ParticleEffect& effect = *mManager.AddParticleEffect(request);
        CountAt(0);
        return effect.GetEmitter().GetAliveCount();
    };
    EXPECT_GE(countAfter(500), 9u);
    EXPECT_EQ(countAfter(1500), 0u) << "particles only live for a second";
}

TEST_F(EffectManagerTest, GrowsAndFades)
{
    ParticleRequest request = Prepare("few");
    request.mDuration = 1000;
    request.mGrow = request.mFade = 500;
    const BFParticleEmitter& emitter = mManager.AddParticleEffect(request)->GetEmitter();
    std::vector<float> sizes;
    for (const float time : {0.0f, 250.0f, 500.0f, 1000.0f, 1500.0f, 1750.0f}) {
        CountAt(time);
        sizes.push_back(emitter.mSize);
    }
    EXPECT_THAT(sizes, testing::ElementsAre(0, 1, 2, 2, 2, 1));
}

TEST_F(EffectManagerTest, FullPoolReusesItsOldestEffect)
{
    const ParticleRequest request = Prepare("few");
    std::vector<ParticleEffect*> effects;
    for (int i = 0; i < 20; ++i) {
        effects.push_back(mManager.AddParticleEffect(request));
        CountAt(float(i));
    }
    effects[0]->SetFlag(BaseEffect::kIdle, false); // must not be replaced
    EXPECT_EQ(mManager.AddParticleEffect(request), effects[1]);
    EXPECT_EQ(mManager.GetActive<ParticleEffect>().size(), 20u);

    mLog.Take();
    EXPECT_FALSE(mManager.AddParticleEffect(Prepare("many")));
    EXPECT_THAT(mLog.Take(), testing::HasSubstr("[many] has too many particles [97]"));
    ParticleRequest own = Prepare("many");
    own.mIsPooled = false;
    EXPECT_TRUE(mManager.AddParticleEffect(own));
    own.mType = 99;
    EXPECT_FALSE(mManager.AddParticleEffect(own));
    EXPECT_THAT(mLog.Take(), testing::HasSubstr("Invalid particle type request 99"));
}

TEST_F(EffectManagerTest, EffectStaysWhereItsNodeWas)
{
    ParticleRequest request = Prepare("few");
    BFRef<BFGroupNode> node = CreateSceneNode();
    node->SetPosition({1, 2, 3});
    node->UpdateTransform();
    request.mPlace.node = node.Get();
    request.mPlace.position = {0, 0, 1};
    request.mPlace.direction = {1, 0, 0};
    ParticleEffect& effect = *mManager.AddParticleEffect(request);
    node = {};
    CountAt(0);
    EXPECT_FALSE(effect.GetNode());
    EXPECT_EQ(effect.GetEmitter().GetWorld().position, BFVector3(1, 2, 4));
    EXPECT_EQ(effect.GetEmitter().GetWorld().rotation.r2, BFVector3(1, 0, 0));
}

TEST_F(EffectManagerTest, TrailStaysBehindItsNodeAndDissolves)
{
    constexpr float kSpeed = 40;
    BFRef<BFGroupNode> rocket = CreateSceneNode();
    const ParticleEffect& trail = *mManager.AddTrail(*rocket, kSpeed);
    float time = 0;
    const auto countAfter = [&](float duration) {
        for (const float end = time + duration; time < end; time += 50) {
            if (rocket) {
                rocket->SetPosition({20 - kSpeed * time / 1000, 0, 0}); // passes the camera
                rocket->UpdateTransform();
            }
            CountAt(time);
        }
        return trail.GetEmitter().GetAliveCount();
    };
    EXPECT_GT(countAfter(1000), 100u);
    BFCamera camera;
    camera.mNear = 0.1f;
    camera.mFar = 100;
    camera.UpdateMatrices();
    EXPECT_TRUE(trail.IsInView(camera));
    mManager.LetRunOutOn(*rocket, 6000);
    rocket = {};
    EXPECT_GT(countAfter(500), 50u);
    EXPECT_EQ(countAfter(1500), 0u);
}

TEST_F(EffectManagerTest, OnlySharedDefinitionsStayPrepared)
{
    EXPECT_EQ(mManager.GetCompositeForType(22), 0);
    EXPECT_EQ(mManager.GetCompositeForType(23), -1);
    EXPECT_EQ(Get("few").mResourceIndex, 0); // bullet impacts use it
    EXPECT_EQ(Get("many").mResourceIndex, -1);
    ParticleRequest request = Prepare("many");
    request.mIsPooled = false;
    mManager.AddParticleEffect(request);
    mManager.ReleaseLevel(false);
    EXPECT_EQ(Get("few").mResourceIndex, 0);
    EXPECT_EQ(Get("many").mResourceIndex, -1);
    EXPECT_TRUE(mManager.GetActive<ParticleEffect>().empty());
}

TEST_F(EffectManagerTest, SmokeObscuresTheLineOfSight)
{
    mManager.CreatePersistentSlots(Get("few"));
    mManager.StartPersistentEffect(7, {.position = {0, 0, 1}});
    const auto getObscurity = [this](float height, float threshold) {
        return mManager.GetObscurity({-5, 0, height}, {5, 0, height}, threshold);
    };
    CountAt(0);
    EXPECT_EQ(getObscurity(1, 1), 0);
    CountAt(100);
    CountAt(200);
    EXPECT_NEAR(getObscurity(1, 1), 10 * EffectManager::sSmokeBlockScale, 0.04f);
    EXPECT_NEAR(getObscurity(2, 1), 2.5f * EffectManager::sSmokeBlockScale, 0.02f); // at half the radius
    EXPECT_EQ(getObscurity(4, 1), 0);
    EXPECT_LT(getObscurity(1, 0.1f), 0.14f);
    mManager.StopPersistentEffect(7);
    EXPECT_EQ(getObscurity(1, 1), 0);
    mManager.StartPersistentEffect(7, {.position = {0, 0, 1}});
    mManager.CreatePersistentSlots(Get("few")); // the mission restarts
    EXPECT_EQ(CountAt(300), 0u);
}

TEST_F(EffectManagerTest, SavedEffectsContinueAfterLoading)
{
    BFGroupNode lying;
    lying.SetPosition({1, 2, 3});
    lying.SetOrientation(BFQuaternion().SetFromAxisAngle({1, 0, 0}, kBFPi / 2));
    lying.UpdateTransform();
    ParticleRequest request = Prepare("few");
    request.mPlace.node = &lying;
    request.mKeepsOrientation = true;
    request.mScale = 2;
    mManager.AddParticleEffect(request); // not saved
    mManager.AddParticleEffect(request)->SetFlag(BaseEffect::kSaved, true);
    mManager.CreatePersistentSlots(Get("few"));
    mManager.StartPersistentEffect(7, {.position = {4, 5, 6}});
    for (const float time : {0.0f, 100.0f, 200.0f}) {
        CountAt(time);
    }
    std::stringstream file;
    mManager.WriteBin(file);
    mManager.ReleaseLevel(false);
    mManager.CreatePersistentSlots(Get("few"));
    mManager.ReadBin(file);
    ASSERT_TRUE(file);

    ASSERT_EQ(CountAt(300), 2u);
    const BFParticleEmitter& emitter = mManager.GetActive<ParticleEffect>()[0]->GetEmitter();
    EXPECT_EQ(emitter.GetWorld().position, BFVector3(1, 2, 3));
    EXPECT_EQ(emitter.GetWorld().rotation.r2, BFVector3(0, 0, 1));
    EXPECT_EQ(emitter.mSize, 4);
    EXPECT_GE(emitter.GetAliveCount(), 9u);
    ASSERT_TRUE(mManager.FindPersistentEffect(7));
    EXPECT_EQ(mManager.FindPersistentEffect(7)->mPosition, BFVector3(4, 5, 6));

    std::stringstream cut(file.str().substr(0, 60));
    mManager.ReadBin(cut);
    EXPECT_FALSE(cut);
}

TEST_F(EffectManagerTest, PiecesFlyApartAndComeToRest)
{
    TestMap map(1, 1, 0, {});
    const auto cube = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
    cube->BuildCube(1);
    ParticleColliderForce::SetRayTest([](const BFVector3&, const BFVector3& to) {
        using Hit = ParticleColliderForce::Hit;
        return to.z < 0 ? std::optional<Hit>({{to.x, to.y, 0}, {0, 0, 1}}) : std::nullopt;
    });
    ShatterRequest request;
    request.mModel = cube.Get();
    request.mPlace.position = {0, 0, 1};
    request.mRoom = map.scene.GetRooms()[0].get();
    request.mHasPointForce = request.mCollides = true;
    request.mHitPoint = {-2, 0, 1};
    request.mPush = 5;
    TriParticleEffect* const effect = mManager.AddTriParticleEffect(request);
    ASSERT_TRUE(effect);
    const auto pieces =
        effect->GetEmitter().GetTriParticleMesh()->GetSubMesh(0)->Get<kTriangleCentres>().first(12);
    const std::vector<BFVector3> before(pieces.begin(), pieces.end());
    for (int time = 0; time <= 5000; time += 20) {
        mManager.Update(float(time), nullptr);
    }
    const std::vector<BFVector3> landed(pieces.begin(), pieces.end());
    mManager.Update(5500, nullptr);
    EXPECT_THAT(pieces, testing::ElementsAreArray(landed));
    for (std::size_t i = 0; i < landed.size(); ++i) {
        EXPECT_NEAR(landed[i].z, 0, 0.1f);
        EXPECT_GT(landed[i].x, before[i].x); // away from the shot
    }
    ParticleColliderForce::SetRayTest({});
}
