#pragma once

#include "code/effects/GlassShardSet.h"

#include <memory>

class BFGroupNode;

class GlassEffects {
public:
    struct Break {
        BFVector3 point, direction; // in world space
        float force = 0;            // force of the blast; 0: no blast
        float radius = 0;           // size of the hole, unless it is a blast
    };
    // The outline lists corners of the model's triangles around the pane. If empty, the model's box is used.
    void ShatterGlass(std::int32_t key, BFGroupNode& pane, std::span<const std::int16_t> outline,
                      BFRoom* room, const Break& hit);
    bool IsGlassStanding(std::int32_t key) const; // true while any part of the pane stands
    void HitGlass(std::int32_t key, const Break& hit);

protected:
    GlassEffects() = default;
    void UpdateGlass(float seconds);
    void DrawGlass(BFCamera& camera);
    void ClearGlass() { mPanes.clear(); }
    void WriteGlass(std::ostream& out) const;
    void ReadGlass(std::istream& in);

private:
    GlassShardSet* Find(std::int32_t key) const; // null if there is none

    std::vector<std::unique_ptr<GlassShardSet>> mPanes;
};
