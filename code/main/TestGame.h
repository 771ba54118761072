#pragma once

#include "code/data/SampleFolder.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/StartOptions.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/TestManagers.h"
#include "platform/input/InputProbe.h"

#include <gtest/gtest.h>

// For tests: the whole game, started without a display in a SampleFolder.
class TestGame {
public:
    explicit TestGame(std::initializer_list<const char*> arguments = {})
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0); // unless the test wants another one
        FileTroubles::Take();                  // what earlier tests have left would open a box
        const StartOptions options({arguments.begin(), arguments.size()});
        EXPECT_EQ(game.Init(1, 1, 1, "Test", options), 0);
        game.Setup();
        game.Start();
        game.Update(); // from now on keys are compared with this moment
    }
    ~TestGame()
    {
        game.Release();
        OzeGameMgr::Destroy();
    }
    TestGame(const TestGame&) = delete;
    TestGame& operator=(const TestGame&) = delete;

    InputProbe input;
    OzeGameMgr& game = *OzeGameMgr::Instance();
};
