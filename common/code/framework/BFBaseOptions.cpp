#include "common/code/framework/BFBaseOptions.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/XMLFile.h"
#include "common/code/framework/BFLanguage.h"
#include "platform/os/System.h"

#include <climits>
#include <cstdlib>

namespace {

constexpr const char* kFileName = "options.xml";
constexpr int kMaxNameLength = 16;
constexpr int kMaxMacroLength = 128;

void CorrectName(BFString& name, const BFString& defaultName)
{
    name.TrimSpaces();
    if (name.IsEmpty()) {
        name = defaultName;
    }
    name.Truncate(kMaxNameLength);
}

BFVector4 ParseColor(BFString text)
{
    BFVector4 color;
    for (float* component : {&color.x, &color.y, &color.z}) {
        const int end = text.Find(':');
        if (end < 0) {
            break;
        }
        *component = float(std::atoi(text.GetText())) / 255;
        text = text.From(end + 1);
    }
    color.w = float(std::atoi(text.GetText())) / 255;
    return color;
}

} // namespace

bool BFBaseOptions::LoadOrReset(const BFString& root)
{
    constexpr const char* kMethod = "OzeStateMgr::InitOptions"; // log records have always named this source
    ResetAll();

    BFString path;
    if (!BFFileSystem::Get().FindFile(kFileName, path)) {
        path = root + "data/" + kFileName; // the file index may be older than this file
    }
    if (!FileExists(path)) {
        BFErrorRecord(kMethod, 601) << "Could not find global_options file " << kFileName
                                    << " for reading, using defaults\n";
        return false;
    }
    if (!LoadAndValidate(path)) {
        BFErrorRecord(kMethod, 610) << "Could not load global_options file " << kFileName
                                    << " for reading, using defaults\n";
        return false;
    }
    return true;
}

bool BFBaseOptions::LoadAndValidate(const BFString& path)
{
    if (!Load(path)) {
        return false;
    }
    const BFMultiplayerOptions defaults;
    CorrectName(mMultiplayer.mGameName, defaults.mGameName);
    CorrectName(mMultiplayer.mPlayerName, defaults.mPlayerName);
    for (BFString& macro : mMultiplayer.mChatMacros) {
        macro.Truncate(kMaxMacroLength);
    }
    return true;
}

bool BFBaseOptions::Load(const BFString& path)
{
    BFXMLDocument document;
    const std::string error = ReadXMLFile(path, "PreferencesFile", document);
    if (!error.empty()) {
        BFErrorRecord("BFBaseOptions::Load") << error << '\n';
        return false;
    }
    const BFXMLTag::ChildRange children = document.GetRoot()->Children();
    const auto preferences = std::ranges::find(children, "Preferences", &BFXMLTag::GetName);
    if (preferences == children.end()) {
        return true;
    }
    for (const BFXMLTag& tag : preferences->Children()) {
        for (const auto& [name, group] : GetGroups()) {
            if (tag.GetName() == name) {
                group->Load(tag);
            }
        }
    }
    BFString version;
    if (!preferences->GetAttribute("optionsVersion", version) || std::atoi(version.GetText()) != kVersion) {
        Save(path);
    }
    return true;
}

bool BFBaseOptions::Save(const BFString& path)
{
    BFXMLWriter document("PreferencesFile");
    BFXMLTag& preferences = document.GetRoot()->AddChild(BFXMLTag::Create("Preferences"));
    preferences.AddAttributeInt("optionsVersion", kVersion);
    for (const auto& [name, group] : GetGroups()) {
        group->Save(preferences.AddChild(BFXMLTag::Create(name)));
    }
    const std::string error = WriteXMLFile(path, document);
    if (!error.empty()) {
        BFErrorRecord("BFBaseOptions::Save") << error << '\n';
    }
    return error.empty();
}

void BFBaseOptions::TakeChanges(BFBaseOptions before, BFBaseOptions now)
{
    const auto groups = GetGroups(), old = before.GetGroups(), fresh = now.GetGroups();
    for (std::size_t i = 0; i < groups.size(); ++i) {
        groups[i].second->TakeChanges(*old[i].second, *fresh[i].second);
    }
}

void BFBaseOptions::ResetAll()
{
    mGraphics = {};
    mVideo = {};
    ResetOthers();
}

void BFBaseOptions::SetDefaults(const Hardware& hardware)
{
    AutoDetect(hardware);
    ResetOthers();
}

void BFBaseOptions::ResetOthers()
{
    mAudio = {};
    mGame = {};
    mInput = {};
    mMultiplayer = {};
    mDebug = {};
    DetectLanguage();
}

// Starts with the best settings and lowers them for weaker hardware. Later checks override earlier ones.
void BFBaseOptions::AutoDetect(const Hardware& hardware)
{
    mGraphics = {};
    mGraphics.mDisplayWidth = hardware.displayWidth;
    mGraphics.mDisplayHeight = hardware.displayHeight;
    mGraphics.mFullScreenAAType = 3;
    mVideo = {};
    mVideo.mParticleDetail = 2;
    mVideo.mCharacterModelDetail = 2;
    mVideo.mCharacterShadowDetail = 4;
    mVideo.mTextureFilterType = 2;
    mVideo.mMaxAnisotropy = 2;

    if (hardware.videoMemory < 512) {
        mGraphics.mFullScreenAAType = 0;
        mVideo.mCharacterShadowDetail = 3;
    }
    if (hardware.videoMemory < 256) {
        mGraphics.mUseHDR = false;
        mVideo.mParticleDetail = 1;
        mVideo.mLevelTextureDetail = 1;
        mVideo.mCharacterModelDetail = 1;
        mVideo.mReflectionDetail = 3;
        mVideo.mCharacterShadowDetail = 1;
        mVideo.mSpecularLighting = mVideo.mCharacterSpecularLighting = false;
    }
    if (hardware.videoMemory < 128) {
        mGraphics.mDisplayWidth = 800;
        mGraphics.mDisplayHeight = 600;
        mVideo.mParticleDetail = 0;
        mVideo.mLevelTextureDetail = 0;
        mVideo.mCharacterTextureDetail = 1;
        mVideo.mEffectTextureDetail = 1;
        mVideo.mCharacterModelDetail = 0;
        mVideo.mReflectionDetail = 0;
        mVideo.mPostProcessingEffects = false;
        mVideo.mDynamicObjectShadowDetail = false;
    }
    if (hardware.videoMemory < 64) {
        mVideo.mCharacterTextureDetail = 0;
        mVideo.mEffectTextureDetail = 0;
    }
    if (hardware.pixelShaderVersion < 0xFFFF0200) {
        mVideo.mCharacterShadowDetail = 1;
        mVideo.mSpecularLighting = mVideo.mCharacterSpecularLighting = false;
    }
    const int clockSpeed = hardware.clockSpeed == 0 ? INT_MAX : hardware.clockSpeed;
    if (clockSpeed < 2800) {
        mVideo.mParticleDetail = 1;
    }
    if (clockSpeed < 2000) {
        mVideo.mParticleDetail = 0;
        mVideo.mDynamicObjectShadowDetail = false;
        mVideo.mShowCharacterDecals = false;
    }
    if (hardware.maxAnisotropy < 16) {
        mVideo.mTextureFilterType = 1;
        mVideo.mMaxAnisotropy = 0;
    }
}

void BFBaseOptions::DetectLanguage()
{
    const BFLanguage::Choice choice = BFLanguage::Choose(GetLanguageId(), mIsDemo);
    mGame.mLanguage = choice.name;
    mIsNorthAmerica = choice.isNorthAmerica;
}

int BFBaseOptions::GetLanguageIndex() const
{
    return BFLanguage::GetIndex(mGame.mLanguage);
}

BFVector4 BFBaseOptions::GetHudThemeBackground() const
{
    return ParseColor(GetHudTheme().background);
}

BFVector4 BFBaseOptions::GetHudThemeForeground() const
{
    return ParseColor(GetHudTheme().foreground);
}

const BFGameOptions::HudTheme& BFBaseOptions::GetHudTheme() const
{
    const auto theme = std::size_t(mGame.mHudTheme);
    return mGame.mHudThemes[theme < mGame.mHudThemes.size() ? theme : 0];
}

std::array<std::pair<const char*, BFOptionGroup*>, 7> BFBaseOptions::GetGroups()
{
    return {{{"graphics", &mGraphics},
             {"video", &mVideo},
             {"audio", &mAudio},
             {"game", &mGame},
             {"input", &mInput},
             {"multiplayer", &mMultiplayer},
             {"debug", &mDebug}}};
}
