#pragma once

#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

// A few small flames that rise from an object and move with it.
class SpriteCluster {
public:
    SpriteCluster();
    void Attach(const BFRef<BFXformObject>& node);
    void Release();
    bool IsOn(const BFXformObject& node) const { return mNode.Get() == &node; }
    bool IsInUse() const { return bool(mNode); }
    void SetTimeLeft(float seconds) { mTimeLeft = seconds; } // negative: endless
    void Update(float seconds);
    void Draw(BFCamera& camera);

private:
    struct Flame {
        BFVector3 position;
        float speed, life; // speed: upwards; life: seconds
        float angle, spin;
    };
    void Place(Flame& flame) const;

    static constexpr std::size_t kCount = 15;
    EffectFrames mLook{"oze_fx_fire_type3.bfb", EffectFrames::kInSpace};
    SpriteMesh mSprites{SpriteMesh::kFlat, kCount};
    BFRef<BFXformObject> mNode; // null: free
    BFVector3 mPosition;
    std::array<Flame, kCount> mFlames{};
    float mTimeLeft = -1;
};
