#pragma once

#include "common/code/core/BFString.h"

class BFSearchRoot;

// One search root as the mods manager sees it, with the description from its "ModsCont.txt".
struct BFModInfo {
    enum Mode { kAnySide = 0, kServerSide = 1, kClientSide = 2 };

    explicit BFModInfo(BFSearchRoot& root);
    BFString GetName(bool full) const; // the root's path, or what follows "mods/"

    BFSearchRoot* mRoot;
    int mOrder = 0; // the lowest is searched first
    BFString mFolderName;
    BFString mTitle, mAuthor, mSupport, mVersion, mMultiplayer, mIcon;
    Mode mMode = kAnySide;
};
