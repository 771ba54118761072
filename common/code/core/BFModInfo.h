#pragma once

#include "common/code/core/BFString.h"

class BFSearchRoot;

// A search root, with the mod description from its "ModsCont.txt".
struct BFModInfo {
    enum Mode { kAnySide = 0, kServerSide = 1, kClientSide = 2 };

    explicit BFModInfo(BFSearchRoot& root);
    BFString GetName(bool full) const; // the root's path; without "mods/" unless full

    BFSearchRoot* mRoot;
    int mOrder = 0; // the lowest is searched first
    BFString mFolderName;
    BFString mTitle, mAuthor, mSupport, mVersion, mMultiplayer, mIcon;
    Mode mMode = kAnySide;
};
