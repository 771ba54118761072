#include "common/code/framework/BFOptionGroups.h"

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

std::vector<BFOption> BFVideoOptions::GetOptions()
{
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
        {"maxBulletHoles", &mMaxBulletHoles},
        {"brightness", &mBrightness},
        {"textureFilterType", &mTextureFilterType},
        {"maxAnisotropy", &mMaxAnisotropy},
        {"stereoConvergence", &mStereoConvergence},
        {"mipMapLODBias", &mMipMapLODBias},
    };
}

std::vector<BFOption> BFAudioOptions::GetOptions()
{
    return {
        {"disableSound", &mDisableSound},   {"eaxEnabled", &mEaxEnabled},
        {"disable3DHW", &mDisable3DHW},     {"disableVoiceCommand", &mDisableVoiceCommand},
        {"masterVolume", &mMasterVolume},   {"sfxVolume", &mSfxVolume},
        {"musicVolume", &mMusicVolume},     {"radioVolume", &mRadioVolume},
        {"headsetVolume", &mHeadsetVolume}, {"soundQuality", &mSoundQuality},
        {"speakerMode", &mSpeakerMode},     {"useWinMM", &mUseWinMM},
    };
}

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

std::vector<BFOption> BFInputOptions::GetOptions()
{
    return {
        {"useMouseInput", &mUseMouseInput},
        {"mouseLookReverseY", &mMouseLookReverseY},
        {"mouseLookSensitivity", &mMouseLookSensitivity},
        {"lookHorizontalSensitivity", &mLookHorizontalSensitivity},
        {"lookVerticalSensitivity", &mLookVerticalSensitivity},
        {"normalThreshold", &mNormalThreshold},
        {"fastThreshold", &mFastThreshold},
        {"mouseRadiansPerPixel", &mMouseRadiansPerPixel},
        {"sniperZoomMultiplier", &mSniperZoomMultiplier},
    };
}

std::vector<BFOption> BFMultiplayerOptions::GetOptions()
{
    return {
        {"enableServerAccess", &mEnableServerAccess},
        {"enableGameLogging", &mEnableGameLogging},
        {"LANPortNumber", &mLANPortNumber},
        {"QEVDotComPortNumber", &mQEVDotComPortNumber},
        {"gameSyncTimeout", &mGameSyncTimeout},
        {"gameName", &mGameName},
        {"playerName", &mPlayerName},
        {"serverPassword", &mServerPassword, true},
        {"chatMacro0", &mChatMacros[0]},
        {"chatMacro1", &mChatMacros[1]},
        {"chatMacro2", &mChatMacros[2]},
        {"chatMacro3", &mChatMacros[3]},
        {"LANIPAddress", &mLANIPAddress},
        {"QEVIPAddress", &mQEVIPAddress},
    };
}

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
