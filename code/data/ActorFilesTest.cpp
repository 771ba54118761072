#include "code/data/ActorData.h"
#include "code/data/AttachmentTableFile.h"
#include "code/data/Chance.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/data/TestDataFile.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::Pair;

using Morphs = std::vector<std::pair<std::string, float>>;
Morphs GetMorphs(const ActorData& actor)
{
    Morphs morphs;
    for (const ActorData::Morph& morph : actor.mMorphs) {
        morphs.emplace_back(morph.mTarget.View(), morph.mWeight);
    }
    return morphs;
}

TEST(Chance, EachItemCoversItsShareOfDraws)
{
    const std::array chances = {60, 30};
    const struct {
        int draw;
        long item;
    } kCases[] = {{1, 0}, {60, 0}, {61, 1}, {90, 1}, {91, 2}};
    for (const auto& c : kCases) {
        EXPECT_EQ(FindByDraw(chances, std::identity(), c.draw) - chances.begin(), c.item) << c.draw;
    }
}

TEST(CharacterModelSetFile, ChoosesModelsTexturesAndAttachments)
{
    const TestFolder folder;
    AttachmentTableFile table;
    ASSERT_TRUE(LoadText(
        table, "<AttachmentTableFile><cap>cap.qob</cap><belt>belt.qob</belt></AttachmentTableFile>"));
    CharacterModelSetFile set;
    ASSERT_TRUE(LoadText(set, R"(<CharacterModelSetFile>
        <Head>
            <ModelName>head.chr</ModelName>
            <Morph a="old" b="grown" c="young" d="0.75" e="0.75"/>
            <Morph a="fat" b="fat" c="thin" d="0.25" e="0.25"/>
            <TextureReplaceEntry a="eyes" b="blue" c="0"/>
            <TextureReplaceEntry a="skin" b="pale"/>
            <AttachmentEntry><AttachmentName>top</AttachmentName><100>unknown</100><0>cap</0></AttachmentEntry>
            <AttachmentEntry><AttachmentName>waist</AttachmentName><0>belt</0></AttachmentEntry>
        </Head>
        <Body>
            <0><ModelName>other.chr</ModelName></0>
            <100>
                <ModelName>body.chr</ModelName><FPModelName>hands</FPModelName>
                <TextureReplaceEntry a="skin" b="dark"/>
                <TextureReplaceEntry a="vest" b="green" c="0"/>
                <AttachmentEntry><AttachmentName>top</AttachmentName><100>belt</100></AttachmentEntry>
            </100>
        </Body></CharacterModelSetFile>)"));
    ActorData actor;
    set.ApplyToActorData(actor, table);
    EXPECT_EQ(actor.mHeadModel, "head.chr");
    EXPECT_EQ(actor.mBodyModel, "body.chr");
    EXPECT_EQ(actor.mBodyFPModel, "hands");
    EXPECT_THAT(actor.mTextures, ElementsAre(Pair("skin", "pale"), Pair("vest", "green")));
    ASSERT_EQ(actor.mAttachments.GetSize(), 1);
    EXPECT_EQ(actor.mAttachments[0].mFile, "cap.qob");
    EXPECT_EQ(GetMorphs(actor), Morphs({{"old", 0.5f}, {"grown", 0.5f}, {"fat", 0.5f}, {"thin", 0.5f}}));
}

TEST(CharacterModelSetFile, ReadsHeadsOfOlderVersions)
{
    const TestFolder folder;
    CharacterModelSetFile set;
    ASSERT_TRUE(LoadText(set, R"(<CharacterModelSetFile><VersionNumber>2.0</VersionNumber>
        <Head><Morph a="old" b="young" c="0.25" d="0.25"/></Head></CharacterModelSetFile>)"));
    ActorData actor;
    set.ApplyToActorData(actor, {});
    EXPECT_EQ(GetMorphs(actor), Morphs({{"old", 0.25f}, {"young", 0.75f}}));

    ASSERT_TRUE(LoadText(set, R"(<CharacterModelSetFile><VersionNumber>1</VersionNumber><Head>
        <0><ModelName>a.chr</ModelName></0><100><ModelName>b.chr</ModelName></100></Head></CharacterModelSetFile>)"));
    ASSERT_TRUE(set.Save("new.cms") && set.Load("new.cms"));
    EXPECT_EQ(set.mVersion, 2.1f);
    ASSERT_TRUE(set.mHead);
    EXPECT_EQ(set.mHead->mModelName, "b.chr");
}

TEST(ActorData, SurvivesABinaryRoundTrip)
{
    const TestLog log;
    const TestFolder folder;
    CharacterGameSetFile set;
    ASSERT_TRUE(LoadText(set, R"(<CharacterGameSetFile><Type>Mob</Type><Name first="Jo" last="Berg"/>
        <AICGSData><Accuracy AISkillLevel="-7"/></AICGSData>
        <DamageModel><Hitpoints head="3" chest="200"/></DamageModel></CharacterGameSetFile>)"));
    ActorData actor;
    actor.mDamageModel.mIsDead = true;
    set.ApplyToActorData(actor);
    actor.AddTexture("skin", "pale");
    actor.AddTexture("skin", "dark");
    actor.AddAttachment("top", "cap.qob");
    actor.AddAttachment("top", "hat.qob");
    actor.mMorphs.Append({{}, "old", 0.5f});

    const std::string bytes = GetBytes(actor);
    ActorData copy;
    std::istringstream in(bytes);
    copy.ReadBin(in);
    EXPECT_TRUE(in);
    EXPECT_EQ(GetBytes(copy), bytes);
    EXPECT_EQ(copy.mSide, ActorSide::Mob);
    EXPECT_EQ(copy.mName, "Berg");
    EXPECT_EQ(copy.mTextures.FindByName("skin")->second, "pale");
    EXPECT_EQ(copy.mAttachments[0].mFile, "cap.qob");
    EXPECT_EQ(copy.mAIData.mSkillLevel, -7);
    EXPECT_THAT(copy.mDamageModel.mCurrent, ElementsAre(3, 127, 8, 8, 8, 8));
    EXPECT_FALSE(copy.mDamageModel.mIsDead);

    const std::string fresh = GetBytes(ActorData());
    std::string crowded = bytes;
    crowded[bytes.size() - 18] = 7; // count of damage locations; only 6 exist
    for (const std::string& damaged : {crowded, bytes.substr(0, bytes.size() - 1), bytes.substr(0, 40)}) {
        ActorData target;
        std::istringstream damagedIn(damaged);
        target.ReadBin(damagedIn);
        EXPECT_FALSE(damagedIn);
        EXPECT_EQ(GetBytes(target), fresh);
    }
}

TEST(ActorData, NamesItsLevelsOfDetail)
{
    const TestFolder folder;
    for (const char* file : {"soldier_a", "soldier_b", "soldier_d", "hostage", "hostage_a", "hostage_b"}) {
        TestFolder::Write("data/character/" + std::string(file) + ".chr");
    }
    BFFileSystem::Get().BuildRoots("data/");
    ActorData actor;
    actor.mHeadModel = "character/soldier_a.chr";
    actor.mBodyModel = "hostage.chr";
    EXPECT_EQ(actor.GetModelLODName(0), "character/soldier_a.chr");
    EXPECT_EQ(actor.GetModelLODName(1), "soldier_b.chr");
    EXPECT_EQ(actor.GetSecondModelLODName(2), "hostage_b.chr");
    EXPECT_EQ(actor.GetModelLODCount(), 2);
    EXPECT_EQ(actor.GetSecondModelLODCount(), 3);
    EXPECT_EQ(ActorData().GetModelLODCount(), 0);
}

} // namespace
