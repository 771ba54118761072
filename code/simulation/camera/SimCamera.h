#pragma once

#include "code/simulation/camera/CameraShake.h"
#include "code/simulation/camera/RespawnChoice.h"
#include "code/simulation/camera/ScriptedCamera.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/framework/BFGameObject.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeInputContext.h"

#include <memory>
#include <optional>
#include <utility>

class BFContainer;
class BFGameMessage;
class BFSimRoom;
class FPWMotionControlMixer;
class OzeSimController;
class SimHuman;

// The view of a player on this machine. It follows a human by ID, as people come and go. The code is split by
// theme into the files SimCamera...cpp.
class SimCamera {
public:
    enum Mode : std::uint32_t {
        kEyes,
        kShoulder,
        kChase,
        kScriptedView,
        kFly,
        kOrbit,
        kSwingOut, // moves from the eyes to a position behind the person
        kDeathView,
        kObjectView,
        kRespawnView
    };
    struct View { // everything that is restored after a scripted scene
        BFVector3 mPosition;
        BFQuaternion mOrientation; // only of views that aren't bound to a human
        BFVector3 mLookDirection = OzeGameConstants::kForward;
        float mFieldOfView = OzeGameConstants::kFieldOfView;
        float mNear = 0, mFar = 0; // 0: those of the display
    };

    explicit SimCamera(std::uint8_t slot); // the player's slot
    ~SimCamera();
    SimCamera(const SimCamera&) = delete;
    SimCamera& operator=(const SimCamera&) = delete;

    // Called in this order in each frame. The world is drawn between the last two.
    void Update();
    void BeginFrame(); // hides the player's own body in first person
    void EndFrame();

    SimHuman* GetHuman() const; // null if there is none
    std::uint8_t GetSlot() const { return mSlot; }
    std::uint8_t GetView() const { return GetPlayerOfSlot(mSlot); } // 1: the second player in split screen
    Mode GetMode() const { return mMode; }
    const BFVector3& GetPosition() const { return mView.mPosition; }
    const BFVector3& GetLookDirection() const { return mView.mLookDirection; }
    BFVector3 GetRightVector() const { return mRight; }
    BFSimRoom* GetRoom() const { return mRoom; }
    void PlaceDisplay() const; // sets up the display's camera, which all cameras share

    // State for the HUD and the controls.
    OzeInputContext GetViewMode() const;
    bool IsFirstPersonView() const; // players see their own weapon
    FPWMotionControlMixer& GetWeaponView() { return *mWeaponView; }
    bool IsWeaponComingUp() const;                            // the player can't see through its sight yet
    bool IsMultiplayerSlotView() const;                       // spectating another player
    bool IsSinglePlayerView() const;                          // waiting to respawn
    float GetRespawnDelay() const { return mRespawn.mDelay; } // seconds until the respawn is forced
    static bool IsFlying() { return sIsFlying; }              // keys move a camera instead of its human

    // Messages
    void SetViewMode(Mode mode);
    void CycleViewMode();
    void ResetToFirstPerson();
    void StartDeathView(float length, const BFVector3& target); // below 0: no transition
    void StartRespawnView();
    void StartShake(float amplitude, float length, float period);
    bool IsShaking() const { return mShake.IsRunning(); }
    void ZoomIn();
    void ZoomOut();

    // For scripts
    void SetView(const View& view); // also finds the room
    const View& GetCurrentView() const { return mView; }
    void SetFieldOfView(float radians) { mView.mFieldOfView = mTargetFieldOfView = radians; }
    void SetOrientation(const BFQuaternion& orientation);
    void SetLookAtPoint(const BFVector3& point);
    bool FindRoom();

private:
    void HandleKey(const BFGameMessage& message);
    void HandleAxis(const BFGameMessage& message);
    void HandleTurn(const BFGameMessage& message);
    void HandleCycle(const BFGameMessage& message);
    void HandleZoom(const BFGameMessage& message);
    void HandleTakeControl(const BFGameMessage& message);
    void HandleSpectateSlot(const BFGameMessage& message);
    void HandleHumanSlotKnown(const BFGameMessage& message);
    void HandleResetView(const BFGameMessage& message);
    void HandleViewRequest(const BFGameMessage& message);
    void HandleTransition(const BFGameMessage& message);
    void HandleExplosion(const BFGameMessage& message);
    void HandleWeapon(const BFGameMessage& message);
    void HandleBeginCameraRespawnMode(const BFGameMessage& message);
    void HandleChooseZone(const BFGameMessage& message);
    void HandleCinematicEnd(const BFGameMessage& message);
    void ToggleScriptedMode(const BFGameMessage& message);
    void StartScript(const BFGameMessage& message);
    void ToggleOrbitMode(const BFGameMessage& message);
    void ToggleAttach(const BFGameMessage& message);
    void RecenterAttach(const BFGameMessage& message);
    void HandleConfirmRespawn(const BFGameMessage& message);

    // The frame
    void UpdateFollowerCameraMovement();
    void UpdateFieldOfView();
    Mode StepTransition(); // returns the mode to show: kSwingOut also on the way back
    void AddEffects();
    void RockWithBoat();
    void ShowToDisplay();
    void SetPlanes();
    void ResetPlanes();
    void ShowWeaponView(); // SimCameraWeapon.cpp
    void TellTransition(bool isRunning) const;
    void SetDisplayVisible(bool on);
    void GiveKeys() const;
    void SetZoom(float zoom);
    void SetKeys(std::uint8_t keys, bool on);
    bool IsFromPlayer(const BFGameMessage& message) const;
    bool IsForView(const BFGameMessage& message) const;

    // Views
    void LookFromEyes();
    bool FollowSlot(); // false if there is no player to watch
    void SmoothHeight(float eye);
    void KeepAboveFloor(const SimHuman& human);
    void LookOverShoulder();
    void Chase();
    void RunScript();
    void SwingOut();
    void LookAtKiller();
    void LookThroughObject();
    void LookFromZone();
    void Fly();
    void Orbit();
    bool PlaceFromAnchor(const BFVector3& anchor, const BFVector3& direction, float distance);
    float ChooseSide(const BFVector3& eye, const BFVector3& way, float length);
    BFSimRoom* GetRoomBehind(const BFVector3& from, const BFVector3& to, BFSimRoom* room) const;
    bool FindVantagePoint(const SimHuman& human, int candidate);
    int FindInsertionZones(std::uint8_t slot); // returns the player's side
    void RequestRespawn();
    static BFContainer* FindOpenMenu(); // the in-game menu, or null if closed
    OzeSimController* GetRidden() const;
    BFVector3 GetKeyMovement(const BFQuaternion& orientation) const;
    void MoveFreely(const BFVector3& way);

    enum Key : std::uint8_t { kForward = 1, kBack = 2, kLeft = 4, kRight = 8, kUp = 16, kDown = 32 };
    struct Transition {
        float GetShare() const { return mLength > 0 ? mTime / mLength : 1; } // completed part, from 0 to 1

        bool mIsRunning = false;
        float mTime = 0, mLength = 0;
        float mHeight = 0, mDistance = 0; // from the human to the camera behind
        std::int32_t mUsed = -1; // the object in use; a person must not be hidden by the human's back
        float mSide = 0;         // angle to the left; keeps a captive being freed in view
        BFVector3 mTarget;       // a death view looks from the direction of this point
    };
    struct Chasing {
        bool mIsLost = true; // a new camera position is needed
        int mCandidate = 6;  // the last position chosen around the human
        float mMoveTime = 0;
        std::optional<BFVector3> mTarget;
    };
    struct Covered { // the view to restore after a scene
        View mView;
        Mode mMode;
    };
    struct Ride { // a free view attached to an object
        std::int32_t mObject = -1;
        BFVector3 mOffset;
        BFQuaternion mOrientation;
    };

    static inline bool sIsFlying = false;

    std::uint8_t mSlot;
    std::uint8_t mFollowedSlot = BFGameObject::kNoSlot; // the player being spectated
    std::int32_t mHuman = -1;
    std::int32_t mHiddenBody = -1; // hidden while a frame is drawn
    bool mHidesDisplay = false;    // the HUD
    Mode mMode = kEyes;
    View mView;
    std::optional<Covered> mCovered;
    BFVector3 mUp = OzeGameConstants::kUp, mRight = OzeGameConstants::kRight;
    BFSimRoom* mRoom = nullptr;
    std::optional<std::pair<float, float>> mUsualPlanes; // near and far, while the view has planes of its own
    float mTargetFieldOfView = OzeGameConstants::kFieldOfView;
    float mZoom = 1;
    float mHeight = 0; // eye height, smoothed on stairs
    std::uint8_t mKeys = 0;
    Transition mTransition;
    Chasing mChase;
    Ride mRide;
    CameraShake mShake, mKick; // explosions cause mShake, the player's own weapon mKick
    ScriptedCamera mScript;
    RespawnChoice mRespawn;
    std::unique_ptr<FPWMotionControlMixer> mWeaponView; // the player's own arms
};
