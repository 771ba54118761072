#pragma once

#include "code/data/ItemData.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"

enum class ProjectileClass : std::uint32_t {
    NotGrenade,
    Stun,
    Phosphorous,
    Flash,
    Frag,
    Smoke,
    Molotov,
    Virus
};
template <>
inline constexpr Vocabulary kVocabulary<ProjectileClass> = {
    .names = {"not grenade", "stun", "phosphorous", "flash", "frag", "smoke", "molotov", "virus"},
    .exact = true};

// A grenade, or a round fired by a gun.
class ProjectileFile final : public BFDataFile, public BFPooledObject<ProjectileFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "ProjectileFile", 1, 4};
    static constexpr std::uint16_t kClassID = 147;

    ProjectileFile() : BFDataFile(3.2f) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override
    {
        ResetAllButPath(*this, &ProjectileFile::mClasses, &ProjectileFile::mGameModes);
    }

    ProjectileClass mProjectileClass = ProjectileClass::NotGrenade;
    BFString mName;
    BFString mModelFile, mFPModelFile, mFPMotionSet;
    std::int32_t mReserved = -1; // unused, but part of the binary form
    float mDetonationDelay = 0, mVelocity = 20;
    bool mIsAmmoOnly = false, mDetonateOnImpact = false;
    std::int32_t mCount = 1;
    ItemSide mUsableBy = ItemSide::All;
    std::uint8_t mClasses = 0;
    std::uint32_t mGameModes = 0;
    ExplosionData mExplosion;
    VirusBombData mVirusBomb;
    ItemUIData mUI;

protected:
    const char* GetClassName() const override { return "ProjectileFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
