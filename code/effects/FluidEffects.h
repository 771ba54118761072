#pragma once

#include "code/effects/FluidPool.h"

#include <memory>

class BFXformObject;

// Fluids that pour out of objects, and the puddles they form.
class FluidEffects {
public:
    // The stream flows along the node's x axis, for as long as the node exists.
    static void StartStream(BFXformObject& leak, FluidPool::Fluid fluid, BFRoom& room);
    static void SetStreamSpeed(const BFXformObject& leak, float speed);
    void FeedPuddle(std::int32_t owner, FluidPool::Fluid fluid, BFRoom& room, float volume,
                    const BFVector3& point, const BFVector3& normal);

protected:
    FluidEffects() = default;
    void UpdatePuddles(float seconds);
    void DrawPuddles(BFCamera& camera);
    void ClearPuddles() { mPuddles.clear(); }

private:
    FluidPool* ClaimFluidPool(std::int32_t owner, FluidPool::Fluid fluid, BFRoom& room);

    std::vector<std::unique_ptr<FluidPool>> mPuddles;
};
