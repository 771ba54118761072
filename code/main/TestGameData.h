#pragma once

#include "code/data/SampleFolder.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/TestManagers.h"

// For tests and benchmarks: the sample data and the managers needed to load it.
struct TestGameData {
    TestGameData()
    {
        rules.Initialize("Test", 0, 0, 0);
        state.Initialize("Test", {});
        TestLog::Take();
    }
    ~TestGameData()
    {
        OzeDataMgr::Destroy();
        OzeStateMgr::Destroy();
        OzeRulesMgr::Destroy();
    }
    TestGameData(const TestGameData&) = delete;
    TestGameData& operator=(const TestGameData&) = delete;

    OzeDataMgr& Start() // from scratch, as when the game starts
    {
        OzeDataMgr::Destroy();
        OzeDataMgr::Create();
        status = OzeDataMgr::Get()->Initialize();
        return *OzeDataMgr::Get();
    }
    BFRef<BFGameMessage> CreateFrom(std::uint8_t machine, std::uint16_t id)
    {
        const std::uint8_t local = GetLocalMachine();
        rules.SetLocalMachine(machine, false); // becomes the message's source
        const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
        rules.SetLocalMachine(local, false);
        return message;
    }

    SampleFolder folder;
    TestLog log;
    TestManagers managers;
    OzeRulesMgr& rules = *OzeRulesMgr::Create();
    OzeStateMgr& state = *OzeStateMgr::Create();
    int status = -1;
};
