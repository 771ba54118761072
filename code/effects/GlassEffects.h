#pragma once

#include "code/effects/GlassShardSet.h"

#include <memory>

class BFGroupNode;

// Panes that have been broken.
class GlassEffects {
public:
    struct Break {
        BFVector3 point, direction; // in the world
        float force = 0;            // of a blast
        float radius = 0;           // else of the hole
    };
    // The numbers are corners of the model's triangles, round the pane. Without them it is as large as the
    // model.
    void ShatterGlass(std::int32_t key, BFGroupNode& pane, std::span<const std::int16_t> outline,
                      BFRoom* room, const Break& hit);
    bool IsGlassStanding(std::int32_t key) const; // a part of it
    void HitGlass(std::int32_t key, const Break& hit);

protected:
    GlassEffects() = default;
    void UpdateGlass(float seconds);
    void DrawGlass(BFCamera& camera);
    void ClearGlass() { mPanes.clear(); }
    void WriteGlass(std::ostream& out) const;
    void ReadGlass(std::istream& in);

private:
    GlassShardSet* Find(std::int32_t key) const; // null when there is none

    std::vector<std::unique_ptr<GlassShardSet>> mPanes;
};
