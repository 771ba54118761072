#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class BFCamera;
class ParticleEffect;
class PostProcessManager;

// Makes the picture shimmer behind hot air, and along the horizon if the map asks for it.
class HeatDistortion {
public:
    explicit HeatDistortion(const PostProcessManager& passes);

    struct Horizon { // a strip in front of the player
        float height = 0, radius = 0, opacity = 0;
    };
    std::optional<Horizon> mHorizon;

    void Draw(const BFCamera& camera, std::span<ParticleEffect* const> effects, float seconds,
              PostProcessManager& passes);

private:
    void DrawHorizon(const BFCamera& camera) const;

    LensMesh mScreen;
    BFRef<BFPCPrimitive> mMask;
    BFRef<BFSurface> mCurve; // how the horizon fades upwards
    BFVector2 mShift{};      // current offset of the noise
};
