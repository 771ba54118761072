#include "code/main/OzeDataMgr.h"

#include "code/data/AICombatModelFile.h"
#include "code/data/ActorData.h"
#include "code/data/AttachmentTableFile.h"
#include "code/data/CampaignFile.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/data/CollisionSoundDBFile.h"
#include "code/data/CombatModelFile.h"
#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/data/UserProfile.h"
#include "code/data/WeaponSetFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzePaths.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/PlayerStatistics.h"
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

// The kinds of file in the catalogue, in loading order.
struct Kind {
    std::uint16_t classID;
    BFRef<BFDataFile> (*create)(const BFDataFile* source);
    const char* extension;
    BFString OzePaths::* folder;
    bool isEquipment = false;
};

template <class T> BFRef<BFDataFile> Create(const BFDataFile* source)
{
    return BFRef<BFDataFile>::Take(source ? new T(static_cast<const T&>(*source)) : new T);
}

constexpr Kind kKinds[] = {
    {CharacterModelSetFile::kClassID, Create<CharacterModelSetFile>, ".cms", &OzePaths::mActorFolder},
    {CharacterGameSetFile::kClassID, Create<CharacterGameSetFile>, ".cgs", &OzePaths::mActorFolder},
    {WeaponSetFile::kClassID, Create<WeaponSetFile>, ".wsf", &OzePaths::mKitFolder},
    {HandHeldItemFile::kClassID, Create<HandHeldItemFile>, ".itm", &OzePaths::mEquipmentFolder, true},
    {ProjectileFile::kClassID, Create<ProjectileFile>, ".prj", &OzePaths::mEquipmentFolder, true},
    {GunFile::kClassID, Create<GunFile>, ".gun", &OzePaths::mEquipmentFolder, true},
    {AICombatModelFile::kClassID, Create<AICombatModelFile>, ".acm", &OzePaths::mMissionFolder},
};

std::array<BFString, 2> FindInterface()
{
    std::array<BFString, 2> paths;
    BFFileSystem::Get().FindFile("quarro.bfres", paths[0]);
    BFFileSystem::Get().FindFile("font.bfres", paths[1]);
    return paths;
}

// The game does not start without these.
struct Step {
    bool (*load)(OzeDataMgr& data);
    const char* failure;
};

constexpr Step kSteps[] = {
    {[](OzeDataMgr& data) { return data.LoadCampaignFile("campaignfile.xml"); },
     "Failed to load campaign file\n"},
    {[](OzeDataMgr& data) { return data.LoadCombatModel("cmbtmodl.xml"); }, "Failed to load combat model\n"},
    {[](OzeDataMgr& data) { return data.LoadCollisionSoundDBFile("collision_sound_db.xml"); },
     "Failed to load collision sound DB\n"},
    {[](OzeDataMgr& data) { return data.LoadAttachmentTableFile("attachment_table.atf"); },
     "Failed to load attachment table\n"},
    {[](OzeDataMgr& data) { return data.LoadUIMissionData(); }, "Failed to UI mission data\n"},
    {[](OzeDataMgr& data) { return data.LoadSaveHeaders(); }, "Failed to load save game headers\n"},
};

} // namespace

const std::array<ExplosionData, 4> OzeDataMgr::kExplosions = {{
    {{}, ExplosionVisual::None, false, false, 0, 0, 0, 0, 0.5f, 3, 75, 7, 15},
    {{}, ExplosionVisual::None, false, false, 0, 0, 0, 0, 2, 7, 150, 7, 15},
    {{}, ExplosionVisual::None, false, false, 0, 0, 0, 0, 4, 14, 300, 14, 30},
    {{}, ExplosionVisual::StunGrenade, true, true, 0.5f, 1, 1.3962634f, 1.3962634f, 5, 5, 0, 0, 1},
}};

OzeDataMgr::OzeDataMgr()
    : mIsGenuine(mDigests.Load(DataDigests::kFile)), mCampaign(std::make_unique<CampaignFile>()),
      mCombatModel(std::make_unique<CombatModelFile>()),
      mCollisionSounds(std::make_unique<CollisionSoundDBFile>()),
      mAttachmentTable(std::make_unique<AttachmentTableFile>()),
      mEnvironment(std::make_unique<BFEnvironmentFile>()), mActiveMission(std::make_unique<MissionFile>()),
      mUserProfile(std::make_unique<UserProfile>()), mProfileFile(std::make_unique<SharedFile<UserProfile>>())
{
}

OzeDataMgr::~OzeDataMgr() = default;

int OzeDataMgr::Initialize()
{
    if (BFRunnable::Initialize() != 0) {
        return -1;
    }
    mInitialized = false;
    mUsedMods = BFModsMgr::Get().GetActiveMods();
    mInterface = FindInterface();
    LoadUserProfile(); // not checked, as the game can start with the defaults
    for (const Step& step : kSteps) {
        if (!step.load(*this)) {
            BFErrorRecord("OzeDataMgr::Initialize") << step.failure;
            return -1;
        }
    }
    for (const Kind& kind : kKinds) {
        LoadDataFolder(kind.classID);
    }
    mNeedsReload = false;
    mInitialized = true;
    return 0;
}

int OzeDataMgr::InitClasses()
{
    BFClassUtils& classes = *BFClassUtils::Get();
    classes.RegisterClass<CharacterModelSetFile>();
    classes.RegisterClass<CharacterGameSetFile>();
    classes.RegisterClass<WeaponSetFile>();
    classes.RegisterClass<AICombatModelFile>();
    classes.RegisterClass<GunFile>();
    classes.RegisterClass<HandHeldItemFile>();
    classes.RegisterClass<ActorData>();
    classes.RegisterClass<ProjectileFile>();
    classes.RegisterClass<CombatModelFile>();
    classes.RegisterClass<MissionFile>();
    classes.RegisterClass<PlayerStatistics>();
    return 0;
}

int OzeDataMgr::InitHandlers()
{
    using D = OzeDataMgr;
    static constexpr BFHandlerRow<D> kRows[] = {
        {kMsgResetMission, &D::HandleResetMission},  {kMsgGameStateChanged, &D::HandleStateChange},
        {kMsgRequestDataSynch, &D::HandleSynchData}, {kMsgModListBegin, &D::HandleModListBegin},
        {kMsgModListEntry, &D::HandleModListEntry},  {kMsgModListEnd, &D::HandleModListEnd},
        {kMsgShareDataFile, &D::HandleSharedFile},   {kMsgDataFileBatch, &D::HandleFileBatch},
        {kMsgLockMission, &D::HandleMissionLocked},
    };
    return RegisterHandlers(*this, kRows);
}

OzeDataMgr::Files& OzeDataMgr::GetKind(std::uint16_t classID)
{
    mCatalog.Insert(classID, {});
    return mCatalog.FindByName(classID)->second;
}

BFRef<BFDataFile> OzeDataMgr::Find(std::uint16_t classID, const BFString& name) const
{
    const auto kind = mCatalog.FindByName(classID);
    if (kind == mCatalog.End()) {
        return {};
    }
    const auto file = kind->second.FindByName(GetDataFileKey(name));
    return file == kind->second.End() ? BFRef<BFDataFile>() : file->second;
}

BFRef<BFDataFile> OzeDataMgr::FindOrTell(std::uint16_t classID, const BFString& name, const char* method,
                                         unsigned line) const
{
    BFRef<BFDataFile> file = Find(classID, name);
    if (!file) {
        BFErrorRecord(method, line) << "Failed to get BFDataFile with ClassID: " << classID << ", key: ("
                                    << name << ")\n";
    }
    return file;
}

BFDataFile* OzeDataMgr::GetDataFile(std::uint16_t classID, const BFString& name) const
{
    return FindOrTell(classID, name, "OzeDataMgr::GetDataFile", 314).Get();
}

BFRef<BFDataFile> OzeDataMgr::GetDataFilePtr(std::uint16_t classID, const BFString& name) const
{
    return FindOrTell(classID, name, "OzeDataMgr::GetDataFilePtr", 338);
}

BFDataFile* OzeDataMgr::GetDataFile(const BFString& name) const
{
    const BFString key = GetDataFileKey(name);
    for (const auto& [classID, files] : mCatalog) {
        if (const auto file = files.FindByName(key); file != files.End()) {
            return file->second.Get();
        }
    }
    BFErrorRecord("OzeDataMgr::GetDataFile") << "Failed to get BFDataFile with key: " << name << '\n';
    return nullptr;
}

std::vector<BFString> OzeDataMgr::GetKeys(std::uint16_t classID) const
{
    std::vector<BFString> keys;
    if (const auto kind = mCatalog.FindByName(classID); kind != mCatalog.End()) {
        std::ranges::transform(kind->second, std::back_inserter(keys),
                               [](const auto& file) { return file.first; });
    }
    return keys;
}

BFRef<BFDataFile> OzeDataMgr::CreateDataFile(std::uint16_t classID, const BFDataFile* source)
{
    const auto kind = std::ranges::find(kKinds, classID, &Kind::classID);
    if (kind == std::end(kKinds) || (source && source->GetClassID() != classID)) {
        return {};
    }
    return kind->create(source);
}

bool OzeDataMgr::LoadDataFile(std::uint16_t classID, const BFString& path)
{
    const BFString key = GetDataFileKey(path);
    BFRef<BFDataFile> file = Find(classID, key);
    if (!file) {
        file = CreateDataFile(classID);
    }
    if (!file || !file->Load(path)) {
        BFErrorRecord("OzeDataMgr::LoadDataFile") << "Failed to load BFDataFile: '" << path << '\n';
        GetKind(classID).Remove(key);
        return false;
    }
    file->SetPath(path);
    AddDataFile(file);
    return true;
}

void OzeDataMgr::AddDataFile(const BFRef<BFDataFile>& file)
{
    Files& files = GetKind(file->GetClassID());
    files.Insert(file->GetKey(), file);
    files.FindByName(file->GetKey())->second = file;
    mSharedKeys.erase(file->GetKey()); // the other machines have the old file
}

void OzeDataMgr::LoadDataFolder(std::uint16_t classID)
{
    const auto& paths = static_cast<const OzePaths&>(*OzeStateMgr::Get()->GetPaths());
    const Kind& kind = *std::ranges::find(kKinds, classID, &Kind::classID);
    BFFINDFILE files = BFFileSystem::Get().CreateFileList(kind.extension, paths.*kind.folder);
    while (files.HasNext()) {
        const BFString& path = files.Next();
        LoadDataFile(classID, path);
        mIsGenuine = mIsGenuine && (!kind.isEquipment || mDigests.Contains(path));
    }
}

void OzeDataMgr::UnloadKind(std::uint16_t classID)
{
    GetKind(classID).Clear();
    mSharedKeys.clear();
    mNeedsReload = true;
}

void OzeDataMgr::ClearCatalog()
{
    mCatalog.Clear();
    mSharedKeys.clear();
    mNeedsReload = true;
}

void OzeDataMgr::Reload(bool modSettings, bool equipment)
{
    ReloadFiles(modSettings, equipment);
    mActiveMission->ResetToDefaults();
}

void OzeDataMgr::ReloadFiles(bool modSettings, bool equipment)
{
    if (mNeedsReload) {
        if (modSettings) {
            BFModsMgr::Get().LoadSettings();
        }
        for (const Kind& kind : kKinds) {
            if (equipment || !kind.isEquipment) {
                UnloadKind(kind.classID);
                LoadDataFolder(kind.classID);
            }
        }
        mNeedsReload = false;
    }
    mSharedKeys.clear();
    UseNewMods(); // before the missions, whose names are among the texts
    for (const Step& step : kSteps) {
        step.load(*this);
    }
}

// Resets everything that would keep replaced data from one mission to the next.
void OzeDataMgr::UseNewMods()
{
    std::vector<BFString> mods = BFModsMgr::Get().GetActiveMods();
    if (mods == mUsedMods) {
        return;
    }
    mUsedMods = std::move(mods);
    mCombatModel->mWounds = {};            // loading a file only replaces the values that it contains
    mEnvironment->SetDefaults();           // otherwise the last map keeps its weather
    BFCharacterDataMgr::ClearCharacters(); // those shown by menus
    if (BFStrMgr* const texts = BFStrMgr::Get()) {
        texts->ReloadStrings();
    }
    if (ShellRoot* const root = ShellRoot::Get()) {
        root->ReloadScreensLater();
    }
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->ReloadEventsLater();
    }
    if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
        effects->ReloadDefinitions();
    }
    // A mod's own screens and fonts need a restart. Until then, its pictures wouldn't fit the old ones.
    if (BFRenderer* const renderer = BFRenderer::Get(); renderer && FindInterface() == mInterface) {
        renderer->GetSurfaceManager().ReloadMovedTextures();
    }
}

bool OzeDataMgr::IsDataModified()
{
    const OzeStateMgr* const state = OzeStateMgr::Get();
    return !(state && state->mIsDemo) && !(Get() && Get()->mIsGenuine);
}

void OzeDataMgr::HandleResetMission(const BFGameMessage&)
{
    mActiveMission->ResetToDefaults();
}

void OzeDataMgr::HandleStateChange(const BFGameMessage& message)
{
    using S = BFGameStateMgr;
    std::uint32_t now = 0, before = 0;
    if (!message.Read(now, before)) {
        return;
    }
    const bool wasGuest = S::HasGameMode(before, S::kClient), isGuest = S::HasGameMode(now, S::kClient);
    if (S::HasGameMode(before, S::kAlone) && isGuest) { // the host sends its own files
        UnloadKind(CharacterModelSetFile::kClassID);
        UnloadKind(CharacterGameSetFile::kClassID);
        UnloadKind(WeaponSetFile::kClassID);
    } else if ((wasGuest && !isGuest) || (S::HasSeveralPlayers(before) && S::HasGameMode(now, S::kAlone))) {
        ClearCatalog(); // some files came from other machines, or from the host's mods
        ReloadFiles(true, true);
    }
}
