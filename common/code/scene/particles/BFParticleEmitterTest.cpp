#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFRandom.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/particles/ParticleForces.h"
#include "common/code/scene/view/TestRenderer.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using E = BFParticleEmitter;
using testing::ElementsAre;

// Creates an emitter whose particle time is game time. All its particles are born in the first two seconds.
BFRef<E> MakeEmitter(E::GeometryKind kind, std::uint32_t capacity, std::uint32_t spriteKind = 0)
{
    auto emitter = BFRef<E>::Take(new E);
    emitter->SetRange(0, 100);
    emitter->mTimeSpanEnd = 100;
    emitter->mEmissionEnd = 2;
    emitter->mLifetime = 10;
    emitter->mSpeed = 1;
    emitter->mSize = 1;
    emitter->mGeometryKind = kind;
    emitter->AllocateParticles(capacity);
    if (kind == E::kSprites) {
        auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
        mesh->AddSubMesh(BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(spriteKind)));
        mesh->GetSubMesh(0)->SetVertexCount(capacity);
        emitter->AttachParticleMesh(mesh);
    } else if (kind == E::kTriangles) {
        auto mesh = BFRef<BFTriParticleMesh>::Take(new BFTriParticleMesh);
        mesh->AddSubMesh(
            BFRef<BFTriParticleGeometry>::Take(new BFTriParticleGeometry(3 * capacity, capacity)));
        emitter->AttachTriParticleMesh(mesh);
    }
    return emitter;
}

BFGeometry& GetGeometry(E& emitter)
{
    return *(emitter.GetParticleMesh() ? emitter.GetParticleMesh()->GetSubMesh(0)
                                       : emitter.GetTriParticleMesh()->GetSubMesh(0));
}

class BFParticleEmitterTest : public testing::Test {
protected:
    BFParticleEmitterTest() { BFRandom::GetShared().Seed(1); }

    TestRenderer mRenderer;
};

} // namespace

TEST_F(BFParticleEmitterTest, BirthsAreSpreadOverTheEmissionTime)
{
    const struct {
        const char* name;
        float lifetime;
        std::vector<float> times;
        std::vector<std::uint32_t> alive;
    } kCases[] = {
        {"steady", 10, {0.25f, 0.5f, 0.75f, 1.75f, 2.25f, 3}, {0, 12, 25, 75, 87, 87}},
        {"all at once", 10, {0.25f, 5}, {0, 87}},
        {"from before the start", 10, {0, 0, 5}, {0, 0, 100}},
        {"begins again", 10, {0.25f, 0.5f, 0, 0.25f}, {0, 12, 12, 24}},
        {"short lives", 0.5f, {0.25f, 0.5f, 0.75f, 1.5f}, {0, 12, 25, 37}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        const BFRef<E> emitter = MakeEmitter(E::kSprites, 100);
        emitter->mLifetime = c.lifetime;
        std::vector<std::uint32_t> alive;
        for (const float time : c.times) {
            emitter->Update(time);
            alive.push_back(emitter->GetAliveCount());
            EXPECT_EQ(static_cast<BFParticleGeometry&>(GetGeometry(*emitter)).mDrawCount, alive.back());
        }
        EXPECT_EQ(alive, c.alive);
    }

    for (const float frame : {0.0005f, 0.016f, 0.033f, 0.05f, 0.13f}) { // no time is lost or counted twice
        const BFRef<E> emitter = MakeEmitter(E::kSprites, 100);
        emitter->mLifetime = 10;
        emitter->Update(0);
        for (float time = frame; time < 3; time += frame) {
            emitter->Update(time);
        }
        EXPECT_EQ(emitter->GetAliveCount(), 100u) << frame;
    }
}

// Otherwise distant smoke, whose flight soon ends, would count as nearer than all in front of it.
TEST_F(BFParticleEmitterTest, DrawingIsSortedByHowFarSpritesReach)
{
    const BFRef<E> emitter = MakeEmitter(E::kSprites, 20);
    const auto drag = std::make_shared<ParticleDragForce>();
    drag->mDamping = 2;
    emitter->AddForce(drag);
    for (float time = 0; time < 8; time += 0.03f) {
        emitter->Update(time);
    }
    emitter->UpdateTransform(); // as for an effect that follows something
    EXPECT_NEAR(GetGeometry(*emitter).GetWorldSphere().radius, 0.5f, 0.05f);
    EXPECT_GE(emitter->GetWorldSphere().radius, 10);
}

TEST_F(BFParticleEmitterTest, BirthsWaitForFreeCapacity)
{
    const BFRef<E> emitter = MakeEmitter(E::kSprites, 80);
    emitter->SetRange(0, 2.5f);
    emitter->mTiming.loop = LoopMode::Loop;
    emitter->mTimeSpanEnd = 2.5f;
    emitter->mLifetime = 3;
    for (int i = 0; i <= 19; ++i) {
        emitter->Update(float(i) / 4);
    }
    // The second round of births has ended, but some particles of the first round died only after that.
    EXPECT_EQ(emitter->GetAliveCount(), 80u);
}

TEST_F(BFParticleEmitterTest, LastParticleReplacesADeadOne)
{
    const BFRef<E> emitter = MakeEmitter(E::kTriangles, 3);
    emitter->mEmissionStart = emitter->mEmissionEnd = 50;
    emitter->SetAliveCount(3);
    BFGeometry& geometry = GetGeometry(*emitter);
    for (std::uint32_t i = 0; i < 3; ++i) {
        const float lifetime = i == 0 ? 1 : 5;
        emitter->SetParticle(i, {float(i), 0, 0}, {0, 0, 1}, 0, {0, 1, 0}, kBFPi, 0, lifetime);
        geometry.Get<kPositions>()[3 * i + 2] = geometry.Get<kNormals>()[3 * i + 2] = {0, 0, float(i)};
    }
    emitter->Update(1);
    emitter->Update(2.5f);
    EXPECT_EQ(emitter->GetAliveCount(), 2u);
    EXPECT_THAT(geometry.Get<kTriangleCentres>().first(2),
                ElementsAre(BFVector3(2, 1.5f, 0), BFVector3(1, 1.5f, 0)));
    EXPECT_EQ(geometry.Get<kPositions>()[2], BFVector3(0, 0, 2));
    EXPECT_EQ(geometry.Get<kNormals>()[2], BFVector3(0, 0, 2));
    const BFVector3 turned = geometry.Get<kParticleRotations>()[0].TransformVector({1, 0, 0});
    EXPECT_LT((turned - BFVector3{0, -1, 0}).Length(), 1e-3f); // three quarters of a turn
}

TEST_F(BFParticleEmitterTest, SlowParticlesComeToRestOnTheGround)
{
    for (const float speed : {1.8f, 2.2f}) {
        const BFRef<E> emitter = MakeEmitter(E::kSprites, 1, 1);
        emitter->mSpeed = speed;
        emitter->mSpinPeriod = 1;
        auto floor = std::make_shared<ParticlePlaneColliderForce>();
        floor->mRestitution = 0.5f;
        floor->mPlane = {BFVector3{0.6f, 0, 0.8f}, 0};
        emitter->AddCollider(floor);
        emitter->SpawnParticle(
            {.position = {0, 0, 0.1f}, .axis = {1, 0, 0}, .direction = -floor->mPlane.normal});
        emitter->Update(1);
        emitter->Update(1.5f);
        const BFGeometry& geometry = GetGeometry(*emitter);
        const BFVector3 landed = geometry.Get<kPositions>()[0];
        const BFVector3 up = geometry.Get<kParticleRotations>()[0].TransformVector({0, 0, 1});
        emitter->Update(7);
        emitter->Update(8);
        const bool rests = geometry.Get<kPositions>()[0] == landed;
        EXPECT_EQ(rests, speed < 2);
        EXPECT_EQ((up - floor->mPlane.normal).Length() < 1e-3f, rests); // it lies flat
        EXPECT_LT(geometry.Get<kPackedColours>()[0] >> 24, 255u);       // but still fades
    }
}

TEST_F(BFParticleEmitterTest, HeadsLeaveTrails)
{
    const BFRef<E> emitter = MakeEmitter(E::kSprites, 1);
    emitter->mMode = E::kTrails;
    emitter->mTrailRate = 2;
    emitter->mIsTrailDetached = false;
    emitter->AllocateParticles(1);
    EXPECT_EQ(emitter->GetCapacity(), 300u);
    auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mesh->AddSubMesh(BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(3)));
    mesh->GetSubMesh(0)->SetVertexCount(300);
    emitter->AttachParticleMesh(mesh);

    emitter->Update(1);
    emitter->Update(3);
    EXPECT_EQ(emitter->GetHeadCount(), 0u); // only half a head is due
    emitter->mEmissionEnd = 0.5f;
    emitter->Restart();
    emitter->Update(0);
    emitter->Update(0.5f);
    EXPECT_EQ(emitter->GetHeadCount(), 1u);
    EXPECT_EQ(emitter->GetAliveCount(), 0u);
    emitter->Update(0.6f);
    EXPECT_EQ(emitter->GetAliveCount(), 3u); // 30 a second
    EXPECT_EQ(static_cast<BFParticleGeometry&>(GetGeometry(*emitter)).mDrawCount, 0u);
    EXPECT_EQ(mesh->GetSubMesh(0)->Get<kParticleVelocities>()[2], BFVector3(0, 0, 1)); // away from the head
    emitter->Update(20);
    EXPECT_EQ(emitter->GetHeadCount(), 0u);
}

TEST_F(BFParticleEmitterTest, ModelsStartAtTheEmitterAndMoveInWorldSpace)
{
    const BFRef<E> emitter = MakeEmitter(E::kModels, 1);
    emitter->mEmissionEnabled = 0;
    auto model = CreateSceneNode();
    emitter->SpawnParticle({.position = {1, 0, 0}, .direction = {1, 0, 0}, .model = model});
    emitter->SpawnParticle({.position = {2, 0, 0}}); // no capacity is left
    emitter->SetPosition({10, 0, 0});                // as its group does after loading
    emitter->SetOrientation(BFQuaternion().SetFromAxisAngle({0, 0, 1}, kBFPi / 2));
    emitter->UpdateTransform();
    const BFRef<BFXformObject> copy = emitter->CloneForTree();
    copy->UpdateTransform();
    EXPECT_EQ(model->GetWorld().position, BFVector3(10, 1, 0));
    emitter->Update(1);
    emitter->SetPosition({20, 0, 0});
    emitter->UpdateTransform();
    emitter->Update(2);
    emitter->Update(3);
    EXPECT_EQ(model->GetWorld().position, BFVector3(10, 3, 0));
    EXPECT_EQ(emitter->GetWorldSphere().center, BFVector3(10, 3, 0));
    EXPECT_EQ(copy->GetWorldSphere().center, BFVector3(10, 1, 0));
    emitter->Update(20);
    EXPECT_EQ(emitter->GetWorldSphere().center, BFVector3(20, 0, 0));
}

TEST_F(BFParticleEmitterTest, CopiesShareOnlySharedForces)
{
    BFRef<E> emitter = MakeEmitter(E::kSprites, 10, 3);
    const auto wind = std::make_shared<ParticleDirectionalForce>();
    wind->mIsShared = true;
    emitter->AddForce(wind);
    emitter->AddForce(std::make_shared<ParticleDragForce>());
    BFGroupNode group;
    group.AddChild(emitter);
    const BFRef<BFGroupNode> copy = group.Clone();
    auto& copied = static_cast<E&>(*copy->GetChildren()[0]);
    EXPECT_EQ(copied.GetForces()[0], wind);
    EXPECT_NE(copied.GetForces()[1], emitter->GetForces()[1]);
    EXPECT_EQ(copied.GetCapacity(), 10u);
    EXPECT_NE(copied.GetParticleMesh(), emitter->GetParticleMesh());
    copied.RemoveSharedForces();
    EXPECT_EQ(copied.GetForces().size(), 1u);
}

namespace {

// The body of a model file's chunk, with numbers that the tests check.
std::string MakeChunk(std::uint32_t version, E::GeometryKind kind, std::uint32_t source = 6,
                      std::uint32_t mode = 0)
{
    std::ostringstream out;
    const auto write = [&](auto... values) { (WriteBytes(out, values), ...); };
    const auto fill = [&](int count, float value) {
        while (count-- > 0) {
            WriteBytes(out, value);
        }
    };
    write(BFMatrix43{BFMatrix3::FromScale({2, 2, 2}), {1, 2, 3}});
    write(AnimationController::Timing{1, LoopMode::Once, 0, 0, 100}, true, false, false, kind, source);
    if (version > 2) {
        BFString("numberOfFrames=8").WriteBin(out);
    }
    fill(7, 0.5f);   // box, speed, growth
    write(7, 7);     // unused
    fill(5, 0.5f);   // lifetime, size
    write(1, 0);     // switches
    fill(14, 0.25f); // axes
    write(1);        // shape
    fill(9, 0);      // angles
    write(mode, 1, 0.0f, 100.0f, 0, 0.0f, 1.0f, 1);
    if (version > 4) {
        fill(12, 0.5f); // colours
        write(1, 1);    // curves
        fill(6, 0.5f);  // keys
        fill(2, 0);     // trails
        write(true);
    }
    write(4); // particles
    if (kind == E::kSprites) {
        write(false);
        if (version > 5) {
            write(true);
        }
        if (version > 3) {
            write(1);
        }
    } else if (kind == E::kModels) {
        const std::string node = Bytes(BFString(), BFMatrix43(), 0u, std::uint8_t(0));
        for (int i = 0; i < 4; ++i) {
            fill(14, float(i));
            out << Chunk(47, 1, "group", node);
        }
    }
    write(1, ParticleForce::kDrag, 0.5f, 1, ParticleForce::kWorldCollider, 0.0f, 0.5f);
    return out.str();
}

// Runs some updates, so that everything a file contains is used.
void Play(E& emitter)
{
    for (int i = 0; i < 6; ++i) {
        emitter.Update(float(i) * 0.3f);
    }
    emitter.UpdateTransform();
}

} // namespace

TEST_F(BFParticleEmitterTest, LoadsAllVersionsOfModelFiles)
{
    for (std::uint32_t version = 2; version <= 6; ++version) {
        for (const E::GeometryKind kind : {E::kSprites, E::kModels, E::kTriangles}) {
            SCOPED_TRACE(testing::Message() << version << ' ' << kind);
            E emitter;
            std::istringstream in(MakeChunk(version, kind));
            ASSERT_TRUE(emitter.LoadChunk(in, 6, version, true));
            EXPECT_EQ(in.peek(), EOF);
            EXPECT_EQ(emitter.GetLocal().scale, 2);
            EXPECT_EQ(emitter.GetLocal().position, BFVector3(1, 2, 3));
            EXPECT_EQ(emitter.mFrameCount, version > 2 ? 8 : 0);
            EXPECT_EQ(emitter.mDeathColour.alpha, version > 4 ? 0.5f : 1);
            EXPECT_EQ(emitter.mSpriteKind, kind == E::kSprites && version > 3 ? 1u : 0u);
            EXPECT_EQ(emitter.mSpawnBox.z, 0.5f);
            EXPECT_EQ(emitter.GetAliveCount(), kind == E::kModels ? 4u : 0u);
            EXPECT_EQ(emitter.GetForces().size(), 1u);
            EXPECT_EQ(emitter.GetColliders().size(), 1u);
        }
    }

    E emitter;
    std::istringstream in(MakeChunk(5, E::kSprites, E::kFromAngles, E::kTrails));
    ASSERT_TRUE(emitter.LoadChunk(in, 6, 5, true));
    EXPECT_EQ(emitter.mSpawnBox, BFVector3());
    EXPECT_EQ(emitter.mTrailRate, 1);
    EXPECT_EQ(emitter.GetHeadCapacity(), 4u);
    EXPECT_EQ(emitter.GetCapacity(), 60u);
}

TEST_F(BFParticleEmitterTest, RecordsContainLiveParticles)
{
    for (const E::GeometryKind kind : {E::kSprites, E::kModels, E::kTriangles}) {
        SCOPED_TRACE(kind);
        const BFRef<E> emitter = MakeEmitter(kind, 20, 3);
        emitter->mTextureName = "not in the record";
        const auto drag = std::make_shared<ParticleDragForce>();
        drag->mIsStored = true;
        emitter->AddForce(drag);
        emitter->AddForce(std::make_shared<ParticleDragForce>());
        emitter->AddCollider(std::make_shared<ParticleColliderForce>());
        emitter->SpawnParticle({.direction = {1, 0, 0}, .model = CreateSceneNode()});
        Play(*emitter);
        std::stringstream record;
        ASSERT_TRUE(emitter->WriteBinary(record));

        E copy;
        ASSERT_TRUE(copy.ReadBinary(record));
        EXPECT_EQ(record.peek(), EOF);
        EXPECT_EQ(copy.GetForces().size(), 1u);
        EXPECT_EQ(copy.GetColliders().size(), 1u);
        emitter->ClearForces();
        copy.ClearForces();
        const auto goOn = [kind](E& e) {
            BFRandom::GetShared().Seed(1);
            e.Update(2);
            const BFSphere& sphere = e.GetWorldSphere();
            std::vector<BFVector3> places = {sphere.center, {sphere.radius, float(e.GetAliveCount()), 0}};
            if (kind != E::kModels) {
                GetGeometry(e).CollectPositions(places);
            }
            return places;
        };
        EXPECT_TRUE(goOn(copy) == goOn(*emitter));
        EXPECT_GT(copy.GetAliveCount(), 10u);
    }
}

TEST(BFParticleEmitter, SurvivesDamagedFiles)
{
    std::vector<std::string> files;
    for (const E::GeometryKind kind : {E::kSprites, E::kTriangles, E::kModels}) {
        const BFRef<E> emitter = MakeEmitter(kind, 8, 1);
        emitter->SpawnParticle({.model = CreateSceneNode()});
        Play(*emitter);
        std::stringstream record;
        ASSERT_TRUE(emitter->WriteBinary(record));
        files.push_back(record.str());
        files.push_back(MakeChunk(6, kind, 6, E::kTrails));
    }
    BFRandom random;
    random.Seed(7);
    int used = 0;
    for (int i = 0; i < 300; ++i) {
        std::string file = files[std::size_t(i) % files.size()];
        for (int changes = random.GetIntInRange(1, 4); changes > 0; --changes) {
            const int place = random.GetIntInRange(0, int(file.size()) - 1);
            file[std::size_t(place)] = char(random.GetIntInRange(0, 255));
        }
        std::istringstream in(file);
        E emitter;
        if (i % 2 == 0 ? emitter.ReadBinary(in) : emitter.LoadChunk(in, 6, 6, true)) {
            Play(emitter);
            ++used;
        }
    }
    EXPECT_GT(used, 100);
}

TEST_F(BFParticleEmitterTest, SpritesFromFilesHaveAMaterial)
{
    struct Renderer : TestRenderer {
        BFRef<BFPCPrimitive> FindOrCreateMaterial(const BFPCMaterialDescEx& look) override
        {
            mLook = look;
            return mMaterials[0];
        }
        BFPCMaterialDescEx mLook;
    } renderer;
    E emitter;
    std::istringstream in(MakeChunk(6, E::kSprites));
    ASSERT_TRUE(emitter.LoadChunk(in, 6, 6, true));
    EXPECT_EQ(GetGeometry(emitter).GetMaterial(), renderer.mMaterials[0].Get());
    EXPECT_FALSE(renderer.mLook.Has(BFPCMaterialDesc::kWritesDepth));
    EXPECT_EQ(renderer.mLook.mCullMode, 0u); // visible from both sides
}
