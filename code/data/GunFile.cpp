#include "code/data/GunFile.h"

namespace {

using namespace ItemConstants;

// Indexed by AttachmentSlot.
constexpr const char* kSlotNames[] = {"Default", "RedDot", "Scope", "HiCapMag", "Suppressor", "SniperScope"};

constexpr Form<GunFile> kCommon = {
    .fields{
        {"name", Into<&GunFile::mName>},
        {"isPrimary", Into<&GunFile::mIsPrimary>},
        {"weaponClass", Into<&GunFile::mWeaponClass>},
        {"reloadClass", Into<&GunFile::mReloadClass>},
        {"gripType", Into<&GunFile::mGripType>},
        {"projectile", Into<&GunFile::mProjectile>},
    },
    .elements{
        {"UIData", Into<&GunFile::mUI>},
        {"AIAccuracy", Into<&GunFile::mAIAccuracy>},
    },
    .unknown{"GunFile::ParseXMLCommon", "Unsupported attribute in Common: ", "Unsupport tag in Common: "},
};

// In older files, attachments have no settings of their own: the gun has one set for all.
constexpr Form<GunFile> kOldGun = {
    .fields{
        {"name", Into<&GunFile::mName>},
        {"class", Into<&GunFile::mWeaponClass>},
        {"ReloadClass", Into<&GunFile::mReloadClass>},
        {"gripType", Into<&GunFile::mGripType>},
        {"projectile", Into<&GunFile::mProjectile>},
    },
};
constexpr Form<WeaponData> kOldWeapon = {
    .fields{
        {"pelletCount", Into<&WeaponData::mPelletCount>},
        {"baseDamageMin", Into<&WeaponData::mDamageMin>},
        {"baseDamageMax", Into<&WeaponData::mDamageMax>},
        {"maxRange", Into<&WeaponData::mRange>},
        {"killRange", Into<&WeaponData::mKillRange>},
        {"blastForce", Into<&WeaponData::mBlastForce>},
        {"spreadAngle", Into<&WeaponData::mSpreadAngle>},
    },
};
constexpr Form<ReloadData> kOldReload = {
    .fields{
        {"baseClipSize", Into<&ReloadData::mClipSize>},
        {"maxAmmo", Into<&ReloadData::mMaxAmmo>},
        {"reloadSound", Into<&ReloadData::mReloadSound>},
        {"reloadSoundEnd", Into<&ReloadData::mReloadSoundEnd>},
    },
};
constexpr Form<RenderData> kOldRender = {
    .fields{
        {"MuzzleFlashScale", Into<&RenderData::mMuzzleFlashScale>},
        {"ModelFileName", Into<&RenderData::mModelFileName, LowerCase>},
        {"FPModelFileName", Into<&RenderData::mFPModelFile, LowerCase>},
        {"FPMotionSetFile", Into<&RenderData::mFPMotionSetDir, LowerCase>},
        {"ThirdPersonAttachmentModelName", Into<&RenderData::mAttachmentModelName, LowerCase>},
    },
};

void ParseOldZoom(const BFXMLTag& tag, ZoomLevels& zoom)
{
    zoom.mCount = 0;
    BFString level;
    for (const BFXMLTag& child : tag.Children()) {
        if (zoom.mCount < ZoomLevels::kMostLevels && child.GetName() == "Level" &&
            child.GetAttribute("value", level)) {
            zoom.mLevels[zoom.mCount++] = ParseFloat(level);
        }
    }
}

void ParseOldAttachments(const BFXMLTag& tag, RenderData& render)
{
    for (const BFXMLTag& attachment : tag.Children()) {
        for (const BFXMLTag& child : attachment.Children()) {
            if (child.GetName() == "Zoom") {
                ParseOldZoom(child, render.mZoom);
            }
        }
        BFString available;
        if (attachment.GetAttribute("Available", available) && ParseInt(available) != 0) {
            kOldRender.ParseXML(render, attachment);
            return;
        }
    }
    BFErrorRecord("GunFile::ParseOldXML") << "No available attachment to convert when parsing old GunFile\n";
}

} // namespace

void GunFile::ResetToDefaults()
{
    GunFile fresh;
    fresh.SetPath(GetPath());
    fresh.mName = mName;
    for (std::size_t i = 0; i < mAttachments.size(); ++i) {
        fresh.mAttachments[i].mPlayerAccuracy = mAttachments[i].mPlayerAccuracy;
        fresh.mAttachments[i].mGameModes |= mAttachments[i].mGameModes;
    }
    *this = fresh;
}

void GunFile::ParseXML(const BFXMLTag& root)
{
    BFString version;
    if (!root.GetAttribute("version", version)) {
        ParseOldXML(root);
        return;
    }
    if (ParseFloat(version) != 4) {
        return;
    }
    for (const BFXMLTag& child : root.Children()) {
        const auto* const slot = std::ranges::find(kSlotNames, child.GetName().View());
        if (slot != std::end(kSlotNames)) {
            GunAttachment& attachment = mAttachments[std::size_t(slot - kSlotNames)];
            attachment.mAvailable = true;
            attachment.ParseXML(child);
        } else if (child.GetName() == "Common") {
            kCommon.ParseXML(*this, child);
        }
    }
}

void GunFile::ParseOldXML(const BFXMLTag& root)
{
    GunAttachment& gun = mAttachments[0];
    gun.mAvailable = true;
    for (const BFXMLTag& child : root.Children()) {
        const BFString& name = child.GetName();
        if (name == "GeneralSettings") {
            kOldGun.ParseXML(*this, child);
            kOldWeapon.ParseXML(gun.mWeapon, child);
            kOldReload.ParseXML(gun.mReload, child);
        } else if (name == "RateOfFire") {
            gun.mRateOfFire.ParseXML(child);
        } else if (name == "PlayerAccuracy") {
            gun.mPlayerAccuracy.ParseXML(child);
        } else if (name == "AIAccuracy") {
            mAIAccuracy.ParseXML(child);
        } else if (name == "UIData") {
            mUI.ParseXML(child);
        } else if (name == "GunAttachments") {
            ParseOldAttachments(child, gun.mRender);
        }
    }
}

void GunFile::WriteXML(BFXMLTag& root) const
{
    root.AddAttributeFloat("version", 4);
    kCommon.WriteXML(*this, root.AddChild(BFXMLTag::Create("Common")));
    for (std::size_t i = 0; i < mAttachments.size(); ++i) {
        if (mAttachments[i].mAvailable) {
            mAttachments[i].WriteXML(root.AddChild(BFXMLTag::Create(kSlotNames[i])));
        }
    }
}

void GunFile::ReadFields(std::istream& in)
{
    kCommon.ReadBin(*this, in);
    for (GunAttachment& attachment : mAttachments) {
        attachment.ReadBin(in);
    }
}

void GunFile::WriteFields(std::ostream& out) const
{
    kCommon.WriteBin(*this, out);
    for (const GunAttachment& attachment : mAttachments) {
        attachment.WriteBin(out);
    }
}
