#include "code/data/ItemData.h"
#include "code/simulation/DamageEvent.h"
#include "code/simulation/human/TestHuman.h"

#include <gtest/gtest.h>
#include <optional>

namespace {

struct Thing : OzeSimController {
    explicit Thing(const BFVector3& position) : place(position) {}
    BFVector3 GetPosition() const override { return place; }
    BFVector3 place;
};

struct DamageListener {
    DamageListener()
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgDamage, BFMemberCallback(this, &DamageListener::Hear));
    }
    ~DamageListener() { OzeMessageMgr::Get()->UnregisterObject(this); }
    void Hear(const BFGameMessage& message)
    {
        DamageEvent event;
        ASSERT_TRUE(event.ReadFromMessage(message));
        heard = event.mInfo;
    }
    std::optional<DamageInfo> heard;
};

TEST(OzeSimController, OnlyBlastsThatReachItDoDamage)
{
    struct Case {
        const char* name;
        BFVector3 centre;
        int kind; // 0: no damage
    };
    const TestHuman yard({2.5f, 2, 0.1f});
    ExplosionData explosion;
    explosion.mKillRange = 2;
    explosion.mMaxRange = 6;
    explosion.mBaseDamageMin = explosion.mBaseDamageMax = 100;
    const auto thing = BFRef<Thing>::Take(new Thing({12.5f, 7, 1}));
    for (const Case& c : {Case{"near", {11, 7, 1}, kBlastDamage | kFatalDamage | kBlastCoreDamage},
                          {"further away", {9, 7, 1}, kBlastDamage},
                          {"out of range", {6, 7, 1}, 0},
                          {"behind the wall of the hall", {15, 7, 1}, 0}}) {
        SCOPED_TRACE(c.name);
        const DamageListener listener;
        // Only the wall can block the blast, as the thing has no body that the ray could hit.
        thing->ApplyBlastDamage(nullptr, nullptr, c.centre, nullptr, {}, explosion, false);
        EXPECT_EQ(listener.heard ? listener.heard->mKind : 0, c.kind);
    }
    const std::vector<BFPlane> behind = {{{-1, 0, 0}, 11}}; // spares everything beyond x = 11
    const DamageListener listener;
    thing->ApplyBlastDamage(nullptr, nullptr, {10, 7, 1}, nullptr, behind, explosion, false);
    EXPECT_FALSE(listener.heard);
}

TEST(OzeSimController, ResetKeepsItOutOfTheWorld)
{
    OzeSimController object;
    object.SetFlag(OzeSimController::kOutOfWorld, true);
    object.SetFlag(OzeSimController::kScripted, true);
    object.SetFlag(OzeSimController::kDamageable, false);
    object.Reset();
    EXPECT_TRUE(object.HasFlag(OzeSimController::kOutOfWorld));
    EXPECT_FALSE(object.HasFlag(OzeSimController::kScripted));
    EXPECT_TRUE(object.HasFlag(OzeSimController::kDamageable));
}

} // namespace
