#pragma once

#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/sound/MissionBanks.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/sound/SndMgr.h"
#include "platform/sound/SoundProbe.h"

// For tests: a mission in the yard with its sound banks, heard from where the player stands.
class TestMissionSound {
public:
    explicit TestMissionSound(const BFVector3& place = {12, 9.5f, 0.1f})
    {
        for (const auto& file : std::filesystem::directory_iterator(GetProgramFolder() + "data/audio")) {
            const std::filesystem::path copy = "data/audio" / file.path().filename();
            if (!std::filesystem::exists(copy)) {
                std::filesystem::create_symlink(file, copy);
            }
        }
        SampleFolder::Scan();
        mOptions.mAudio.mMasterVolume = 10;
        SndMgr::CreateInstance()->Init(mOptions, "manual");
        OzeSimulationMgr::Get()->GetSoundPropagation().Build();
        PostToLocalSlot(kMsgGameStateChanged, 0x07010000u, 1u);
        LoadMissionBanks();
        mHuman = MakeHuman(place, 0, 0);
        ListenAt(place + BFVector3{0, 0, 1.5f});
        TestThings::Live(0.1f);
    }
    ~TestMissionSound() { SndMgr::Destroy(); }
    TestMissionSound(const TestMissionSound&) = delete;
    TestMissionSound& operator=(const TestMissionSound&) = delete;

    static void ListenAt(const BFVector3& place) { SndMgr::Get()->UpdateListener(place, {1, 0, 0}); }
    // The highest sound level during this time, while the simulation stands still.
    static float Listen(float seconds = 3)
    {
        float loudest = 0;
        for (int i = 0; i < int(seconds * 10); ++i) {
            TestClock::Wait(100);
            SndMgr::Get()->Update();
            loudest = std::max(loudest, Hear());
        }
        return loudest;
    }
    // The highest sound level during this time, while the simulation runs.
    static float Live(float seconds)
    {
        float loudest = 0;
        for (int i = 0; i < int(seconds * 10); ++i) {
            TestThings::Live(0.1f);
            SndMgr::Get()->Update();
            loudest = std::max(loudest, Hear());
        }
        return loudest;
    }

    TestThings mThings;
    SimHuman* mHuman = nullptr;
    BFBaseOptions mOptions;

private:
    static float Hear()
    {
        return snd::probe::Level(snd::probe::Listen(*SndMgr::Get()->GetDevice(), 0.1f), 0);
    }
};
