#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFLanguage.h"
#include "common/code/sound/BFSndMgrParse.h"
#include "common/code/sound/SndMgr.h"
#include "platform/os/Files.h"

#include <filesystem>
#include <sstream>

namespace {

SoundEvent* FindEvent(std::span<SoundBank> banks, std::string_view name)
{
    for (SoundBank& bank : banks) {
        if (SoundEvent* event = FindByName<SoundEvent>(bank.mEvents.Items(), name)) {
            return event;
        }
    }
    return nullptr;
}

// Sets the time of the binary copy to just after that of its text. An updated text is then always newer than
// the copy, even if it was written earlier: archives keep the times of a mod's files.
void SetTimeAfter(const BFString& copy, const BFString& text)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(FindRealPath(text.GetText()), error);
    if (!error) {
        std::filesystem::last_write_time(FindRealPath(copy.GetText()), time + std::chrono::milliseconds(1),
                                         error);
    }
}

} // namespace

// The event file is compiled into a binary copy, which loads faster the next time.
bool SndMgr::LoadSoundEventFile()
{
    const BFString name = GetLanguagePrefix() + "quarro_evt.";
    const BFFileSystem& files = BFFileSystem::Get();
    BFString text, binary;
    files.FindFileInDirectory(name + "xml", "audio/", text, false);
    if (text.IsEmpty()) {
        files.FindFileInDirectory(name + "bin", "audio/", binary, false);
    } else {
        binary = text; // the copy beside the text, as each mod has its own
        binary.SetExtension("bin");
    }
    if (text.IsEmpty() && binary.IsEmpty()) {
        return false;
    }
    const bool isBinaryNewer = GetWriteTime(binary.GetText()) > GetWriteTime(text.GetText());
    if (isBinaryNewer && ReadSoundEventBinary(binary)) {
        return true;
    }
    if (!text.IsEmpty() && BFSndMgrParse::LoadSoundEvents(mEvents, text)) {
        std::ostringstream out;
        mEvents.WriteBin(out);
        if (SaveFile(binary.GetText(), out.str())) { // else the text is read again next time
            SetTimeAfter(binary, text);
        }
    }
    return true;
}

void SndMgr::ReloadSoundEvents()
{
    mAreEventsOld = false;
    if (IsUp()) {
        StopAllSounds();
        for (FlatCopy& copy : mFlatCopies) {
            copy.song.reset();
        }
        mMissionBanks.clear();
        LoadSoundEventFile();
        LoadShellBank();
    }
}

bool SndMgr::ReadSoundEventBinary(const BFString& path)
{
    std::istringstream in(LoadFile(path.GetText()));
    mEvents = SoundEventTable();
    mEvents.ReadBin(in);
    mEvents.LinkEvents();
    if (!in) {
        BFErrorRecord("SndMgr::ReadSoundEventBinary") << path << " is damaged\n";
        BFSndMgrParse::Reset(mEvents);
    }
    return bool(in);
}

BFString SndMgr::GetLanguagePrefix() const
{
    return BFLanguage::GetFilePrefix(mLanguage);
}

SoundBank* SndMgr::FindBankOfEvent(std::int32_t id)
{
    const auto bank = std::ranges::find_if(mEvents.mBanks, [id](const SoundBank& each) {
        return each.mBaseID == SoundBank::GetBaseID(id) && !each.mEvents.IsEmpty(); // empty banks have id 0
    });
    return bank == mEvents.mBanks.end() ? nullptr : &*bank;
}

SoundEvent* SndMgr::FindSoundEvent(std::int32_t id)
{
    SoundBank* bank = FindBankOfEvent(id);
    if (!bank) {
        return nullptr;
    }
    const auto event = std::ranges::find(bank->mEvents, id, &SoundEvent::mID);
    return event == bank->mEvents.end() ? nullptr : &*event;
}

const SoundEvent* SndMgr::FindSoundEvent(std::int32_t id) const
{
    return const_cast<SndMgr*>(this)->FindSoundEvent(id);
}

SoundEvent* SndMgr::FindSoundEventByName(std::string_view name)
{
    return FindEvent(mEvents.mBanks.Items(), name);
}

SoundEvent* SndMgr::FindEventInBank(std::string_view bankName, std::string_view name)
{
    SoundBank* const bank = FindByName<SoundBank>(mEvents.mBanks.Items(), bankName);
    return bank ? FindEvent({bank, 1}, name) : nullptr;
}

// Characters keep trying to say lines that were never recorded. Each is only reported once.
bool SndMgr::IsFirstMissing(std::string_view bank, std::string_view line)
{
    return IsUp() && mMissingLines.insert(std::string(bank) + ' ' + std::string(line)).second;
}

bool SndMgr::HasStreamEvent(std::string_view name) const
{
    return std::ranges::any_of(mEvents.mStreamBanks, [name](const SoundBank& bank) {
        return FindByName<const SoundEvent>(bank.mEvents.Items(), name) != nullptr;
    });
}

SoundEvent* SndMgr::FindStreamEvent(std::string_view name)
{
    std::span<SoundBank> banks = mEvents.mStreamBanks.Items();
    if (name.find("_rt_") != std::string_view::npos) { // room tones are among the ambiences
        const auto first = std::ranges::find_if(banks, [](const SoundBank& bank) {
            return !bank.mEvents.IsEmpty() && bank.mName.Contains("_amb");
        });
        banks = first == banks.end() ? banks : std::span(first, banks.end());
    }
    SoundEvent* event = FindEvent(banks, name);
    if (event) {
        event->SelectVariation();
    } else if (IsFirstMissing({}, name)) {
        BFErrorRecord("SndMgr::FindStreamEvent", 1135) << "no event could be found for '" << name << "'\n";
    }
    return event;
}

SoundEvent* SndMgr::FindStreamEventByBank(std::string_view bankName, std::string_view name)
{
    BFArray<SoundBank>& banks = mEvents.mStreamBanks;
    const auto bank =
        std::ranges::find_if(banks, [&](const SoundBank& b) { return EqualsAnyCase(b.mName, bankName); });
    SoundEvent* event = bank == banks.end() ? nullptr : FindEvent({&*bank, 1}, name);
    if (event) {
        event->SelectVariation();
    } else if (IsFirstMissing(bankName, name)) {
        BFErrorRecord("SndMgr::FindStreamEventByBank", 1209)
            << "no event could be found for bank:" << bankName << " and name: " << name << '\n';
    }
    return event;
}

BFString SndMgr::GetStreamBankNameByIndex(std::int32_t id) const
{
    const auto bank = std::ranges::find(mEvents.mStreamBanks, SoundBank::GetBaseID(id), &SoundBank::mBaseID);
    if (bank != mEvents.mStreamBanks.end()) {
        return bank->mName;
    }
    if (IsUp()) {
        BFErrorRecord("SndMgr::GetStreamBankNameByIndex", 3023)
            << "Name could not be found for id: " << id << '\n';
    }
    return {};
}
