#pragma once

#include "common/code/core/BFVector4.h"
#include "common/code/framework/BFOptionGroups.h"

#include <array>
#include <utility>

// All user options and the file that stores them.
class BFBaseOptions {
public:
    static constexpr int kVersion = 2; // file format version

    struct Hardware {                     // determines the default settings
        int videoMemory;                  // in megabytes
        int clockSpeed;                   // processor clock in MHz; 0 if unknown
        std::uint32_t pixelShaderVersion; // 0xFFFF0200 for 2.0
        int maxAnisotropy;
        int displayWidth = 1024, displayHeight = 768; // recommended resolution
    };

    explicit BFBaseOptions(bool isDemo = false) : mIsDemo(isDemo) {}

    // Loads "options.xml". Returns false if that fails: the defaults then apply, and SetDefaults should fit
    // them to the hardware once it is known. Don't save them before that: the start may still fail.
    bool LoadOrReset(const BFString& root);
    bool LoadAndValidate(const BFString& path); // also corrects names and chat macros
    bool Load(const BFString& path);
    bool Save(const BFString& path);
    void TakeChanges(BFBaseOptions before, BFBaseOptions now);

    void ResetAll();
    void SetDefaults(const Hardware& hardware); // like ResetAll, but fits graphics and video to the hardware
    void AutoDetect(const Hardware& hardware);  // graphics and video only
    void DetectLanguage();
    int GetLanguageIndex() const; // see BFLanguage

    BFVector4 GetHudThemeBackground() const; // red, green, blue and alpha from 0 to 1
    BFVector4 GetHudThemeForeground() const;

    BFGraphicsOptions mGraphics;
    BFVideoOptions mVideo;
    BFAudioOptions mAudio;
    BFGameOptions mGame;
    BFInputOptions mInput;
    BFMultiplayerOptions mMultiplayer;
    BFDebugOptions mDebug;
    bool mIsNorthAmerica = false; // derived from the system's language

private:
    std::array<std::pair<const char*, BFOptionGroup*>, 7> GetGroups(); // with their XML tags, in file order
    const BFGameOptions::HudTheme& GetHudTheme() const;
    void ResetOthers(); // all groups but graphics and video

    bool mIsDemo;
};
