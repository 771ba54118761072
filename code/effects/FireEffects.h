#pragma once

#include "code/effects/FireRecord.h"
#include "code/effects/SpriteCluster.h"

#include <memory>
#include <vector>

class BFBinaryExchange;
class BFRoom;

// Burning people and objects.
class FireEffects {
public:
    void SetOnFire(const SimHuman& human);
    static void BurnThing(BFXformObject& node, BFRoom* room, float seconds);
    void PutOut(const SimHuman& human);
    void ExchangeFires(BFBinaryExchange& stream);               // burning people in saved games
    void AttachSpriteCluster(const BFRef<BFXformObject>& node); // small flames, if a cluster is free
    void SetSpriteClusterValue(const BFXformObject& node, float seconds); // the flames end after this time

protected:
    FireEffects() = default;
    void SetUpFires(); // after the display is created
    void UpdateFires(float seconds);
    void DrawFires(BFCamera& camera);
    void ClearFires();

private:
    FireRecord* FindFire(std::int32_t human) const; // null if not burning
    FireRecord& GetFire(const SimHuman& human);     // a free one if not burning yet

    std::vector<std::unique_ptr<FireRecord>> mFires; // free ones are reused
    std::vector<std::unique_ptr<SpriteCluster>> mClusters;
};
