#include "code/data/ActorData.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/main/TestGameData.h"

#include <gtest/gtest.h>

// Every character that can be created must find all its files.

namespace {

class ActorLooks : public testing::Test {
protected:
    ActorLooks()
    {
        for (const char* const made : {"character", "textures", "model"}) {
            const std::string path = std::string("data/") + made;
            std::filesystem::remove_all(path);
            std::filesystem::create_symlink(GetProgramFolder() + path, path);
        }
        SampleFolder::Scan();
    }

    static void ExpectAllIsThere(const ActorData& actor)
    {
        EXPECT_GT(actor.GetModelLODCount(), 0) << actor.mHeadModel;
        EXPECT_GT(actor.GetSecondModelLODCount(), 0) << actor.mBodyModel;
        for (const auto& [replaced, texture] : actor.mTextures) {
            EXPECT_TRUE(BFFileSystem::Get().Exists(replaced)) << replaced;
            EXPECT_TRUE(BFFileSystem::Get().Exists(texture)) << texture;
        }
        for (const ActorData::Attachment& attachment : actor.mAttachments) {
            EXPECT_TRUE(BFFileSystem::Get().Exists(attachment.mFile)) << attachment.mFile;
        }
    }

    TestGameData mGame;
    const OzeDataMgr& mData = mGame.Start();
};

TEST_F(ActorLooks, StockCharactersFindAllTheirFiles)
{
    constexpr int kDraws = 20; // as some parts are chosen at random
    const std::vector<BFString> looks = mData.GetKeys(CharacterModelSetFile::kClassID);
    EXPECT_FALSE(looks.empty());
    for (const BFString& look : looks) {
        for (int draw = 0; draw < kDraws; ++draw) {
            const BFRef<ActorData> actor = mData.GenerateActorData(look, "mp_default.cgs");
            ASSERT_TRUE(actor) << look;
            ExpectAllIsThere(*actor);
        }
    }
}

TEST_F(ActorLooks, CustomCharactersFindAllTheirFiles)
{
    constexpr std::uint8_t kHeads = 26, kHairStyles = 7, kHairColours = 9, kEyewear = 6;
    for (const char* const side : {"r_custom", "e_custom"}) {
        for (const auto gender : {OzePlayerLook::kMale, OzePlayerLook::kFemale}) {
            for (std::uint8_t i = 0; i < kHeads; ++i) {
                OzePlayerLook look;
                look.mModelSet = side;
                look.SetFeatures(gender, {0, 0, i, 0, std::uint8_t(i % 11), i});
                const int styles = gender == OzePlayerLook::kMale ? kHairStyles : 4;
                look.SetOptions(
                    {std::uint8_t(i % styles), std::uint8_t(i % kHairColours), std::uint8_t(i % kEyewear)});
                const BFRef<ActorData> actor = mData.GenerateMPActorData(look);
                ASSERT_TRUE(actor);
                ExpectAllIsThere(*actor);
            }
        }
    }
}

} // namespace
