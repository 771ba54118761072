#pragma once

#include "common/code/animation/MorphTarget.h"

// The vertices that the morph targets of a model move, and where they are without them. The model and its
// copies share it.
class BFMorphBuffer {
public:
    bool ReadRecord(std::istream& in);
    // Before anything moves. False when a target names a vertex that the model does not have.
    bool FillBasePositions(std::span<const BFVector3> pool);

    const std::vector<MorphTarget>& GetTargets() const { return mTargets; }
    std::size_t GetVertexCount() const { return mVertices.size(); }
    // Puts the vertices where they belong with these deltas, one a vertex of ours.
    void MoveVertices(std::span<const MorphDelta> deltas, std::span<BFVector3> pool) const;

private:
    std::vector<MorphTarget> mTargets;    // their indices are places in the next two
    std::vector<std::uint16_t> mVertices; // places in the model's pool
    std::vector<BFVector3> mBase;
};
