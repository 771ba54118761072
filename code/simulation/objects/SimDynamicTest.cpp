#include "code/simulation/objects/SimDynamic.h"

#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/sound/TestMissionSound.h"

namespace {

TEST(ModelProperties, FindsKeys)
{
    const ModelProperties text("a=1\r\ndebris=x.pob\ndebris=y.pob\nword\nforce=2.5 m\nempty=\nlast");
    EXPECT_EQ(text.FindInt("a="), 1);
    EXPECT_EQ(text.Find("debris=", 1), "y.pob");
    EXPECT_FALSE(text.Find("debris=", 2));
    EXPECT_FALSE(text.Find("Debris="));
    EXPECT_FLOAT_EQ(text.FindFloat("force=").value_or(0), 2.5f);
    EXPECT_EQ(text.FindInt("debris="), 0) << "not a number";
    EXPECT_TRUE(text.Has("word"));
    EXPECT_EQ(text.Find("empty="), "");
    EXPECT_FALSE(text.Has("last")) << "a key at the end must not count";
}

TEST(SurfaceMaterials, StopOrWeakenShots)
{
    EXPECT_EQ(MaterialFromWord("standardGlass", true), 59u);
    EXPECT_EQ(MaterialFromWord("standardGlass", false), 55u);
    EXPECT_EQ(MaterialFromWord("SafetyGlass", false), kNoMaterial);
    struct Case {
        std::uint32_t material;
        int power;
        float left;
    };
    for (const Case& c :
         {Case{9, 2, 0}, {55, 4, 0.75f}, {80, 100, 0}, {kThickMetalDoor, 100, 0}, {7, 8, 0.5f}}) {
        EXPECT_FLOAT_EQ(GetRemainingShot(c.material, c.power, 1), c.left) << c.material;
    }
}

// A box on a crate: the first hit leaves half of it, and the second destroys it.
class SimDynamicTest : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(mBox); }
    BFSimEntity* FindAt(float height) const // on a ray through the box
    {
        return mThings.FindHit({8.5f, 8.45f, height}, {10.5f, 8.45f, height});
    }
    void Hit() const { mBox->ApplyMinorHit(mBox->GetBoundsCentre(), {1, 0, 0}, 1); }

    TestThings mThings;
    SimDynamic* mBox = TestThings::Find<SimDynamic>("yard_box<dyn>");
};

TEST_F(SimDynamicTest, BreaksOneStatePerHit)
{
    EXPECT_EQ(FindAt(1.6f), mBox);
    EXPECT_TRUE(mBox->IsFragile());
    Hit();
    EXPECT_EQ(FindAt(1.6f), nullptr);
    EXPECT_EQ(FindAt(1.2f), mBox) << "half of it must remain";
    EXPECT_FALSE(mBox->IsDead());
    EXPECT_EQ(OzeSimulationMgr::Get()->CountDebris(), 6u);
    Hit();
    EXPECT_TRUE(mBox->IsDead());
    PostToLocalSlot(kMsgEnterWorld, mBox->GetObjectID());
    EXPECT_EQ(FindAt(1.2f), nullptr) << "a script can't bring it back";
    mThings.Live(6);
    EXPECT_EQ(OzeSimulationMgr::Get()->CountDebris(), 0u) << "unseen debris must be removed";
    mThings.Restart();
    EXPECT_FALSE(mBox->IsDead());
    EXPECT_EQ(FindAt(1.6f), mBox);
}

TEST_F(SimDynamicTest, LoadRestoresItsDamageState)
{
    std::stringstream whole, broken, gone;
    mBox->WriteBin(whole);
    Hit();
    mBox->WriteBin(broken);
    Hit();
    mBox->WriteBin(gone);
    mBox->ReadBin(broken);
    EXPECT_EQ(FindAt(1.6f), nullptr);
    EXPECT_EQ(FindAt(1.2f), mBox);
    mBox->ReadBin(whole);
    EXPECT_EQ(FindAt(1.6f), mBox);
    mBox->ReadBin(gone);
    EXPECT_EQ(FindAt(1.2f), nullptr);
    EXPECT_TRUE(mBox->IsDead());
}

TEST_F(SimDynamicTest, CanBeHitAfterALoadWhenDestroyedByAnimation)
{
    auto* const sign = TestThings::Add<SimDynamic>("yard_sign<dyn>",
                                                   "destroycatagory=light\nspecialfx=fall.anm\n", {5, 9, 1});
    sign->ApplyMinorHit(sign->GetBoundsCentre(), {0, 0, -1}, 1);
    ASSERT_TRUE(sign->IsDead());
    std::stringstream saved;
    sign->WriteBin(saved);
    sign->ReadBin(saved);
    EXPECT_EQ(TestThings::FindHit({5, 9, 2}, {5, 9, 0.5f}), sign);
}

TEST(SimDynamic, CrateAndKegAreHeardBreaking)
{
    const TestMissionSound sound;
    for (const char* const name : {"yard_box<dyn>", "yard_keg<havok>"}) {
        SCOPED_TRACE(name);
        EXPECT_EQ(sound.Listen(0.1f), 0);
        DamageInfo damage;
        damage.mKind = kFatalDamage;
        TestThings::Find<SimDynamic>(name)->ApplyDamage(damage);
        EXPECT_GT(sound.Listen(2), 0.001f); // debris is silent: the simulation stands still
    }
}

} // namespace
