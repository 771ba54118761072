#include "platform/sound/SoundProbe.h"

#include <benchmark/benchmark.h>

#include <cstdio>

using namespace snd;

namespace {

// One second of a battle: all channels play in an echoing room and move in each of 60 frames. A result of 100
// ms means 10% of one core.
void PlayAllChannels(benchmark::State& state)
{
    const std::string path = "sound_bench.fsb";
    probe::WriteBank(path, {{.hertz = 440, .level = 0.01f}});
    const std::unique_ptr<Device> device = Device::Open("manual", 1);
    const std::unique_ptr<Bank> bank = device->LoadBank(path, Hard3D, nullptr);
    std::remove(path.c_str());
    device->SetReverb({.room = -1000, .roomHF = -500, .decay = 2});
    std::vector<int> channels;
    for (int i = 0; i < 128; ++i) {
        const int channel = channels.emplace_back(device->Play(*bank->GetSample(0)));
        device->SetLoop(channel, true);
        device->SetFrequency(channel, 40000 + 100 * i);
        device->SetPaused(channel, false);
    }
    float time = 0;
    std::vector<float> block(2 * 44100 / 60);
    for (auto _ : state) {
        for (int frame = 0; frame < 60; ++frame) {
            time += 1.0f / 60;
            for (std::size_t i = 0; i < channels.size(); ++i) {
                const float way = time + float(i);
                device->SetPosition(channels[i], {10 * std::sin(way), 0, 10 * std::cos(way)});
            }
            device->Update();
            device->Render(block);
        }
    }
}
BENCHMARK(PlayAllChannels)->Unit(benchmark::kMillisecond);

} // namespace
