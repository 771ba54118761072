#include "code/simulation/AccuracyData.h"

#include "code/simulation/SpawnPoolSet.h"
#include "common/code/core/BFXMLDocument.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

template <class Envelope> Envelope Make(bool hold)
{
    Envelope envelope;
    envelope.mAttack = 2;
    envelope.mValue = 8;
    envelope.mDecay = 4;
    envelope.mHold = hold;
    return envelope;
}

std::vector<float> Play(AccuracyEnvelope& envelope, int frames) // one second each
{
    std::vector<float> values;
    for (int i = 0; i < frames; ++i) {
        values.push_back(envelope.Update(1));
    }
    return values;
}

TEST(AccuracyEnvelope, EachKindFollowsItsCurve)
{
    using Values = std::vector<float>;
    auto held = Make<AttackEnvelope>(true);
    EXPECT_EQ(Play(held, 1), Values({0}));
    held.Trigger();
    EXPECT_EQ(Play(held, 4), Values({4, 8, 8, 8}));

    auto passing = Make<AttackEnvelope>(false);
    passing.Trigger();
    EXPECT_EQ(Play(passing, 7), Values({4, 8, 6, 4, 2, 0, 0}));

    auto decay = Make<DecayEnvelope>(true);
    decay.Trigger();
    EXPECT_EQ(Play(decay, 6), Values({0, 6, 4, 2, 0, 0}));

    auto recoil = Make<AccumulatingEnvelope>(false);
    recoil.Trigger();
    EXPECT_EQ(Play(recoil, 4), Values({4, 8, 6, 4}));
    recoil.Trigger(); // halfway down
    EXPECT_EQ(Play(recoil, 3), Values({8, 8, 6}));

    auto turning = Make<ScaledDecayEnvelope>(true);
    turning.mTimer = 4;
    turning.mScale = 0.5f;
    EXPECT_EQ(Play(turning, 2), Values({3, 1.5f}));

    AttackEnvelope sudden;
    sudden.mValue = 3;
    sudden.Trigger();
    EXPECT_EQ(Play(sudden, 2), Values({3, 3}));
}

TEST(AccuracyData, BinaryFormHasItsOwnFieldOrder)
{
    AITeamAccuracyData team;
    team.mNormal = 1;
    team.mChallenge = 2;
    team.mForcedMiss = 3;
    team.mSurpriseSuppression = 4;
    team.mUnderSuppressiveFire = 5;
    team.mPointBlank = 6;
    std::stringstream stream;
    team.WriteBin(stream);
    EXPECT_EQ(stream.str().size(), 24);
    EXPECT_EQ(stream.str().substr(0, 12), std::string("\2\0\1\0\3\0\4\0\5\0\6\0", 12));
}

TEST(SpawnPoolSet, NamesAreUnique)
{
    std::istringstream in(
        R"(<SpawnPools><Pool Name="a" Size="2" ModelFile="m"/><Pool/><Pool Name="a" Size="3"/>
                             </SpawnPools>)");
    BFXMLDocument document;
    ASSERT_TRUE(document.Parse(in));
    SpawnPoolSet pools;
    pools.ParseXML(*document.GetRoot());
    std::stringstream stream;
    pools.WriteBin(stream);
    pools.ReadBin(stream);
    ASSERT_EQ(pools.GetPools().GetSize(), 2);
    EXPECT_EQ(pools.FindSpawnPool("a")->mSize, 3);
    EXPECT_EQ(pools.FindSpawnPool("a")->mModelFile, "");
    EXPECT_EQ(pools.FindSpawnPool("<unnamed>")->mSize, 0);
    EXPECT_EQ(pools.FindSpawnPool("A"), nullptr);
}

} // namespace
