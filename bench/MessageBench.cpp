#include "common/code/framework/TestManagers.h"

#include <benchmark/benchmark.h>

namespace {

struct Listener {
    void Handle(const BFGameMessage& message)
    {
        std::int32_t object = 0;
        bool isPressed = false;
        message.Read(object, isPressed);
        sum += object;
    }
    int sum = 0;
};

// Creates, posts, handles and releases a message with two payloads. The argument is how many other ids have
// handlers.
void MessageRoundTrip(benchmark::State& state)
{
    const TestManagers managers;
    Listener listener;
    for (int id = 1; id <= 1 + state.range(0); ++id) {
        OzeMessageMgr::Get()->RegisterHandler(std::uint16_t(id),
                                              BFMemberCallback(&listener, &Listener::Handle));
    }
    for (auto _ : state) {
        PostToLocalSlot(kMsgMoveForward, 1, true);
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(MessageRoundTrip)->Arg(0)->Arg(1000);

} // namespace
