#include "common/code/sound/BFSndMgrParse.h"

#include "common/code/core/records/XMLFile.h"
#include "common/code/sound/SoundEvent.h"
#include "platform/os/Files.h"

#include <fstream>
#include <limits>

namespace {

template <float BFVector3::* kAxis> struct Along : ByType { // one component of a vector
    static void Parse(const BFString& text, BFVector3& value) { value.*kAxis = ParseFloat(text); }
};

constexpr Form<snd::Reverb> kRoom = {
    .fields{
        {"room", Into<&snd::Reverb::room>},
        {"roomHF", Into<&snd::Reverb::roomHF>},
        {"roomLF", Into<&snd::Reverb::roomLF>},
        {"roomRolloffFactor", Into<&snd::Reverb::roomRolloff>},
    },
};
constexpr Form<snd::Reverb> kDecay = {
    .fields{
        {"time", Into<&snd::Reverb::decay>},
        {"HFRatio", Into<&snd::Reverb::decayHFRatio>},
        {"LFRatio", Into<&snd::Reverb::decayLFRatio>},
    },
};
constexpr Form<snd::Reverb> kReflections = {
    .fields{
        {"reflections", Into<&snd::Reverb::reflections>},
        {"delay", Into<&snd::Reverb::reflectionsDelay>},
        {"panX", Into<&snd::Reverb::reflectionsPan, Along<&BFVector3::x>>},
        {"panY", Into<&snd::Reverb::reflectionsPan, Along<&BFVector3::y>>},
        {"panZ", Into<&snd::Reverb::reflectionsPan, Along<&BFVector3::z>>},
    },
};
constexpr Form<snd::Reverb> kReverb = {
    .fields{
        {"reverb", Into<&snd::Reverb::reverb>},
        {"delay", Into<&snd::Reverb::reverbDelay>},
        {"panX", Into<&snd::Reverb::reverbPan, Along<&BFVector3::x>>},
        {"panY", Into<&snd::Reverb::reverbPan, Along<&BFVector3::y>>},
        {"panZ", Into<&snd::Reverb::reverbPan, Along<&BFVector3::z>>},
    },
};
constexpr Form<snd::Reverb> kModulation = {
    .fields{
        {"time", Into<&snd::Reverb::modulationTime>},
        {"depth", Into<&snd::Reverb::modulationDepth>},
    },
};
constexpr Form<snd::Reverb> kEcho = {
    .fields{
        {"time", Into<&snd::Reverb::echoTime>},
        {"depth", Into<&snd::Reverb::echoDepth>},
    },
};
constexpr Form<snd::Reverb> kMisc = {
    .fields{
        {"envSize", Into<&snd::Reverb::size>},
        {"envDiffusion", Into<&snd::Reverb::diffusion>},
        {"airAbsorptionHF", Into<&snd::Reverb::airAbsorptionHF>},
        {"HFReference", Into<&snd::Reverb::hfReference>},
        {"LFReference", Into<&snd::Reverb::lfReference>},
        {"flags", Into<&snd::Reverb::flags>},
    },
};

struct PresetPart {
    std::string_view name;
    const Form<snd::Reverb>* form;
};
constexpr PresetPart kPresetParts[] = {
    {"Room", &kRoom},     {"Decay", &kDecay},           {"Reflections", &kReflections},
    {"Reverb", &kReverb}, {"Modulation", &kModulation}, {"Echo", &kEcho},
    {"Misc", &kMisc},
};

bool HasAttribute(const BFXMLTag& tag, const char* name)
{
    BFString value;
    return tag.GetAttribute(name, value);
}

bool IsTrue(const BFXMLTag& tag, const char* name)
{
    BFString value;
    return tag.GetAttribute(name, value) && value == "true";
}

bool ContainsAny(const BFString& text, std::initializer_list<const char*> parts)
{
    return std::ranges::any_of(parts, [&](const char* part) { return text.Contains(part); });
}

// Recordings differ in level. The name of a sound tells what kind it is, and thus how to correct it.
int GetVolumeChange(const BFString& name)
{
    int change = -2;
    if (ContainsAny(name, {"w_m_", "h_b_", "g_bounce", "frag_", "_explo", "breach"})) {
        change = ContainsAny(name, {"_rl", "flesh"}) ? -4 : 0;
    }
    return name.Contains("breath_") ? change - 6 : change;
}

BFShortArray<std::uint8_t> ParseHex(std::string_view text)
{
    static constexpr std::string_view kDigits = "0123456789abcdef";
    const auto digit = [](char c) {
        const std::size_t value = kDigits.find(c);
        return value == std::string_view::npos ? 0 : value;
    };
    BFShortArray<std::uint8_t> bytes;
    for (std::size_t i = 1; i < text.size(); i += 2) {
        bytes.Append(std::uint8_t(digit(text[i - 1]) << 4 | digit(text[i])));
    }
    return bytes;
}

SoundVariation ParseVariation(const BFXMLTag& tag)
{
    SoundVariation variation;
    variation.ParseXML(tag);
    BFString text;
    if (HasAttribute(tag, "Volume") && tag.GetAttribute("Name", text)) {
        const int volume = variation.mVolume + GetVolumeChange(text);
        variation.mVolume = std::int16_t(std::max(volume, int(std::numeric_limits<std::int16_t>::min())));
    }
    if (tag.GetAttribute("LipSync", text)) {
        variation.mLipSync = ParseHex(text);
    }
    return variation;
}

void SetDistances(SoundEvent& event, const BFXMLTag& tag)
{
    if (event.mType == SoundEvent::Type::StopAndGo) {
        event.mMinDistance = HasAttribute(tag, "Min") ? 12 : 0;
        event.mMaxDistance = HasAttribute(tag, "Max") ? 120 : 0;
        event.mRolloff = HasAttribute(tag, "Rolloff") ? 800 : 0;
    }
    if (event.mName.Contains("_rl")) {
        event.mMinDistance = 1;
    }
    if (event.mMinDistance == 0.5f && event.mMaxDistance == 0 && event.mRolloff == 0) {
        event.mMinDistance = 1;
        event.mMaxDistance = 10;
        event.mRolloff = 100;
    }
}

SoundEvent ParseEvent(const BFXMLTag& tag)
{
    static constexpr struct {
        const char* name;
        std::uint16_t flag;
    } kFlags[] = {
        // set if the attribute exists, whatever its value
        {"Reverb", SoundEvent::kReverb},
        {"Doppler", SoundEvent::kDoppler},
        {"EnableSameRoomRayCasting", SoundEvent::kSameRoomRayCasting},
    };
    SoundEvent event;
    event.ParseXML(tag);
    SetDistances(event, tag);
    event.mFlags = IsTrue(tag, "Looping") ? SoundEvent::kLooping : 0;
    for (const auto& [name, flag] : kFlags) {
        event.mFlags = std::uint16_t(event.mFlags | (HasAttribute(tag, name) ? flag : 0));
    }
    for (std::int32_t* pitch : {&event.mPitchLow, &event.mPitchHigh}) {
        *pitch = *pitch >= 0 && *pitch <= 127 ? *pitch : 0;
    }
    event.mFreqDepth = std::uint16_t(event.mFreqDepth * 100);
    event.mPercentChance = std::clamp(event.mPercentChance, 0, 100);
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Resource") {
            event.mVariations.Append(ParseVariation(child));
        }
    }
    return event;
}

SoundBank ParseBank(const BFXMLTag& tag)
{
    SoundBank bank;
    bank.ParseXML(tag);
    bank.mIsStream = IsTrue(tag, "IsStream");
    bank.mIsStereo = IsTrue(tag, "IsStereo");
    bank.mLocalize = IsTrue(tag, "Localize");
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Event") {
            bank.AddEvent(ParseEvent(child));
        }
    }
    return bank;
}

ReverbPreset ParsePreset(const BFXMLTag& tag)
{
    ReverbPreset preset;
    preset.ParseXML(tag);
    for (const BFXMLTag& child : tag.Children()) {
        const auto part = std::ranges::find(kPresetParts, child.GetName().View(), &PresetPart::name);
        if (part == std::end(kPresetParts)) {
            continue;
        }
        // The editor may nest the attributes one or more levels deeper.
        for (const BFXMLTag* level = &child; level; level = level->GetFirstChild()) {
            part->form->ParseXML(preset.mProperties, *level);
        }
    }
    return preset;
}

} // namespace

void BFSndMgrParse::Reset(SoundEventTable& table)
{
    ReverbPreset silence;
    silence.mProperties = {.size = 1,
                           .diffusion = 0,
                           .roomLF = -10000,
                           .decay = 0.1f,
                           .reflections = -10000,
                           .reverb = -10000,
                           .reverbDelay = 0,
                           .echoTime = 0.075f,
                           .modulationTime = 0.05f,
                           .airAbsorptionHF = -100,
                           .flags = 0x127};
    table = SoundEventTable();
    table.mPresets.Append(silence);
}

bool BFSndMgrParse::LoadSoundEvents(SoundEventTable& table, const BFString& path)
{
    static constexpr const char* kMethod = "BFSndMgrParse::LoadSoundEvents";
    Reset(table);
    if (!std::ifstream(FindRealPath(path.GetText()))) {
        BFErrorRecord(kMethod, 372) << "could not open file " << path << '\n';
        return false;
    }
    BFXMLDocument document;
    if (const std::string error = ReadXMLFile(path, "Project", document); !error.empty()) {
        BFErrorRecord(kMethod, 420) << "LoadSoundEvents() invalid XML root node: " << error << '\n';
        return false;
    }
    for (const BFXMLTag& group : document.GetRoot()->Children()) {
        for (const BFXMLTag& item : group.Children()) {
            if (group.GetName() == "SoundBanks") {
                SoundBank bank = ParseBank(item);
                (bank.mIsStream ? table.mStreamBanks : table.mBanks).Append(std::move(bank));
            } else if (group.GetName() == "EAX") {
                table.mPresets.Append(ParsePreset(item));
            }
        }
    }
    table.LinkEvents();
    return true;
}
