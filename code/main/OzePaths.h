#pragma once

#include "common/code/core/BFPaths.h"

// The game's own folders, relative to the root or to any search root.
class OzePaths : public BFPaths {
public:
    void SetRoot(const BFString& root) override;

    BFString mEquipmentFolder; // guns, hand-held items and projectiles
    BFString mTemporaryFolder, mKitFolder, mScriptSaveFolder, mShellFolder;
    BFString mSaveSearchFolder; // saved games are found here, but written to mSaveFolder
};
