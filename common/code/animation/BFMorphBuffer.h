#pragma once

#include "common/code/animation/MorphTarget.h"

// The vertices that a model's morph targets move, and their base positions. Copies of the model share it.
class BFMorphBuffer {
public:
    bool ReadRecord(std::istream& in);
    // Must be called before any vertex moves. False if a target refers to a vertex that the model lacks.
    bool FillBasePositions(std::span<const BFVector3> pool);

    const std::vector<MorphTarget>& GetTargets() const { return mTargets; }
    std::size_t GetVertexCount() const { return mVertices.size(); }
    // Sets each vertex to its base position plus its delta. There is one delta per entry of mVertices.
    void MoveVertices(std::span<const MorphDelta> deltas, std::span<BFVector3> pool) const;

private:
    std::vector<MorphTarget> mTargets;    // their indices refer to mVertices and mBase
    std::vector<std::uint16_t> mVertices; // indices into the model's vertex pool
    std::vector<BFVector3> mBase;
};
