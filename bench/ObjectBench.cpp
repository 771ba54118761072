/*
 * Times two costs of the simulation's game objects: delivering a message to one of many registered
 * handlers, and advancing a populated yard by one frame. The first benchmark fills the object
 * manager's handler table itself and destroys the manager at the end. The second fills a test
 * world with props and loose objects, lets it settle, then throws grenades while it measures.
 * Setup stays outside the state loops, so only their bodies are timed.
 */
#include "code/data/ProjectileFile.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/TestThings.h"

#include <benchmark/benchmark.h>

namespace {

struct Listener {
    void Handle(const BFGameMessage&) { ++calls; }
    int calls = 0;
};

// A message to one of many objects. The argument is their number.
void MessageToObject(benchmark::State& state)
{
    const TestManagers managers;
    BFGameObjectMgr::Instance()->Initialize();
    Listener listener;
    const auto objects = std::int32_t(state.range(0));
    for (std::int32_t i = 0; i < objects; ++i) {
        BFGameObjectMgr::Instance()->RegisterMessageHandler(kMsgMoveForward, i,
                                                            BFMemberCallback(&listener, &Listener::Handle));
    }
    std::int32_t index = 0;
    for (auto _ : state) {
        PostToLocalSlot(kMsgMoveForward, index);
        // Takes the ids in turn, so that successive messages go to different handlers. With an
        // argument of 1 the index stays 0.
        index = (index + 1) % objects;
    }
    state.SetItemsProcessed(state.iterations());
    // The handlers hold the address of the local listener, so the manager goes while that still
    // exists.
    BFGameObjectMgr::Destroy();
}
BENCHMARK(MessageToObject)->Arg(1)->Arg(2000);

// A frame of a full yard: fixed props, loose objects on the ground, and grenades that have just been thrown.
void UpdateThings(benchmark::State& state)
{
    constexpr int kProps = 300, kLoose = 30, kGrenades = 8;
    TestThings things;
    const auto getPlace = [](int i) {
        // Twenty to a row, half a unit apart: i = 45 gives x = 1 + 0.5 * 5 = 3.5 and y = 3 + 0.5 *
        // 2 = 4.
        return BFVector3(1 + 0.5f * float(i % 20), 3 + 0.5f * float(i / 20), 0.1f);
    };
    for (int i = 0; i < kProps; ++i) {
        TestThings::Add<SimDynamic>(("prop" + std::to_string(i) + "<dyn>").c_str(), "", getPlace(i));
    }
    for (int i = 0; i < kLoose; ++i) {
        // Half the props' spacing aside and a little higher, so that loose objects do not start at
        // a prop's own position.
        TestThings::Add<SimDestructible>(("loose" + std::to_string(i) + "<havok>").c_str(), "",
                                         getPlace(i) + BFVector3(0.25f, 0.25f, 0.5f));
    }
    // Three simulated seconds pass untimed, so that the fall of the loose objects is not part of
    // the result.
    things.Live(3);
    OzeDataMgr::Get()->LoadDataFile(ProjectileFile::kClassID, GetProgramFolder() + "data/equip/frag.prj");
    const BFSimRoom& yard = *BFSimScene::Get()->FindRoomByName("yard");
    int frame = 0;
    for (auto _ : state) {
        constexpr int kFlight = 60; // frames
        // True at frames 0, 60, 120 and so on: all eight grenades leave together, once per 60 *
        // 0.016 = 0.96 simulated seconds.
        for (int i = 0; i < kGrenades && frame % kFlight == 0; ++i) {
            OzeSimulationMgr::LaunchProjectile("frag.prj", {2 + float(i), 9, 2}, {3, 0, 2}, -1, yard);
        }
        ++frame;
        things.Live(0.016f);
    }
}
BENCHMARK(UpdateThings)->Unit(benchmark::kMicrosecond);

} // namespace
