/*
 * Checks that roots are normalized and that the folders are set even if the current folder can't
 * be read.
 */
#include "common/code/core/BFPaths.h"

#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(BFPaths, RootEndsWithOneSlash)
{
    BFPaths paths;
    EXPECT_EQ(paths.mGameSaveFolder, "");
    // The first root needs its slashes turned and one added; the second must stay as it is.
    for (const auto& [root, expected] :
         {std::pair{"C:\\Games\\Q7", "C:/Games/Q7/"}, {"/Home/Q7/", "/Home/Q7/"}}) {
        paths.SetRoot(root);
        EXPECT_EQ(paths.mRoot, expected);
        EXPECT_EQ(paths.mGameSaveFolder, "data/save/game/");
    }
}

TEST(BFPaths, InitializeUsesTheCurrentFolder)
{
    const TestFolder folder;
    BFPaths paths;
    paths.Initialize();
    EXPECT_EQ(paths.mRoot, BFString(folder.GetPath()));
    std::filesystem::remove(folder.GetPath());
    paths.Initialize(); // the folder is gone
    EXPECT_EQ(paths.mRoot, "./");
    EXPECT_EQ(paths.mMapFolder, "map/");
}

} // namespace
