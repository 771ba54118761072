/*
 * Maps the sound designers' data to named fields and to a binary form, and chooses which recording
 * an event plays. SelectVariation stores its choice in mVariation, from which GetLevel takes the
 * volume, so it must be called first. Banks are filled with their events before LinkEvents gives
 * the events pointers back to them.
 */
#include "common/code/sound/SoundEvent.h"

#include "common/code/core/BFRandom.h"
#include "common/code/sound/SndMgr.h"

namespace {

// The binary form of a preset omits properties that never differ.
constexpr Form<snd::Reverb> kProperties = {
    .binary{
        Into<&snd::Reverb::room>,
        Into<&snd::Reverb::roomHF>,
        Into<&snd::Reverb::roomLF>,
        Into<&snd::Reverb::roomRolloff>,
        Into<&snd::Reverb::decay>,
        Into<&snd::Reverb::decayHFRatio>,
        Into<&snd::Reverb::decayLFRatio>,
        Into<&snd::Reverb::reflections>,
        Into<&snd::Reverb::reflectionsDelay>,
        Into<&snd::Reverb::reflectionsPan>,
        Into<&snd::Reverb::reverb>,
        Into<&snd::Reverb::reverbDelay>,
        Into<&snd::Reverb::reverbPan>,
        Into<&snd::Reverb::modulationTime>,
        Into<&snd::Reverb::modulationDepth>,
        Into<&snd::Reverb::echoTime>,
        Into<&snd::Reverb::echoDepth>,
        Into<&snd::Reverb::size>,
        Into<&snd::Reverb::diffusion>,
        Into<&snd::Reverb::airAbsorptionHF>,
        Into<&snd::Reverb::hfReference>,
        Into<&snd::Reverb::lfReference>,
        Into<&snd::Reverb::flags>,
    },
};

} // namespace

// Binary entries have no names, so their order is the format: moving, adding or removing one makes
// existing data unreadable. The lip sync data appears only in the binary list.
constinit const Form<SoundVariation> SoundVariation::kForm = {
    .fields{
        {"Index", Into<&SoundVariation::mIndex>},
        {"Volume", Into<&SoundVariation::mVolume>},
    },
    .binary{
        Into<&SoundVariation::mIndex>,
        Into<&SoundVariation::mVolume>,
        Into<&SoundVariation::mLipSync, Counted<std::uint16_t>>,
    },
};

// Members marked InByte must fit into a byte. mFreqPoint and mFreqDepth appear only among the
// named fields, so an event read from binary keeps their defaults of 0, while mFlags and
// mVariations appear only in the binary list.
constinit const Form<SoundEvent> SoundEvent::kForm = {
    .fields{
        {"Name", Into<&SoundEvent::mName>},
        {"ID", Into<&SoundEvent::mID>},
        {"Type", Into<&SoundEvent::mType>},
        {"Priority", Into<&SoundEvent::mPriority>},
        {"StartPosition", Into<&SoundEvent::mStartPosition>},
        {"Min", Into<&SoundEvent::mMinDistance>},
        {"Max", Into<&SoundEvent::mMaxDistance>},
        {"Rolloff", Into<&SoundEvent::mRolloff>},
        {"RndDelayMin", Into<&SoundEvent::mRndDelayMin>},
        {"RndDelayMax", Into<&SoundEvent::mRndDelayMax>},
        {"PitchLow", Into<&SoundEvent::mPitchLow>},
        {"PitchHigh", Into<&SoundEvent::mPitchHigh>},
        {"FreqPoint", Into<&SoundEvent::mFreqPoint>},
        {"FreqDepth", Into<&SoundEvent::mFreqDepth>},
        {"VolumeLine", Into<&SoundEvent::mVolumeLine>},
        {"PercentChance", Into<&SoundEvent::mPercentChance>},
    },
    .binary{
        Into<&SoundEvent::mName>,
        Into<&SoundEvent::mID>,
        Into<&SoundEvent::mFlags>,
        Into<&SoundEvent::mPriority>,
        Into<&SoundEvent::mStartPosition>,
        Into<&SoundEvent::mMinDistance>,
        Into<&SoundEvent::mMaxDistance>,
        Into<&SoundEvent::mRolloff>,
        Into<&SoundEvent::mRndDelayMin>,
        Into<&SoundEvent::mRndDelayMax>,
        Into<&SoundEvent::mPitchLow, InByte>,
        Into<&SoundEvent::mPitchHigh, InByte>,
        Into<&SoundEvent::mVolumeLine, InByte>,
        Into<&SoundEvent::mPercentChance, InByte>,
        Into<&SoundEvent::mType>,
        Into<&SoundEvent::mVariations, Counted<std::uint16_t>>,
    },
};

constinit const Form<SoundBank> SoundBank::kForm = {
    .fields{
        {"Name", Into<&SoundBank::mName>},
        {"BankMode", Into<&SoundBank::mBankMode>},
    },
    .binary{
        Into<&SoundBank::mName>,
        Into<&SoundBank::mBaseID>,
        Into<&SoundBank::mIsStream>,
        Into<&SoundBank::mIsStereo>,
        Into<&SoundBank::mBankMode, InByte>,
        Into<&SoundBank::mLocalize>,
        Into<&SoundBank::mEvents, Counted<std::uint16_t>>,
    },
};

constinit const Form<ReverbPreset> ReverbPreset::kForm = {
    .fields{
        {"Name", Into<&ReverbPreset::mName>},
        {"ID", Into<&ReverbPreset::mID>},
    },
    .binary{
        Into<&ReverbPreset::mName>,
        Into<&ReverbPreset::mID>,
        Into<&ReverbPreset::mProperties, ByForm<kProperties>>,
    },
};

constinit const Form<SoundEventTable> SoundEventTable::kForm = {
    .binary{
        Into<&SoundEventTable::mBanks, Counted<std::uint32_t>>,
        Into<&SoundEventTable::mStreamBanks, Counted<std::uint32_t>>,
        Into<&SoundEventTable::mPresets, Counted<std::uint32_t>>,
    },
};

int SoundEvent::GetLevel() const
{
    return mVariation ? SndMgr::DbToVolume(mVariation->mVolume) : 0;
}

bool SoundEvent::PassesPercentChance() const
{
    // At 30, the draws 1 to 30 of 100 pass; at 0 none does. From 100 on nothing is drawn, so the
    // shared generator doesn't advance.
    return mPercentChance >= 100 || BFRandom::GetShared().GetIntInRange(1, 100) <= mPercentChance;
}

// Random selection plays nearly all variations before it repeats any, and none twice in a row.
void SoundEvent::SelectVariation(int forced)
{
    const int count = int(mVariations.GetSize());
    // A valid index wins whatever the type and leaves the record of played variations alone; other
    // values fall back to the type's own choice.
    if (forced >= 0 && forced < count) {
        mVariation = &mVariations[std::uint32_t(forced)];
        return;
    }
    // StopAndGo plays the second variation, or the first if there is only one, by the limit at the
    // end.
    int chosen = mType == Type::StopAndGo ? 1 : 0;
    if (mType == Type::PlayRandom && count > 1) {
        static BFRandom random; // separate, as the number of draws depends on earlier sounds
        mPlayed.resize(std::size_t(count));
        int tries = 0;
        do {
            chosen = random.GetIntInRange(0, count - 1);
            // Counts draws other than the last variation. When their number reaches count, all
            // marks are cleared, so this draw is accepted. With three variations, 0 and then 1
            // played, drawing 0 three times plays 0 again although 2 is still due. The last
            // variation stays marked until then and isn't counted, so it can't be repeated at
            // once.
            if (chosen != mLastVariation && tries++ == count - 1) {
                std::ranges::fill(mPlayed, std::uint8_t(0));
                tries = 0;
            }
        } while (mPlayed[std::size_t(chosen)]);
        mPlayed[std::size_t(chosen)] = 1;
        mLastVariation = chosen;
    }
    mVariation = count > 0 ? &mVariations[std::uint32_t(std::min(chosen, count - 1))] : nullptr;
}

void SoundBank::AddEvent(SoundEvent event)
{
    // 0 means not set yet: an event 65537 sets 65536, and later events don't change it.
    if (mBaseID == 0) {
        mBaseID = GetBaseID(event.mID);
    }
    // mBank isn't set here, so LinkEvents must run after the last event has been added.
    mEvents.Append(std::move(event));
}

void SoundEventTable::LinkEvents()
{
    for (BFArray<SoundBank>* banks : {&mBanks, &mStreamBanks}) {
        // Needs a reference: the address of a copy would be invalid after the loop.
        for (SoundBank& bank : *banks) {
            for (SoundEvent& event : bank.mEvents) {
                event.mBank = &bank;
            }
        }
    }
}
