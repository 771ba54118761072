#pragma once

#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <initializer_list>
#include <utility>
#include <vector>

// Creates what messages need in tests: classes, dispatch, clock, and the rules of a host without clients.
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

// Records which of the given messages reach this machine.
class TestListener {
public:
    explicit TestListener(std::initializer_list<std::uint16_t> ids) : mIds(ids)
    {
        for (const std::uint16_t id : mIds) {
            OzeMessageMgr::Get()->RegisterHandler(id, BFMemberCallback(this, &TestListener::Note));
        }
    }
    ~TestListener()
    {
        for (const std::uint16_t id : mIds) {
            OzeMessageMgr::Get()->UnregisterHandler(id, this);
        }
    }
    TestListener(const TestListener&) = delete;
    TestListener& operator=(const TestListener&) = delete;

    std::vector<std::uint16_t> Take() { return std::exchange(mHeard, {}); }

private:
    void Note(const BFGameMessage& message) { mHeard.push_back(message.GetID()); }

    std::vector<std::uint16_t> mIds, mHeard;
};
