#pragma once

#include "common/code/core/BFVector4.h"
#include "common/code/framework/BFOptionGroups.h"

#include <array>
#include <utility>

// All user options, and the file that keeps them.
class BFBaseOptions {
public:
    static constexpr int kVersion = 2; // of the file

    struct Hardware {                     // what the first settings depend on
        int videoMemory;                  // in megabytes
        int clockSpeed;                   // of the processor, in MHz; 0 when unknown
        std::uint32_t pixelShaderVersion; // 0xFFFF0200 for 2.0
        int maxAnisotropy;
        int displayWidth = 1024, displayHeight = 768; // that it draws with ease
    };

    explicit BFBaseOptions(bool isDemo = false) : mIsDemo(isDemo) {}

    // Loads "options.xml". False: the defaults hold, and SetDefaults should fit them to the hardware once
    // that is known. Only then they are worth a file: a start that fails before must not settle them.
    bool LoadOrReset(const BFString& root);
    bool LoadAndValidate(const BFString& path); // and corrects names and chat macros
    bool Load(const BFString& path);
    bool Save(const BFString& path);
    void TakeChanges(BFBaseOptions before, BFBaseOptions now);

    void ResetAll();
    void SetDefaults(const Hardware& hardware); // like ResetAll, with AutoDetect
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
    bool mIsNorthAmerica = false; // told by the system's language

private:
    std::array<std::pair<const char*, BFOptionGroup*>, 7> GetGroups(); // by their tags, in the file's order
    const BFGameOptions::HudTheme& GetHudTheme() const;
    void ResetOthers(); // all groups but graphics and video

    bool mIsDemo;
};
