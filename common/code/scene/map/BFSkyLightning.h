#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"

#include <array>

// The lightning of a sky. A strike has several flashes, behind or in front of the clouds, and bolts.
class BFSkyLightning {
public:
    struct Definition {                  // where and how it strikes
        BFVector3 direction = {3, 0, 0}; // its length is the distance
        BFColor colour;
        float peak = 1;            // alpha of a bolt
        float spread = kBFPi / 12; // radians round the direction
        float flashScale = 16, boltScale = 1;
        bool withBolt = true, behindClouds = false;
    };
    enum Kind { kSeveralFlashes, kFlashAndBolt };

    void CreateQuads(BFGroupNode& sky); // call before the first strike
    bool HasQuads() const { return bool(mFlashes[0].quad); }
    float Strike(int kind, const Definition& definition); // returns its duration; 0 if no flash is free
    void Update(float frameTime);
    void Draw(BFCamera& camera, int category, bool behindClouds);

    float GetTime() const { return mTime; }             // seconds
    float GetBrightness() const { return mBrightness; } // sum of all flashes

private:
    enum Phase { kFadesIn, kHolds, kFadesOut };
    struct Light {
        bool isActive = false, behindClouds = false;
        BFRef<BFModelNode> quad;
        BFColor colour;
        float start = 0; // may be in the future
    };
    struct Flash : Light {
        float alpha = 0;
        Phase phase = kFadesIn;
        std::size_t timing = 0;
    };
    struct Bolt : Light {
        bool isVisible = false;
        float peak = 1, duration = 0;
    };

    float StrikeOften(const Definition& definition);
    float StrikeOnce(const Definition& definition);
    Flash* StartFlash(const Definition& definition, float delay, std::size_t timing,
                      const BFVector3& position);
    void StartBolt(const Definition& definition, const Flash& flash, bool isTurned);
    void UpdateFlash(Flash& flash) const;
    void UpdateBolt(Bolt& bolt) const;

    std::array<Flash, 9> mFlashes;
    std::array<Bolt, 4> mBolts;
    float mTime = 0, mBrightness = 0;
};
