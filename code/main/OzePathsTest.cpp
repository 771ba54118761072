#include "code/main/OzePaths.h"

#include <gtest/gtest.h>

TEST(OzePaths, RootAlsoSetsTheGamesFolders)
{
    OzePaths game;
    BFPaths& engine = game;
    engine.Initialize();
    EXPECT_TRUE(game.mRoot.EndsWith("/"));
    EXPECT_EQ(game.mActorFolder, "actor/");
    EXPECT_EQ(game.mEquipmentFolder, "equip/");
    EXPECT_EQ(game.mScriptSaveFolder, "save/script/");
}
