#pragma once

#include "common/code/framework/BFRunnable.h"

#include <vector>

struct SDL_Window;

// Owns the game's windows: one to play in and, in full screen, one that covers each other monitor.
class BFDisplayMgr : public BFRunnable {
public:
    static BFDisplayMgr* Instance(); // made on the first call
    static BFDisplayMgr* Get();
    static void Destroy();
    ~BFDisplayMgr() override;

    int InitDisplay(bool forceWindowed); // 0 or -1

    SDL_Window* GetWindow() const { return mWindow; } // null before InitDisplay
    int GetWidth() const { return mWidth; }           // of the picture, in pixels
    int GetHeight() const { return mHeight; }

    void Release() override;
    const char* GetName() const override { return "Display"; }
    std::uint16_t GetClassID() const override { return 33; }

protected:
    BFDisplayMgr() = default;
    int InitHandlers() override { return 0; }
    virtual void ReadDisplayOptions();
    virtual bool CreateGameWindow();

private:
    bool CreateFullScreenWindows();
    void CloseWindows();

    int mWidth = 1024;
    int mHeight = 768;
    bool mFullScreen = false;
    SDL_Window* mWindow = nullptr;
    std::vector<SDL_Window*> mWindows;
};
