#include "code/data/ItemData.h"

#include "common/code/core/BFRandom.h"

const char* GetPlayerClassName(std::uint32_t bit)
{
    const auto* const found = std::ranges::find(kClassNames, bit, &FlagName::bit);
    return found != std::end(kClassNames) ? found->name : nullptr;
}

constinit const Form<ItemUIData> ItemUIData::kForm = {
    .fields{
        {"damage", Into<&ItemUIData::mDamage, InByte>},
        {"accuracy", Into<&ItemUIData::mAccuracy, InByte>},
        {"recoil", Into<&ItemUIData::mRecoil, InByte>},
        {"maneuverability", Into<&ItemUIData::mManeuverability, InByte>},
        {"descriptionTag", Into<&ItemUIData::mDescriptionTag>},
        {"gunpicture", Into<&ItemUIData::mGunPicture>},
        {"caliber", Into<&ItemUIData::mCaliber>},
        {"length", Into<&ItemUIData::mLength>},
        {"sights", Into<&ItemUIData::mSights, InByte>},
        {"country", Into<&ItemUIData::mCountry, InByte>},
    },
};

constinit const Form<ExplosionData> ExplosionData::kForm = {
    .fields{
        {"visualType", Into<&ExplosionData::mVisualType>},
        {"isStunOnly", Into<&ExplosionData::mIsStunOnly>},
        {"isDirectional", Into<&ExplosionData::mIsDirectional>},
        {"blastPlateWidth", Into<&ExplosionData::mBlastPlateWidth, Decimals<6>>},
        {"blastPlateHeight", Into<&ExplosionData::mBlastPlateHeight, Decimals<6>>},
        {"horizSpreadAngle", Into<&ExplosionData::mHorizSpreadAngle, Decimals<6>>},
        {"vertSpreadAngle", Into<&ExplosionData::mVertSpreadAngle, Decimals<6>>},
        {"killRange", Into<&ExplosionData::mKillRange, Decimals<6>>},
        {"maxRange", Into<&ExplosionData::mMaxRange, Decimals<6>>},
        {"blastForce", Into<&ExplosionData::mBlastForce, Decimals<6>>},
        {"baseDamageMin", Into<&ExplosionData::mBaseDamageMin>},
        {"baseDamageMax", Into<&ExplosionData::mBaseDamageMax>},
    },
};

void ExplosionData::ParseXML(const BFXMLTag& tag)
{
    *this = {};
    DataRecord::ParseXML(tag);
}

float GetStrengthAt(float distance, float killRange, float maxRange)
{
    const float share = std::min(std::max(distance, killRange) / maxRange, 1.0f);
    return std::max(std::cos(share * share * kBFPi / 2), 0.0f); // cos(pi / 2) is just below 0
}

float ExplosionData::GetStrength(float distance) const
{
    return mMaxRange > 0 ? GetStrengthAt(distance, mKillRange, mMaxRange) : 0; // without range, no effect
}

std::int32_t ExplosionData::GetDamage(float distance) const
{
    BFRandom random;
    return std::int32_t(GetStrength(distance) * float(random.GetIntInRange(mBaseDamageMin, mBaseDamageMax)));
}

constinit const Form<VirusBombData> VirusBombData::kForm = {
    .fields{
        {"killRadius", Into<&VirusBombData::mKillRadius>},
        {"effectRadius", Into<&VirusBombData::mEffectRadius>},
        {"warningRadius", Into<&VirusBombData::mWarningRadius>},
        {"dissipationTime", Into<&VirusBombData::mDissipationTime>},
        {"spreadTime", Into<&VirusBombData::mSpreadTime>},
    },
};

void VirusBombData::ParseXML(const BFXMLTag& tag)
{
    *this = {};
    DataRecord::ParseXML(tag);
}
