#pragma once

#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/TestGameData.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/TestClock.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

#include <gtest/gtest.h>

// For tests: loads the yard of the sample mission with its objects, and lets game time pass.
class TestThings {
public:
    TestThings()
    {
        std::filesystem::create_symlink(GetProgramFolder() + "data/map/yard.map", "data/map/yard.map");
        std::filesystem::create_directory_symlink(GetProgramFolder() + "data/model", "data/model");
        SampleFolder::Scan();
        mData.Start();
        OzeDataMgr::Create();
        OzeEffectsMgr::Create();
        OzeSimulationMgr::Create()->Initialize();
        PostToLocalSlot(kMsgLoadMap, "yard.map", false);
        mData.state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kAlone));
    }
    ~TestThings()
    {
        OzeSimulationMgr::Destroy();
        OzeEffectsMgr::Destroy();
        BFGameObjectMgr::Destroy();
    }
    TestThings(const TestThings&) = delete;
    TestThings& operator=(const TestThings&) = delete;

    template <class Thing> static Thing* Find(const char* name)
    {
        return dynamic_cast<Thing*>(OzeSimulationMgr::Get()->FindControllerByName(name));
    }
    // Adds a plank to the yard, with this text as its model properties.
    template <class Thing> static Thing* Add(const char* name, const char* text, const BFVector3& place)
    {
        constexpr std::uint32_t kTreeVersion = 5, kNodeVersion = 2;
        std::stringstream properties;
        BFString(text).WriteBin(properties);
        WriteBytes(properties, BFMatrix43{{}, place});
        const BFRef<BFGroupNode> group = CreateSceneNode();
        group->LoadPOB(properties, kTreeVersion, kNodeVersion);
        const BFRef<BFGroupNode> plank =
            POBLoader().Load("data/model/plank.pob", true, BFPerformanceType::Level);
        group->AddChild(BFRef<BFXformObject>(plank->DetachFirstModel(true)));
        group->UpdateTransform();
        Actor& actor = BFMapScene::Get()->CreateActor();
        actor.mKind = Actor::Kind::WorldNode;
        actor.mName = name;
        actor.mNode = group;
        actor.SetRoom(BFMapScene::Get()->FindRoomByName("yard"));
        OzeSimulationMgr::Get()->CreateMapObjectController(actor);
        Thing* const thing = Find<Thing>(name);
        thing->CreatePhysics();
        return thing;
    }
    template <class File> static void LoadItem(const char* file) // required before it is thrown or placed
    {
        OzeDataMgr::Get()->LoadDataFile(File::kClassID, GetProgramFolder() + "data/equip/" + file);
    }
    static BFSimEntity* FindHit(const BFVector3& from, const BFVector3& to)
    {
        BFRayCastResult hit;
        const BFVector3 way = to - from;
        BFSimScene::Get()->CastRay({from, way.GetNormalized()}, hit, way.Length(), nullptr, kUseRay);
        return hit.mOwner;
    }
    static void Restart() // loads the same map again
    {
        OzeSimulationMgr::Get()->Notify(1);
        PostToLocalSlot(kMsgLoadMap, "yard.map", true);
    }
    static void Live(float seconds, std::uint32_t frame = 16) // frame in ms
    {
        for (int frames = int(seconds * 1000 / float(frame)); frames > 0; --frames) {
            TestClock::Wait(frame);
            OzeSimulationMgr::Get()->Update();
        }
    }

private:
    TestGameData mData;
    TestClock mClock;
};
