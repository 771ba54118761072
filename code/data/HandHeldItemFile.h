#pragma once

#include "code/data/ItemData.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"

enum class ItemClass : std::uint32_t {
    Sensor,
    PDA,
    C4,
    Claymore,
    BreachingCharge,
    Ram,
    NightVision,
    ProximityMine,
    LockFuser,
    LaserTripmine,
};
template <>
inline constexpr Vocabulary kVocabulary<ItemClass> = {{"sensor", "pda", "c4", "claymore", "breaching_charge",
                                                       "ram", "night_vision", "proximity_mine", "lock_fuser",
                                                       "laser_tripmine"}};

// An item that a soldier uses by hand: a sensor, charge, mine or tool.
class HandHeldItemFile final : public BFDataFile, public BFPooledObject<HandHeldItemFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "HandHeldItemFile", 1, 4};
    static constexpr std::uint16_t kClassID = 145;

    HandHeldItemFile() : BFDataFile(1.3f) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override
    {
        ResetAllButPath(*this, &HandHeldItemFile::mClasses, &HandHeldItemFile::mGameModes);
    }
    bool IsMine() const
    {
        return mItemClass == ItemClass::ProximityMine || mItemClass == ItemClass::LaserTripmine;
    }

    ItemClass mItemClass = ItemClass::Sensor;
    BFString mName;
    BFString mModelFile, mFPModelFile, mFPMotionSet, mSimModelSet;
    bool mExclusive = false;
    std::int32_t mCount = 1;
    float mArmingTime = 0, mTriggerForce = 0, mTriggerRadius = 0, mDetonationDelay = 0; // mines only
    ExplosionData mExplosion;
    ItemUIData mUI;
    ItemSide mUsableBy = ItemSide::All;
    std::uint8_t mClasses = 0;
    std::uint32_t mGameModes = 0;

protected:
    const char* GetClassName() const override { return "HandHeldItemFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
