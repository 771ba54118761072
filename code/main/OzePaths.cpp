#include "code/main/OzePaths.h"

void OzePaths::SetRoot(const BFString& root)
{
    BFPaths::SetRoot(root);
    mEquipmentFolder = "equip/";
    mTemporaryFolder = "temp/";
    mKitFolder = "kits/";
    mScriptSaveFolder = "save/script/";
    mShellFolder = "shell/";
    mSaveSearchFolder = "save/";
}
