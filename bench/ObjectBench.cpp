#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/TestManagers.h"

#include <benchmark/benchmark.h>

namespace {

struct Listener {
    void Handle(const BFGameMessage&) { ++calls; }
    int calls = 0;
};

// A message to one of many objects; the argument is how many there are.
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
        index = (index + 1) % objects;
    }
    state.SetItemsProcessed(state.iterations());
    BFGameObjectMgr::Destroy();
}
BENCHMARK(MessageToObject)->Arg(1)->Arg(2000);

} // namespace
