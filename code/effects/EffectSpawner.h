#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/effects/EffectManager.h"

class BFGameMessage;
class BFGroupNode;
class BFSimRoom;

struct SpawnPlace { // in world space, or relative to the node that the effect follows
    BFVector3 position;
    BFQuaternion orientation;
    BFXformObject* node = nullptr;
    BFRoom* room = nullptr;
};
struct EffectLasting {
    bool isKept = false;  // belongs to the map
    bool isSaved = false; // written to saved games
};

// Starts effects from their definitions: for maps, missions, models, explosions and bullets.
class EffectSpawner {
public:
    EffectManager& GetEffects() { return mEffects; }
    const EffectManager& GetEffects() const { return mEffects; }
    int FindEffectIndex(const BFString& name);                    // index of a composite, or -1
    BaseEffectData* FindDefinition(std::string_view text);        // prepared, or null; ignores any parameters
    ParticleEffect* CreateEffect(const ParticleRequest& request); // lit by its room

    // Starts an effect with the parameters that follow the first comma of the text: "pipe_steam,scale=2".
    void SpawnEffect(BaseEffectData& definition, const BFString& text, const SpawnPlace& place,
                     const EffectLasting& lasting = {});
    // Starts all parts of a composite at one place and returns their number.
    int SpawnComposite(const EffectPlace& place, int composite, bool isPooled = true);
    int SpawnComposite(const EffectPlace& place, const BFString& name, bool isPooled = true)
    {
        return SpawnComposite(place, FindEffectIndex(name), isPooled);
    }
    // Starts the effects that a model's helper points name after the prefix. `follows`: moves them with it.
    void SpawnModelEffects(BFGroupNode& model, BFRoom* room, const EffectLasting& lasting,
                           std::string_view prefix, bool follows);
    void PrepareModelEffects(BFGroupNode& model); // loads their resources
    void SetUpMapEffects();                       // once a map is loaded

    void AddImpactDecal(const BFVector3& point, const BFVector3& normal, int material, BFRoom* room);
    void FireTracer(const BFVector3& from, const BFVector3& to);
    void SpawnPuddleSplash(const BFVector3& point, const BFVector3& direction, BFRoom* room, bool isStrong);
    void EjectMinigunShells(BFXformObject& node, const BFVector3& position, BFRoom* room);
    // Breaks the model into its triangles, which fly away from the hit point.
    void ShatterModel(BFGroupNode& model, BFRoom& room, const BFVector3& hitPoint, float push);
    void SpawnFlareEffect(BFXformObject& node, BFRoom* room); // burns for a while
    void SpawnLockFuserEffect(BFXformObject& node, BFRoom* room);
    // Smoke that hides people. The key is the id of the object that releases it.
    void AddSmokeCloud(int key, const BFVector3& position, BFRoom* room);
    bool MovePersistentEffect(int key, const BFVector3& position); // false if it has ended
    // Whether the smoke between two points reaches the threshold. AI sees through up to 0.5.
    bool IsPointObscured(const BFVector3& from, const BFVector3& to, float threshold) const
    {
        return mEffects.GetObscurity(from, to, threshold) >= threshold;
    }

    // Turns on the lamp of an object, or off if there is no colour.
    void ShowLamp(BFXformObject& node, const BFVector3& position, const char* definition,
                  const std::optional<BFColor>& colour);
    LightHaloEffect* AddHalo(const char* definition, const EffectPlace& place); // turned on; null on failure

protected:
    EffectSpawner() = default;
    void RegisterSpawnHandlers();
    void LoadDefinitions(); // preloads what the game always needs
    void SetUpSmoke();      // once per mission

private:
    // EffectSpawnerMessages.cpp
    void HandleExplosionEffect(const BFGameMessage& message);
    void HandleImpactDecal(const BFGameMessage& message);
    void HandlePrepareEffects(const BFGameMessage& message);
    void HandleSpawnNamedEffect(const BFGameMessage& message);
    void HandleParticleDetail(const BFGameMessage& message);

    void ScorchRoom(const BFVector3& position, const BFSimRoom& room, float size);
    void FlashRoom(const BFVector3& position, BFRoom& room);

    void PrepareAlways(const BFString& name);
    void SpawnSimple(BaseEffectData& definition, const BFString& text, const SpawnPlace& place,
                     const EffectLasting& lasting);

    EffectManager mEffects;
};
