#pragma once

#include "code/data/GunAttachment.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"

enum class WeaponClass : std::uint32_t {
    Rifle,
    SubmachineGun,
    LightMachineGun,
    Shotgun,
    GrenadeLauncher,
    Pistol,
    MachinePistol,
    SniperRifle,
    Rocket,
    None,
};
template <>
inline constexpr Vocabulary kVocabulary<WeaponClass> = {{"rifle", "submachinegun", "lightmachinegun",
                                                         "shotgun", "grenadelauncher", "pistol",
                                                         "machine_pistol", "sniperrifle", "rocket", "none"},
                                                        9};

enum class ReloadClass : std::uint32_t {
    None,
    SingleShell,
    Pistol,
    FrontMag,
    BoxMag,
    TopLoad,
    BullUp,
    Chain,
    Launcher,
    Rocket,
    Unknown,
};
template <>
inline constexpr Vocabulary kVocabulary<ReloadClass> = {{"none", "singleshell", "pistol", "frontmag",
                                                         "boxmag", "topload", "bullup", "chain", "launcher",
                                                         "rocket"},
                                                        10};

enum class GripType : std::uint32_t { UnderBarrel, ForeGrip, Pump, Unknown };
template <> inline constexpr Vocabulary kVocabulary<GripType> = {{"underbarrel", "foregrip", "pump"}, 3};

// A firearm, with separate properties for each attachment.
class GunFile final : public BFDataFile, public BFPooledObject<GunFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "GunFile", 1, 24};
    static constexpr std::uint16_t kClassID = 144;

    GunFile() : BFDataFile(4) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override; // keeps the name and the player's accuracy

    bool IsPistol() const
    {
        return mWeaponClass == WeaponClass::Pistol || mWeaponClass == WeaponClass::MachinePistol;
    }

    BFString mName;
    bool mIsPrimary = true;
    WeaponClass mWeaponClass = WeaponClass::Rifle;
    ReloadClass mReloadClass = ReloadClass::None;
    GripType mGripType = GripType::UnderBarrel;
    BFString mProjectile; // the key of its ProjectileFile
    ItemUIData mUI;
    AIAccuracyData mAIAccuracy;
    std::array<GunAttachment, 6> mAttachments; // indexed by AttachmentSlot

protected:
    const char* GetClassName() const override { return "GunFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;

private:
    void ParseOldXML(const BFXMLTag& root);
};
