#pragma once

#include "code/main/TestGameData.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/TestClock.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"

#include <gtest/gtest.h>

// For tests: the yard of the sample mission, and people in it.
class TestYard {
public:
    TestYard()
    {
        const BFString path = GetProgramFolder() + "data/map/yard.map";
        EXPECT_TRUE(mLoader.LoadMap(path));
        BFSimScene::Get()->Build(mLoader, path);
        BFClassUtils::Get()->RegisterClass<SimHuman>();
        BFGameObjectMgr::Instance()->Initialize();
    }
    ~TestYard()
    {
        if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
            simulation->Shutdown();
        } else {
            BFGameObjectMgr::Destroy();
            BFSimScene::DestroyInstance();
            BFMapScene::Destroy();
            BFQOBLoader::SetCollisionReader({});
        }
    }
    TestYard(const TestYard&) = delete;
    TestYard& operator=(const TestYard&) = delete;

private:
    BFSimMAPLoader mLoader;
};

inline SimHuman* MakeHuman(const BFVector3& position, float heading, std::uint8_t slot,
                           const ActorData& look = ActorData())
{
    const auto actor = BFRef<ActorData>::Take(new ActorData(look));
    const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
    const auto setup =
        BFGameMessage::Create(kMsgHumanSetup, "Somebody", BFRef<BFStreamable>(actor), position, heading);
    PostToLocalSlot(kMsgCreateGameObject, SimHuman::kClassID, id, std::int8_t(GetLocalMachine()), slot,
                    BFRef<BFStreamable>(setup));
    return BFGameObjectMgr::Find<SimHuman>(id);
}

// The player's human, with the managers that it needs.
class TestHuman {
public:
    explicit TestHuman(const BFVector3& position = {2.5f, 9.5f, 0.1f}, float heading = 0)
        : mHuman(MakeHuman(position, heading, 0))
    {
    }
    SimHuman& operator*() const { return *mHuman; }
    SimHuman* operator->() const { return mHuman; }
    template <class... Values> void Press(std::uint16_t id, const Values&... values) const
    {
        PostToLocalSlot(id, mHuman->GetObjectID(), values...);
    }
    void Live(float seconds) const
    {
        constexpr std::uint32_t kFrame = 16; // ms
        for (int frames = int(seconds * 1000 / kFrame); frames > 0; --frames) {
            TestClock::Wait(kFrame);
            mHuman->Update();
        }
    }

private:
    TestGameData mData;
    TestClock mClock;
    TestYard mYard;
    SimHuman* mHuman;
};
