#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/records/DataRecord.h"

class BFGameMessage;

enum class DamageLocation : std::uint8_t { Head, Torso, LeftArm, RightArm, LeftLeg, RightLeg };

// What a person can stand, and what is left of it.
struct DamageModel : DataRecord<DamageModel> {
    static constexpr std::size_t kLocationCount = 6;
    static const Form<DamageModel> kForm; // the maxima only: a file describes the unhurt person

    // Of a bone in the order of character skeletons, from the pelvis to the right hand.
    static DamageLocation BoneToDamageLocation(std::uint32_t bone);

    void ResetCurrent();                                          // unhurt again
    BFRef<BFGameMessage> CreateMessage(std::int32_t human) const; // by which all machines take it over
    bool ReadFromMessage(const BFGameMessage& message);
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    std::array<std::uint8_t, kLocationCount> mMaximum = {6, 14, 8, 8, 8, 8}; // hit points by DamageLocation
    std::array<std::int8_t, kLocationCount> mCurrent = {};
    bool mIsDead = false, mIsWounded = false;
};
