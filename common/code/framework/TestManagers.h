#pragma once

#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

// What messages need, for tests: classes, dispatch, clock and the rules of a host that is alone.
struct TestManagers {
    TestManagers()
    {
        BFClassUtils::Create()->Initialize();
        OzeMessageMgr::Create()->Initialize();
        BFClockMgr::Create()->Initialize();
        rules.BFGameRulesMgr::Initialize("Test", 0, 0, 0);
    }
    ~TestManagers()
    {
        BFClockMgr::Destroy();
        OzeMessageMgr::Destroy();
        BFClassUtils::Destroy();
    }
    TestManagers(const TestManagers&) = delete;
    TestManagers& operator=(const TestManagers&) = delete;

    class Rules : public BFGameRulesMgr {
    } rules;
};
