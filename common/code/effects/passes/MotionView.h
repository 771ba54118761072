#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class Actor;
class BFCamera;
class BFSceneNode;
class PostProcessManager;

// The motion sensor's view: a blue-grey picture in which everything that moves glows, even behind walls.
class MotionView {
public:
    struct Contact {
        Actor* actor;
        float distance, strength; // strength of its motion: 0 to 1
        bool isRed = false;
        BFSceneNode* weapon = nullptr; // held by the person; always red
    };

    MotionView();
    void Switch(bool on); // the views dissolve into each other
    void Reset();
    bool IsActive() const { return mStartTime.has_value(); }
    void Step(float speed, float turn); // the player's own motion, which causes noise
    void Draw(const BFCamera& camera, std::span<const Contact> contacts, PostProcessManager& passes);

private:
    bool Dissolve();
    void DrawContacts(const BFCamera& camera, std::span<const Contact> contacts);

    BFRef<BFSurface> mPicture; // half as wide and high as the screen
    LensMesh mPictureMesh, mNoiseMesh, mLinesMesh;
    BFRef<BFPCPrimitive> mGlow;
    std::optional<float> mStartTime; // time of the last switch
    bool mIsEnding = false;
    int mNoise = 0; // 0 to 255
};
