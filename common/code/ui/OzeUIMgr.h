#pragma once

#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <functional>
#include <memory>

class BFComponentModel;
class BFGameMessage;
class BFRootContainer;
class BFString;
class MovieVoice;
namespace win {
struct Event;
}

// Brings up display, sound, fonts and interface, draws each frame, and turns mouse movement into view
// rotation.
class OzeUIMgr : public BFRunnable, public BFSingleton<OzeUIMgr> {
public:
    ~OzeUIMgr() override;

    using BFRunnable::Initialize;
    int Initialize(const BFString& applicationName); // 0, or the status of the step that failed

    void SetLoadCompanion(std::function<void()> work) { mLoadCompanion = std::move(work); } // during loads
    void SetWorldDrawer(std::function<void()> draw) { mDrawWorld = std::move(draw); } // below the interface
    // Creates the root with the game's screens. Must be set before Initialize; a server doesn't call it.
    void SetRootMaker(std::function<BFRootContainer*()> create) { mCreateRoot = std::move(create); }

    void HandleWindowMessage(const win::Event& event);
    void SetCursorPosition(int x, int y); // in pixels of the display
    void ShowCursor(bool on) { mIsCursorVisible = on; }

    void Update() override; // one frame
    void Release() override;
    const char* GetName() const override { return "UI"; }
    std::uint16_t GetClassID() const override { return 0x20; }

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeUIMgr>;
    OzeUIMgr();

    struct Step;
    int InitDisplay();
    int CreateCursorModel();
    int InitFonts();
    int InitData();
    int InitSound();
    int LoadFonts();
    int InitRoot();

    void DrawMovie();
    void EndMovie();
    void DrawInterface();
    void DrawCursor();

    void HandleUpdate(const BFGameMessage&) { Update(); }
    void OnStateMessage(const BFGameMessage& message);
    void HandlePlayMovie(const BFGameMessage& message);
    void HandleSkipMovie(const BFGameMessage& message);

    // The player's view, in OzeUIMgrLook.cpp.
    void HandleEnableLookInput(const BFGameMessage& message);
    void HandleMouseLook(const BFGameMessage& message);
    void HandleStick(const BFGameMessage& message);

    std::function<void()> mLoadCompanion;
    std::function<void()> mDrawWorld;
    std::function<BFRootContainer*()> mCreateRoot;
    std::unique_ptr<MovieVoice> mMovieVoice;
    std::unique_ptr<BFComponentModel> mCursor;
    int mCursorX = 0, mCursorY = 0;
    bool mIsCursorVisible = false;
    bool mIsMoviePlaying = false; // over the whole screen
    bool mTranslatesLook = true;
    bool mIsEditor = false; // draws its own screens
};
