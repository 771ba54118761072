#pragma once

#include "code/data/GunFile.h"
#include "code/simulation/items/Item.h"
#include "common/code/sound/SndEmitterRef.h"

// A gun with its attachment, magazine and spare rounds.
class Firearm : public Item {
public:
    static constexpr std::uint16_t kClassID = 68;

    std::uint16_t GetClassID() const override { return kClassID; }
    void SetData(const BFRef<BFDataFile>& file) override { SetGun(file, 0); }
    void SetGun(const BFRef<BFDataFile>& file, std::uint32_t configuration); // ignores files of other classes
    const GunFile& GetGun() const { return static_cast<const GunFile&>(*mFile); }
    const GunAttachment& GetConfiguration() const { return GetGun().mAttachments[mConfiguration]; }
    const char* GetDisplayName() const override { return GetGun().mName.GetText(); }
    bool IsLauncher() const;
    bool IsSuppressed() const { return mConfiguration == std::size_t(AttachmentSlot::Suppressor); }

    std::uint16_t GetMagazine() const { return mMagazine; }
    std::uint16_t GetPool() const { return mPool; }
    std::uint8_t GetFireMode() const { return mFireMode; }
    const FireMode& GetMode() const { return GetConfiguration().mRateOfFire.mModes[mFireMode]; }
    std::size_t GetConfigurationIndex() const { return mConfiguration; }
    void SetState(std::uint16_t magazine, std::uint16_t pool, std::uint8_t fireMode,
                  std::uint32_t configuration);
    void SetConfiguration(std::uint32_t index, bool refills);
    bool IsMagazineFull() const { return mMagazine == GetConfiguration().mReload.mClipSize; }
    bool IsMagazineEmpty() const { return mMagazine == 0; }
    bool IsAmmoLow() const { return mPool == 0; }
    void ReplenishUses(const SimHuman& human); // reloads
    void SetFireMode(std::uint8_t mode);       // ignored if the gun lacks it
    std::uint8_t GetNextFireMode() const;

    // Whether the rate of fire allows a shot. True for an empty gun in use, so that its burst can end.
    bool MayFireAgain(const SimHuman& human) const;
    float GetShotInterval() const;                // in seconds
    std::int32_t GetDamage(float distance) const; // random
    float GetBlast(float distance) const;

    // Points of the model, in model space; null if it has none of that kind.
    enum Point { kMuzzle, kBrassEjection, kScope, kSuppressor, kPointCount };
    const BFHelperPoint* GetPoint(Point point) const;
    const BFHelperPoint* GetSightPoint() const; // where the current attachment sits
    const BFRef<BFModelNode>& GetAttachment() const { return mAttachment; } // null without one

    void StartUse(SimHuman& human) override;
    void ContinueUse(SimHuman& human) override;
    void StopUse(SimHuman& human) override;
    void CountShot(SimHuman& human);                   // in the magazine and the statistics
    void ReloadByItself(const SimHuman& human) const;  // if it is empty and the player's options say so
    void HoldFireLoop(const SimHuman& human, bool on); // some guns' motions start and stop the sound
    void Refill(const SimHuman& human) override { ReplenishUses(human); }
    void Reset() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    float GetFallOff(float distance) const;                       // 1 for all but shotguns
    std::size_t GetFixedConfiguration(std::uint32_t index) const; // replaces one that the gun can't have
    void LoadGunModel();
    void FillMagazine(); // fills the pool, too
    void FireShot(SimHuman& human);
    void EndLoop(const SimHuman& human);

    std::uint8_t mFireMode = RateOfFireSelector::kSingleShot;
    std::uint8_t mLastMode = RateOfFireSelector::kSingleShot; // fire mode of the last shot
    std::uint16_t mMagazine = 0, mPool = 300;
    std::size_t mConfiguration = 0;
    BFRef<BFModelNode> mAttachment;
    SndEmitterRef mSound;                 // while it loops
    std::array<int, kPointCount> mPoints; // indices of helper points; -1: none
};
