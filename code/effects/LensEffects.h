#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/effects/passes/HeatDistortion.h"
#include "common/code/effects/passes/TimedRemapQueue.h"

#include <memory>

class BFBinaryExchange;
class BFCamera;
class BFGameMessage;
class BFSceneCamera;
class PostProcessManager;
class SimHuman;

// What changes the finished picture of a view, or lies over it as on a lens. Each player of a split screen
// has a lens of his own; where none is named, it is that of the view which is being drawn, or else the first
// one.
class LensEffects {
public:
    void ResetScreenEffects(std::size_t player);
    void RequestFlash(std::size_t player, const BFVector3& point, float seconds); // blinds him
    void ExchangeFlashes(BFBinaryExchange& stream);                               // of a saved game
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
    void SetUpMissionLens();                    // for each mission; makes all that there is once
    void SnapGamma();                           // to the first picture of a mission
    void ResetLens(bool keepResources);         // after it
    void ReleaseLens();                         // before the display goes
    void UpdateLens();                          // once a frame
    void BeginLensView(const BFCamera& camera); // around the picture of the world
    void EndLensView();
    void DrawSceneOverlays(BFSceneCamera& camera);  // over the world, below the weapon in the hands
    void DrawScreenOverlays(BFSceneCamera& camera); // over all of it

private:
    struct Lens;

    Lens* GetLens() const;
    void FollowPlayer(Lens& lens, const SimHuman* player);
    static void RequestOverlays(Lens& lens, const BFCamera& camera, const SimHuman& player);
    static void RequestFromParticles(Lens& lens, const BFCamera& camera);
    void DrawMotionView(Lens& lens, const BFCamera& camera);
    void HandleColourRemap(const BFGameMessage& message);
    void HandleHeatHaze(const BFGameMessage& message);
    void HandleDamage(const BFGameMessage& message);
    void HandleNewEyes(const BFGameMessage& message);

    std::unique_ptr<PostProcessManager> mPostProcess;
    std::array<std::unique_ptr<Lens>, 2> mLenses; // the second one on a split screen
    std::array<TimedRemapQueue, 2> mRemapQueues;
    std::optional<HeatDistortion::Horizon> mHorizon;
    BFString mRemapFile, mRemapTexture; // of the mission
};
