#pragma once

#include "common/code/core/records/DataRecord.h"

// Data shared by guns, hand-held items and projectiles.

enum class ItemSide : std::uint8_t { Corvale, Mercenary, Enemy, All, Unknown }; // side allowed to carry it
template <> inline constexpr Vocabulary kVocabulary<ItemSide> = {{"corvale", "mercenary", "enemy", "all"}, 4};

// The multiplayer classes and the game modes that may use an item, one bit each.
enum : std::uint8_t { clsAssault = 1, clsSniper = 2, clsRecon = 4, clsDemo = 8 };
enum : std::uint32_t {
    spCampaign = 1,
    spTerroristHunt = 2,
    spInfiltrator = 4,
    spLoneRush = 8,
    spSniper = 16,
    mpTeamAdversarial = 256,
    mpRivalry = 512,
    mpRetrieval = 1024,
    mpOneOnOne = 2048,
    mpCoOpMission = 4096,
    mpTerroristHunt = 8192,
};
inline constexpr FlagName kClassNames[] = {
    {"clsAssault", clsAssault}, {"clsSniper", clsSniper}, {"clsRecon", clsRecon}, {"clsDemo", clsDemo}};
inline constexpr FlagName kGameModeNames[] = {
    {"spCampaign", spCampaign},
    {"spTerroristHunt", spTerroristHunt},
    {"spInfiltrator", spInfiltrator},
    {"spLoneRush", spLoneRush},
    {"spSniper", spSniper},
    {"mpTeamAdversarial", mpTeamAdversarial},
    {"mpRivalry", mpRivalry},
    {"mpRetrieval", mpRetrieval},
    {"mpOneOnOne", mpOneOnOne},
    {"mpCoOpMission", mpCoOpMission},
    {"mpTerroristHunt", mpTerroristHunt},
};
const char* GetPlayerClassName(std::uint32_t bit); // null unless bit is exactly one class

// Data for the weapon screens.
struct ItemUIData : DataRecord<ItemUIData> {
    static const Form<ItemUIData> kForm;

    std::int32_t mDamage = 0, mAccuracy = 0, mRecoil = 0, mManeuverability = 0;
    BFString mDescriptionTag, mGunPicture;
    float mCaliber = 0, mLength = 0;
    std::int32_t mSights = 0, mCountry = 0;
};

enum class ExplosionVisual : std::uint8_t {
    None,
    Grenade,
    Missile,
    Claymore,
    Flashbang,
    BreachingCharge,
    SmokeGrenade,
    ChaffGrenade,
    WhitePhosphorous,
    StunGrenade,
    MolotovCocktail,
    VirusGrenade,
    C4,
    LaserTripmine,
};
template <>
inline constexpr Vocabulary kVocabulary<ExplosionVisual> = {
    {"No visual", "Grenade", "Missile", "Claymore", "Flashbang", "Breaching Charge", "Smoke Grenade",
     "Chaff Grenade", "White Phosphorous", "Stun Grenade", "Molotov Cocktail", "Virus Grenade", "C4",
     "Laser Tripmine"},
    0,
    true};

// Strength of a blast or a shot: constant up to the kill range, 0 from the maximum range on.
float GetStrengthAt(float distance, float killRange, float maxRange);

struct ExplosionData : DataRecord<ExplosionData> {
    static const Form<ExplosionData> kForm;
    void ParseXML(const BFXMLTag& tag); // resets to defaults first

    // Both fall off with distance like GetStrengthAt.
    std::int32_t GetDamage(float distance) const; // random between minimum and maximum
    float GetForce(float distance) const { return GetStrength(distance) * mBlastForce; }
    bool IsHarmless() const { return mIsStunOnly || mMaxRange == 0; } // only dazzles or makes smoke

    ExplosionVisual mVisualType = ExplosionVisual::None;
    bool mIsStunOnly = false, mIsDirectional = false;
    float mBlastPlateWidth = 0, mBlastPlateHeight = 0;
    float mHorizSpreadAngle = 0, mVertSpreadAngle = 0;
    float mKillRange = 0, mMaxRange = 0;
    float mBlastForce = 0;
    std::uint8_t mBaseDamageMin = 0, mBaseDamageMax = 0;

private:
    float GetStrength(float distance) const;
};

struct VirusBombData : DataRecord<VirusBombData> { // a cloud of gas
    static const Form<VirusBombData> kForm;
    void ParseXML(const BFXMLTag& tag); // resets to defaults first

    float mKillRadius = 0, mEffectRadius = 0, mWarningRadius = 0;
    float mDissipationTime = 0, mSpreadTime = 0;
};
