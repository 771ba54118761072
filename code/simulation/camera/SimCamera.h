#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFGameMessage;
class BFSimRoom;
class SimHuman;

// What a player of this machine sees. It follows a human, by its id: people come and go.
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
    std::uint8_t GetView() const { return mSlot & 1; } // of a shared screen
    Mode GetMode() const { return mMode; }
    void SetViewMode(Mode mode) { mMode = mode; }
    const BFVector3& GetPosition() const { return mPosition; }
    const BFVector3& GetLookDirection() const { return mLookDirection; }
    BFVector3 GetRightVector() const { return mRight; }
    BFSimRoom* GetRoom() const { return mRoom; }

private:
    void HandleTakeControl(const BFGameMessage& message);

    void UpdateFollowerCameraMovement();
    void LookFromEyes();
    void SmoothHeight(float eye, float dt);
    bool FindRoom();
    void ShowToDisplay();

    std::uint8_t mSlot;
    Mode mMode = kEyes;
    std::int32_t mHuman = -1;
    std::int32_t mHiddenBody = -1; // while a picture is drawn
    BFVector3 mPosition, mLookDirection, mRight;
    float mFieldOfView;
    float mHeight = 0; // of the eyes, without the jolts of steps
    BFSimRoom* mRoom = nullptr;
};
