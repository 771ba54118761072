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

// Post-processing of a view, and overlays that lie on it as on a lens. Each player of a split screen has
// their own lens. Functions without a player use that of the view being drawn, or else the first one.
class LensEffects {
public:
    void ResetScreenEffects(std::size_t player);
    void RequestFlash(std::size_t player, const BFVector3& point, float seconds); // blinds the player
    void ExchangeFlashes(BFBinaryExchange& stream); // reads or writes a saved game
    bool IsDistortionActive() const;
    void SetDistortion(bool on); // the view is distorted while the player is dazed
    void SetDistortionStrength(float strength);
    void SetRedDotMask(bool on);
    void SetCameraFeed(bool on);
    void SetCameraFeedRecording(bool isOff); // shows a disturbed signal
    bool IsMotionViewActive() const;
    void SetMotionView(bool on);

protected:
    LensEffects();
    ~LensEffects();

    void RegisterLensHandlers();
    void SetUpMissionLens();                    // once per mission; creates the lenses on the first call
    void SnapGamma();                           // jumps to the brightness of the first frame
    void ResetLens();                           // after each mission
    void ReleaseLens();                         // before the display is destroyed, and for new mods
    void UpdateLens();                          // once per frame
    void BeginLensView(const BFCamera& camera); // before the world is drawn
    void EndLensView();
    void DrawSceneOverlays(BFSceneCamera& camera);  // over the world, below the player's weapon
    void DrawScreenOverlays(BFSceneCamera& camera); // over the whole view, below the interface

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
    std::array<std::unique_ptr<Lens>, 2> mLenses; // the second one is for a split screen
    std::array<TimedRemapQueue, 2> mRemapQueues;
    std::optional<HeatDistortion::Horizon> mHorizon;
    BFString mRemapFile, mRemapTexture; // the mission can replace both
};
