#pragma once

#include "common/code/core/BFString.h"

// The folder for each kind of file. A full path consists of mRoot, a folder and the file's name.
class BFPaths {
public:
    BFPaths(); // the folders are empty until a root is set
    virtual ~BFPaths() = default;

    virtual void SetRoot(const BFString& root);
    void Initialize(); // the current folder becomes the root

    BFString mRoot;
    BFString mActorFolder, mCharacterFolder, mMapFolder, mMotionFolder, mMissionFolder;
    BFString mMusicFolder, mSoundFolder, mAudioFolder;
    BFString mModelFolder, mTextureFolder, mShellArtFolder, mShellFontFolder;
    BFString mSaveFolder, mReplaySaveFolder, mGameSaveFolder, mLoadoutSaveFolder, mCustomSaveFolder;
    BFString mSecondReplaySaveFolder, mSecondGameSaveFolder;
    BFString mHostPrefix;
};
