/*
 * Sets the root and the folders that file paths are built from. Initialize passes the current
 * folder, or a default, to SetRoot, which normalizes it and fills the folders from a table. The
 * folders don't contain the root, so they are the same for any root.
 */
#include "common/code/core/BFPaths.h"

#include "common/code/core/BFErrorRecord.h"

#include <filesystem>

#ifndef BRIMWALL_DEVELOPMENT_ROOT // used if the current folder can't be read; a build can set another
#define BRIMWALL_DEVELOPMENT_ROOT "./"
#endif

namespace {

// A folder member without an entry here isn't filled by SetRoot.
constexpr std::pair<BFString BFPaths::*, const char*> kFolders[] = {
    {&BFPaths::mActorFolder, "actor/"},
    {&BFPaths::mCharacterFolder, "character/"},
    {&BFPaths::mMapFolder, "map/"},
    {&BFPaths::mMotionFolder, "motion/"},
    {&BFPaths::mMissionFolder, "mission/"},
    {&BFPaths::mMusicFolder, "sound/music/"},
    {&BFPaths::mSoundFolder, "sound/"},
    {&BFPaths::mReplaySaveFolder, "data/save/replay/"},
    {&BFPaths::mGameSaveFolder, "data/save/game/"},
    {&BFPaths::mLoadoutSaveFolder, "data/save/loadouts/"},
    {&BFPaths::mSaveFolder, "data/save/"},
    {&BFPaths::mSecondReplaySaveFolder, "data/save/replay/"},
    {&BFPaths::mSecondGameSaveFolder, "data/save/game/"},
    {&BFPaths::mModelFolder, "model/"},
    {&BFPaths::mTextureFolder, "textures/"},
    {&BFPaths::mShellArtFolder, "shell/art/"},
    {&BFPaths::mShellFontFolder, "shell/fonts/"},
    {&BFPaths::mAudioFolder, "audio/"},
    {&BFPaths::mCustomSaveFolder, "data/save/custom/"},
    {&BFPaths::mHostPrefix, "host0:"},
};

} // namespace

BFPaths::BFPaths() : mRoot(BRIMWALL_DEVELOPMENT_ROOT) {}

void BFPaths::SetRoot(const BFString& root)
{
    mRoot = root;
    // Backslashes are turned first, so that a root ending in one doesn't get a second slash.
    mRoot.Replace('\\', '/');
    if (!mRoot.EndsWith("/")) {
        mRoot += "/";
    }
    // A later call puts these texts back, whatever was assigned to the folders in between.
    for (const auto& [folder, text] : kFolders) {
        this->*folder = text;
    }
}

void BFPaths::Initialize()
{
    std::error_code error;
    // With the error code as argument, a failure is reported below instead of thrown.
    const std::filesystem::path current = std::filesystem::current_path(error);
    if (error) {
        BFErrorRecord("BFPaths::Initialize", 161)
            << "Error getting current directory: " << error.message() << '\n';
        BFErrorRecord("BFPaths::Initialize", 162) << "Using default of " << BRIMWALL_DEVELOPMENT_ROOT << '\n';
    }
    // SetRoot must run even after an error, as it fills the folders.
    SetRoot(error ? BRIMWALL_DEVELOPMENT_ROOT : current.string());
}
