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

// What a player of this machine sees. It follows a human, by its id: people come and go. Each theme has its
// operations here and their code in a file of its own, SimCamera...cpp.
class SimCamera {
public:
    enum Mode : std::uint32_t {
        kEyes,
        kShoulder,
        kChase,
        kScriptedView,
        kFly,
        kOrbit,
        kSwingOut, // from the eyes to a place behind
        kDeathView,
        kObjectView,
        kRespawnView
    };
    struct View { // all that a script gives back when it is done
        BFVector3 mPosition;
        BFQuaternion mOrientation; // of those that are not bound to a human
        BFVector3 mLookDirection = OzeGameConstants::kForward;
        float mFieldOfView = OzeGameConstants::kFieldOfView;
        float mNear = 0, mFar = 0; // 0: the display's own
    };

    explicit SimCamera(std::uint8_t slot); // the player's
    ~SimCamera();
    SimCamera(const SimCamera&) = delete;
    SimCamera& operator=(const SimCamera&) = delete;

    // For each picture, in this order. Between the last two the world is drawn.
    void Update();
    void BeginFrame(); // hides the body that one looks out of
    void EndFrame();

    SimHuman* GetHuman() const; // null when it follows none
    std::uint8_t GetSlot() const { return mSlot; }
    std::uint8_t GetView() const { return GetPlayerOfSlot(mSlot); } // of a shared screen
    Mode GetMode() const { return mMode; }
    const BFVector3& GetPosition() const { return mView.mPosition; }
    const BFVector3& GetLookDirection() const { return mView.mLookDirection; }
    BFVector3 GetRightVector() const { return mRight; }
    BFSimRoom* GetRoom() const { return mRoom; }
    void PlaceDisplay() const; // where it looks from; all cameras share that of the display

    // What the display and the keys ask.
    OzeInputContext GetViewMode() const;
    bool IsFirstPersonView() const; // he sees his own weapon
    FPWMotionControlMixer& GetWeaponView() { return *mWeaponView; }
    bool IsWeaponComingUp() const;                            // he doesn't see through its sight yet
    bool IsMultiplayerSlotView() const;                       // he watches another player
    bool IsSinglePlayerView() const;                          // he waits to come back
    float GetRespawnDelay() const { return mRespawn.mDelay; } // seconds until then he has to
    static bool IsFlying() { return sIsFlying; }              // keys move a camera instead of its human

    // Messages
    void SetViewMode(Mode mode);
    void CycleViewMode();
    void ResetToFirstPerson();
    void StartDeathView(float length, const BFVector3& target); // below 0: at once
    void StartRespawnView();
    void StartShake(float amplitude, float length, float period);
    bool IsShaking() const { return mShake.IsRunning(); }
    void ZoomIn();
    void ZoomOut();

    // For scripts
    void SetView(const View& view); // with the room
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
    Mode StepTransition(); // answers what is shown: on its way back still the way out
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
    bool FollowSlot(); // false: there is nobody to see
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
    int FindInsertionZones(std::uint8_t slot); // of this player's side, which it answers
    void RequestRespawn();
    static BFContainer* FindOpenMenu(); // over the mission; or null
    OzeSimController* GetRidden() const;
    BFVector3 GetKeyMovement(const BFQuaternion& orientation) const;
    void MoveFreely(const BFVector3& way);

    enum Key : std::uint8_t { kForward = 1, kBack = 2, kLeft = 4, kRight = 8, kUp = 16, kDown = 32 };
    struct Transition {
        float GetShare() const { return mLength > 0 ? mTime / mLength : 1; } // that is done

        bool mIsRunning = false;
        float mTime = 0, mLength = 0;
        float mHeight = 0, mDistance = 0; // of the place behind
        std::int32_t mUsed = -1;          // what he works at; of a person his back would hide all
        float mSide = 0;                  // where it stands then: an angle to the left
        BFVector3 mTarget;                // of a death view
    };
    struct Chasing {
        bool mIsLost = true; // a new place is due
        int mCandidate = 6;  // of the places round a human, the last one taken
        float mMoveTime = 0;
        std::optional<BFVector3> mTarget;
    };
    struct Covered { // by a scene: what he sees after it
        View mView;
        Mode mMode;
    };
    struct Ride { // of a free view on a thing
        std::int32_t mObject = -1;
        BFVector3 mOffset;
        BFQuaternion mOrientation;
    };

    static inline bool sIsFlying = false;

    std::uint8_t mSlot;
    std::uint8_t mFollowedSlot = BFGameObject::kNoSlot; // whom he watches
    std::int32_t mHuman = -1;
    std::int32_t mHiddenBody = -1; // while a picture is drawn
    bool mHidesDisplay = false;    // of his health and weapons
    Mode mMode = kEyes;
    View mView;
    std::optional<Covered> mCovered;
    BFVector3 mUp = OzeGameConstants::kUp, mRight = OzeGameConstants::kRight;
    BFSimRoom* mRoom = nullptr;
    std::optional<std::pair<float, float>> mUsualPlanes; // near and far, while a view with its own is drawn
    float mTargetFieldOfView = OzeGameConstants::kFieldOfView;
    float mZoom = 1;
    float mHeight = 0; // of the eyes, without the jolts of steps
    std::uint8_t mKeys = 0;
    Transition mTransition;
    Chasing mChase;
    Ride mRide;
    CameraShake mShake, mKick; // of explosions, of his own gun
    ScriptedCamera mScript;
    RespawnChoice mRespawn;
    std::unique_ptr<FPWMotionControlMixer> mWeaponView; // his own hands
};
