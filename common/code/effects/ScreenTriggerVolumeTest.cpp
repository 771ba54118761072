#include "common/code/effects/ScreenTriggerVolume.h"

#include "common/code/effects/ParticleEffect.h"
#include "common/code/scene/particles/ParticleForces.h"

#include <gtest/gtest.h>

namespace {

TEST(ScreenTriggerVolume, ContainsOnlyPointsInTheSpray)
{
    const TriggerCone cone({0, 0, 0}, {1, 0, 0}, 0.5f, 4);
    const TriggerCapsule capsule({0, 0, 0}, {4, 0, 0}, 1);
    const TriggerBox box({.position = {0, 0, 3}}, {{-1, -1, -2}, {1, 1, 0}}, {0, 0, -1});
    const struct {
        const char* name;
        const ScreenTriggerVolume& volume;
        BFVector3 point;
        bool isInside;
    } kCases[] = {
        {"in the cone", cone, {3, 1, 0}, true},
        {"beside it", cone, {1, 1, 0}, false},
        {"beyond it", cone, {4, 0, 0}, false},
        {"in the capsule", capsule, {2, 0.9f, 0}, true},
        {"at its round end", capsule, {4.9f, 0, 0}, true},
        {"at its corner", capsule, {4.9f, 0.9f, 0}, false},
        {"below the box emitter", box, {0.5f, 0, 2}, true},
        {"above it", box, {0.5f, 0, 3.5f}, false},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(c.volume.Contains(c.point).has_value(), c.isInside) << c.name;
    }
    EXPECT_NEAR(cone.Contains({2, 0, 0})->x, 1, 1e-5f);
}

TEST(ScreenTriggerVolume, FollowsTheJet)
{
    for (const float lift : {0.5f, -9.8f}) { // steam rises, water falls
        const auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
        emitter->mSourceType = BFParticleSettings::kFromAngles;
        emitter->mSpeed = emitter->mSize = 1;
        emitter->mLifetime = 2;
        const auto force = std::make_shared<ParticleDirectionalForce>();
        force->mDirection = {0, 0, 1};
        force->mStrength = lift;
        emitter->AddForce(force);
        const auto volume = BuildTriggerVolume(ParticleEffect(emitter));
        EXPECT_EQ(volume->Contains({0, 0, 1}).has_value(), lift > 0);
        EXPECT_EQ(volume->Contains({0, 0, -1}).has_value(), lift < 0);
    }
}

} // namespace
