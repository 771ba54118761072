#include "common/code/core/BFXMLWriter.h"
#include "common/code/framework/BFLanguage.h"
#include "platform/sound/BankWriter.h"
#include "tools/makedata/interface/Interface.h"
#include "tools/makedata/sounds/Speech.h"
#include "tools/makedata/sounds/Synthesizer.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <map>
#include <sstream>

namespace {

constexpr const char* kBankAttributes[] = {"Name", "IsStream", "IsStereo", "BankMode", "Localize"};
constexpr const char* kEventAttributes[] = {"Name",
                                            "Type",
                                            "Looping",
                                            "Priority",
                                            "StartPosition",
                                            "Min",
                                            "Max",
                                            "Rolloff",
                                            "Reverb",
                                            "Doppler",
                                            "RndDelayMin",
                                            "RndDelayMax",
                                            "PitchLow",
                                            "PitchHigh",
                                            "FreqPoint",
                                            "FreqDepth",
                                            "VolumeLine",
                                            "PercentChance",
                                            "EnableSameRoomRayCasting"};

int GetID(const BFXMLTag& tag)
{
    int id = 0;
    const BFString text = GetText(tag, "ID");
    std::from_chars(text.GetText(), text.GetText() + text.GetLength(), id, 16);
    return id;
}

void CopyAttributes(BFXMLTag& to, std::span<const char* const> names, const BFXMLTag& from,
                    const BFXMLTag& otherwise)
{
    for (const char* const name : names) {
        if (const BFString value = GetText(from, name, GetText(otherwise, name)); !value.IsEmpty()) {
            to.AddAttribute(name, value);
        }
    }
}

// All languages have the same sounds, but each needs its own files.
bool WriteForAllLanguages(const std::filesystem::path& folder, const std::string& file,
                          const std::string& text)
{
    constexpr int kLanguages[] = {BFLanguage::kEnglish, BFLanguage::kFrench, BFLanguage::kSpanish,
                                  BFLanguage::kGerman, BFLanguage::kItalian};
    return std::ranges::all_of(kLanguages, [&](int language) {
        return WriteDataFile(folder / (BFLanguage::GetFilePrefix(language) + file), text);
    });
}

using Voices = std::map<std::string, SpeechVoice>;

class BankMaker { // a sound bank: its recordings and their description for the game
public:
    BankMaker(const BFXMLTag& tag, const Voices& voices) : mTag(tag), mVoices(voices)
    {
        for (const BFXMLTag& event : tag.Children()) {
            AddEvent(event);
        }
    }

    void Describe(BFXMLTag& parent, int louder = 0) const // louder: in decibels
    {
        BFXMLTag& bank = parent.AddChild(BFXMLTag::Create("Bank"));
        CopyAttributes(bank, kBankAttributes, mTag, mTag);
        for (const BFXMLTag& event : mTag.Children()) {
            BFXMLTag& row = bank.AddChild(BFXMLTag::Create("Event"));
            CopyAttributes(row, kEventAttributes, event, mTag);
            row.AddAttributeInt("ID", GetID(mTag) << 16 | GetID(event));
            for (std::size_t i = GetRange(event).first; i < GetRange(event).second; ++i) {
                BFXMLTag& resource = row.AddChild(BFXMLTag::Create("Resource"));
                resource.AddAttributeInt("Index", HasOwnFiles() ? 0 : int(i));
                const BFString volume = GetText(event, "Volume", GetText(mTag, "Volume", "0"));
                resource.AddAttributeInt("Volume", std::min(std::atoi(volume.GetText()) + louder, 0));
                if (IsStream() && !mLipSync[i].empty()) { // only streams have lip sync
                    resource.AddAttribute("LipSync", mLipSync[i]);
                }
            }
        }
    }

    bool Write(const std::filesystem::path& folder)
    {
        if (std::ranges::find(mWavs, std::string()) != mWavs.end()) {
            std::fprintf(stderr, "makedata: espeak-ng does not speak\n");
            return false;
        }
        if (!HasOwnFiles()) {
            BFString file = GetText(mTag, "Name") + ".fsb";
            file.MakeLower();
            return GetText(mTag, "Localize") == "true"
                       ? WriteForAllLanguages(folder, file.GetText(), snd::MakeArchive(mWavs))
                       : WriteDataFile(folder / file.GetText(), snd::MakeArchive(mWavs));
        }
        return std::ranges::all_of(mTag.Children(), [&](const BFXMLTag& event) {
            const BFString file = GetText(event, "Name") + ".fsb";
            return WriteDataFile(folder / file.GetText(), snd::MakeArchive({mWavs[GetRange(event).first]}));
        });
    }

private:
    using Range = std::pair<std::size_t, std::size_t>; // the first recording, and the one after the last

    bool IsStream() const { return GetText(mTag, "IsStream") == "true"; }
    bool HasOwnFiles() const { return GetText(mTag, "BankMode") == "1"; }
    const Range& GetRange(const BFXMLTag& event) const
    {
        return mRanges.at(GetText(event, "Name").GetText());
    }

    void AddEvent(const BFXMLTag& event)
    {
        Range& range = mRanges[GetText(event, "Name").GetText()];
        if (const BFString like = GetText(event, "Like"); !like.IsEmpty()) {
            range = mRanges.at(like.GetText());
            return;
        }
        range.first = mWavs.size();
        for (const BFXMLTag& tag : event.Children()) {
            AddSound(tag);
        }
        if (!GetText(event, "say").IsEmpty()) {
            AddSound(event);
        }
        range.second = mWavs.size();
    }

    void AddSound(const BFXMLTag& tag)
    {
        SoundRecipe recipe;
        recipe.ParseXML(tag);
        if (!recipe.mSay.IsEmpty()) {
            const BFString voice = recipe.mVoice.IsEmpty() ? GetText(mTag, "voice") : recipe.mVoice;
            const std::vector<std::int16_t> speech = Speak(mVoices.at(voice.GetText()), recipe.mSay);
            mWavs.push_back(speech.empty() ? std::string() : snd::MakeWav(speech, 1, kSpeechRate));
            mLipSync.push_back(GetLipSync(speech));
            return;
        }
        for (const BFXMLTag& layer : tag.Children()) {
            recipe.mLayers.emplace_back().ParseXML(layer);
        }
        const int channels = GetText(mTag, "IsStereo") == "true" ? 2 : 1;
        for (int take = 0; take < recipe.mTakes; ++take) {
            const std::vector<std::int16_t> samples = Synthesize(recipe, recipe.mRate, channels, take);
            mWavs.push_back(snd::MakeWav(samples, channels, recipe.mRate));
            mLipSync.emplace_back();
        }
    }

    const BFXMLTag& mTag;
    const Voices& mVoices;
    std::vector<std::string> mWavs, mLipSync; // in the bank's order; only speech has lip sync
    std::map<std::string, Range> mRanges;     // by event
};

bool WriteEvents(const std::filesystem::path& folder, BFXMLWriter& events)
{
    std::ostringstream text;
    events.WriteBool(text, false);
    return WriteForAllLanguages(folder, "quarro_evt.xml", text.str());
}

} // namespace

bool MakeSounds(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const sounds = ParseSource(folders.from / "sample-src/sounds.xml", "Sounds", document);
    if (!sounds) {
        return false;
    }
    const std::filesystem::path folder = folders.to / "audio";
    constexpr int kLouderSteps = 5; // in decibels, for the sample mod
    BFXMLWriter events("Project"), modEvents("Project");
    BFXMLTag& banks = events.GetRoot()->AddChild(BFXMLTag::Create("SoundBanks"));
    BFXMLTag& modBanks = modEvents.GetRoot()->AddChild(BFXMLTag::Create("SoundBanks"));
    Voices voices;
    for (const BFXMLTag& tag : sounds->Children()) {
        if (tag.GetName() == "Voice") {
            SpeechVoice voice;
            voice.ParseXML(tag);
            voices[voice.mName.GetText()] = voice;
        } else if (tag.GetName() == "EAX") {
            for (BFXMLWriter* const file : {&events, &modEvents}) {
                AddSource(file->GetRoot()->AddChild(BFXMLTag::Create(tag.GetName())), tag);
            }
        } else if (tag.GetName() == "Bank") {
            BankMaker bank(tag, voices);
            if (!bank.Write(folder)) {
                return false;
            }
            bank.Describe(banks);
            bank.Describe(modBanks, GetText(tag, "Name") == "Footsteps" ? kLouderSteps : 0);
        }
    }
    return WriteEvents(folder, events) &&
           WriteEvents(GetModsFolder(folders) / "louder_steps/audio", modEvents);
}
