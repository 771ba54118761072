#include "code/sound/BulletSounds.h"
#include "code/sound/GameSounds.h"
#include "code/sound/TestMissionSound.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/TestSound.h"

#include <benchmark/benchmark.h>

namespace {

// One second of a battle: 128 emitters and the listener move in each of 60 frames, with mixing. A result of
// 100 ms means 10% of one core.
void PlayAllEmitters(benchmark::State& state)
{
    TestSound sound(R"(<Bank Name="World"><Event Name="loop" ID="65536" Looping="true" Min="2" Max="100">
                       <Resource Volume="-40"/></Event></Bank>)");
    snd::probe::WriteBank("data/audio/world.fsb", {{}});
    sound.mOptions.mAudio.mEaxEnabled = true;
    sound.Start();
    SndMgr& manager = *SndMgr::Get();
    manager.LoadBank("World", true, false);
    manager.GetDevice()->SetReverb({.room = -1000, .roomHF = -500, .decay = 2});
    std::vector<ResidentSndEmitter*> emitters;
    for (int i = 0; i < 128; ++i) {
        emitters.push_back(manager.GetResidentSndEmitterFromPool());
        emitters.back()->SetSoundEvent(65536);
        emitters.back()->SetPosition({float(i), 0, 0});
        emitters.back()->Play();
    }
    float time = 0;
    std::vector<float> block(2 * 44100 / 60);
    for (auto _ : state) {
        for (int frame = 0; frame < 60; ++frame) {
            time += 1.0f / 60;
            manager.UpdateListener({30 * time, 0, 0}, {1, 0, 0});
            for (std::size_t i = 0; i < emitters.size(); ++i) {
                const float way = 3 * time + float(i);
                emitters[i]->SetPosition({30 * time + 10 * std::sin(way), 10 * std::cos(way), 0});
            }
            manager.Update();
            manager.GetDevice()->Render(block);
        }
    }
    state.counters["channels"] = manager.GetDevice()->GetStats().channels;
}
BENCHMARK(PlayAllEmitters)->Unit(benchmark::kMillisecond);

// One frame of a battle of 56 people in the yard, with their steps and shots. The player runs through them.
void HearBattle(benchmark::State& state)
{
    constexpr int kPeople = 56, kStep = 20, kShot = 30; // frames per step and per shot of each person
    constexpr std::int32_t kStepSound = 0x80018, kShotSound = 0x5A0000;
    constexpr std::uint32_t kConcrete = 42;
    const TestMissionSound sound;
    int frame = 0;
    for (auto _ : state) {
        for (int i = 0; i < kPeople; ++i) {
            const BFVector3 place = {1 + 0.35f * float(i), 1 + float(i % 10), 1};
            if ((frame + i) % kStep == 0) {
                PlaySoundAt(kStepSound, place);
            }
            if ((frame + i) % kShot == 0) {
                PlaySoundAt(kShotSound, place);
                BulletSounds::Play(
                    {place, {1, 0, 0}, place + BFVector3{5, 0, 0}, {-1, 0, 0}, kConcrete, false, true});
            }
        }
        TestMissionSound::ListenAt({2 + float(frame % 200) / 20, 9, 1.6f});
        TestClock::Wait(16);
        SndMgr::Get()->Update();
        ++frame;
    }
}
BENCHMARK(HearBattle)->Unit(benchmark::kMicrosecond);

} // namespace
