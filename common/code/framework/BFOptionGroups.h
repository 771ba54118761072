#pragma once

#include "common/code/framework/BFOptionGroup.h"

#include <array>

// All user options with their defaults.

class BFGraphicsOptions : public BFOptionGroup {
public:
    bool mFullScreen = true;
    bool mUsePrimaryDisplayDevice = false;
    bool mUseDisplayDeviceGUID = false;
    bool mUseHDR = true;
    bool mVSyncEnabled = true; // only in full screen
    int mDisplayWidth = 800;   // full-screen size in pixels
    int mDisplayHeight = 600;
    int mFullScreenAAType = 0;
    BFString mDisplayDeviceGUID;

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFVideoOptions : public BFOptionGroup {
public:
    bool mUseDefaultMipMapping = false;
    bool mCompressTextures = true;
    bool mSpecularLighting = true;
    bool mPostProcessingEffects = true;
    bool mShowWorldDecals = true;
    bool mShowCharacterDecals = true;
    bool mCharacterSpecularLighting = true;
    bool mDynamicObjectShadowDetail = true;
    int mParticleDetail = 1; // this and the next four: 0 to 2
    int mLevelTextureDetail = 2;
    int mCharacterTextureDetail = 2;
    int mEffectTextureDetail = 2;
    int mCharacterModelDetail = 1;
    int mReflectionDetail = 4;      // 0 to 4
    int mCharacterShadowDetail = 1; // 0 to 4
    int mMaxBulletHoles = 100;
    int mBrightness = 5; // 0 to 10
    int mTextureFilterType = 1;
    int mMaxAnisotropy = 1;
    float mStereoConvergence = 0;
    float mMipMapLODBias = -0.5f; // -10 to 0

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFAudioOptions : public BFOptionGroup {
public:
    bool mDisableSound = false;
    bool mEaxEnabled = false;
    bool mDisable3DHW = true;
    bool mDisableVoiceCommand = false;
    int mMasterVolume = 8; // volumes: 0 to 10
    int mSfxVolume = 10;
    int mMusicVolume = 10;
    int mRadioVolume = 10;
    int mHeadsetVolume = 10;
    int mSoundQuality = 1;
    int mSpeakerMode = 2; // headphones, mono, stereo, surround
    int mUseWinMM = 0;

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFGameOptions : public BFOptionGroup {
public:
    struct HudTheme { // colours as "red:green:blue:alpha", each 0 to 255
        BFString background, foreground;
    };

    bool mEnableFirstPersonWeapon = true;
    bool mDisplayReticule = true;
    bool mShowDeadBodies = true;
    bool mAlwaysRun = false;
    bool mAutoReloading = true;
    bool mEnableBlood = true;
    bool mEnableGunfireCameraShake = true;
    bool mDisplayHints = true;
    bool mSpAlternateMovementSpeed = false;
    int mDifficulty = 1;
    int mHudTheme = 0; // index in mHudThemes
    int mDefaultROF = 2;
    std::array<HudTheme, 6> mHudThemes = {{{"107:134:159:255", "137:182:203:255"},
                                           {"104:121:254:255", "255:255:255:255"},
                                           {"255:255:255:255", "255:255:255:255"},
                                           {"0:0:0:255", "255:70:0:255"},
                                           {"0:255:0:255", "126:255:0:255"},
                                           {"255:176:52:255", "255:234:0:255"}}};
    BFString mLanguage = "english";

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFInputOptions : public BFOptionGroup {
public:
    bool mUseMouseInput = true;
    bool mMouseLookReverseY = false;
    int mMouseLookSensitivity = 5;
    float mLookHorizontalSensitivity = 1;
    float mLookVerticalSensitivity = 1;
    float mNormalThreshold = 0.1f;
    float mFastThreshold = 0.6f;             // stick deflection from which people run
    float mMouseRadiansPerPixel = 0.008727f; // half a degree
    float mSniperZoomMultiplier = 5;

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFMultiplayerOptions : public BFOptionGroup {
public:
    bool mEnableServerAccess = false;
    bool mEnableGameLogging = false;
    int mLANPortNumber = 2346;
    int mQEVDotComPortNumber = 2346;
    float mGameSyncTimeout = 90;
    BFString mGameName = "Default Game";
    BFString mPlayerName = "Player";
    BFString mServerPassword; // plain text in memory, but never in the file or a log
    std::array<BFString, 4> mChatMacros = {"chat macro 1", "chat macro 2", "chat macro 3", "chat macro 4"};
    BFString mLANIPAddress = "0.0.0.0";
    BFString mQEVIPAddress = "0.0.0.0";

protected:
    std::vector<BFOption> GetOptions() override;
};

class BFDebugOptions : public BFOptionGroup {
public:
    bool mShowPlayerPosition = false;
    bool mShowFrameRate = false;
    bool mShowGameCounters = false;
    bool mShowSceneCounter = false;
    bool mShowUICounter = false;
    bool mShowOnlyHighGameCounters = false;
    bool mShowGameCountersAsPercent = false;
    bool mShowAllGameCounters = false;
    bool mShowRendererCounters = false;
    bool mUpdateGravy = false;
    bool mEnableScriptLog = false; // this and the next two write log files
    bool mEnableGameLog = true;
    bool mEnableNetworkLog = false;

protected:
    std::vector<BFOption> GetOptions() override;
};
