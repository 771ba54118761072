#pragma once

#include "common/code/scene/BFSurface.h"

#include <vector>

// Keeps the pictures of the menus loaded, so that none of them has to wait for the disk.
class ShellPictures {
public:
    void PreloadBackgrounds();
    void PreloadShellPictures(); // of characters and gear
    void Release() { mPictures.clear(); }

private:
    std::vector<BFRef<BFSurface>> mPictures;
};

void ShowRandomBackground(); // never the one before
void FitBackground();        // to the size of the display
