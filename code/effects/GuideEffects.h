#pragma once

#include "common/code/core/BFVector4.h"
#include "common/code/effects/SpriteMesh.h"

#include <memory>
#include <span>

// What only helps the player: the way that his throw would take, and lamps on his people that just night
// vision shows.
class GuideEffects {
public:
    // The last value is how far it is there from the point before. Fewer than three points show nothing.
    void SetPathRings(std::span<const BFVector4> path, bool hits);
    void AddIRTag(const BFVector3& point); // in the view that is about to be drawn

protected:
    GuideEffects() = default;
    void DrawGuides(BFCamera& camera);
    void EndGuideView() { mTags.clear(); }
    void ClearGuides();

private:
    std::unique_ptr<SpriteMesh> mRingMesh, mTagMesh; // made when they are first needed
    std::vector<BFVector3> mTags;
};
