#pragma once

#include "code/effects/EffectSpawner.h"
#include "code/effects/FireEffects.h"
#include "code/effects/FluidEffects.h"
#include "code/effects/GlassEffects.h"
#include "code/effects/GroundEffects.h"
#include "code/effects/GuideEffects.h"
#include "code/effects/LensEffects.h"
#include "code/effects/RoomFog.h"
#include "code/effects/RoomLights.h"
#include "code/effects/SurfaceMarks.h"
#include "code/effects/WeaponEffects.h"
#include "code/effects/WeatherEffects.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

// The game's access to effects. Every machine creates its own, from messages that all machines receive. Each
// base class handles one subject, with its own state and messages; this class combines them and calls them
// for each mission and frame.
class OzeEffectsMgr : public BFRunnable,
                      public BFSingleton<OzeEffectsMgr>,
                      public EffectSpawner,
                      public RoomLights,
                      public RoomFog,
                      public SurfaceMarks,
                      public WeaponEffects,
                      public FireEffects,
                      public GlassEffects,
                      public FluidEffects,
                      public GroundEffects,
                      public GuideEffects,
                      public WeatherEffects,
                      public LensEffects {
public:
    ~OzeEffectsMgr() override;

    void Update() override;                  // most effects are updated when a frame is drawn
    void Notify(std::int32_t what) override; // the mission has ended; non-zero: the same map follows
    void Release() override;
    void ReloadDefinitions(); // between missions
    const char* GetName() const override { return "Effects"; }
    std::uint16_t GetClassID() const override { return 34; }
    void ReadBin(std::istream& in) override; // in OzeEffectsMgrSave.cpp
    void WriteBin(std::ostream& out) const override;

protected:
    int InitHandlers() override;
    int InitFinish() override;

private:
    friend class BFSingleton<OzeEffectsMgr>;

    OzeEffectsMgr() = default;
    void HandleGameStateChanging(const BFGameMessage& message);
    void HandleMissionBuilt(const BFGameMessage& message);
    void CleanUp(bool keepsResources);

    // The steps of drawing a frame, in OzeEffectsMgrFrame.cpp.
    void AddToPictures();
    void UpdateEffects(const BFSceneCamera& camera);
    void BeginView(const BFSceneCamera& camera);
    static bool AreEffectsDrawn();
    void DrawScene(BFSceneCamera& camera);
    void DrawLate(BFSceneCamera& camera);
    void EndView();
};
