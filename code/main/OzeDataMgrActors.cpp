// Creates characters from their files or from a player's choices on the character screens.
#include "code/main/OzeDataMgr.h"

#include "code/data/ActorData.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/main/OzePlayerLook.h"
#include "common/code/core/BFErrorRecord.h"

namespace {

// The numbers of the models attached to a body; 0 for none.
struct Outfit {
    int chest, stomach, rightLeg, leftLeg;
};
constexpr std::array<Outfit, 11> kCorvaleOutfits = {{
    {8, 1, 3, 1},
    {9, 2, 3, 2},
    {1, 3, 3, 1},
    {6, 4, 3, 0},
    {1, 5, 1, 4},
    {5, 6, 2, 1},
    {2, 7, 1, 5},
    {2, 8, 1, 4},
    {3, 9, 2, 5},
    {2, 10, 3, 2},
    {7, 11, 1, 0},
}};
constexpr std::array<Outfit, 11> kEnemyOutfits = {{
    {1, 1, 1, 0},
    {2, 2, 1, 0},
    {3, 3, 1, 0},
    {4, 4, 1, 0},
    {5, 5, 1, 0},
    {6, 6, 1, 0},
    {7, 7, 1, 0},
    {8, 8, 1, 0},
    {0, 9, 1, 0},
    {0, 10, 1, 0},
    {11, 11, 1, 0},
}};

constexpr int kMaleHeads = 26, kFemaleHeads = 18, kEyewear = 5;

BFString Number(int number) // two digits
{
    return BFString::FormatZeroPadded(number, 2);
}

// A player's choices by name. They may come from another machine, so every number must be checked.
struct Choices {
    explicit Choices(const OzePlayerLook& look)
        : isCorvale(look.mModelSet.StartsWith("r")), isFemale(look.mGender == OzePlayerLook::kFemale),
          head(look.mFeatures[2]), armPatch(look.mFeatures[4]), outfit(look.mFeatures[5]),
          hairStyle(look.mOptions[0]), hairColor(look.mOptions[1]), eyewear(look.mOptions[2])
    {
    }

    bool isCorvale, isFemale;
    int head, armPatch, outfit, hairStyle, hairColor, eyewear;
};

BFString GetHeadTexture(const Choices& choices)
{
    const int head = choices.head < (choices.isFemale ? kFemaleHeads : kMaleHeads) ? choices.head : 0;
    return (choices.isFemale ? "mp_fem_" : "mp_male_") + Number(head + 1) + "_head.bfb";
}

void AddOutfit(ActorData& actor, const Choices& choices)
{
    const Outfit& outfit =
        (choices.isCorvale ? kCorvaleOutfits : kEnemyOutfits).at(std::size_t(choices.outfit));
    const BFString start = choices.isCorvale ? "r_mp_male_01_med_" : "e_mp_male_01_med_";
    const struct {
        const char* point;
        int model;
        const char* ending;
    } parts[] = {
        {"chest_attachment", outfit.chest, "_ch.qob"},
        {"stomach_attachment", outfit.stomach, "_st.qob"},
        {"leg_right_attachment", outfit.rightLeg, choices.isCorvale ? "_leg_r.qob" : "_lg.qob"},
        {"leg_left_attachment", outfit.leftLeg, "_leg_l.qob"},
    };
    for (const auto& part : parts) {
        if (part.model > 0) {
            actor.AddAttachment(part.point, start + Number(part.model) + part.ending);
        }
    }
}

void AddHair(ActorData& actor, const Choices& choices)
{
    const BFString color = "_clr_" + Number(choices.hairColor + 1);
    const bool isHidden = choices.isCorvale && choices.eyewear > 1;
    if (choices.isFemale) {
        if (!isHidden) {
            actor.AddAttachment("head_attachment",
                                "hair_female_" + Number(choices.hairStyle + 1) + color + ".qob");
        }
    } else if (!isHidden && choices.hairStyle > 0 && choices.head != 16 && choices.head != 17) {
        actor.AddAttachment("head_attachment", "hair_male_" + Number(choices.hairStyle) + color + "_a.qob");
    }
}

} // namespace

BFRef<ActorData> OzeDataMgr::GenerateActorData(const BFString& modelSet, const BFString& gameSet) const
{
    const auto* game = FindDataFile<CharacterGameSetFile>(gameSet);
    if (!game) {
        BFErrorRecord("OzeDataMgr::GenerateActorData")
            << "Failed to get DataFile for CGS file: " << gameSet << '\n';
        return {};
    }
    const auto* model = FindDataFile<CharacterModelSetFile>(modelSet);
    if (!model) {
        BFErrorRecord("OzeDataMgr::GenerateActorData")
            << "Failed to get DataFile for CMS file: " << modelSet << '\n';
        return {};
    }
    const auto actor = BFRef<ActorData>::Take(new ActorData);
    model->ApplyToActorData(*actor, *mAttachmentTable);
    game->ApplyToActorData(*actor);
    return actor;
}

BFRef<ActorData> OzeDataMgr::GenerateMPActorData(OzePlayerLook& look) const
{
    const auto* game = FindDataFile<CharacterGameSetFile>(look.mGameSet);
    if (!game) {
        BFErrorRecord("OzeDataMgr::GenerateMPActorData")
            << "Failed to get DataFile for CGS file: " << look.mGameSet << '\n';
        return {};
    }
    look.mFeatures[5] = std::min(look.mFeatures[5], std::uint8_t(kCorvaleOutfits.size() - 1));
    const Choices choices(look);
    const BFString side = choices.isCorvale ? "r" : "e";

    const auto actor = BFRef<ActorData>::Take(new ActorData);
    actor->mBodyModel = look.mModelSet + (choices.isFemale ? "_f" : "") + "_01_medium_a.chr";
    actor->mBodyFPModel = side + "_custom_";
    actor->mHeadModel = "morph_head_a.chr";
    actor->AddTexture("default_head.bfb", GetHeadTexture(choices));
    actor->mMorphs.Append({{}, choices.isFemale ? "Lead_Mirrad" : "Lead_Pelk", 1});
    AddOutfit(*actor, choices);
    AddHair(*actor, choices);
    if (choices.eyewear > 0 && choices.eyewear <= kEyewear) {
        actor->AddAttachment("eyewear_attachment",
                             side + "_custom_" + Number(choices.eyewear) + "_goggles.qob");
    }
    if (choices.armPatch > 0) {
        const BFString ending = (choices.isCorvale ? "" : "e_") + Number(choices.armPatch) + ".qob";
        actor->AddAttachment("arm_right_attachment", "arm_patch_right_" + ending);
        actor->AddAttachment("arm_left_attachment", "arm_patch_left_" + ending);
    }
    game->ApplyToActorData(*actor);
    return actor;
}
