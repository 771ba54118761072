/*
 * Checks that parameters can be set from text and that EffectDB reads back what it wrote, as well
 * as files of older versions. The first test works on single definitions; the others pass a
 * database through a stream in memory. The older files are put together byte by byte, as WriteBin
 * writes just the newest version.
 */
#include "common/code/effects/EffectDB.h"

#include "common/code/core/records/TestLog.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>

TEST(EffectData, ParametersAreSetByName)
{
    // Each text goes into a fresh definition, and the expected value is the printed form. A piece
    // without an equals sign is skipped, and the comparison with true is exact, so True gives
    // false.
    const struct {
        const char* text;
        const char* name;
        const char* value;
    } kCases[] = {
        {"smoke,scale=3", "scale", "3.000"},
        {"smoke, DELAY = 0.5 ", "delay", "0.500"},
        {"smoke,nothing,fade=1,grow=2", "grow", "2.000"},
        {"smoke,respawncount=4", "respawncount", "4"},
        {"smoke,onlyupdatewhenvisible=true", "onlyupdatewhenvisible", "true"},
        {"smoke,onlyupdatewhenvisible=True", "onlyupdatewhenvisible", "false"},
        {"scale=3", "scale", "1.000"}, // without a comma, the whole text is the name
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.text);
        ParticleEffectData definition;
        SetParametersFromText(definition, c.text);
        BFString value;
        EXPECT_TRUE(definition.GetParameterString(c.name, value));
        EXPECT_EQ(value, c.value);
    }

    TestLog log;
    LightHaloEffectData halo;
    SetParametersFromText(halo, "halo,size=2,color=1 0.5 0 1");
    // The unknown size is reported, yet the color after it is still set.
    EXPECT_THAT(TestLog::Take(), testing::EndsWith("Unknown param: size\n"));
    BFString color;
    EXPECT_TRUE(halo.GetParameterString("color", color));
    EXPECT_EQ(color, "1.000 0.500 0.000 1.000");
    // The rows are basescale, maxscale, color and delay, so index 4 is one past the end.
    EXPECT_EQ(halo.GetParameterCount(), 4);
    EXPECT_STREQ(halo.GetParameterName(1), "maxscale");
    EXPECT_STREQ(halo.GetParameterName(4), "");
}

TEST(EffectDB, ReadsBackDefinitionsAndFindsParts)
{
    EffectDB written;
    ParticleEffectData smoke;
    smoke.mName = "smoke";
    smoke.mElasticity = 0.25f;
    smoke.mMaxDrawDistance = 50;
    written.GetAll<ParticleEffectData>().Append(smoke);
    ProjectileEffectData tracer;
    tracer.mName = "tracer";
    written.GetAll<ProjectileEffectData>().Append(tracer);
    CompositeEffectData impact;
    impact.mName = "impact";
    impact.mTypes.Append(EffectDB::GetTypeCode(22));
    impact.mParts.Append({.mName = "smoke", .mOffset = {0, 0, 1}});
    impact.mParts.Append({.mName = "tracer"}); // a composite can't contain projectiles
    written.GetAll<CompositeEffectData>().Append(impact);
    std::stringstream file;
    written.WriteBin(file);

    EffectDB read;
    read.ReadBin(file);
    // Nothing left over means that ReadBin took exactly the bytes WriteBin made.
    EXPECT_EQ(CountBytesLeft(file), 0u);
    const auto* const found = dynamic_cast<ParticleEffectData*>(read.FindByName("smoke"));
    ASSERT_TRUE(found);
    EXPECT_EQ(found->mElasticity, 0.25f);
    EXPECT_EQ(found->mMaxDrawDistance, 50);
    EXPECT_EQ(read.FindIndexOf(*found), 0);
    // Names of definitions are compared with case, unlike names of parameters.
    EXPECT_FALSE(read.FindByName("Smoke"));
    ASSERT_EQ(read.GetAll<CompositeEffectData>().GetSize(), 1u);
    const CompositeEffectData& composite = read.GetAll<CompositeEffectData>()[0];
    EXPECT_EQ(EffectDB::FindType(composite.mTypes[0]), 22);
    EXPECT_EQ(read.FindPart(composite.mParts[0]), found);
    EXPECT_EQ(composite.mParts[0].mOffset, BFVector3(0, 0, 1));
    EXPECT_FALSE(read.FindPart(composite.mParts[1]));
}

TEST(EffectDB, ReadsOlderVersionsAndRejectsDamagedCounts)
{
    const auto read = [](std::uint32_t version, const std::string& particles) {
        // The five zeros are the counts of the tables before the particles, from speed effects to
        // light halos.
        std::istringstream in(Bytes(version, std::array<std::uint32_t, 5>{}, particles));
        auto database = std::make_unique<EffectDB>();
        database->ReadBin(in);
        return database;
    };
    const std::string head = Bytes(std::uint32_t(1), BFString("smoke"), std::uint8_t(1));
    const std::string body = Bytes(BFString("smoke.pob"), std::array<float, 4>{2, 0, 0, 0}, std::uint8_t(0),
                                   std::array<float, 3>{});
    // The 9 is the byte that versions up to 4 store before the flags. If it weren't skipped, it
    // would land in mHasPointForce, and mHasWind would get the 0 after it.
    const auto first = read(1, head + body + Bytes(std::uint8_t(9), std::uint8_t(0), std::uint8_t(1)));
    // Version 5 has mExtra, here 7, but not that byte; the eight zero bytes fill mLightKind and
    // mLightValue before the respawn count of 3.
    const auto fifth = read(
        5, head + Bytes(std::int32_t(7)) + body +
               Bytes(std::uint8_t(0), std::uint8_t(1), std::uint8_t(0), std::uint64_t(0), std::int32_t(3)));
    for (EffectDB* const database : {first.get(), fifth.get()}) {
        ASSERT_EQ(database->GetAll<ParticleEffectData>().GetSize(), 1u);
        const ParticleEffectData& smoke = database->GetAll<ParticleEffectData>()[0];
        EXPECT_EQ(smoke.mScale, 2);
        EXPECT_EQ(smoke.mHasWind, 1);
        EXPECT_EQ(smoke.mMaxDrawDistance, 1000);
        EXPECT_EQ(smoke.mRespawnCount, database == fifth.get() ? 3 : 0);
    }
    // A particle count of 4294967295 with no data behind it must leave the table empty.
    EXPECT_TRUE(read(7, Bytes(~0u))->GetAll<ParticleEffectData>().IsEmpty());
    TestLog log;
    EXPECT_TRUE(read(8, head + body)->GetAll<ParticleEffectData>().IsEmpty());
}
