/*
 * Runs forces on single particles and compares the resulting velocities with known values. Tables
 * hold the cases for the simple forces, the field and the vortex, while the world collider and the
 * binary round trip have tests of their own. The world collider's test depends on the order of its
 * steps, since it turns on static settings one after the other.
 */
#include "common/code/core/BFRandom.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/particles/ParticleForces.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

// T is named by the caller, so that a generic lambda can turn into a plain function pointer. That
// only works for lambdas without captures.
template <class T> std::shared_ptr<ParticleForce> Make(void (*setUp)(T&))
{
    auto force = std::make_shared<T>();
    setUp(*force);
    return force;
}

// The field acts from age 1 to age 3, with a push of 1 per second, a radius of 10 and the z axis
// as its axis.
ParticleFieldForce MakeField(ParticleFieldForce::Falloff falloff, ParticleFieldForce::Shape shape)
{
    ParticleFieldForce field;
    field.mStart = 1;
    field.mDuration = 2;
    field.mStrength = 1;
    field.mRadius = 10;
    field.mFalloff = falloff;
    field.mAxis = {0, 0, 1};
    field.mShape = shape;
    return field;
}

} // namespace

TEST(ParticleForce, ForcesPushAndCollidersStopParticles)
{
    const auto wind = Make<ParticlePointForce>([](auto& f) { f.mStrength = 4, f.mDirection = {1, 0, 0}; });
    const auto blast =
        Make<ParticlePointForce>([](auto& f) { f.mStrength = 4, f.mMode = ParticlePointForce::kAway; });
    const auto weight =
        Make<ParticleDirectionalForce>([](auto& f) { f.mStrength = 10, f.mDirection = {0, 0, -1}; });
    const auto drag = Make<ParticleDragForce>([](auto& f) { f.mDamping = 0.5f; });
    const auto floor =
        Make<ParticlePlaneColliderForce>([](auto& f) { f.mRestitution = 0.5f, f.mPlane = {{0, 0, 1}, 0}; });
    const auto ball =
        Make<ParticleSphereColliderForce>([](auto& f) { f.mRestitution = 0.5f, f.mSquaredRadius = 1; });
    // Each case runs for a step of 0.5, so a strength of 4 adds 2 to the velocity, and a damping
    // of 0.5 takes a quarter off 4.
    const struct {
        const char* name;
        ParticleForce& force;
        BFVector3 from, position, velocity, expected;
        bool touched;
    } kCases[] = {
        {"in one direction", *wind, {}, {7, 8, 9}, {}, {2, 0, 0}, false},
        {"away from a point", *blast, {}, {0, 3, 0}, {}, {0, 2, 0}, false},
        {"from within the point", *blast, {}, {}, {}, {}, false},
        {"weight", *weight, {}, {}, {1, 0, 0}, {1, 0, -5}, false},
        {"drag", *drag, {}, {}, {4, 0, 0}, {3, 0, 0}, false},
        {"through the floor", *floor, {0, 0, 1}, {0, 0, -1}, {0, 0, -2}, {0, 0, 1}, true},
        {"above the floor", *floor, {0, 0, 2}, {0, 0, 1}, {0, 0, -2}, {0, 0, -2}, false},
        {"into the ball", *ball, {}, {0.9f, 0, 0}, {-1, 0, 0}, {1, 0, 0}, true},
        {"out of the ball", *ball, {}, {0.9f, 0, 0}, {1, 0, 0}, {1, 0, 0}, false},
        {"past the ball", *ball, {}, {3, 0, 0}, {-1, 0, 0}, {-1, 0, 0}, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFVector3 position = c.position, velocity = c.velocity;
        float step = 0.5f;
        EXPECT_EQ(c.force.Apply(c.from, position, velocity, step, 0), c.touched);
        EXPECT_LT((velocity - c.expected).Length(), 1e-4f) << velocity;
        // Only a collider that touches the particle may move it; a miss or a plain force must
        // leave the position exactly as it was.
        EXPECT_EQ(position == c.position, !c.touched);
    }
}

TEST(ParticleForce, FieldActsWithinItsDurationAndRadius)
{
    using F = ParticleFieldForce;
    // With steps of 0.5, the step ending at age 3.4 began at 2.9 and has 0.1 left before the field
    // ends at 3. At distance 1 the linear falloff leaves (10 - 1) / 10 of the push, which over
    // half a second makes 0.45.
    const struct {
        const char* name;
        F force;
        BFVector3 position;
        float age;
        BFVector3 expected;
    } kCases[] = {
        {"half a step", MakeField(F::kNone, F::kSphere), {3, 0, 0}, 1.25f, {0.25f, 0, 0}},
        {"the end of a step", MakeField(F::kNone, F::kSphere), {30, 0, 0}, 3.4f, {0.1f, 0, 0}},
        {"over", MakeField(F::kNone, F::kSphere), {3, 0, 0}, 3.5f, {}},
        {"never", F(), {3, 0, 0}, 0.25f, {}},
        {"near", MakeField(F::kLinear, F::kSphere), {0, 1, 0}, 2, {0, 0.45f, 0}},
        {"far", MakeField(F::kLinear, F::kSphere), {0, 5, 0}, 2, {0, 0.25f, 0}},
        {"too far", MakeField(F::kNoneWithin, F::kSphere), {0, 10.1f, 0}, 2, {}},
        {"from an axis", MakeField(F::kNoneWithin, F::kCylinder), {0, 2, 5}, 2, {0, 0.5f, 0}},
        {"below a plane", MakeField(F::kLinear, F::kPlane), {3, 0, -5}, 2, {0, 0, -0.25f}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFVector3 position = c.position, velocity;
        float step = 0.5f;
        EXPECT_FALSE(F(c.force).Apply({}, position, velocity, step, c.age));
        EXPECT_LT((velocity - c.expected).Length(), 1e-4f) << velocity;
    }
}

TEST(ParticleForce, VortexTurnsItsCoreAndPushesOutwards)
{
    ParticleVortexForce vortex;
    vortex.mLift = 0; // excludes randomness
    // Half-way down, the depth leaves 1/2 of the push. At distance 12 of 18 a third of that
    // remains, 1/6 outwards; at distance 4 it is 14/18 of it, 7/18 along x, where the core points
    // at age 0. The other three particles lie on a limit or beyond it.
    const struct {
        BFVector3 position, expected;
    } kCases[] = {
        {{0, 12, -10}, {0, 1 / 6.0f, 0}},
        {{0, 4, -10}, {7 / 18.0f, 0, 0}},
        {{0, 12, 0}, {}},
        {{0, 12, -20.1f}, {}},
        {{0, 18, -10}, {}},
    };
    for (const auto& c : kCases) {
        BFVector3 position = c.position, velocity;
        float step = 1;
        vortex.Apply({}, position, velocity, step, 0);
        EXPECT_LT((velocity - c.expected).Length(), 1e-4f) << velocity;
    }
}

TEST(ParticleForce, WorldColliderScattersParticles)
{
    ParticleColliderForce collider;
    // A zero velocity stands for no contact. It can't be mistaken for a bounce, which keeps half
    // the speed here.
    const auto fall = [&] {
        BFVector3 position = {0, 0, -1}, velocity = {3, 0, -4};
        float step = 1;
        return collider.Apply({0, 0, 1}, position, velocity, step, 0) ? velocity : BFVector3();
    };
    EXPECT_EQ(fall(), BFVector3());
    ParticleColliderForce::SetParticleDetail(2);
    EXPECT_EQ(fall(), BFVector3()); // there is no ray test yet
    ParticleColliderForce::SetRayTest([](const BFVector3&, const BFVector3& to) {
        return std::optional<ParticleColliderForce::Hit>({{to.x, to.y, 0}, {0, 0, 1}});
    });
    // The velocity (3, 0, -4) is mirrored to (3, 0, 4) and halved by the default restitution.
    EXPECT_LT((fall() - BFVector3{1.5f, 0, 2}).Length(), 1e-4f);
    EXPECT_EQ(collider.GetContactNormal(), BFVector3(0, 0, 1));
    collider.mScatter = 0.5f;
    float widest = 0;
    for (int i = 0; i < 100; ++i) {
        const BFVector3 velocity = fall();
        EXPECT_NEAR(velocity.Length(), 2.5f, 1e-3f);
        widest = std::max(widest, AngleBetweenDirections(velocity, {3, 0, 4}));
    }
    // The scatter is the tangent of the cone's half-angle, so 0.5 allows about 0.46 radians. The
    // lower bound shows that the directions really spread.
    EXPECT_LE(widest, std::atan(0.5f) + 1e-3f);
    EXPECT_GT(widest, 0.2f);
    // Both settings are static, so they would otherwise carry over into later tests.
    ParticleColliderForce::SetParticleDetail(1);
    ParticleColliderForce::SetRayTest({});
}

TEST(ParticleForce, AllTypesButTheVortexAreStored)
{
    for (std::uint32_t type = 0; type < 8; ++type) {
        SCOPED_TRACE(type);
        const std::shared_ptr<ParticleForce> force = ParticleForce::Create(type);
        ASSERT_TRUE(force);
        EXPECT_EQ(force->GetType(), type);
        EXPECT_EQ(force->Clone()->GetType(), type);
        std::stringstream empty, first, second;
        ASSERT_TRUE(force->WriteBinary(empty));
        std::string bytes = empty.str();
        if (type != ParticleForce::kNodeCollider) { // a node has more than plain numbers
            for (std::size_t i = 0; i < bytes.size(); ++i) {
                // Bytes that all differ make a field show up in the comparison if it is not read,
                // or not copied by Clone.
                bytes[i] = char(i);
            }
        }
        first.str(bytes);
        ASSERT_TRUE(force->ReadBinary(first));
        // Reading must consume exactly what writing produced.
        EXPECT_EQ(first.peek(), EOF);
        ASSERT_TRUE(force->Clone()->WriteBinary(second));
        EXPECT_EQ(second.str(), bytes);
    }
    EXPECT_FALSE(ParticleForce::Create(ParticleForce::kVortex));
}
