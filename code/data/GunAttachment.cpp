#include "code/data/GunAttachment.h"

namespace ItemConstants {

void ZoomLevels::ParseXML(const BFXMLTag& tag)
{
    const auto read = [&tag](const std::string& name, auto& value) {
        BFString text;
        if (tag.GetAttribute(name.c_str(), text)) {
            ByType::Parse(text, value);
        }
    };
    int count = 0;
    read("numLevels", count);
    mCount = std::uint8_t(std::clamp(count, 0, kMostLevels));
    for (std::size_t i = 0; i < mCount; ++i) {
        read("level" + std::to_string(i), mLevels[i]);
        read("modifier" + std::to_string(i), mModifiers[i]);
    }
}

void ZoomLevels::WriteXML(BFXMLTag& tag) const
{
    tag.AddAttributeInt("numLevels", mCount);
    for (std::size_t i = 0; i < mCount; ++i) {
        tag.AddAttributeFloat("level" + std::to_string(i), mLevels[i]);
        tag.AddAttributeFloat("modifier" + std::to_string(i), mModifiers[i]);
    }
}

void ZoomLevels::ReadBin(std::istream& in)
{
    const auto count = ReadBytes<std::uint8_t>(in);
    if (count > kMostLevels) {
        in.setstate(std::ios::failbit);
        return;
    }
    mCount = count;
    for (std::size_t i = 0; i < mCount; ++i) {
        ByType::ReadBin(in, mLevels[i]);
        ByType::ReadBin(in, mModifiers[i]);
    }
}

void ZoomLevels::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mCount);
    for (std::size_t i = 0; i < mCount; ++i) {
        WriteBytes(out, mLevels[i]);
        WriteBytes(out, mModifiers[i]);
    }
}

constinit const Form<RenderData> RenderData::kForm = {
    .fields{
        {"modelFileName", Into<&RenderData::mModelFileName, LowerCase>},
        {"attachmentModelName", Into<&RenderData::mAttachmentModelName, LowerCase>},
        {"fpModelFile", Into<&RenderData::mFPModelFile, LowerCase>},
        {"FPMotionSetDir", Into<&RenderData::mFPMotionSetDir, LowerCase>},
        {"muzzleFlashScale", Into<&RenderData::mMuzzleFlashScale>},
    },
    .elements{{"Zoom", Into<&RenderData::mZoom>}},
    .binary{
        Into<&RenderData::mModelFileName>,
        Into<&RenderData::mFPModelFile>,
        Into<&RenderData::mFPMotionSetDir>,
        Into<&RenderData::mAttachmentModelName>,
        Into<&RenderData::mMuzzleFlashScale>,
        Into<&RenderData::mZoom>,
    },
    .unknown{"ItemConstants::RenderData::ParseXML",
             "Unsupported attribute in RenderData: ", "Unsupport tag in RenderData: "},
};

constinit const Form<WeaponData> WeaponData::kForm = {
    .fields{
        {"range", Into<&WeaponData::mRange>},
        {"killRange", Into<&WeaponData::mKillRange>},
        {"blastForce", Into<&WeaponData::mBlastForce>},
        {"spreadAngle", Into<&WeaponData::mSpreadAngle>},
        {"damageMin", Into<&WeaponData::mDamageMin>},
        {"damageMax", Into<&WeaponData::mDamageMax>},
        {"pelletCount", Into<&WeaponData::mPelletCount>},
    },
    .unknown{"ItemConstants::WeaponData::ParseXML", "Unsupported attribute in WeaponData: "},
};

constinit const Form<ReloadData> ReloadData::kForm = {
    .fields{
        {"clipSize", Into<&ReloadData::mClipSize>},
        {"maxAmmo", Into<&ReloadData::mMaxAmmo>},
        {"reloadSound", Into<&ReloadData::mReloadSound>},
        {"reloadSoundEnd", Into<&ReloadData::mReloadSoundEnd>},
    },
    .unknown{"ItemConstants::ReloadData::ParseXML", "Unsupported attribute in ReloadData: "},
};

} // namespace ItemConstants

constinit const Form<FireMode> FireMode::kForm = {
    .fields{
        {"available", Into<&FireMode::mAvailable>},
        {"startSound", Into<&FireMode::mStartSound>},
        {"roundsPerMinute", Into<&FireMode::mRoundsPerMinute>},
    },
    .anyCase = true,
};

static constexpr Form<FireMode> kFullAutoForm = {
    .fields{
        {"available", Into<&FireMode::mAvailable>},
        {"startSound", Into<&FireMode::mStartSound>},
        {"endSound", Into<&FireMode::mEndSound>},
        {"roundsPerMinute", Into<&FireMode::mRoundsPerMinute>},
    },
    .binary{
        Into<&FireMode::mAvailable>,
        Into<&FireMode::mStartSound>,
        Into<&FireMode::mRoundsPerMinute>,
        Into<&FireMode::mEndSound>,
    },
    .anyCase = true,
};

constinit const Form<RateOfFireSelector> RateOfFireSelector::kForm = {
    .elements{
        {"SingleShot", Into<&RateOfFireSelector::mModes, At<kSingleShot>>},
        {"Burst", Into<&RateOfFireSelector::mModes, At<kBurst>>},
        {"FullAuto", Into<&RateOfFireSelector::mModes, At<kFullAuto, ByForm<kFullAutoForm>>>},
    },
    .unknown{.method = "RateOfFireSelector::ParseXML", .element = "Unknown tag: "},
};

void RateOfFireSelector::ParseXML(const BFXMLTag& tag)
{
    *this = {};
    DataRecord::ParseXML(tag);
}

constinit const Form<GunAttachment> GunAttachment::kForm = {
    .fields{{"usableBy", Into<&GunAttachment::mUsableBy>}},
    .elements{
        {"UsableByMPClasses", Into<&GunAttachment::mClasses, Flags<kClassNames>>},
        {"UsableInGameModes", Into<&GunAttachment::mGameModes, Flags<kGameModeNames>>},
        {"RenderData", Into<&GunAttachment::mRender>},
        {"WeaponData", Into<&GunAttachment::mWeapon>},
        {"ReloadData", Into<&GunAttachment::mReload>},
        {"RateOfFire", Into<&GunAttachment::mRateOfFire>},
        {"PlayerAccuracy", Into<&GunAttachment::mPlayerAccuracy>},
    },
    .binary{
        Into<&GunAttachment::mAvailable>,
        Into<&GunAttachment::mUsableBy>,
        Into<&GunAttachment::mClasses>,
        Into<&GunAttachment::mGameModes>,
        Into<&GunAttachment::mRender>,
        Into<&GunAttachment::mWeapon>,
        Into<&GunAttachment::mReload>,
        Into<&GunAttachment::mRateOfFire>,
        Into<&GunAttachment::mPlayerAccuracy>,
    },
    .unknown{"GunAttachment::ParseXML",
             "Unsupported attribute in GunAttachment: ", "Unsupport tag in GunAttachment: "},
};
