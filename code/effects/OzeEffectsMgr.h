#pragma once

#include "common/code/effects/EffectManager.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

class BFGameMessage;

// The game's door to effects. They change nothing in the game: every machine makes its own, from the messages
// that all of them get.
class OzeEffectsMgr : public BFRunnable, public BFSingleton<OzeEffectsMgr> {
public:
    ~OzeEffectsMgr() override;

    int FindEffectIndex(const BFString& name); // of a composite; -1 when there is none
    // All its parts at one place. Answers how many there are.
    int SpawnComposite(const BFVector3& position, const BFVector3& direction, int composite);
    // One definition, changed by what stands behind the text's first comma: "pipe_steam,scale=2".
    void SpawnEffect(BaseEffectData& definition, const BFString& text, const BFVector3& position,
                     const BFVector3& direction);
    void AddImpactDecal(const BFVector3& point, const BFVector3& normal, int material);
    EffectManager& GetEffects() { return mEffects; }

    void Notify(std::int32_t what) override;
    const char* GetName() const override { return "Effects"; }
    std::uint16_t GetClassID() const override { return 34; }

protected:
    int InitHandlers() override;
    int InitFinish() override;

private:
    friend class BFSingleton<OzeEffectsMgr>;

    OzeEffectsMgr() = default;
    void HandleExplosionEffect(const BFGameMessage& message);
    void HandleImpactDecal(const BFGameMessage& message);
    void HandlePrepareEffects(const BFGameMessage& message);
    void HandleSpawnNamedEffect(const BFGameMessage& message);
    void PrepareEffect(const BFString& name); // loads what it needs, for all missions

    EffectManager mEffects;
};
