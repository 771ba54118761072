#include "code/data/ActorData.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/TestGameData.h"

#include <gmock/gmock.h>

namespace {

using testing::AnyOf;
using testing::HasSubstr;
using testing::StrEq;

TEST(OzeDataMgrActors, ActorIsMadeFromItsFiles)
{
    TestGameData game;
    const OzeDataMgr& data = game.Start();
    const BFRef<ActorData> actor = data.GenerateActorData("actor/E_Guard_01.cms", "guard.cgs");
    ASSERT_TRUE(actor);
    EXPECT_THAT(actor->mBodyModel.GetText(), AnyOf(StrEq("guard.chr"), StrEq("raider.chr")));
    EXPECT_EQ(actor->mName, "Guard");
    EXPECT_EQ(actor->mSide, ActorSide::Terrorist);

    TestLog::Take();
    EXPECT_FALSE(data.GenerateActorData("nobody.cms", "guard.cgs"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Failed to get DataFile for CMS file: nobody.cms"));
}

TEST(OzeDataMgrActors, CustomLookSelectsModelsAndTextures)
{
    TestGameData game;
    const OzeDataMgr& data = game.Start();
    const struct {
        const char* name;
        const char* modelSet;
        OzePlayerLook::Gender gender;
        OzePlayerLook::Features features; // [2] head, [4] arm patch, [5] outfit
        OzePlayerLook::Options options;   // [0] hair style, [1] hair colour, [2] eyewear
        const char* head;
        std::string attachments;
    } kCases[] = {
        {"a bald man in the last outfit",
         "r_custom",
         OzePlayerLook::kMale,
         {0, 0, 26, 0, 0, 200},
         {},
         "mp_male_01_head.bfb",
         "r_mp_male_01_med_07_ch.qob r_mp_male_01_med_11_st.qob r_mp_male_01_med_01_leg_r.qob "},
        {"an enemy woman with goggles and patches",
         "e_custom",
         OzePlayerLook::kFemale,
         {0, 0, 11, 0, 3, 8},
         {0, 1, 2},
         "mp_fem_12_head.bfb",
         "e_mp_male_01_med_09_st.qob e_mp_male_01_med_01_lg.qob hair_female_01_clr_02.qob "
         "e_custom_02_goggles.qob arm_patch_right_e_03.qob arm_patch_left_e_03.qob "},
        {"goggles over the hair",
         "r_custom",
         OzePlayerLook::kMale,
         {0, 0, 1, 0, 0, 3},
         {4, 0, 5},
         "mp_male_02_head.bfb",
         "r_mp_male_01_med_06_ch.qob r_mp_male_01_med_04_st.qob r_mp_male_01_med_03_leg_r.qob "
         "r_custom_05_goggles.qob "},
        {"hair, and no such eyewear",
         "e_custom",
         OzePlayerLook::kMale,
         {},
         {4, 0, 6},
         "mp_male_01_head.bfb",
         "e_mp_male_01_med_01_ch.qob e_mp_male_01_med_01_st.qob e_mp_male_01_med_01_lg.qob "
         "hair_male_04_clr_01_a.qob "},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        OzePlayerLook look;
        look.mModelSet = c.modelSet;
        look.SetFeatures(c.gender, c.features);
        look.SetOptions(c.options);
        const BFRef<ActorData> actor = data.GenerateMPActorData(look);
        ASSERT_TRUE(actor);
        EXPECT_LE(look.mFeatures[5], 10);
        const BFString body = c.gender == OzePlayerLook::kFemale ? "_f_01_medium_a.chr" : "_01_medium_a.chr";
        EXPECT_EQ(actor->mBodyModel, c.modelSet + body);
        EXPECT_EQ(actor->mTextures.FindByName("default_head.bfb")->second, c.head);
        std::string attachments;
        for (const ActorData::Attachment& attachment : actor->mAttachments) {
            attachments.append(attachment.mFile.View()).append(" ");
        }
        EXPECT_EQ(attachments, c.attachments);
    }
}

} // namespace
