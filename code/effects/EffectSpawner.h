#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/effects/EffectManager.h"

class BFGameMessage;
class BFGroupNode;
class BFSimRoom;

struct SpawnPlace { // in the world, or in the frame of the node that the effect follows
    BFVector3 position;
    BFQuaternion orientation;
    BFXformObject* node = nullptr;
    BFRoom* room = nullptr;
};
struct EffectLasting {
    bool isKept = false;  // belongs to the map
    bool isSaved = false; // in saved games
};

// Starts effects from their definitions: what maps, missions and models name, and what explosions and bullets
// make.
class EffectSpawner {
public:
    EffectManager& GetEffects() { return mEffects; }
    const EffectManager& GetEffects() const { return mEffects; }
    int FindEffectIndex(const BFString& name);                    // of a composite; -1 when there is none
    BaseEffectData* FindDefinition(std::string_view text);        // that it begins with, prepared; or null
    ParticleEffect* CreateEffect(const ParticleRequest& request); // in the light of its room

    // One definition, changed by what stands behind the text's first comma: "pipe_steam,scale=2".
    void SpawnEffect(BaseEffectData& definition, const BFString& text, const SpawnPlace& place,
                     const EffectLasting& lasting = {});
    // All its parts at one place. Answers how many there are.
    int SpawnComposite(const EffectPlace& place, int composite, bool isPooled = true);
    int SpawnComposite(const EffectPlace& place, const BFString& name, bool isPooled = true)
    {
        return SpawnComposite(place, FindEffectIndex(name), isPooled);
    }
    // What the helper points of a model name after the prefix. They follow it, or stay where they begin.
    void SpawnModelEffects(BFGroupNode& model, BFRoom* room, const EffectLasting& lasting,
                           std::string_view prefix, bool follows);
    void PrepareModelEffects(BFGroupNode& model); // loads what they need
    void SetUpMapEffects();                       // once a map is loaded

    void AddImpactDecal(const BFVector3& point, const BFVector3& normal, int material, BFRoom* room);
    void FireTracer(const BFVector3& from, const BFVector3& to);
    void SpawnPuddleSplash(const BFVector3& point, const BFVector3& direction, BFRoom* room, bool isStrong);
    void EjectMinigunShells(BFXformObject& node, const BFVector3& position, BFRoom* room);
    // Its triangles fly apart, away from where it was hit.
    void ShatterModel(BFGroupNode& model, BFRoom& room, const BFVector3& hitPoint, float push);
    void SpawnFlareEffect(BFXformObject& node, BFRoom* room); // burns for a while
    void SpawnLockFuserEffect(BFXformObject& node, BFRoom* room);
    // Smoke that hides people. The key is the id of what it comes from.
    void AddSmokeCloud(int key, const BFVector3& position, BFRoom* room);
    bool MovePersistentEffect(int key, const BFVector3& position); // false when it is over
    // Whether the smoke between two points hides as much as the threshold: AI sees up to 0.5.
    bool IsPointObscured(const BFVector3& from, const BFVector3& to, float threshold) const
    {
        return mEffects.GetObscurity(from, to, threshold) >= threshold;
    }

    // The lamp of a thing. Without a colour it is off.
    void ShowLamp(BFXformObject& node, const BFVector3& position, const char* definition,
                  const std::optional<BFColor>& colour);
    LightHaloEffect* AddHalo(const char* definition, const EffectPlace& place); // on; null when there is none

protected:
    EffectSpawner() = default;
    void RegisterSpawnHandlers();
    void LoadDefinitions(); // with all that the game always needs
    void SetUpSmoke();      // for a mission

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
