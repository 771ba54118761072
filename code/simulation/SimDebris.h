#pragma once

#include "code/simulation/objects/SimRigidBody.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <array>
#include <span>
#include <vector>

// Loose pieces in the world. Their number is limited: new ones replace the oldest.
class SimDebris {
public:
    SimRigidBody* CreateSimRigidBody(const SimRigidBody::Start& start); // null if none can be replaced
    // Loads a model for SpawnDebris. Returns its index, or -1 if it can't be loaded.
    std::int32_t RegisterPhysicsModel(const BFString& name);
    // Spawns one piece for each part of the model. If pushOrigin is set, the pieces fly away from it at
    // pushSpeed instead of moving at the start velocity.
    void SpawnDebris(std::int32_t model, const SimRigidBody::Start& start, const BFVector3* pushOrigin,
                     float pushSpeed);
    std::size_t CountDebris() const;
    std::span<const SimRigidBody> GetDebris() const { return mBodies; } // includes unused entries

protected:
    void UpdateDebris();
    void UpdateDebrisLighting();
    void ClearDebris();

private:
    struct Model {
        BFString name;
        BFRef<BFGroupNode> node;
    };

    std::array<SimRigidBody, 32> mBodies;
    std::vector<Model> mModels;
};
