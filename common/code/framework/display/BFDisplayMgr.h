#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"

#include <memory>
#include <vector>

class BFBitmapFile;
class BFDirect3DRenderer;
class BFGameMessage;
class BFGroupNode;
class BFLightNode;
struct SDL_Window;

// Owns the game window, the windows that cover the other monitors in full screen, the renderer, and the
// cameras for the world and the overlay.
class BFDisplayMgr : public BFRunnable {
public:
    static BFDisplayMgr* Instance(); // creates the instance on the first call
    static BFDisplayMgr* Get();
    static void Destroy();
    ~BFDisplayMgr() override;

    virtual int InitDisplay(bool forceWindowed); // 0 or -1

    SDL_Window* GetWindow() const { return mWindow; } // null before InitDisplay
    int GetWidth() const { return mWidth; }           // picture size in pixels
    int GetHeight() const { return mHeight; }
    BFDirect3DRenderer* GetRenderer() const { return mRenderer.get(); }

    BFSceneCamera& GetCamera() { return mCamera; }
    BFCamera& GetOverlayCamera() { return mOverlayCamera; }
    const BFDrawBatchList& GetGlowingParts() const { return mBatchList; } // drawn in the last frame
    // Objects that move with the camera, such as the player's hands, and their lights. They stay until the
    // scene is cleared.
    BFGroupNode& GetSceneRoot() const { return *mSceneRoot; }
    std::vector<BFRef<BFLightNode>>& GetSceneLights() { return mSceneLights; }
    void SetViewport(int left, int top, int right, int bottom); // pixels; applies to both cameras
    void ResizeViewport() { SetViewport(0, 0, mWidth, mHeight); }

    bool BeginFrame(); // false if there is nothing to draw on
    virtual void EndFrame();
    std::uint32_t GetSceneCounter() const; // frames so far
    bool TakeScreenshot() const; // writes the next free "ScreenShot0.jpg" or ".bmp" in the working folder

    // Loads a tree of nodes from a ".pob" file; null if it can't be read. With the cache, the file is only
    // read once and each caller gets a clone. Clones share marked models. Plain models aren't lit by their
    // room.
    BFRef<BFGroupNode> LoadModel(const BFString& name, bool marksModels, bool usesCache, bool isPlain);
    void ClearModelCache();

    void Notify(std::int32_t what) override; // 0 also clears the scene
    void Release() override;
    const char* GetName() const override { return "Display"; }
    std::uint16_t GetClassID() const override { return 33; }

protected:
    BFDisplayMgr();
    static void SetInstance(BFRef<BFDisplayMgr> display);
    int InitHandlers() override;
    virtual void ReadDisplayOptions();
    virtual bool CreateGameWindow();
    virtual bool CreateRenderer();
    virtual void CreateSceneCamera();
    virtual void CreateOverlayCamera();
    void ApplyDebugDisplay();
    bool ShowsFrameRate() const { return mShowsFrameRate; }

private:
    bool CreateFullScreenWindows();
    void ClearScene();
    void CloseWindows();
    void HandleSetFarPlane(const BFGameMessage& message);
    void HandleSetNearPlane(const BFGameMessage& message);
    bool CaptureScreen(BFBitmapFile& picture) const;

    int mWidth = 1024;
    int mHeight = 768;
    bool mFullScreen = false;
    bool mVSync = false;
    SDL_Window* mWindow = nullptr;
    std::vector<SDL_Window*> mWindows;
    std::unique_ptr<BFDirect3DRenderer> mRenderer;
    bool mShowsFrameRate = false;
    BFSceneCamera mCamera;
    BFCamera mOverlayCamera;
    BFSortedDrawQueue mDrawQueue; // belongs to the scene camera, like mBatchList
    BFDrawBatchList mBatchList;
    BFRef<BFGroupNode> mSceneRoot;
    std::vector<BFRef<BFLightNode>> mSceneLights;
    std::vector<BFRef<BFGroupNode>> mModelCache; // named after their files
};
