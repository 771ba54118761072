#pragma once

#include "code/effects/FireRecord.h"
#include "code/effects/SpriteCluster.h"

#include <memory>
#include <vector>

class BFRoom;

// People and things that burn.
class FireEffects {
public:
    void SetOnFire(const SimHuman& human);
    static void BurnThing(BFXformObject& node, BFRoom* room, float seconds);
    void PutOut(const SimHuman& human);
    void AttachSpriteCluster(const BFRef<BFXformObject>& node);           // small flames, if any are free
    void SetSpriteClusterValue(const BFXformObject& node, float seconds); // they end then

protected:
    FireEffects() = default;
    void SetUpFires(); // once the display is there
    void UpdateFires(float seconds);
    void DrawFires(BFCamera& camera);
    void ClearFires();

private:
    FireRecord* FindFire(std::int32_t human) const; // null when he does not burn

    std::vector<std::unique_ptr<FireRecord>> mFires; // as many as have burnt at once
    std::vector<std::unique_ptr<SpriteCluster>> mClusters;
};
