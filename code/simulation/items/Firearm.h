#pragma once

#include "code/data/GunFile.h"
#include "code/simulation/items/Item.h"
#include "common/code/sound/SndEmitterRef.h"

// A gun with one of its attachments, a magazine, and rounds for further ones.
class Firearm : public Item {
public:
    static constexpr std::uint16_t kClassID = 68;

    std::uint16_t GetClassID() const override { return kClassID; }
    void SetData(const BFRef<BFDataFile>& file) override { SetGun(file, 0); }
    void SetGun(const BFRef<BFDataFile>& file, std::uint32_t configuration); // of another kind: refused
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
    void ReplenishUses(const SimHuman& human); // a reload
    void SetFireMode(std::uint8_t mode);       // one that it lacks changes nothing
    std::uint8_t GetNextFireMode() const;

    // Its rate lets it, and there is a round or a burst goes on.
    bool MayFireAgain(const SimHuman& human) const;
    float GetShotInterval() const;                // in seconds
    std::int32_t GetDamage(float distance) const; // a random one
    float GetBlast(float distance) const;

    // Places of the model, in its frame; null when it has none there.
    enum Point { kMuzzle, kBrassEjection, kScope, kSuppressor, kPointCount };
    const BFHelperPoint* GetPoint(Point point) const;
    const BFHelperPoint* GetSightPoint() const;                             // of what is attached now
    const BFRef<BFModelNode>& GetAttachment() const { return mAttachment; } // null without one

    void StartUse(SimHuman& human) override;
    void ContinueUse(SimHuman& human) override;
    void StopUse(SimHuman& human) override;
    void ReloadByItself(const SimHuman& human) const;  // when it is empty, and the player wants that
    void HoldFireLoop(const SimHuman& human, bool on); // of one that has to be charged: its motions say when
    void Refill(const SimHuman& human) override { ReplenishUses(human); }
    void Reset() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    float GetFallOff(float distance) const;                       // of a shotgun
    std::size_t GetFixedConfiguration(std::uint32_t index) const; // one that the gun can have
    void LoadGunModel();
    void FillMagazine(); // and the pool
    void FireShot(SimHuman& human);

    std::uint8_t mFireMode = RateOfFireSelector::kSingleShot;
    std::uint8_t mLastMode = RateOfFireSelector::kSingleShot; // of the last shot
    std::uint16_t mMagazine = 0, mPool = 300;
    std::size_t mConfiguration = 0;
    BFRef<BFModelNode> mAttachment;
    SndEmitterRef mSound;                 // while it fires without end
    std::array<int, kPointCount> mPoints; // of the model; -1: none
};
