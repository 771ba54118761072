#pragma once

#include "common/code/core/BFPaths.h"

// The game's own folders. They are below the root or, as a folder's last part, in any search root.
class OzePaths : public BFPaths {
public:
    void SetRoot(const BFString& root) override;

    BFString mEquipmentFolder; // guns, hand-held items and projectiles
    BFString mTemporaryFolder, mKitFolder, mScriptSaveFolder, mShellFolder;
    BFString mSaveSearchFolder; // finds saves; they are written to mSaveFolder
};
