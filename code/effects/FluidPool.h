#pragma once

#include "common/code/effects/SpriteMesh.h"

class BFRoom;

// A puddle that grows as fluid pours in.
class FluidPool {
public:
    enum Fluid : std::uint32_t { kOil, kSoda, kWater, kWine, kFluidCount };

    explicit FluidPool(Fluid fluid);
    void Claim(std::int32_t owner, BFRoom& room); // clears the puddle if its owner changes
    void AddFluid(float volume, const BFVector3& point, const BFVector3& normal);
    void Update(float seconds);
    void Draw(BFCamera& camera);

    Fluid GetFluid() const { return mFluid; }
    std::int32_t GetOwner() const { return mOwner; } // -1: free
    bool IsSpreading() const { return mIsSpreading; }
    static BFColor GetColour(Fluid fluid);

private:
    struct Blob {
        BFVector3 position;
        BFMatrix3 rotation;
        BFColor colour;
        float volume = 0, size = 0, target = 0;
    };

    Fluid mFluid;
    std::int32_t mOwner = -1;
    BFRoom* mRoom = nullptr;
    SpriteMesh mSprites;
    std::vector<Blob> mBlobs;
    std::size_t mNext = 0; // the next blob to be overwritten when full
    bool mIsSpreading = false;
};
