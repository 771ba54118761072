#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/sound/SndMgr.h"

namespace {

// The front end's sounds, which stay loaded for the whole run.
constexpr std::int32_t kFirstShellEvent = 0x560000;
constexpr std::int32_t kLastShellEvent = 0x560011;

} // namespace

std::ptrdiff_t SndMgr::LoadBank(const BFString& name, bool forMission, bool flat,
                                const std::vector<int>* samples)
{
    static constexpr const char* kMethod = "SndMgr::LoadBank";
    SetLoadProgress(-1);
    if (!IsUp()) {
        return 0;
    }
    const auto copy = std::ranges::find_if(
        mFlatCopies, [&](const FlatCopy& flatCopy) { return EqualsAnyCase(flatCopy.name, name); });
    const bool isCopy = copy != mFlatCopies.end();
    SoundBank* bank = FindByName<SoundBank>(mEvents.mBanks.Items(), isCopy ? copy->bank : name.View());
    if (!bank) {
        BFErrorRecord(kMethod, 2653) << "( " << name << " ) couldn't find the bank in the list of banks\n";
        return 0;
    }
    std::unique_ptr<snd::Bank>& song = isCopy ? copy->song : bank->mSong;
    if (song) {
        BFErrorRecord(kMethod, 2660) << "( " << name << ") is already loaded! Not loading.\n";
        return 0;
    }
    const auto memory = std::ptrdiff_t(mDevice->GetStats().memory);
    const SongSource source = {FindBankFile(bank->mName, *bank), GetSampleMode(flat)};
    if (auto kept = mKeptSongs.extract(source)) {
        song = std::move(kept.mapped());
    } else {
        song = mDevice->LoadBank(source.first.GetText(), source.second, samples);
    }
    if (!song) {
        BFErrorRecord(kMethod, 2738) << "( " << name << " ) could not load. Error: " << mDevice->GetError()
                                     << (source.first.IsEmpty() ? "" : ": ") << source.first << '\n';
    } else if (isCopy || forMission) {
        mMissionBanks[name] = source;
    }
    return std::ptrdiff_t(mDevice->GetStats().memory) - memory;
}

void SndMgr::UnLoadBank(const BFString& name)
{
    TakeSong(name);
}

std::unique_ptr<snd::Bank> SndMgr::TakeSong(const BFString& name)
{
    for (FlatCopy& copy : mFlatCopies) {
        if (EqualsAnyCase(name, copy.name)) {
            return std::move(copy.song);
        }
    }
    SoundBank* const bank = FindByName<SoundBank>(mEvents.mBanks.Items(), name);
    return bank ? std::move(bank->mSong) : nullptr;
}

void SndMgr::LoadBanksNamed(std::string_view prefix)
{
    for (const SoundBank& bank : mEvents.mBanks) {
        if (!prefix.empty() && bank.mName.View().starts_with(prefix) && !bank.mSong) {
            LoadBank(bank.mName, true, false);
        }
    }
}

void SndMgr::HandleQueueMissionSoundBank(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name) && std::ranges::count(mQueuedBanks, name) == 0) {
        mQueuedBanks.push_back(name);
    }
}

void SndMgr::HandleMissionSoundsMessage(const BFGameMessage&)
{
    for (const BFString& name : std::exchange(mQueuedBanks, {})) {
        LoadBank(name, true, false);
    }
}

void SndMgr::LoadShellBank()
{
    std::vector<int> samples;
    for (std::int32_t id = kFirstShellEvent; id <= kLastShellEvent; ++id) {
        if (const SoundEvent* event = FindSoundEvent(id)) {
            for (const SoundVariation& variation : event->mVariations) {
                samples.push_back(variation.mIndex);
            }
        }
    }
    if (!samples.empty()) {
        LoadBank("Shell", false, true, &samples);
    }
}

std::uint32_t SndMgr::GetSampleMode(bool flat) const
{
    const bool soft = mOptions->mAudio.mDisable3DHW;
    return flat ? (soft ? snd::Soft2D : snd::Hard2D) : (soft ? snd::Soft3D : snd::Hard3D);
}

// Returns an empty path if there is no such file.
BFString SndMgr::FindBankFile(const BFString& name, const SoundBank& bank) const
{
    BFString path;
    BFFileSystem::Get().FindFile((bank.mLocalize ? GetLanguagePrefix() : BFString()) + name + ".fsb", path);
    return path;
}

const snd::Sample* SndMgr::FindSample(const SoundEvent& event, bool isOwnSound) const
{
    const snd::Bank* song = event.mBank->mSong.get();
    for (const FlatCopy& copy : mFlatCopies) {
        if (isOwnSound && copy.song && event.mBank->mName == copy.bank) {
            song = copy.song.get();
        }
    }
    return song && event.mVariation ? song->GetSample(event.mVariation->mIndex) : nullptr;
}

float SndMgr::GetEventLength(const SoundEvent& event) const
{
    const snd::Bank* song = event.mBank->mSong.get();
    const snd::Sample* sample =
        song && !event.mVariations.IsEmpty() ? song->GetSample(event.mVariations[0].mIndex) : nullptr;
    return sample ? float(sample->frames) / float(sample->rate) : 0;
}

std::span<const std::int16_t> SndMgr::GetPCMDataFromID(std::int32_t id)
{
    static constexpr const char* kMethod = "SndMgr::GetPCMDataFromID";
    SoundEvent* event = FindSoundEvent(id);
    if (!event) {
        BFErrorRecord(kMethod, 3343) << "( " << id << " ) couldn't find the sound event to get PCM data.\n";
        return {};
    }
    event->SelectVariation();
    const snd::Bank* song = event->mBank->mSong.get();
    const std::span<const std::int16_t> data =
        song && event->mVariation ? song->GetPcm(event->mVariation->mIndex) : std::span<const std::int16_t>();
    if (data.empty()) {
        BFErrorRecord(kMethod, 3353) << "( " << event->mName << " ) has no sample data.\n";
    }
    return data;
}
