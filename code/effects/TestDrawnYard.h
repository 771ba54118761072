#pragma once

#include "code/effects/OzeEffectsMgr.h"
#include "code/main/TestGame.h"
#include "common/code/framework/TestClock.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/map/BFMapScene.h"

// For tests and benchmarks: the sample data with the effects and the map, which are made by the build.
struct EffectFolder : SampleFolder {
    EffectFolder()
    {
        const std::filesystem::path made = GetProgramFolder() + "data";
        for (const char* const name : {"effects", "map", "model", "textures"}) {
            const std::filesystem::path folder = std::filesystem::path("data") / name;
            std::filesystem::remove_all(folder);
            std::filesystem::create_directory_symlink(made / name, folder);
        }
        Scan();
    }
};

// Draws the yard as seen from its west wall. Needs a TestGame and the map.
class TestDrawnYard {
public:
    TestDrawnYard(int width, int height) : mDisplay(*OzeDisplayMgr::Get())
    {
        mDisplay.SetDisplayMode(width, height);
        mDisplay.SetCameraScene();
        mDisplay.SetCameraRoom(BFMapScene::Get()->FindRoomByName("yard"));
        mDisplay.SetCameraPosition({2.5f, 8, 1.7f});
    }

    void Draw()
    {
        mDisplay.BeginFrame();
        mDisplay.GetRenderer()->SetColorWriteMask(true, true, true, false);
        mDisplay.RefreshCamera();
        mDisplay.RenderScene(false, 0, 1);
        mDisplay.EndFrame();
    }
    gfx::Device& GetDevice() { return mDisplay.GetRenderer()->GetDevice(); }

private:
    TestClock mClock;
    OzeDisplayMgr& mDisplay;
};
