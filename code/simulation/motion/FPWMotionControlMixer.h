#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "common/code/animation/CharacterLight.h"

class BFGameMessage;
class BFGroupNode;
class Item;

// The arms and the weapon that a player sees of himself. They have a smaller set of motions of their own, and
// stand before his eyes.
class FPWMotionControlMixer : public MotionControlMixer {
public:
    explicit FPWMotionControlMixer(std::size_t view); // 1: the second player of a shared screen
    ~FPWMotionControlMixer() override;

    void Follow(const SimHuman& human); // whose hands they are
    void Update(float seconds);
    void LookAway() { mIsWatched = false; } // what they do now is over when he looks again
    void PlaceBefore(const BFVector3& eye, const BFVector3& look); // the eye, in the world
    void SetShown(bool on);
    void HandleMessage(const BFGameMessage& message); // of that human, in FPWMotionListener.cpp
    bool HasNoArms() const { return !mManager.GetCharacter(0, 0); }
    bool IsAtEye() const; // the weapon, when he aims

    const char* GetControllerName(std::size_t slot) const override;
    BFGroupNode& GetNode() const { return *mNode; }
    bool GetPointInView(const char* attachment, BFVector3& position) const; // of the weapon; false: none

    // For controllers.
    MotionController::Handlers AssignMotionStates(std::size_t slot) const override;
    void StartController(ViewMotionSlot slot, bool on, bool fades = true); // in place of walking or standing
    void StartFire(bool on, bool fades);
    void MoveOrRest();
    void FireOrRest(); // he may have held the trigger all the way to the sight
    void StartItemOverlays();
    void PutRamAway();

private:
    void HandleActionEvent(const BFGameMessage& message);
    void HandleZoom(const BFGameMessage& message);
    void LeaveSight();

    void ReadFacts();
    void ShowHands();
    void ChooseItemModel();
    void TakeRam();
    void PlaceRam();
    bool IsBusy(std::initializer_list<ViewMotionSlot> slots) const;

    const std::size_t mView;
    std::int32_t mHuman = -1;
    int mItem = -1, mArms = -1; // numbers of OzeUIDataMgr
    BFRef<Item> mWeapon;        // that they show; held, or the next one might get its address
    bool mIsAimed = false, mIsWatched = false;
    BFRef<BFGroupNode> mNode;
    BFRef<BFGroupNode> mRam; // in the left hand; null: it holds none
    CharacterLight mLight;
    bool mIsShown = false;
};
