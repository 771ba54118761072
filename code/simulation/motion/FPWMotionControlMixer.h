#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "common/code/animation/CharacterLight.h"

class BFGameMessage;
class BFGroupNode;
class Item;

// The player's own arms and weapon in first-person view. They have a smaller set of motions of their own and
// are drawn in front of the camera.
class FPWMotionControlMixer : public MotionControlMixer {
public:
    explicit FPWMotionControlMixer(std::size_t view); // 1: the second player in split screen
    ~FPWMotionControlMixer() override;

    void Follow(const SimHuman& human); // shows this person's arms
    void Update(float seconds);
    void LookAway() { mIsWatched = false; } // the next Update restarts from the person's current action
    void PlaceBefore(const BFVector3& eye, const BFVector3& look); // in world space
    void SetShown(bool on);
    void HandleMessage(const BFGameMessage& message); // for the person shown; see FPWMotionListener.cpp
    bool HasNoArms() const { return !mManager.GetCharacter(0, 0); }
    bool IsAtEye() const; // whether the weapon is fully raised for aiming

    const char* GetControllerName(std::size_t slot) const override;
    BFGroupNode& GetNode() const { return *mNode; }
    bool GetPointInView(const char* attachment, BFVector3& position) const; // false if the weapon has none

    // For controllers.
    MotionController::Handlers AssignMotionStates(std::size_t slot) const override;
    void StartController(ViewMotionSlot slot, bool on, bool fades = true); // also stops the slots it forbids
    void StartFire(bool on, bool fades);
    void MoveOrRest();
    void FireOrRest(); // resumes automatic fire if the trigger is still held
    void StartItemOverlays();
    void PutRamAway();

private:
    void HandleActionEvent(const BFGameMessage& message);
    void HandleZoom(const BFGameMessage& message);

    void ReadFacts();
    void ShowHands();
    void ChooseItemModel();
    void TakeRam();
    void PlaceRam();
    bool IsBusy(std::initializer_list<ViewMotionSlot> slots) const;

    const std::size_t mView;
    std::int32_t mHuman = -1;
    int mItem = -1, mArms = -1; // indices in OzeUIDataMgr
    BFRef<Item> mWeapon;        // held, so that no other item can reuse its address
    bool mIsAimed = false, mIsWatched = false;
    BFRef<BFGroupNode> mNode;
    BFRef<BFGroupNode> mRam; // held in the left hand, or null
    CharacterLight mLight;
    bool mIsShown = false;
};
