#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/BFString.h"
#include "common/code/core/records/DataRecord.h"
#include "platform/sound/SoundDevice.h"

// The sound designers' data: banks of recordings, and events that the game plays by id or name.

struct SoundVariation : DataRecord<SoundVariation> { // one recording of an event
    static const Form<SoundVariation> kForm;

    std::uint16_t mIndex = 0; // index of the bank's sample or substream
    std::int16_t mVolume = 0; // in decibels
    BFShortArray<std::uint8_t> mLipSync;
};

struct SoundBank;

struct SoundEvent : DataRecord<SoundEvent> {
    static const Form<SoundEvent> kForm;
    enum Flag : std::uint16_t {
        kReverb = 0x1,
        kDoppler = 0x4,
        kSameRoomRayCasting = 0x10,
        kLooping = 0x1000
    };
    enum class Type : std::int32_t { Play, PlayRandom, StopAndGo };
    enum VolumeLine { kEffects, kMusic, kRadio, kHeadset }; // selects the volume option

    bool IsLooping() const { return (mFlags & kLooping) != 0; }
    bool IsRepeating() const { return mRndDelayMin != 0 && mRndDelayMax != 0; } // repeats after pauses
    int GetFirstVolume() const { return mVariations.IsEmpty() ? 0 : int(mVariations[0].mVolume); }
    int GetLevel() const;                  // volume of the chosen variation, 0 to 255; 0 if none is chosen
    bool PassesPercentChance() const;      // random on each call
    void SelectVariation(int forced = -1); // chooses for the next play; -1: depends on the type

    BFString mName;
    std::int32_t mID = 0;
    Type mType = Type::Play;
    std::uint16_t mFlags = 0;
    std::int32_t mPriority = 128;
    std::int32_t mStartPosition = 0;
    float mMinDistance = 0, mMaxDistance = 0;   // the sound fades between these distances
    float mRolloff = 0;                         // inaudible in other rooms beyond this distance
    float mRndDelayMin = 0, mRndDelayMax = 0;   // seconds between repeats
    std::int32_t mPitchLow = 0, mPitchHigh = 0; // semitones down and up
    std::uint16_t mFreqPoint = 0;
    std::uint16_t mFreqDepth = 0; // largest random reduction, in hundredths of a decibel
    std::int32_t mVolumeLine = kEffects;
    std::int32_t mPercentChance = 100;
    std::int32_t mPan = -1; // 2D sounds only: 0 left to 255 right; -1: chosen by the caller
    BFShortArray<SoundVariation> mVariations;

    SoundBank* mBank = nullptr;
    const SoundVariation* mVariation = nullptr; // chosen for the current play

private:
    int mLastVariation = -1;
    std::vector<std::uint8_t> mPlayed;
};
template <> inline constexpr Vocabulary kVocabulary<SoundEvent::Type> = {{"play", "playrnd", "stopngo"}};

struct SoundBank : DataRecord<SoundBank> {
    static const Form<SoundBank> kForm;
    static constexpr std::int32_t GetBaseID(std::int32_t eventID) { return eventID & ~0xFFFF; }

    bool HasOwnFiles() const { return mBankMode == 1; } // a stream bank with a file for each event
    void AddEvent(SoundEvent event);

    BFString mName;
    std::int32_t mBaseID = 0;
    bool mIsStream = false;
    bool mIsStereo = false;
    std::int32_t mBankMode = 0;
    bool mLocalize = false; // each language has its own file
    BFArray<SoundEvent> mEvents{8};
    std::unique_ptr<snd::Bank> mSong; // null while it is not loaded
};

struct ReverbPreset : DataRecord<ReverbPreset> {
    static const Form<ReverbPreset> kForm;

    BFString mName;
    std::int32_t mID = 0;
    snd::Reverb mProperties;
};

// Finds a bank or an event; null if there is none.
template <class T> T* FindByName(std::span<T> items, std::string_view name)
{
    const auto found = std::ranges::find_if(items, [&](const T& item) { return item.mName == name; });
    return found == items.end() ? nullptr : &*found;
}

struct SoundEventTable : DataRecord<SoundEventTable> {
    static const Form<SoundEventTable> kForm;

    void LinkEvents(); // points them to their banks, which must not move afterwards

    BFArray<SoundBank> mBanks{8}; // loaded into memory
    BFArray<SoundBank> mStreamBanks{8};
    BFArray<ReverbPreset> mPresets{8};
};
