#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/effects/passes/HeatDistortion.h"
#include "common/code/effects/passes/TimedRemapQueue.h"

#include <memory>

class BFCamera;
class BFGameMessage;
class BFSceneCamera;
class PostProcessManager;
class SimHuman;

// What changes the finished picture of a view, or lies over it as on a lens.
class LensEffects {
public:
    void ResetScreenEffects();
    void RequestFlash(const BFVector3& point, float seconds); // blinds the player
    bool IsDistortionActive() const;
    void SetDistortion(bool on); // of a dazed player
    void SetDistortionStrength(float strength);
    void SetRedDotMask(bool on);
    void SetCameraFeed(bool on);
    void SetCameraFeedRecording(bool isOff); // its signal is disturbed
    bool IsMotionViewActive() const;
    void SetMotionView(bool on);

protected:
    LensEffects();
    ~LensEffects();

    void RegisterLensHandlers();
    void SetUpMissionLens();                 // for each mission; makes all that there is once
    void SnapGamma();                        // to the first picture of a mission
    void ResetLens(bool keepResources);      // after it
    void ReleaseLens();                      // before the display goes
    void UpdateLens(const BFCamera& camera); // once a frame
    void BeginLensView();                    // around the picture of the world
    void EndLensView();
    void DrawSceneOverlays(BFSceneCamera& camera);  // over the world, below the weapon in the hands
    void DrawScreenOverlays(BFSceneCamera& camera); // over all of it

private:
    struct Lens;

    void FollowPlayer(const SimHuman* player);
    void RequestOverlays(const BFCamera& camera, const SimHuman& player) const;
    void RequestFromParticles(const BFCamera& camera) const;
    void DrawMotionView(const BFCamera& camera);
    void HandleColourRemap(const BFGameMessage& message);
    void HandleHeatHaze(const BFGameMessage& message);
    void HandleDamage(const BFGameMessage& message);
    void HandleNewEyes(const BFGameMessage& message);

    std::unique_ptr<PostProcessManager> mPostProcess;
    std::unique_ptr<Lens> mLens;
    TimedRemapQueue mRemapQueue;
    std::optional<HeatDistortion::Horizon> mHorizon;
    bool mHasMotionView = false;
    BFString mRemapFile, mRemapTexture; // of the mission
};
