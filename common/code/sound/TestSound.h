#pragma once

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/sound/SndMgr.h"
#include "platform/os/Clock.h"
#include "platform/os/TestFolder.h"
#include "platform/sound/SoundProbe.h"

// For tests: a sound manager at full volume. Listen returns what it plays.
class TestSound {
public:
    explicit TestSound(const std::string& events)
    {
        SetTickSource([] { return sTicks; });
        BFClockMgr::Get()->Notify(0);
        mOptions.mAudio.mMasterVolume = 10;
        TestFolder::Write("data/audio/quarro_evt.xml",
                          "<Project><SoundBanks>" + events + "</SoundBanks></Project>");
    }
    ~TestSound()
    {
        SndMgr::Destroy();
        SetTickSource(nullptr);
    }
    TestSound(const TestSound&) = delete;
    TestSound& operator=(const TestSound&) = delete;

    void Start(std::uint8_t gameType = kPlaying, const char* driver = "manual")
    {
        BFFileSystem::Get().BuildRoots("data");
        SndMgr::Destroy();
        SndMgr::CreateInstance()->Init(mOptions, driver);
        SetGameType(gameType);
    }

    static constexpr std::uint8_t kInShell = 3;
    static constexpr std::uint8_t kPlaying = 7;
    static void SetGameType(std::uint8_t type)
    {
        PostToLocalSlot(kMsgGameStateChanged, std::uint32_t(type) << 24 | 0x10000, 1u);
    }

    // Returns what is played during that many frames of a tenth of a second.
    static std::vector<float> Listen(int frames)
    {
        std::vector<float> heard;
        for (int i = 0; i < frames; ++i) {
            sTicks += 100;
            BFClockMgr::Get()->Update();
            SndMgr::Get()->Update();
            const std::vector<float> block = snd::probe::Listen(*SndMgr::Get()->GetDevice(), 0.1f);
            heard.insert(heard.end(), block.begin(), block.end());
        }
        return heard;
    }
    static float Level(int frames = 1) { return snd::probe::Level(Listen(frames), 0); }

    TestFolder mFolder;
    TestLog mLog;
    TestManagers mManagers;
    BFBaseOptions mOptions;

private:
    static inline std::uint32_t sTicks = 1000;
};
