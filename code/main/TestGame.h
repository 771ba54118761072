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
        setenv("SDL_AUDIODRIVER", "dummy", 0); // unless the test has chosen another one
        FileTroubles::Take();                  // errors left by earlier tests would open a message box
        const StartOptions options({arguments.begin(), arguments.size()});
        EXPECT_EQ(game.Init(1, 1, 1, "Test", options), 0);
        game.Setup();
        game.Start();
        game.Update(); // reads the initial state of the keys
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
