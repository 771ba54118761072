#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class Actor;
class BFCamera;
class BFSceneNode;
class PostProcessManager;

// What the motion sensor shows: a blue-grey picture, in which all that moves glows, even behind walls.
class MotionView {
public:
    struct Contact {
        Actor* actor;
        float distance, strength; // from 0 to 1: how much it moves
        bool isRed = false;
        BFSceneNode* weapon = nullptr; // in his hands: that is always red
    };

    MotionView();
    void Switch(bool on); // it dissolves into what one saw before
    void Reset();
    bool IsActive() const { return mStartTime.has_value(); }
    void Step(float speed, float turn); // of the player himself, who disturbs it
    void Draw(const BFCamera& camera, std::span<const Contact> contacts, PostProcessManager& passes);

private:
    bool Dissolve();
    void DrawContacts(const BFCamera& camera, std::span<const Contact> contacts);

    BFRef<BFSurface> mPicture; // half as wide and high as the screen
    LensMesh mPictureMesh, mNoiseMesh, mLinesMesh;
    BFRef<BFPCPrimitive> mGlow;
    std::optional<float> mStartTime; // of the last switch
    bool mIsEnding = false;
    int mNoise = 0; // 0 to 255
};
