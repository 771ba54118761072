/*
 * Ties the attribute names of the options file to the members of each option group. Loading,
 * saving and merging changes all work from these lists, so an option missing here takes part in
 * none of them. The entries point into the group that built them, so a list must not outlive its
 * group. Each list has a fixed order and length, which lets TakeChanges pair the entries of two
 * groups by index. Ranges take effect only when integers are loaded; saving and merging don't
 * check them.
 */
#include "common/code/framework/BFOptionGroups.h"

namespace {

// Shared by the five volumes: 15 in the file loads as 10, and -3 as 0.
constexpr int kMostVolume = 10;
constexpr int kMostSpeakerMode = 3;
constexpr int kMostBrightness = 10;
constexpr int kMostBulletHoles = 10'000; // each reserves memory when a mission starts
// The file can therefore go beyond the slider: 60 is kept, 500 becomes 100 and 0 becomes 1.
constexpr int kMostSensitivity = 100;    // the menu's slider goes from 1 to 20

} // namespace

// No entry sets a range, so integers from the file are limited only by the INT_MIN and INT_MAX
// defaults of BFOption.
std::vector<BFOption> BFGraphicsOptions::GetOptions()
{
    return {
        {"fullScreen", &mFullScreen},
        {"usePrimaryDisplayDevice", &mUsePrimaryDisplayDevice},
        {"useDisplayDeviceGUID", &mUseDisplayDeviceGUID},
        {"useHDR", &mUseHDR},
        {"vSyncEnabled", &mVSyncEnabled},
        {"displayWidth", &mDisplayWidth},
        {"displayHeight", &mDisplayHeight},
        {"fullScreenAAType", &mFullScreenAAType},
        {"displayDeviceGUID", &mDisplayDeviceGUID},
    };
}

// The names are the keys that Load looks up. After a renaming, the value under the old name in an
// existing file is no longer found, and the member keeps the value it had.
std::vector<BFOption> BFVideoOptions::GetOptions()
{
    // The values in braces fill BFOption in the order of its fields: name, pointer, lowest,
    // highest. For maxBulletHoles this means that 50000 in the file loads as 10000.
    return {
        {"useDefaultMipMapping", &mUseDefaultMipMapping},
        {"compressTextures", &mCompressTextures},
        {"specularLighting", &mSpecularLighting},
        {"postProcessingEffects", &mPostProcessingEffects},
        {"showWorldDecals", &mShowWorldDecals},
        {"showCharacterDecals", &mShowCharacterDecals},
        {"characterSpecularLighting", &mCharacterSpecularLighting},
        {"dynamicObjectShadowDetail", &mDynamicObjectShadowDetail},
        {"particleDetail", &mParticleDetail},
        {"levelTextureDetail", &mLevelTextureDetail},
        {"characterTextureDetail", &mCharacterTextureDetail},
        {"effectTextureDetail", &mEffectTextureDetail},
        {"characterModelDetail", &mCharacterModelDetail},
        {"reflectionDetail", &mReflectionDetail},
        {"characterShadowDetail", &mCharacterShadowDetail},
        {"maxBulletHoles", &mMaxBulletHoles, 0, kMostBulletHoles},
        {"brightness", &mBrightness, 0, kMostBrightness},
        {"textureFilterType", &mTextureFilterType},
        {"maxAnisotropy", &mMaxAnisotropy},
        {"stereoConvergence", &mStereoConvergence},
        {"mipMapLODBias", &mMipMapLODBias},
    };
}

// The volumes and the speaker mode are limited when loaded, the mode to 0 through 3; the other
// entries keep the default range.
std::vector<BFOption> BFAudioOptions::GetOptions()
{
    return {
        {"disableSound", &mDisableSound},
        {"eaxEnabled", &mEaxEnabled},
        {"disable3DHW", &mDisable3DHW},
        {"disableVoiceCommand", &mDisableVoiceCommand},
        {"masterVolume", &mMasterVolume, 0, kMostVolume},
        {"sfxVolume", &mSfxVolume, 0, kMostVolume},
        {"musicVolume", &mMusicVolume, 0, kMostVolume},
        {"radioVolume", &mRadioVolume, 0, kMostVolume},
        {"headsetVolume", &mHeadsetVolume, 0, kMostVolume},
        {"soundQuality", &mSoundQuality},
        {"speakerMode", &mSpeakerMode, 0, kMostSpeakerMode},
        {"useWinMM", &mUseWinMM},
    };
}

// Flattens the HUD themes into one pair of attributes per theme, a background and a foreground.
// The digit in the name must match the array index, or colors would move to another theme on
// loading. A further theme needs its own pair here to be stored. Spellings such as "enableblood"
// and "Language" are part of the file format, so they stay as they are even where they differ from
// the other names.
std::vector<BFOption> BFGameOptions::GetOptions()
{
    return {
        {"enableFirstPersonWeapon", &mEnableFirstPersonWeapon},
        {"displayReticule", &mDisplayReticule},
        {"showDeadBodies", &mShowDeadBodies},
        {"alwaysRun", &mAlwaysRun},
        {"autoReloading", &mAutoReloading},
        {"enableblood", &mEnableBlood},
        {"enableGunfireCameraShake", &mEnableGunfireCameraShake},
        {"displayHints", &mDisplayHints},
        {"spAlternateMovementSpeed", &mSpAlternateMovementSpeed},
        {"difficulty", &mDifficulty},
        {"hudTheme", &mHudTheme},
        {"defaultROF", &mDefaultROF},
        {"hudThemeBG0", &mHudThemes[0].background},
        {"hudThemeFG0", &mHudThemes[0].foreground},
        {"hudThemeBG1", &mHudThemes[1].background},
        {"hudThemeFG1", &mHudThemes[1].foreground},
        {"hudThemeBG2", &mHudThemes[2].background},
        {"hudThemeFG2", &mHudThemes[2].foreground},
        {"hudThemeBG3", &mHudThemes[3].background},
        {"hudThemeFG3", &mHudThemes[3].foreground},
        {"hudThemeBG4", &mHudThemes[4].background},
        {"hudThemeFG4", &mHudThemes[4].foreground},
        {"hudThemeBG5", &mHudThemes[5].background},
        {"hudThemeFG5", &mHudThemes[5].foreground},
        {"Language", &mLanguage},
    };
}

// Only mouseLookSensitivity has a range, and it starts at 1, so a 0 in the file can't bring it
// down to zero.
std::vector<BFOption> BFInputOptions::GetOptions()
{
    return {
        {"useMouseInput", &mUseMouseInput},
        {"mouseLookReverseY", &mMouseLookReverseY},
        {"mouseLookSensitivity", &mMouseLookSensitivity, 1, kMostSensitivity},
        {"lookHorizontalSensitivity", &mLookHorizontalSensitivity},
        {"lookVerticalSensitivity", &mLookVerticalSensitivity},
        {"normalThreshold", &mNormalThreshold},
        {"fastThreshold", &mFastThreshold},
        {"mouseRadiansPerPixel", &mMouseRadiansPerPixel},
        {"sniperZoomMultiplier", &mSniperZoomMultiplier},
    };
}

// Each chat macro has its own attribute, numbered like its array element.
std::vector<BFOption> BFMultiplayerOptions::GetOptions()
{
    // The password entry names its fields so that it can set isSecret and leave lowest and highest
    // at their defaults. The flag makes Save encrypt the text and Load decrypt it; without it, the
    // password would be written in readable form.
    return {
        {"enableServerAccess", &mEnableServerAccess},
        {"enableGameLogging", &mEnableGameLogging},
        {"LANPortNumber", &mLANPortNumber},
        {"QEVDotComPortNumber", &mQEVDotComPortNumber},
        {"gameSyncTimeout", &mGameSyncTimeout},
        {"gameName", &mGameName},
        {"playerName", &mPlayerName},
        {.name = "serverPassword", .value = &mServerPassword, .isSecret = true},
        {"chatMacro0", &mChatMacros[0]},
        {"chatMacro1", &mChatMacros[1]},
        {"chatMacro2", &mChatMacros[2]},
        {"chatMacro3", &mChatMacros[3]},
        {"LANIPAddress", &mLANIPAddress},
        {"QEVIPAddress", &mQEVIPAddress},
    };
}

// These options are stored like the others, so they last from one run to the next once saved. A
// new one needs both a member and an entry here, with a name that no other option in the same tag
// uses.
std::vector<BFOption> BFDebugOptions::GetOptions()
{
    return {
        {"showPlayerPosition", &mShowPlayerPosition},
        {"showFrameRate", &mShowFrameRate},
        {"showGameCounters", &mShowGameCounters},
        {"showSceneCounter", &mShowSceneCounter},
        {"showUICounter", &mShowUICounter},
        {"showOnlyHighGameCounters", &mShowOnlyHighGameCounters},
        {"showGameCountersAsPercent", &mShowGameCountersAsPercent},
        {"showAllGameCounters", &mShowAllGameCounters},
        {"showRendererCounters", &mShowRendererCounters},
        {"updateGravy", &mUpdateGravy},
        {"enableScriptLog", &mEnableScriptLog},
        {"enableGameLog", &mEnableGameLog},
        {"enableNetworkLog", &mEnableNetworkLog},
    };
}
