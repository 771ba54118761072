#include "code/data/MissionFile.h"

#include "code/data/SetupWays.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/XMLFile.h"

namespace {

struct CorvaleTeam : ByType {
    using Slots = std::array<CorvaleTeamSlot, 4>;

    static void ParseXML(const BFXMLTag& tag, Slots& slots)
    {
        for (const BFXMLTag& child : tag.Children()) {
            BFString number;
            child.GetAttribute("Slot", number);
            const std::int64_t slot = ParseInt(number);
            if (child.GetName() != "Actor") {
                continue;
            }
            if (slot >= 0 && slot < std::int64_t(slots.size())) {
                slots[std::size_t(slot)].ParseXML(child);
            } else {
                BFErrorRecord("MissionFile::ProcessCorvaleTeamNode") << "Slot out of range: " << slot << '\n';
            }
        }
    }
    static void WriteXML(BFXMLTag& tag, const Slots& slots)
    {
        for (std::size_t i = 0; i < slots.size(); ++i) {
            BFXMLTag& actor = tag.AddChild(BFXMLTag::Create("Actor"));
            actor.AddAttributeInt("Slot", int(i));
            slots[i].WriteXML(actor);
        }
    }
};

struct PackedRGB : ByType {
    using Color = std::array<std::uint8_t, 3>;

    static void Parse(const BFString& text, Color& color)
    {
        const std::int64_t packed = ParseInt(text);
        color = {std::uint8_t(packed >> 16), std::uint8_t(packed >> 8), std::uint8_t(packed)};
    }
    static BFString Print(const Color& color)
    {
        return ByType::Print(color[0] << 16 | color[1] << 8 | color[2]);
    }
};

constexpr Form<MissionFile> kShell = {
    .fields{
        {"SinglePlayerMissionType", Into<&MissionFile::mSinglePlayerMissionType>},
        {"MultiPlayerMissionType", Into<&MissionFile::mMultiPlayerMissionType>},
    },
    .elements{
        {"Environment", Into<&MissionFile::mEnvironment, FilePath>},
        {"MapName", Into<&MissionFile::mMapName>},
        {"MapNameId", Into<&MissionFile::mMapNameId>, "-1"},
        {"Name", Into<&MissionFile::mName>},
        {"NameId", Into<&MissionFile::mNameId>, "-1"},
        {"Location", Into<&MissionFile::mLocation>},
        {"LocationId", Into<&MissionFile::mLocationId>, "-1"},
        {"Date", Into<&MissionFile::mDate>},
        {"DateId", Into<&MissionFile::mDateId>, "-1"},
        {"GameTypes", Into<&MissionFile::mGameTypes>, "0"},
        {"MissionTransition", Into<&MissionFile::mMissionTransition, LowerCase>},
        {"PreActionMovie", Into<&MissionFile::mPreActionMovie, FilePath>},
        {"PostActionMovie", Into<&MissionFile::mPostActionMovie, FilePath>},
        {"EnvironmentalSoundFile", Into<&MissionFile::mEnvironmentalSoundFile, FilePath>},
        {"TrainingMode", Into<&MissionFile::mTrainingMode>, "0"},
        {"HasIntroCinematic", Into<&MissionFile::mHasIntroCinematic>, "0"},
        {"RequiresUnlocking", Into<&MissionFile::mRequiresUnlocking>, "0"},
        {"CorvaleTeam", Into<&MissionFile::mCorvaleTeam, CorvaleTeam>},
    },
};

constexpr Form<MissionFile> kSoundBanks = {
    .elements{
        {"LoadBank", Into<&MissionFile::mLoadBanks, Each<std::uint32_t>>},
        {"UnLoadBank", Into<&MissionFile::mUnloadBanks, Each<std::uint32_t>>},
    },
};

constexpr Form<MissionFile> kEngine = {
    .elements{
        {"Thunder", Into<&MissionFile::mThunder>, "0"},
        {"Rain", Into<&MissionFile::mRain>, "0"},
        {"Snow", Into<&MissionFile::mSnow>, "0"},
        {"Weather", Into<&MissionFile::mWeather>, &MissionFile::HasWeather},
        {"WeatherColor", Into<&MissionFile::mWeatherColor, PackedRGB>, &MissionFile::HasWeather},
        {"Wind", Into<&MissionFile::mWind>},
        {"FogOverride", Into<&MissionFile::mFog>, &MissionFile::HasFog},
        {"BoatMotion", Into<&MissionFile::mBoat>, &MissionFile::HasBoatMotion},
        {"SoundBanks", Within<kSoundBanks>},
        {"SpawnPools", Into<&MissionFile::mSpawnPools>},
        {"VirusBombData", Into<&MissionFile::mVirusBomb>},
    },
};

// The binary form.
constexpr Form<MissionFile> kDescription = {
    .binary{Into<&MissionFile::mSinglePlayerMissionType>, Into<&MissionFile::mMultiPlayerMissionType>,
            Into<&MissionFile::mMapNameId>,
            Within<kTextWithoutId<&MissionFile::mMapNameId, &MissionFile::mMapName>>,
            Into<&MissionFile::mGameTypes>, Into<&MissionFile::mNameId>,
            Within<kTextWithoutId<&MissionFile::mNameId, &MissionFile::mName>>,
            Into<&MissionFile::mTrainingMode>, Into<&MissionFile::mHasIntroCinematic>,
            Into<&MissionFile::mRequiresUnlocking>},
};
constexpr Form<MissionFile> kContents = {
    .binary{Into<&MissionFile::mEnvironment>, Into<&MissionFile::mBinaryFlag>,
            Into<&MissionFile::mSpawnPools>, Into<&MissionFile::mLists>, Into<&MissionFile::mObjectives>},
};

constexpr const char* kSoundLists[] = {"SoundList", "StreamSoundList", "SoundZoneList",
                                       "SoundObstructionZoneList"};

} // namespace

constinit const Form<FogOverride> FogOverride::kForm = {
    .fields{
        {"Near", Into<&FogOverride::mNear>},
        {"Far", Into<&FogOverride::mFar>},
        {"PS2Density", Into<&FogOverride::mPS2Density>},
        {"Red", Into<&FogOverride::mColor, At<0>>},
        {"Green", Into<&FogOverride::mColor, At<1>>},
        {"Blue", Into<&FogOverride::mColor, At<2>>},
        {"Spot", Into<&FogOverride::mSpot>},
    },
};

constinit const Form<BoatMotion> BoatMotion::kForm = {
    .fields{
        {"Amp", Into<&BoatMotion::mAmp>},
        {"ZAmp", Into<&BoatMotion::mZAmp>},
        {"Period", Into<&BoatMotion::mPeriod>},
        {"Angle", Into<&BoatMotion::mAngle>},
    },
};

constinit const Form<CorvaleTeamSlot> CorvaleTeamSlot::kForm = {
    .fields{
        {"ModelFile", Into<&CorvaleTeamSlot::mModelFile>},
        {"GameFile", Into<&CorvaleTeamSlot::mGameFile>},
        {"WeaponFile", Into<&CorvaleTeamSlot::mWeaponFile>},
    },
};

void FogOverride::ParseXML(const BFXMLTag& tag)
{
    mIsOn = true;
    DataRecord::ParseXML(tag);
}

void BoatMotion::ParseXML(const BFXMLTag& tag)
{
    mIsOn = true;
    DataRecord::ParseXML(tag);
}

const char* GetMultiPlayerMissionTypeName(std::uint32_t type)
{
    return kVocabulary<MultiPlayerMissionType>.GetName(type);
}

void MissionFile::ResetToDefaults()
{
    ResetAllButPath(*this);
}

bool MissionFile::IsReversedTerroristHunt() const
{
    return (mSinglePlayerMissionType == SinglePlayerMissionType::TerroristHunt ||
            mMultiPlayerMissionType == kTerroristHunt) &&
           GetPath().Contains("rev");
}

bool MissionFile::LoadSections(const BFString& path, LoadLevel level, const char* method)
{
    ResetToDefaults();
    BFXMLDocument document;
    const char* const stopName = level == LoadLevel::Lobby ? "Engine" : nullptr; // skips most of the file
    const std::string error = ReadXMLFile(path, GetClassName(), document, stopName);
    if (!error.empty()) {
        BFErrorRecord(method) << error << '\n';
        return false;
    }
    for (const BFXMLTag& section : document.GetRoot()->Children()) {
        const BFString& name = section.GetName();
        if (name == "VersionNumber") {
            mVersion = ParseFloat(section.GetValue());
        } else if (name == "Shell") {
            kShell.ParseXML(*this, section);
        } else if (name == "Engine" && level >= LoadLevel::Engine) {
            ParseEngine(section);
        } else if (name == "Editor" && level >= LoadLevel::Editor) {
            for (const BFXMLTag& child : section.Children()) {
                if (child.GetName() == "NoteList") {
                    mLists.ReadList(SetupType::Note, child);
                } else {
                    mObjectives.ReadXMLTag(child);
                }
            }
        }
    }
    mLoadLevel = level;
    return true;
}

void MissionFile::ParseEngine(const BFXMLTag& tag)
{
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "CorvaleTeam") { // written here by older versions
            CorvaleTeam::ParseXML(child, mCorvaleTeam);
        } else if (!mLists.ReadXMLTag(child) && !mObjectives.ReadXMLTag(child)) {
            kEngine.ParseElement(*this, child);
        }
    }
    BFString soundFile;
    if (!mEnvironmentalSoundFile.IsEmpty() &&
        BFFileSystem::Get().FindFileInDirectory(mEnvironmentalSoundFile.GetFileName(), "mission/", soundFile,
                                                true)) {
        LoadEnvironmentalSounds(soundFile);
    }
}

bool MissionFile::LoadEnvironmentalSounds(const BFString& path)
{
    BFXMLDocument document;
    const std::string error = ReadXMLFile(path, "EnvironmentalSoundFile", document);
    if (!error.empty()) {
        BFErrorRecord("MissionFile::LoadEnvironmentalSounds") << error << '\n';
        return false;
    }
    for (const BFXMLTag& child : document.GetRoot()->Children()) {
        if (child.GetName() == "SoundBanks") {
            kSoundBanks.ParseXML(*this, child);
        } else if (std::ranges::find(kSoundLists, child.GetName().View()) != std::end(kSoundLists)) {
            mLists.ReadXMLTag(child);
        }
    }
    return true;
}

void MissionFile::WriteXML(BFXMLTag& root) const
{
    root.AddChild(BFXMLTag::CreateWithValue("VersionNumber", PrintDecimals(2.5f, 6)));
    kShell.WriteXML(*this, root.AddChild(BFXMLTag::Create("Shell")));
    BFXMLTag& engine = root.AddChild(BFXMLTag::Create("Engine"));
    kEngine.WriteXML(*this, engine);
    mLists.WriteXML(engine);
    mObjectives.WriteXML(engine);
    mLists.WriteNotes(root.AddChild(BFXMLTag::Create("Editor")));
}

void MissionFile::ReadFields(std::istream& in)
{
    ResetToDefaults();
    ReadBytes(in, mLoadLevel);
    kDescription.ReadBin(*this, in);
    if (mLoadLevel >= LoadLevel::Engine) {
        kContents.ReadBin(*this, in);
    }
}

void MissionFile::WriteFields(std::ostream& out) const
{
    WriteBytes(out, mLoadLevel);
    kDescription.WriteBin(*this, out);
    if (mLoadLevel >= LoadLevel::Engine) {
        kContents.WriteBin(*this, out);
    }
}
