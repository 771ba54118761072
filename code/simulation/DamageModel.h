#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/records/DataRecord.h"

class BFGameMessage;

enum class DamageLocation : std::uint8_t { Head, Torso, LeftArm, RightArm, LeftLeg, RightLeg };

// The hit points of a person.
struct DamageModel : DataRecord<DamageModel> {
    static constexpr std::size_t kLocationCount = 6;
    static const Form<DamageModel> kForm; // only the maxima: files describe people in full health

    // Bones are numbered as in character skeletons, from the pelvis to the right hand.
    static DamageLocation BoneToDamageLocation(std::uint32_t bone);

    void ResetCurrent();                                          // back to full health
    BFRef<BFGameMessage> CreateMessage(std::int32_t human) const; // message with this state for all machines
    bool ReadFromMessage(const BFGameMessage& message);
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    std::array<std::uint8_t, kLocationCount> mMaximum = {6, 14, 8, 8, 8, 8}; // hit points by DamageLocation
    std::array<std::int8_t, kLocationCount> mCurrent = {};
    bool mIsDead = false, mIsWounded = false;
};
