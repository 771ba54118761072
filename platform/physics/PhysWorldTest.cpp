#include "platform/physics/PhysWorld.h"
#include "platform/physics/PhysCharacterProxy.h"
#include "platform/physics/PhysMesh.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

namespace {

constexpr float kStep = 1 / 60.0f;
constexpr int kStairs = 8;
constexpr float kStairDepth = 0.28f;
constexpr float kRadius = 0.333f; // radius of a walker

struct MeshData {
    void AddQuad(std::array<BFVector3, 4> corners)
    {
        const auto first = std::uint16_t(vertices.size() / 3);
        for (const BFVector3& v : corners) {
            vertices.insert(vertices.end(), {v.x, v.y, v.z});
        }
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            indices.push_back(std::uint16_t(first + corner));
        }
    }
    void AddTo(PhysMesh& mesh, std::uint16_t surface, std::uint16_t roomAndMaterial) const
    {
        std::vector<std::uint16_t> words = indices;
        words.insert(words.end(), {surface, roomAndMaterial});
        mesh.AddSubpart({vertices.data(), int(vertices.size() / 3), words, false});
    }
    std::vector<float> vertices;
    std::vector<std::uint16_t> indices;
};

// A closed hall from -5 to 5 with stairs that lead up to a landing at its east wall.
class PhysWorldTest : public testing::Test {
protected:
    explicit PhysWorldTest(float rise = 0.18f)
        : mWorld({.gravity = {0, 0, -9.8f}, .bounds = {{-20, -20, -10}, {20, 20, 20}}})
    {
        MeshData floor, stairs, walls;
        for (int x = -5; x < 5; ++x) {
            const float west = float(x), east = west + 1;
            floor.AddQuad({{{west, -5, 0}, {east, -5, 0}, {east, 5, 0}, {west, 5, 0}}});
        }
        for (int i = 0; i < kStairs; ++i) {
            const float x = 1 + float(i) * kStairDepth, z = float(i + 1) * rise;
            const float end = i + 1 == kStairs ? 5 : x + kStairDepth;
            stairs.AddQuad({{{x, -1, z - rise}, {x, 1, z - rise}, {x, 1, z}, {x, -1, z}}});
            stairs.AddQuad({{{x, -1, z}, {end, -1, z}, {end, 1, z}, {x, 1, z}}});
        }
        for (const float side : {-5.0f, 5.0f}) {
            walls.AddQuad({{{side, -5, 0}, {side, 5, 0}, {side, 5, 5}, {side, -5, 5}}});
            walls.AddQuad({{{-5, side, 0}, {5, side, 0}, {5, side, 5}, {-5, side, 5}}});
        }
        walls.AddQuad({{{-5, -5, 5}, {5, -5, 5}, {5, 5, 5}, {-5, 5, 5}}});
        floor.AddTo(*mFloor, 7, 3 << 8 | 36);
        stairs.AddTo(*mFloor, 9, 4 << 8 | 24);
        mFloor->Build();
        walls.AddTo(*mWalls, 1, 3 << 8 | 12);
        mWalls->Build();
        Add({.filterWord = 0x10020, .shape = mFloor.Get(), .motion = PhysMotion::Fixed});
        Add({.filterWord = 0x10001, .shape = mWalls.Get(), .motion = PhysMotion::Fixed});
    }

    BFRef<PhysBody> Add(const PhysBodyInfo& info)
    {
        const auto body = BFRef<PhysBody>::Take(new PhysBody(info));
        mWorld.Add(body.Get());
        return body;
    }
    PhysHit Cast(const BFVector3& from, const BFVector3& to, std::uint32_t word = 0)
    {
        PhysClosestHit closest;
        mWorld.CastRay(from, to, word, closest);
        return closest.mHit;
    }
    PhysCharacterProxy MakeWalker(const BFVector3& at)
    {
        const auto legs = BFRef<PhysCapsule>::Take(new PhysCapsule({0, 0, -0.477f}, {0, 0, 0.52f}, kRadius));
        const auto phantom = BFRef<PhysPhantom>::Take(new PhysPhantom(legs.Get(), 0x40007, {at, {}}));
        mWorld.Add(phantom.Get());
        return PhysCharacterProxy({.position = at, .up = {0, 0, 1}, .phantom = phantom.Get()});
    }
    void Run(int steps)
    {
        for (int i = 0; i < steps; ++i) {
            mWorld.Step(kStep);
        }
    }

    PhysWorld mWorld;
    BFRef<PhysMesh> mFloor = BFRef<PhysMesh>::Take(new PhysMesh);
    BFRef<PhysMesh> mWalls = BFRef<PhysMesh>::Take(new PhysMesh);
};

TEST_F(PhysWorldTest, LongRaysHitSurfacesPrecisely)
{
    struct Case {
        float x, top, height;
        std::uint16_t surface, roomAndMaterial;
    };
    for (const Case& c :
         {Case{0.3f, 2, 0, 7, 0x324}, {0.3f, 4.9f, 0, 7, 0x324}, {1.4f, 4, 0.36f, 9, 0x418}}) {
        const PhysHit hit = Cast({c.x, 0.2f, c.top}, {c.x, 0.2f, c.top - 10000});
        ASSERT_TRUE(hit.object);
        EXPECT_NEAR(hit.point.z, c.height, 1e-3f);
        EXPECT_NEAR(hit.normal.z, 1, 1e-3f);
        EXPECT_EQ(mFloor->GetSurfaceWord(hit.subpart, 0), c.surface);
        EXPECT_EQ(mFloor->GetSurfaceWord(hit.subpart, 1), c.roomAndMaterial);
    }
    const auto box = BFRef<PhysBox>::Take(new PhysBox({0.5f, 0.5f, 0.5f}));
    const auto body = Add({.shape = box.Get(), .position = {-3, 0, 6}, .motion = PhysMotion::Fixed});
    const PhysHit hit = Cast({-3, 0, 9000}, {-3, 0, -1000});
    EXPECT_EQ(hit.object, body.Get());
    EXPECT_NEAR(hit.point.z, 6.5f, 2e-3f);
}

TEST_F(PhysWorldTest, RaysHitFacesFromBehindPrecisely)
{
    for (const float end : {0.0005f, 1.0f}) {
        const PhysHit hit = Cast({0.3f, 0.2f, -1}, {0.3f, 0.2f, end});
        ASSERT_TRUE(hit.object) << end;
        EXPECT_NEAR(hit.fraction, 1 / (1 + end), 1e-5f);
        EXPECT_NEAR(hit.normal.z, -1, 1e-3f);
    }
}

TEST_F(PhysWorldTest, RaysHitTheRayChildrenInsteadOfTheShape)
{
    MeshData plate;
    plate.AddQuad({{{-0.1f, -0.1f, 0}, {0.1f, -0.1f, 0}, {0.1f, 0.1f, 0}, {-0.1f, 0.1f, 0}}});
    const auto mesh = BFRef<PhysMesh>::Take(new PhysMesh);
    plate.AddTo(*mesh, 5, 60);
    mesh->Build();
    const auto box = BFRef<PhysBox>::Take(new PhysBox({0.4f, 0.4f, 0.4f}));
    box->SetRayChildren({0, 0, 0.2f}, {{mesh, 0x800}});
    const auto body = Add({.shape = box.Get(), .position = {-3, 3, 1}, .motion = PhysMotion::Fixed});
    const PhysHit hit = Cast({-3, 3, 4}, {-3, 3, 0.5f});
    EXPECT_EQ(hit.object, body.Get());
    EXPECT_EQ(hit.child, 0);
    EXPECT_NEAR(hit.point.z, 1.2f, 1e-3f);
    EXPECT_FALSE(Cast({-3, 3, 4}, {-3, 3, 0.5f}, 0x800).object) << "a shared mask bit hides the mesh";
}

TEST_F(PhysWorldTest, BodiesFallWhenTheirSupportIsGone)
{
    const auto block = BFRef<PhysBox>::Take(new PhysBox({0.5f, 0.5f, 0.5f}));
    const auto small = BFRef<PhysBox>::Take(new PhysBox({0.1f, 0.1f, 0.1f}));
    const auto table = Add({.shape = block.Get(), .position = {-3, 3, 2.5f}, .motion = PhysMotion::Fixed});
    const auto crate = Add({.shape = block.Get(), .position = {-3, 3, 0.5f}, .motion = PhysMotion::Fixed});
    const auto cup = Add({.shape = small.Get(), .position = {-3, 3, 3.11f}, .mass = 1});
    const auto expectRestAt = [&](float height) {
        Run(400);
        EXPECT_NEAR(cup->GetTransform().position.z, height + 0.1f, 0.02f);
        EXPECT_FALSE(cup->IsActive());
    };
    expectRestAt(3);
    table->SetTransform({{-3, -3, 2.5f}, {}});
    EXPECT_EQ(Cast({-3, -3, 4}, {-3, -3, 1}).object, table.Get());
    expectRestAt(1);
    mWorld.Remove(crate.Get());
    expectRestAt(0);
}

struct StairsCase {
    float rise, speed, dt;
};

class PhysStairs : public PhysWorldTest, public testing::WithParamInterface<StairsCase> {
protected:
    PhysStairs() : PhysWorldTest(GetParam().rise) {}
};

INSTANTIATE_TEST_SUITE_P(, PhysStairs,
                         testing::Values(StairsCase{0.15f, 1.2f, kStep}, StairsCase{0.18f, 4.5f, kStep},
                                         StairsCase{0.2f, 1.2f, kStep}, StairsCase{0.2f, 4.5f, 1 / 20.0f}));

// Moves like a person: down to the floor, then along it, until the wall behind the landing is in the way.
TEST_P(PhysStairs, WalkerClimbsUpToTheWall)
{
    constexpr float kHalf = 1.019f;
    PhysCharacterProxy walker = MakeWalker({-2, 0.1f, kHalf});
    walker.SetVelocity({GetParam().speed, 0, 0});
    for (float time = 0; time < 9; time += GetParam().dt) {
        const BFVector3 place = walker.GetPosition();
        const PhysHit floor = Cast(place, place - BFVector3{0, 0, 10000});
        ASSERT_TRUE(floor.object);
        walker.SetPosition({place.x, place.y, floor.point.z + kHalf});
        walker.Integrate(GetParam().dt);
    }
    EXPECT_NEAR(walker.GetPosition().x, 5 - kRadius - 0.02f, 0.02f);
    EXPECT_NEAR(walker.GetPosition().z - kHalf, float(kStairs) * GetParam().rise, 0.03f);
}

TEST_F(PhysWorldTest, WalkerSlidesAlongAWallOfBlocks)
{
    const auto block = BFRef<PhysBox>::Take(new PhysBox({0.5f, 0.5f, 1}));
    for (float y = -4.5f; y < 5; ++y) {
        Add({.shape = block.Get(), .position = {-2, y, 1}, .motion = PhysMotion::Fixed});
    }
    PhysCharacterProxy walker = MakeWalker({-3, -2, 1.1f});
    walker.SetVelocity({4, 1, 0});
    for (int i = 0; i < 120; ++i) {
        walker.Integrate(kStep);
    }
    EXPECT_NEAR(walker.GetPosition().x, -2.5f - kRadius - 0.02f, 0.01f);
    EXPECT_NEAR(walker.GetPosition().y, 0, 0.05f);
}

TEST_F(PhysWorldTest, DoorTurnsWithinItsLimits)
{
    const BFVector3 hinge = {-3, -3, 0.01f};
    const auto leaf = BFRef<PhysBox>::Take(new PhysBox({0.45f, 0.025f, 1.05f}));
    const auto shape = BFRef<PhysPlaced>::Take(new PhysPlaced(leaf.Get(), {{0.45f, 0, 1.05f}, {}}));
    const auto door = Add({.filterWord = 0x72400,
                           .shape = shape.Get(),
                           .position = hinge,
                           .centreOfMass = {0.45f, 0, 1.05f},
                           .mass = 108,
                           .linearDamping = 1,
                           .angularDamping = 1,
                           .motion = PhysMotion::BoxInertia});
    PhysHingeInfo info = PhysConstraint::HingeInWorld(*door, *mWorld.GetFixedBody(), hinge, {0, 0, 1});
    info.limited = true;
    info.minAngle = 0;
    info.maxAngle = 1.7f;
    info.maxFrictionTorque = 2;
    mWorld.Add(PhysConstraint::MakeHinge(door.Get(), mWorld.GetFixedBody(), info).Get());
    const auto push = [&](float impulse) {
        door->ApplyPointImpulse({0, impulse, 0}, door->GetCentreOfMass());
        float least = 9, most = -9;
        for (int i = 0; i < 300; ++i) {
            mWorld.Step(kStep);
            const BFQuaternion turn = door->GetTransform().rotation;
            const float angle = 2 * std::atan2(turn.z, turn.w);
            least = std::min(least, angle);
            most = std::max(most, angle);
            EXPECT_LT(BFVector3::Distance(door->GetTransform().position, hinge), 0.02f);
        }
        return std::pair(least, most);
    };
    const float opened = push(300).second;
    EXPECT_GT(opened, 1);
    EXPECT_LT(opened, 1.8f);
    EXPECT_GT(push(-600).first, -0.1f);
}

TEST_F(PhysWorldTest, FastGrenadesStayInTheRoomAndComeToRest)
{
    constexpr int kCount = 40;
    std::minstd_rand random(7);
    std::uniform_real_distribution<float> share(-1, 1);
    const auto round = BFRef<PhysCapsule>::Take(new PhysCapsule({0, 0, -0.03f}, {0, 0, 0.03f}, 0.03f));
    const auto flat = BFRef<PhysBox>::Take(new PhysBox({0.026f, 0.009f, 0.043f})); // thinner than the sweep
    std::vector<BFRef<PhysBody>> grenades;
    for (int i = 0; i < kCount; ++i) {
        const float angle = share(random) * 3.1f;
        grenades.push_back(
            Add({.filterWord = 0x30043,
                 .shape = i % 2 == 0 ? static_cast<PhysShape*>(round.Get()) : flat.Get(),
                 .position = {-4 + 0.1f * float(i) / 2, 0, 1.9f},
                 .linearVelocity = {std::cos(angle) * 28, std::sin(angle) * 28, share(random) * 3},
                 .mass = 0.4f,
                 .linearDamping = 0.1f,
                 .angularDamping = 10,
                 .restitution = 0.02f,
                 .motion = PhysMotion::BoxInertia}));
        grenades.back()->SetFastMotion(60 * 0.06f + 5, i % 2 == 0 ? 0.02f : 0.046f);
    }
    Run(400);
    for (const auto& grenade : grenades) {
        const BFVector3 place = grenade->GetTransform().position;
        EXPECT_TRUE(std::abs(place.x) < 5.02f && std::abs(place.y) < 5.02f && place.z > -0.05f) << place;
        EXPECT_FALSE(grenade->IsActive()) << place;
    }
}

TEST_F(PhysWorldTest, RagdollComesToRestOnTheFloor)
{
    const auto limb = BFRef<PhysCapsule>::Take(new PhysCapsule({0, 0, -0.15f}, {0, 0, 0.15f}, 0.08f));
    mWorld.SetFilter(BFRef<PhysGroupFilter>::Take(new PhysGroupFilter).Get()); // limbs share a group
    std::vector<BFRef<PhysBody>> limbs;
    for (int i = 0; i < 5; ++i) {
        limbs.push_back(Add({.filterWord = 5u << 21 | 0xC8000,
                             .shape = limb.Get(),
                             .position = {-2, 2, 0.6f + 0.4f * float(i)},
                             .linearVelocity = {float(i), 0, 0},
                             .mass = 10,
                             .linearDamping = 0.05f,
                             .angularDamping = 0.5f,
                             .restitution = 0.05f,
                             .motion = PhysMotion::BoxInertia}));
        if (i > 0) {
            const PhysRagdollInfo joint = {{0, 0, -0.2f},
                                           {0, 0, 0.2f},
                                           {0, 0, 1},
                                           {0, 0, 1},
                                           {1, 0, 0},
                                           {1, 0, 0},
                                           {0.6f, -0.6f, 0.6f, -0.3f, 0.3f},
                                           2};
            mWorld.Add(PhysConstraint::MakeRagdoll(limbs[std::size_t(i)].Get(),
                                                   limbs[std::size_t(i) - 1].Get(), joint)
                           .Get());
        }
    }
    Run(900);
    for (const auto& part : limbs) {
        EXPECT_FALSE(part->IsActive());
        EXPECT_GT(part->GetTransform().position.z, 0.07f);
    }
}

struct Refusing : PhysContactListener {
    void OnContactAdded(PhysContact& contact) override { contact.rejected = true; }
};

TEST_F(PhysWorldTest, ListenersCanRejectContactsAtAnySpeed)
{
    const auto ball = BFRef<PhysSphere>::Take(new PhysSphere(0.1f));
    Refusing refusing;
    for (const float speed : {0.0f, -40.0f}) {
        const auto body = Add({.filterWord = 0x30043,
                               .shape = ball.Get(),
                               .position = {-3, 3, 0.12f},
                               .linearVelocity = {0, 0, speed},
                               .mass = 1,
                               .motion = PhysMotion::BoxInertia});
        body->AddListener(&refusing);
        Run(60);
        EXPECT_LT(body->GetTransform().position.z, -1) << "with speed " << speed;
        mWorld.Remove(body.Get());
    }
}

TEST_F(PhysWorldTest, BodyReportsItsRemovalOnce)
{
    struct Counting : PhysBodyListener {
        void OnBodyRemoved(PhysBody& body) override
        {
            ++count;
            body.RemoveListener(this);
        }
        int count = 0;
    };
    const auto ball = BFRef<PhysSphere>::Take(new PhysSphere(0.1f));
    for (const bool isInWorld : {true, false}) {
        Counting listener;
        auto body = BFRef<PhysBody>::Take(new PhysBody({.shape = ball.Get()}));
        body->AddListener(&listener);
        if (isInWorld) {
            mWorld.Add(body.Get());
            mWorld.Remove(body.Get());
        }
        body = {};
        EXPECT_EQ(listener.count, 1) << isInWorld;
    }
}

TEST_F(PhysWorldTest, NewFilterWordAppliesToRestingBodies)
{
    const auto filter = BFRef<PhysGroupFilter>::Take(new PhysGroupFilter);
    filter->DisablePair(1, 9);
    mWorld.SetFilter(filter.Get());
    const auto ball = BFRef<PhysSphere>::Take(new PhysSphere(0.1f));
    const auto body = Add({.filterWord = 0x30000,
                           .shape = ball.Get(),
                           .position = {-3, 3, 0.11f},
                           .mass = 1,
                           .motion = PhysMotion::BoxInertia});
    Run(120);
    EXPECT_NEAR(body->GetTransform().position.z, 0.1f, 0.01f);
    EXPECT_FALSE(body->IsActive());
    body->SetFilterWord(0x90000);
    body->Activate();
    Run(60);
    EXPECT_LT(body->GetTransform().position.z, -1);
}

struct Watcher : PhysPhantom {
    using PhysPhantom::PhysPhantom;
    bool OnOverlapAdded(PhysPhantom&) override { return ++entered > 0; }
    void OnOverlapRemoved(PhysPhantom&) override { ++left; }
    int entered = 0, left = 0;
};

TEST_F(PhysWorldTest, PhantomsReportEnteringAndLeaving)
{
    const auto gate = BFRef<Watcher>::Take(new Watcher(BFBox{{0, 0, 0}, {1, 1, 1}}, 0));
    const auto visitor = BFRef<PhysPhantom>::Take(new PhysPhantom(BFBox{{3, 0, 0}, {4, 1, 1}}, 0));
    mWorld.Add(gate.Get());
    mWorld.Add(visitor.Get());
    visitor->SetBox({{0.5f, 0, 0}, {1.5f, 1, 1}});
    visitor->SetBox({{0.6f, 0, 0}, {1.6f, 1, 1}});
    EXPECT_EQ(gate->entered, 1);
    gate->SetBox({{-4, 0, 0}, {-3, 1, 1}});
    EXPECT_EQ(gate->left, 1);
    gate->SetBox({{1, 0, 0}, {2, 1, 1}});
    mWorld.Remove(visitor.Get());
    EXPECT_EQ(gate->left, 2);
}

} // namespace
