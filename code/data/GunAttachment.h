#pragma once

#include "code/data/ItemData.h"
#include "code/simulation/AccuracyData.h"

namespace ItemConstants {

struct ZoomLevels {
    static constexpr int kMostLevels = 2;

    void ParseXML(const BFXMLTag& tag);
    void WriteXML(BFXMLTag& tag) const;
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    std::uint8_t mCount = 0;
    std::array<float, kMostLevels> mLevels = {1, 1}, mModifiers = {1, 1};
};

struct RenderData : DataRecord<RenderData> {
    static const Form<RenderData> kForm;

    BFString mModelFileName, mAttachmentModelName;
    BFString mFPModelFile, mFPMotionSetDir; // for the first-person view
    float mMuzzleFlashScale = 1;
    ZoomLevels mZoom;
};

struct WeaponData : DataRecord<WeaponData> {
    static const Form<WeaponData> kForm;

    float mRange = 1000, mKillRange = 0, mBlastForce = 1, mSpreadAngle = 0;
    std::uint8_t mDamageMin = 3, mDamageMax = 6, mPelletCount = 4;
};

struct ReloadData : DataRecord<ReloadData> {
    static const Form<ReloadData> kForm;

    std::uint16_t mClipSize = 20, mMaxAmmo = 300;
    std::int32_t mReloadSound = -1, mReloadSoundEnd = -1; // -1: none
};

} // namespace ItemConstants

struct FireMode : DataRecord<FireMode> {
    static const Form<FireMode> kForm;

    bool mAvailable = false;
    std::int32_t mStartSound = 0, mRoundsPerMinute = 0;
    std::int32_t mEndSound = 0; // full auto only
};

struct RateOfFireSelector : DataRecord<RateOfFireSelector> {
    enum Mode { kSingleShot, kBurst, kFullAuto, kModeCount }; // in the order of the selector

    static const Form<RateOfFireSelector> kForm;
    RateOfFireSelector() { mModes[kSingleShot].mAvailable = true; }
    void ParseXML(const BFXMLTag& tag); // resets to defaults first

    std::array<FireMode, kModeCount> mModes;
};

enum class AttachmentSlot : std::uint8_t { Default, RedDot, Scope, HiCapMag, Suppressor, SniperScope };

// The properties of a gun with one attachment fitted.
struct GunAttachment : DataRecord<GunAttachment> {
    static constexpr std::uint32_t kAllGameModes = 0xFFFF;
    static const Form<GunAttachment> kForm;

    bool mAvailable = false;
    ItemSide mUsableBy = ItemSide::All;
    std::uint8_t mClasses = 0xFF;
    std::uint32_t mGameModes = kAllGameModes;
    ItemConstants::RenderData mRender;
    ItemConstants::WeaponData mWeapon;
    ItemConstants::ReloadData mReload;
    RateOfFireSelector mRateOfFire;
    PlayerAccuracyData mPlayerAccuracy;
};
