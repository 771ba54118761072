#pragma once

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/os/Files.h"

#include <optional>

// For tests and benchmarks: the whole game with a mission that has begun. There is no display, and time
// stands still until the test advances it.
class TestMission {
public:
    explicit TestMission(const char* mission,
                         const std::string& text = {}, // replaces the mission's file; empty: the sample's
                         const char* script = nullptr)
    {
        for (const char* const made : {"map/yard.map", "model", "character", "motion", "textures"}) {
            const std::string path = std::string("data/") + made;
            std::filesystem::remove_all(path);
            std::filesystem::create_symlink(GetProgramFolder() + path, path);
        }
        for (const auto& file : std::filesystem::directory_iterator(GetProgramFolder() + "data/audio")) {
            if (file.path().extension() == ".fsb") {
                std::filesystem::create_symlink(file, "data/audio" / file.path().filename());
            }
        }
        if (script) {
            const std::string path = std::string("data/mission/") + script;
            std::filesystem::create_symlink(GetProgramFolder() + path, path);
        }
        if (!text.empty()) {
            SaveFile(std::string("data/mission/") + mission, text);
        }
        SampleFolder::Scan();
        mGame.emplace();
        OzeStateMgr& state = *OzeStateMgr::Get();
        state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypeLoading, OzeStateMgr::kAlone));
        state.SetActiveMission(mission);
        PostToLocalSlot(kMsgLoadMission, OzeDataMgr::Get()->GetActiveMission().GetPath());
        Live(0.2f); // until all are ready and play has begun
        state.SetFlags(BFGameStateMgr::kUnattended, true);
    }
    TestMission(const TestMission&) = delete;
    TestMission& operator=(const TestMission&) = delete;

    const InputProbe& GetInput() const { return mGame->input; }

    void Live(float seconds)
    {
        LiveUntil([] { return false; }, seconds);
    }
    template <class Test> bool LiveUntil(const Test& test, float seconds) // false on timeout
    {
        for (int frames = int(seconds * 1000 / TestFrames::kFrame); frames >= 0; --frames) {
            TestFrames::Pass();
            mGame->game.Update();
            if (test()) {
                return true;
            }
        }
        return false;
    }

private:
    SampleFolder mFolder;
    TestFrames mFrames;
    std::optional<TestGame> mGame;
};
