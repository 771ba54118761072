#include "code/shell/player/PlayerFiles.h"

#include "code/data/ActorData.h"
#include "code/main/TestGameData.h"
#include "code/shell/player/CharacterFiles.h"
#include "code/shell/player/LoadoutProfile.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class PlayerFilesTest : public testing::Test {
protected:
    PlayerFilesTest() { mData.Start(); }

    TestGameData mData;
};

TEST_F(PlayerFilesTest, StayInTheirFolder)
{
    const PlayerFiles files = PlayerFiles::Characters();
    EXPECT_TRUE(files.Save("b", "1"));
    EXPECT_TRUE(files.Save("../../a", "2"));
    EXPECT_THAT(files.GetNames(), ElementsAre("a", "b"));
    EXPECT_EQ(files.Load("a"), "2");
    EXPECT_TRUE(files.Delete("a"));
    EXPECT_FALSE(files.Exists("a"));
    EXPECT_FALSE(files.Save("", "3"));
}

TEST_F(PlayerFilesTest, RejectsLoadoutsThatAreNotAllowed)
{
    Loadout loadout;
    loadout.mSlots = {{{Loadout::kFirearm, "as9.gun"},
                       {Loadout::kFirearm, "m9.gun"},
                       {Loadout::kThrown, "frag.prj"},
                       {Loadout::kHandHeld, "c4.itm"}}};
    LoadoutProfile profile;
    ASSERT_TRUE(LoadoutProfile::Write("own", loadout, 1, 2));
    ASSERT_TRUE(LoadoutProfile::Read("own", profile));
    EXPECT_EQ(profile.mLoadout.mSlots[3].file, "c4.itm");
    EXPECT_EQ(profile.mClass, 2);

    const std::string sound = PlayerFiles::Loadouts().Load("own");
    PlayerFiles::Loadouts().Save("own", std::string_view(sound).substr(0, sound.size() / 2));
    EXPECT_FALSE(LoadoutProfile::Read("own", profile));

    loadout.mSlots[1].file = "as9.gun"; // a second rifle isn't allowed
    LoadoutProfile::Write("own", loadout, 1, 2);
    EXPECT_FALSE(LoadoutProfile::Read("own", profile));
}

TEST_F(PlayerFilesTest, InvalidCharacterChoicesAreReset)
{
    CustomCharacter character = {.mName = "Own", .mIsCorvale = 1};
    character.mFeatures[2] = 25;
    character.mOptions[0] = 200;
    ASSERT_TRUE(SaveCharacterFile(character));
    CustomCharacter read;
    ASSERT_TRUE(LoadCharacterFile("Own", read));
    EXPECT_EQ(read.mFeatures[2], 25);
    EXPECT_EQ(read.mOptions[0], 0);
    EXPECT_THAT(GetCharacterNames(true), ElementsAre("Own"));
    EXPECT_THAT(GetCharacterNames(false), ElementsAre());

    PlayerFiles::Characters().Save("Own", "cut");
    EXPECT_FALSE(LoadCharacterFile("Own", read));
}

TEST_F(PlayerFilesTest, FilesExistForEveryCharacterChoice)
{
    const std::filesystem::path made = GetProgramFolder() + "data";
    const auto check = [&made](const CustomCharacter& character) {
        OzePlayerLook look = GetLook(character);
        const BFRef<ActorData> actor = OzeDataMgr::Get()->GenerateMPActorData(look);
        ASSERT_TRUE(actor);
        EXPECT_TRUE(exists(made / "character" / actor->mBodyModel.GetText())) << actor->mBodyModel;
        for (const auto& [key, texture] : actor->mTextures) {
            EXPECT_TRUE(exists(made / "textures" / texture.GetText())) << texture;
        }
        for (const ActorData::Attachment& piece : actor->mAttachments) {
            EXPECT_TRUE(exists(made / "model/gear" / piece.mFile.GetText())) << piece.mFile;
        }
    };
    for (const int person : {0, 1, 2, 3}) {
        const CustomCharacter plain = {.mIsCorvale = std::uint8_t(person % 2), .mGender = person / 2};
        for (std::size_t i = 0; i < plain.mFeatures.size(); ++i) {
            for (std::uint8_t choice = 0; choice < GetFeatureChoices(i, plain.mGender); ++choice) {
                CustomCharacter character = plain;
                character.mFeatures[i] = choice;
                check(character);
            }
        }
        for (std::uint8_t style = 0; style < GetOptionChoices(0, plain.mGender); ++style) {
            for (std::uint8_t colour = 0; colour < GetOptionChoices(1, plain.mGender); ++colour) {
                CustomCharacter character = plain;
                character.mOptions = {style, colour};
                check(character);
            }
        }
        for (std::uint8_t glasses = 0; glasses < GetOptionChoices(2, plain.mGender); ++glasses) {
            CustomCharacter character = plain;
            character.mOptions[2] = glasses;
            check(character);
        }
    }
}

} // namespace
