#pragma once

#include "common/code/core/BFVector4.h"
#include "common/code/effects/SpriteMesh.h"

#include <memory>
#include <span>

// Aids for the player: the predicted path of a throw, and tags on teammates that only night vision shows.
class GuideEffects {
public:
    // w is the distance from the previous point. Fewer than three points hide the path.
    void SetPathRings(std::span<const BFVector4> path, bool hits);
    void AddIRTag(const BFVector3& point); // only appears in the view that is drawn next

protected:
    GuideEffects() = default;
    void DrawGuides(BFCamera& camera);
    void EndGuideView() { mTags.clear(); }
    void ClearGuides();

private:
    std::unique_ptr<SpriteMesh> mRingMesh, mTagMesh; // created when first needed
    std::vector<BFVector3> mTags;
};
