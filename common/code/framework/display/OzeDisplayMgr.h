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

// What people walk on; decals and steps go by it.
struct SurfaceMaterialRecord {
    std::uint32_t id;
};

// The game's display: follows the player's options and the state of the device, and draws the world as each
// player sees it.
class OzeDisplayMgr : public BFDisplayMgr {
public:
    static OzeDisplayMgr* Create(); // the one there is, made on the first call
    static OzeDisplayMgr* Get();

    int InitDisplay(bool forceWindowed) override;
    void ApplyVideoOptions();
    void ApplyBrightness();
    void SetReflectionMode(int mode); // 0 none to 4 all
    void SetDisplayMode(int width, int height);
    void SetMenuMode();    // for screens that need room
    bool SuitsMenus();     // as it is: they have room, and letters that one can read
    void SetMissionMode(); // as large as the player has chosen: in full screen in the monitor's shape
    // At least 1024 x 768, in the shape of the window. In full screen the picture is stretched over it.
    static std::pair<int, int> GetMenuSize(int width, int height, bool isFullScreen);
    void SetSplitViewport(int view, int viewCount); // on a shared screen
    // The model itself, also of a ".pob" file that holds one. The first caller gets the one in the cache, the
    // others copies.
    BFRef<BFModelNode> GetModel(const BFString& name, bool isPlain, bool isShared);
    void HandleDeviceLost(); // resets the device when it needs that and allows it
    void EndFrame() override;
    void Notify(std::int32_t what) override;
    void Release() override;

    // Where a player looks from. What is set takes effect with RefreshCamera, which also finds what is in
    // view.
    float GetCameraFOV() { return GetCamera().mFieldOfView; }
    void SetCameraFOV(float radians) { GetCamera().mFieldOfView = radians; }
    float GetCameraZoom(); // how much larger things are than to the bare eye
    float GetViewZoom(std::size_t view) const { return mViewZooms[view]; } // in the last picture
    bool MayBeSeen(const BFSphere& sphere); // for what is only worth making then
    BFVector3 GetCameraPosition() { return GetCamera().mEye; }
    void SetCameraPosition(const BFVector3& position) { GetCamera().mEye = position; }
    void SetCameraOrientation(const BFQuaternion& rotation)
    {
        GetCamera().mOrientation = rotation.ToMatrix3();
    }
    void SetCameraLookDirection(const BFVector3& local) { GetCamera().mLookDirection = local; }
    void SetCameraUpVector(const BFVector3& local) { GetCamera().mUp = local; }
    void SetCameraRoom(BFRoom* room) { GetCamera().mRoom = room; }
    void SetCameraScene() { GetCamera().mRoom = nullptr; } // in the map that is loaded now, in no room yet
    float GetNearPlane() { return GetCamera().mNear; }
    float GetFarPlane() { return GetCamera().mFar; }
    void SetNearPlane(float distance) { GetCamera().mNear = distance; }
    void SetFarPlane(float distance) { GetCamera().mFar = distance; }
    void FitCameraToWindow(bool full); // false: the viewport stays
    void ResetCamera();
    void RefreshCamera();
    struct BoatMotion { // for maps that are a ship
        bool isOn = false;
        float roll = 0, heading = 0; // radians: how far it leans, and which way
        float period = 1;            // seconds
        float lift = 0;
    };
    void SetBoatMotion(const BoatMotion& motion) { mBoatMotion = motion; }
    const BoatMotion& GetBoatMotion() const { return mBoatMotion; } // for whoever stands on it

    // Out of which one looks. It is hidden, but one sees oneself in mirrors. Null: there is none.
    void SetOwnBody(BFXformObject* body) { mOwnBody = body; }

    // After RefreshCamera: draws the map as one of the players sees it. On a shared screen the views follow
    // each other, from 0 on.
    void RenderScene(bool keepsPanels, int view, int viewCount);
    // The part of the effects in the picture of a view, in the order in which they are called. Any may be
    // empty.
    struct SceneHooks {
        std::function<void(const BFSceneCamera& camera)> update; // once a frame, however many look on
        std::function<void(const BFSceneCamera& camera)> beginView;
        std::function<void(BFSceneCamera& camera)> draw;     // in each image, mirrors too: onto what stands
        std::function<void(BFSceneCamera& camera)> drawLate; // over what one sees through
        std::function<void(BFSceneCamera& camera)> drawOverlays; // over the whole view
        std::function<void(BFSceneCamera& camera)> drawOnHands;  // and over the weapon in them
        std::function<void()> endView;
        std::function<void(BFSceneCamera& camera)> drawScreen; // over all; see DrawScreenEffects
    };
    void SetSceneHooks(SceneHooks hooks) { mSceneHooks = std::move(hooks); }
    // Over the whole picture, and the weapons in it. On a split screen each view has had its own before.
    void DrawScreenEffects();
    bool HasActiveSky() const;
    void SetFog(int view, bool isOn, int red, int green, int blue, float start, float end, float density);
    BFColor GetFogColor(int view) const { return mFogs[std::size_t(view)].color; }

    bool ShowsFirstPersonModel() const { return mShowsFirstPersonModel; } // the weapon in his hands

    // Shows where the player has sent his team.
    void ShowWaypointIcon(bool show);
    void SetWaypointIconPosition(const BFVector3& point);

    // For trees of nodes that move by themselves. A track is one of the ways in which they can.
    static void AdvanceNodeAnimations(BFXformObject& node, float time, bool evenHidden);
    static void GetAnimationLength(BFXformObject& node, float& length, float& longest, std::uint32_t track);
    static BFAnimatedXform* FindAnimationSet(BFXformObject& node); // the first one, or null
    static std::uint32_t GetAnimationTrackCount(BFXformObject& node);
    static void SetAnimationTrack(BFXformObject& node, std::uint32_t track);
    static bool GetLastTrackKey(BFXformObject& node, std::uint32_t track, BFQuaternion& rotation);
    static void SaveNodeStates(std::ostream& out, BFXformObject& node);
    static void LoadNodeStates(std::istream& in, BFXformObject& node);
    static void ApplyColorToGeometry(BFXformObject& node, const BFColor& color);
    // What the simulation wants to know of the lights right below a node of the map.
    using NodeCallback = void (*)(BFXformObject& node);
    void SetNodeCallbacks(NodeCallback first, NodeCallback second) { mNodeCallbacks = {first, second}; }
    void CallNodeCallbacks(const BFGroupNode& node) const;

    static const SurfaceMaterialRecord& GetSurfaceMaterial(std::uint32_t id); // 0 to 82; else the first

protected:
    int InitHandlers() override;

private:
    struct Fog { // of a view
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
    std::pair<int, int> GetMenuSize();    // of their picture there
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
    void PauseForOthers() const; // the player has gone to another window

    bool mIsInFront = true; // of other programs' windows
    bool mHasPlayBegun = false;
    bool mIsAbsenceTold = false; // with the next update, to those whom the mission's start has reset
    bool mIsResetting = false;
    bool mWantsScreenshot = false;
    bool mShowsFirstPersonModel = true;
    bool mIsMissionNew = false; // nothing of it has been drawn
    int mRenderMode = 2;        // of BFDirect3DRenderer
    float mFrameRate = 0, mCountedTime = 0;
    int mCountedFrames = 0;
    std::vector<BFRef<BFSurface>> mKeptTextures; // from the end of a mission until the next one is seen
    std::array<Fog, 2> mFogs;
    std::array<float, 2> mViewZooms = {1, 1};
    BFXformObject* mOwnBody = nullptr;
    BFRef<BFGroupNode> mWaypointIcon; // null without its file
    std::array<NodeCallback, 2> mNodeCallbacks{};
    SceneHooks mSceneHooks;
    BoatMotion mBoatMotion;
};
