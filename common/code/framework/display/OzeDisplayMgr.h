#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/framework/display/BFDisplayMgr.h"

#include <array>
#include <functional>
#include <iosfwd>

class BFAnimatedXform;
class BFModelNode;
class BFSurface;
class BFXformObject;
enum class BFPerformanceType : std::uint8_t;

// A surface that people walk on. Decals and footsteps depend on it.
struct SurfaceMaterialRecord {
    std::uint32_t id;
};

// The game's display: applies the player's options, handles device resets and draws the world for each
// player.
class OzeDisplayMgr : public BFDisplayMgr {
public:
    static OzeDisplayMgr* Create(); // creates the instance on the first call
    static OzeDisplayMgr* Get();

    int InitDisplay(bool forceWindowed) override;
    void ApplyVideoOptions();
    void ApplyBrightness();
    void SetReflectionMode(int mode); // 0 none to 4 all
    void SetDisplayMode(int width, int height);
    void SetMenuMode();    // chooses a size that is large enough for menus
    bool SuitsMenus();     // whether the current mode is large enough for menus with readable text
    void SetMissionMode(); // the size chosen by the player; in full screen with the monitor's aspect ratio
    // At least 1024 x 768, with the window's aspect ratio. In full screen the picture is stretched to the
    // monitor.
    static std::pair<int, int> GetMenuSize(int width, int height, bool isFullScreen);
    void SetSplitViewport(int view, int viewCount); // selects one view's part of the screen
    // Loads a single model, also from a ".pob" file. The first caller gets the cached model, later ones get
    // copies.
    BFRef<BFModelNode> GetModel(const BFString& name, bool isPlain, bool isShared);
    void HandleDeviceLost(); // resets the device if necessary and possible
    void EndFrame() override;
    void Notify(std::int32_t what) override;
    void Release() override;

    // The player's camera. Changes take effect with RefreshCamera, which also finds what is in view.
    float GetCameraFOV() { return GetCamera().mFieldOfView; }
    void SetCameraFOV(float radians) { GetCamera().mFieldOfView = radians; }
    float GetCameraZoom(); // magnification compared with the naked eye
    float GetViewZoom(std::size_t view) const { return mViewZooms[view]; } // zoom of the last frame
    bool MayBeSeen(const BFSphere& sphere); // lets callers skip effects that are out of view
    BFVector3 GetCameraPosition() { return GetCamera().mEye; }
    void SetCameraPosition(const BFVector3& position) { GetCamera().mEye = position; }
    void SetCameraOrientation(const BFQuaternion& rotation)
    {
        GetCamera().mOrientation = rotation.ToMatrix3();
    }
    void SetCameraLookDirection(const BFVector3& local) { GetCamera().mLookDirection = local; }
    void SetCameraUpVector(const BFVector3& local) { GetCamera().mUp = local; }
    void SetCameraRoom(BFRoom* room) { GetCamera().mRoom = room; }
    void SetCameraScene() { GetCamera().mRoom = nullptr; } // the camera isn't in a room yet
    float GetNearPlane() { return GetCamera().mNear; }
    float GetFarPlane() { return GetCamera().mFar; }
    void SetNearPlane(float distance) { GetCamera().mNear = distance; }
    void SetFarPlane(float distance) { GetCamera().mFar = distance; }
    void FitCameraToWindow(bool full); // false keeps the viewport
    void ResetCamera();
    void RefreshCamera();
    struct BoatMotion { // rocks the view on maps with a ship
        bool isOn = false;
        float roll = 0, heading = 0; // in radians: angle and direction of the roll
        float period = 1;            // seconds
        float lift = 0;
    };
    void SetBoatMotion(const BoatMotion& motion) { mBoatMotion = motion; }
    const BoatMotion& GetBoatMotion() const { return mBoatMotion; }

    // The body of the player whose view is drawn. It is hidden except in mirrors. May be null.
    void SetOwnBody(BFXformObject* body) { mOwnBody = body; }

    // Draws the map for one player; needs RefreshCamera first. On a split screen, the views must be drawn in
    // order, starting with 0.
    void RenderScene(bool keepsPanels, int view, int viewCount);
    // Callbacks that draw the effects of a view, in the order in which they are called. Any may be empty.
    struct SceneHooks {
        std::function<void(const BFSceneCamera& camera)> update; // once a frame, not once per view
        std::function<void(const BFSceneCamera& camera)> beginView;
        std::function<void(BFSceneCamera& camera)> draw;         // onto static geometry, also in mirrors
        std::function<void(BFSceneCamera& camera)> drawLate;     // over transparent parts
        std::function<void(BFSceneCamera& camera)> drawOverlays; // over the whole view
        std::function<void(BFSceneCamera& camera)> drawOnHands;  // over the player's hands and weapon
        std::function<void()> endView;
        std::function<void(BFSceneCamera& camera)> drawScreen; // over everything; see DrawScreenEffects
    };
    void SetSceneHooks(SceneHooks hooks) { mSceneHooks = std::move(hooks); }
    // Draws effects over the whole picture, including the weapons. On a split screen, RenderScene has already
    // drawn those of each view.
    void DrawScreenEffects();
    bool HasActiveSky() const;
    void SetFog(int view, bool isOn, int red, int green, int blue, float start, float end, float density);
    BFColor GetFogColor(int view) const { return mFogs[std::size_t(view)].color; }

    bool ShowsFirstPersonModel() const { return mShowsFirstPersonModel; } // the player's hands and weapon

    // Marks where the player has sent the team.
    void ShowWaypointIcon(bool show);
    void SetWaypointIconPosition(const BFVector3& point);

    // For trees of animated nodes. Each track is one of their animations.
    static void AdvanceNodeAnimations(BFXformObject& node, float time, bool evenHidden);
    static void GetAnimationLength(BFXformObject& node, float& length, float& longest, std::uint32_t track);
    static BFAnimatedXform* FindAnimationSet(BFXformObject& node); // the first one, or null
    static std::uint32_t GetAnimationTrackCount(BFXformObject& node);
    static void SetAnimationTrack(BFXformObject& node, std::uint32_t track);
    static bool GetLastTrackKey(BFXformObject& node, std::uint32_t track, BFQuaternion& rotation);
    static void SaveNodeStates(std::ostream& out, BFXformObject& node);
    static void LoadNodeStates(std::istream& in, BFXformObject& node);
    static void ApplyColorToGeometry(BFXformObject& node, const BFColor& color);
    // Called for the lights directly below a node of the map.
    using NodeCallback = void (*)(BFXformObject& node);
    void SetNodeCallbacks(NodeCallback first, NodeCallback second) { mNodeCallbacks = {first, second}; }
    void CallNodeCallbacks(const BFGroupNode& node) const;

    static const SurfaceMaterialRecord& GetSurfaceMaterial(std::uint32_t id); // 0 to 82; otherwise the first

protected:
    int InitHandlers() override;

private:
    struct Fog { // fog settings for one view
        bool isOn = false;
        BFColor color;
        float start = 0, end = 100, density = 1;
    };

    OzeDisplayMgr() = default;
    void ApplyTextureDetail(BFPerformanceType type, int detail);
    void LoadWaypointIcon();
    void AdvanceScene();
    void WarmUp();
    void UpdateListener(int view, int viewCount);
    void ShowBodyForPass();
    void HideBodyAfterPass();
    void DrawPass(std::size_t image, const Fog& fog);
    void DrawHands();
    void DrawWaypointIcon();
    void DrawFrameRate();

    std::pair<int, int> GetCoveredSize(); // in pixels
    std::pair<int, int> GetMenuSize();    // the menu picture's size, before it is stretched
    void HandleTakeScreenshot(const BFGameMessage& message);
    void HandleWindowFocus(const BFGameMessage& message);
    void HandleWindowActivation(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    void HandleCycleRenderMode(const BFGameMessage& message);
    void HandleMissionBuilt(const BFGameMessage&) { mIsMissionNew = true; }
    void KeepTexturesOfPeople(const BFGameMessage& message);
    void HandleStateChange(const BFGameMessage& message);
    void HandleFreezeWorld(const BFGameMessage& message);
    void ShowLoadingNotice(const BFGameMessage& message); // a saved game is about to be read
    void HandleToggleFirstPersonModel(const BFGameMessage& message);
    void PauseForOthers() const; // the player has switched to another window

    bool mIsInFront = true; // the game window is active
    bool mHasPlayBegun = false;
    bool mIsAbsenceTold = false; // a deferred message reports the inactive window
    bool mIsResetting = false;
    bool mWantsScreenshot = false;
    bool mShowsFirstPersonModel = true;
    bool mIsMissionNew = false; // no frame of the new mission has been drawn yet
    int mRenderMode = 2;        // see BFDirect3DRenderer::SetRenderMode
    float mFrameRate = 0, mCountedTime = 0;
    int mCountedFrames = 0;
    std::vector<BFRef<BFSurface>> mKeptTextures; // kept until the next mission's first frame
    std::array<Fog, 2> mFogs;
    std::array<float, 2> mViewZooms = {1, 1};
    BFXformObject* mOwnBody = nullptr;
    BFRef<BFGroupNode> mWaypointIcon; // null without its file
    std::array<NodeCallback, 2> mNodeCallbacks{};
    SceneHooks mSceneHooks;
    BoatMotion mBoatMotion;
};
